/*
 * Draws annotations over the content of their page and then takes them out of its list.
 * PageFlattener finds the appearance and its place and writes it as a form; the functions below
 * decide which annotations go and what goes with them. Drawing comes first and the list is changed
 * last, so an annotation whose drawing throws is still there.
 */
#include "forms/pages/Flatten.h"

#include <optional>
#include <ranges>

#include "base/core/Exception.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/content/FormXObj.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/field/FieldMerge.h"
#include "render/draw/AnnotPlacement.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// The array of annotations, to be changed. Pages may share one, but what goes from one of them stays on the others.
Obj& GetOwnAnnots(Page page) {
  Obj& annots = *page.GetAnnots();
  // A direct array is part of this page alone and can be changed in place.
  if (!annots.IsIndirect()) return annots;
  Obj& own = *page.GetSDFObj()->PutArray(N::Annots);
  // The order stays the same, so indexes found in the old array hold for the new one.
  for (size_t i = 0; i < annots.Size(); ++i) own.PushBackCopy(*annots.GetAt(i));
  return own;
}

bool Shows(Annot annot) { return annot.IsShown(false) || annot.IsShown(true); }  // on the screen or in print

// Writes the appearances of annotations over the content of their page, in one piece.
class PageFlattener {
public:
  explicit PageFlattener(Page page) : m_page(page), m_device(page.GetDefaultMatrix()) {}

  void Draw(Annot annot) {
    if (!Shows(annot)) return;
    // An appearance that has to be made for the occasion goes into the document of the page,
    // because the content will refer to it from now on.
    const ShownAppearance appearance =
        GetShownAppearance(annot, [this]() -> SDF::Document& { return m_page.GetSDFObj()->RequireDoc(); });
    const auto place =
        appearance.form ? PlaceAppearance(annot, appearance.rect, *appearance.form, m_device, 1, true) : std::nullopt;
    if (!place) return;
    // The writer starts with the first annotation that is really drawn; a page without one keeps
    // its content untouched.
    if (!m_writer) m_writer.emplace().Begin(m_page);
    // Content that belongs to a layer stays bound to it. The begin here needs the matching end
    // after the form.
    Obj* const layer = annot.GetOptionalContent();
    if (layer) m_writer->WriteElement(m_builder.CreateMarkedContentBegin("OC", layer));
    m_builder.Reset();
    // The content of the form follows its own matrix anyway.
    Element& element =
        m_builder.CreateImage(*appearance.form, place->to_device * FormXObj(*appearance.form).GetMatrix().Inverse());
    if (const Obj* const mode = SDF::FindName(annot.GetSDFObj(), "BM"))
      element.GetGState().SetBlendMode(GetBlendModeFromName(mode->GetName()));
    m_writer->WritePlacedElement(element);
    if (layer) m_writer->WriteElement(m_builder.CreateMarkedContentEnd());
  }
  void Finish() {
    if (m_writer) m_writer->End();
  }

private:
  Page m_page;
  Matrix2D m_device;
  ElementBuilder m_builder;
  std::optional<ElementWriter> m_writer;
};

// With widgets and markups chosen, 1 + 2 = 3, links stay. Whatever is neither widget nor link
// counts as markup.
bool IsChosen(Annot annot, uint32_t flags) {
  if (flags & e_flatten_all) return true;
  const Annot::Type type = annot.GetType();
  return flags & (type == Annot::e_widget ? e_flatten_widgets
                  : type == Annot::e_link ? e_flatten_links
                                          : e_flatten_markups);
}

}  // namespace

void FlattenPage(Page page, uint32_t flags) {
  Obj* const annots = page.GetAnnots();
  if (!annots || !annots->IsArray()) return;
  PageFlattener flattener(page);
  std::vector<size_t> gone;
  for (size_t i = 0; i < annots->Size(); ++i) {
    const Annot annot(annots->GetAt(i));
    try {
      // Invalid entries pass whatever the flags are: they aren't drawn, but leave the list.
      if (annot.IsValid() && !IsChosen(annot, flags)) continue;
      if (annot.IsValid()) flattener.Draw(annot);
      // Comes after Draw, so that one that throws isn't noted. A hidden one is noted, though
      // nothing was drawn for it.
      gone.push_back(i);
    } catch (const Common::Exception&) {  // a damaged one stays as it is
    }
  }
  flattener.Finish();
  if (gone.empty()) return;
  Obj& own = GetOwnAnnots(page);
  // From the back, as each erasure moves what follows: of 1 and 3, erasing 1 first would make 3
  // point to the wrong one.
  for (const size_t index : gone | std::views::reverse) own.EraseAt(index);
}

void Flatten(Annot annot, Page page) {
  QOX_REQUIRE(annot.IsValid(), "Operation on invalid object");
  const size_t index = page.FindAnnot(*annot.GetSDFObj());
  if (index == SIZE_MAX) return;
  PageFlattener flattener(page);
  flattener.Draw(annot);
  flattener.Finish();
  if (annot.GetType() == Annot::e_widget) {
    // The field must not go on listing a widget that is no longer on a page.
    UnlinkField(*annot.GetSDFObj());
    annot.GetSDFObj()->Erase(N::Parent);
  }
  // Has to be asked before the erasure, which ends a direct annotation.
  const bool outlives_list = annot.GetSDFObj()->IsIndirect();  // what doesn't can't have a pop-up that names it
  GetOwnAnnots(page).EraseAt(index);
  if (outlives_list) page.AnnotRemove(annot.GetSDFObj());  // only its pop-up is left, unless others have it, too
}

void Flatten(const Field& field, Page page) {
  Obj* const node = field.GetSDFObj();
  // A node with /Subtype is field and widget in one. An invalid field takes this way as well and
  // fails the check there.
  if (!field.IsValid() || node->FindObj(N::Subtype)) return Flatten(Annot(node), page);
  for (Obj* const widget : field.GetWidgets()) Flatten(Annot(widget), page);
}

void FlattenAnnotations(const PDFDoc& doc, uint32_t flags) {
  // Unknown bits alone, such as 16, count as no flag.
  if (!(flags & (e_flatten_widgets | e_flatten_markups | e_flatten_links | e_flatten_all))) flags = e_flatten_widgets;
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page)
    if (page.Current().IsValid()) FlattenPage(page.Current(), flags);
  if (flags & (e_flatten_widgets | e_flatten_all)) doc.GetRoot()->Erase(N::AcroForm);
}

void RefreshAnnotAppearances(const PDFDoc& doc, const RefreshOptions& options) {
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    // Counts down without passing below zero: of three it visits 2, 1 and 0.
    for (uint32_t i = page.Current().GetNumAnnots(); i-- > 0;) {
      const Annot annot(page.Current().GetAnnot(i));
      try {
        if (annot.IsValid()) RefreshAppearance(annot, options);
      } catch (const Common::Exception&) {  // a damaged one keeps the appearance that it has
      }
    }
  }
}

Rect GetVisibleContentBox(Annot annot) {
  RefPtr<SDF::Document> scratch;
  // The appearance may have to be made just to learn its rectangle. It goes into a scratch
  // document that is created only then and dropped on return, so the annotation's own document
  // gets nothing.
  Rect rect = GetShownAppearance(annot, [&]() -> SDF::Document& { return *(scratch = MakeRef<SDF::Document>()); }).rect;
  // Cut to the crop box when the page is known. The copy is there because the result is written
  // into one of the operands.
  if (const Page page = annot.GetPage(); page.IsValid()) rect.IntersectRect(page.GetCropBox(), Rect(rect));
  return rect;
}

}  // namespace qox::PDF
