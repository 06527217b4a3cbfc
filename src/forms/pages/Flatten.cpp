#include "forms/pages/Flatten.h"

#include <optional>
#include <ranges>

#include "base/core/Exception.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/content/FormXObj.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/field/FieldMerge.h"
#include "render/draw/AnnotPlacement.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

void EraseElement(Obj* array, const Obj& element) {
  for (size_t i = 0; array && i < array->Size(); ++i)
    if (array->GetAt(i)->IsEqual(&element)) return array->EraseAt(i);
}

bool Shows(Annot annot) {
  const bool is_reply = annot.GetType() == Annot::e_text && SDF::FindLive(annot.GetSDFObj(), N::IRT);
  return !annot.GetFlag(Annot::e_hidden) && !is_reply && annot.GetType() != Annot::e_popup;
}

// Writes the looks of annotations over the content of their page, in one piece.
class PageFlattener {
public:
  explicit PageFlattener(Page page) : m_page(page), m_device(page.GetDefaultMatrix()) {}

  void Draw(Annot annot) {
    if (!Shows(annot)) return;
    const ShownLook look = GetShownLook(annot, [this]() -> SDF::SDFDoc& { return *m_page.GetSDFObj()->GetDoc(); });
    const auto place = look.form ? PlaceAppearance(annot, look.rect, *look.form, m_device, 1) : std::nullopt;
    if (!place) return;
    if (!m_writer) m_writer.emplace().Begin(m_page);
    Obj* const layer = annot.GetOptionalContent();
    if (layer) m_writer->WriteElement(m_builder.CreateMarkedContentBegin("OC", layer));
    m_builder.Reset();
    // The content of the form follows its own matrix anyway.
    Element& element = m_builder.CreateImage(*look.form, place->to_device * FormXObj(*look.form).GetMatrix().Inverse());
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
  Common::Matrix2D m_device;
  ElementBuilder m_builder;
  std::optional<ElementWriter> m_writer;
};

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
      if (annot.IsValid() && !IsChosen(annot, flags)) continue;
      if (annot.IsValid()) flattener.Draw(annot);
      gone.push_back(i);
    } catch (const Common::Exception&) {  // a damaged one stays as it is
    }
  }
  flattener.Finish();
  while (!gone.empty()) {
    annots->EraseAt(gone.back());
    gone.pop_back();
  }
}

void Flatten(Annot annot, Page page) {
  QOX_REQUIRE(annot.IsValid(), "Operation on invalid object");
  Obj* const annots = page.GetAnnots();
  const auto is_it = [&](uint32_t i) { return page.GetAnnot(i)->IsEqual(annot.GetSDFObj()); };
  if (!std::ranges::any_of(std::views::iota(0u, page.GetNumAnnots()), is_it)) return;
  PageFlattener flattener(page);
  flattener.Draw(annot);
  flattener.Finish();
  if (annot.GetType() == Annot::e_widget) {
    UnlinkField(*annot.GetSDFObj());
    annot.GetSDFObj()->Erase(N::Parent);
  }
  EraseElement(annots, *annot.GetSDFObj());
}

void FlattenAnnotations(const PDFDoc& doc, uint32_t flags) {
  if (!(flags & (e_flatten_widgets | e_flatten_markups | e_flatten_links | e_flatten_all))) flags = e_flatten_widgets;
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page)
    if (page.Current().IsValid()) FlattenPage(page.Current(), flags);
  if (flags & (e_flatten_widgets | e_flatten_all)) doc.GetRoot()->Erase(N::AcroForm);
}

void RefreshAnnotAppearances(const PDFDoc& doc, const RefreshOptions& options) {
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    for (uint32_t i = page.Current().GetNumAnnots(); i-- > 0;) {
      const Annot annot(page.Current().GetAnnot(i));
      try {
        if (annot.IsValid()) RefreshAppearance(annot, options);
      } catch (const Common::Exception&) {  // a damaged one keeps the look that it has
      }
    }
  }
}

Rect GetVisibleContentBox(Annot annot) {
  RefPtr<SDF::SDFDoc> scratch;
  Rect rect = GetShownLook(annot, [&]() -> SDF::SDFDoc& { return *(scratch = MakeRef<SDF::SDFDoc>()); }).rect;
  if (const Page page = annot.GetPage(); page.IsValid()) rect.IntersectRect(page.GetCropBox(), Rect(rect));
  return rect;
}

}  // namespace qox::PDF
