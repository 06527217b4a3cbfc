/*
 * Copies form fields and chosen annotations of a PDF document into a new FDF document. Each
 * ExtractFDF sets up one Extraction, picks the annotations with their pages and hands them to
 * AddAnnots, which clones them together and lets Prepare rewrite each copy so that it can do
 * without its page and field. Field values go through AddField into the /Fields tree, be it from a
 * walk over the form or from a widget that is being prepared. The form description has to exist
 * before fields or annotations are added, as both feed it only when it is there.
 */
#include "forms/fdf/extract/FDFExtract.h"

#include <set>
#include <unordered_map>

#include "base/core/Exception.h"
#include "forms/fdf/describe/FormDescriber.h"
#include "forms/fdf/extract/PageNumbers.h"
#include "forms/pages/AnnotExport.h"
#include "pdf/annot/Widget.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldValue.h"
#include "pdf/field/WidgetOwners.h"
#include "sdf/doc/Document.h"
#include "sdf/import/Import.h"
#include "sdf/import/ImportObjCloner.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// The page is at least 1 here: SetPlace subtracts 1 from the unsigned number, and 0 would wrap
// around.
struct PlacedAnnot {
  Annot annot;
  uint32_t page;  // from 1
};

bool HasType(const Obj& object, N type) { return SDF::HasName(&object, N::Type, type); }

// Pages, fields and the logical structure stay behind: each would drag the whole document along.
class AnnotCloner final : public SDF::ImportObjClonerBase {
public:
  using ImportObjClonerBase::ImportObjClonerBase;

protected:
  // Direct objects are kept, as are annotations that are handed in without a parent, even when
  // widget and field are one dictionary with /FT.
  bool ShouldSkip(const Obj* parent, const Obj& object) const override {
    if (!object.IsIndirect() || object.IsFree() || !object.IsDict()) return false;
    if (HasType(object, N::Page) || HasType(object, N::Pages) || HasType(object, N::StructElem)) return true;
    // A field is known by /FT, or by /T together with /Kids. One that has neither is still caught
    // when a widget names it as its /Parent.
    return parent && (object.FindObj(N::FT) || (object.FindObj(N::T) && object.FindObj(N::Kids)) ||
                      (SDF::HasName(parent, N::Subtype, N::Widget) && parent->FindObj(N::Parent) == &object));
  }
};

// Fields and page matrices choose no annotation at all, so these contents fall through to the
// default.
bool IsChosen(Annot::Type type, FDFContent content) {
  const bool is_widget = type == Annot::e_widget, is_link = type == Annot::e_link;
  switch (content) {
    case FDFContent::comments:
      return !is_widget;
    case FDFContent::all:
      return true;
    case FDFContent::links:
      return is_link;
    case FDFContent::only_comments:
      return !is_widget && !is_link;
    default:
      return false;
  }
}

class Extraction {
public:
  explicit Extraction(const PDFDoc& source) : m_source(source), m_owners(source.GetAcroForm()) {}

  // The form comes along when there are widgets.
  void DescribeForm(const std::vector<Annot>& annots) {
    // Call this before AddAnnots, since Prepare describes widgets only when there is a form. A
    // second call keeps the form that the first one made.
    if (form || std::ranges::none_of(annots, [](const Annot& annot) { return annot.Is(Annot::e_widget); })) return;
    constexpr int kChosenWidgets = 3;
    form.emplace(fdf.GetFDF(), kChosenWidgets);
    form->AddDocument(m_source, false);
  }

  // Declared before m_tree and therefore destroyed after it, as the tree holds a reference to the
  // /Fields array in here.
  FDF::FDFDoc fdf;
  std::optional<FDF::FormDescriber> form;

  // The description hears of the field on each call, but its value is written once for each field
  // dictionary. Two dictionaries with the same name both get a node.
  void AddField(Field field) {
    if (form) form->AddField(field);
    const UString name = field.GetName();
    const Field node = field.ResolveFieldDict();
    if (name.Empty() || !m_fields.insert(node.GetSDFObj()).second) return;
    // The tree is made with the first named field, so a document without any gets no /Fields from
    // here.
    if (!m_tree) m_tree.emplace(SDF::GetOrCreateArray(fdf.GetFDF(), N::Fields));
    PutValue(m_tree->Create(name), node);
  }

  // Sources and copies are paired by index, so the copies must keep the order of the annotations.
  void AddAnnots(const std::vector<PlacedAnnot>& annots, Obj& target) {
    std::vector<Obj*> sources;
    for (const PlacedAnnot& it : annots) sources.push_back(it.annot.GetSDFObj());
    AnnotCloner cloner(fdf.GetDocument());
    std::vector<Obj*> copies = SDF::ImportObjHelper(sources, cloner);
    // The same source twice gives the same copy twice, but each needs a /Page of its own. An
    // annotation on pages 2 and 5 ends up as one copy with /Page 1 and a clone with /Page 4.
    std::set<const Obj*> used;
    for (size_t i = 0; i < annots.size(); ++i) {
      // Pages may share an annotation.
      if (!used.insert(copies[i]).second) copies[i] = fdf.GetDocument().AddObj(copies[i]->GetDirect()->Clone());
      try {
        // The copy is listed only after Prepare has finished, so one that throws halfway doesn't
        // show up in the target.
        if (Prepare(annots[i], *copies[i])) target.PushBack(copies[i]);
      } catch (const FieldTypeException&) {  // a damaged one costs itself only
      }
    }
  }

  // Asks the annotation first, as that is cheap. Only when it can't tell are all pages searched,
  // once for the whole extraction; a shared annotation then counts for the first page that has it.
  // Returns 0 when no page has it.
  uint32_t FindPageOf(Annot annot) {
    if (const Page page = annot.GetPage(); page.IsValid())
      if (const uint32_t number = page.GetIndex()) return number;
    if (!m_pages) {
      m_pages.emplace();
      for (PageIterator page = m_source.GetPageIterator(1); !page.AtEnd(); ++page)
        for (uint32_t i = 0; i < page.Current().GetNumAnnots(); ++i)
          m_pages->try_emplace(page.Current().GetAnnot(i), page.GetPageNumber());
    }
    const auto found = m_pages->find(annot.GetSDFObj());
    return found == m_pages->end() ? 0 : found->second;
  }
  // Leaves out invalid annotations and those on no page, so the result may be shorter than the
  // input. Who pairs the two by index has to compare the sizes, as ChangeAnnots does.
  std::vector<PlacedAnnot> Place(const std::vector<Annot>& annots) {
    std::vector<PlacedAnnot> placed;
    for (const Annot& annot : annots) {
      const uint32_t page = annot.IsValid() ? FindPageOf(annot) : 0;
      if (page) placed.push_back({annot, page});
    }
    return placed;
  }

private:
  // A switch that has one widget tells what shows. Signatures stay with their document.
  static void PutValue(Obj& target, Field field) {
    const Field::Type type = field.GetType();
    const std::vector<Obj*> widgets = field.GetWidgets();
    const Obj* value = GetFieldValue(field);
    // With one widget the /AS wins over the stored value: a check box with /V /Off and /AS /Yes is
    // written as /Yes. With several widgets there is no single state to go by.
    if (type == Field::e_check && widgets.size() == 1)
      if (const Obj* const state = SDF::FindName(widgets[0], N::AS)) value = state;
    if (!value || type == Field::e_signature) return;
    if (value->IsName()) {
      target.PutName(N::V, value->GetName());
    } else if (value->IsArray()) {
      // Of a choice with several values only the strings are taken, so the array may end up
      // shorter, or empty.
      Obj& values = *target.PutArray(N::V);
      for (size_t i = 0; i < value->Size(); ++i)
        if (value->GetAt(i)->IsString()) values.PushBackText(value->GetAt(i)->GetAsPDFText());
    } else {
      target.PutText(N::V, value->IsString() ? value->GetAsPDFText() : GetValueText(field, value));
    }
  }

  static void SetPlace(Annot annot, uint32_t page, Obj& copy) {
    // Pages count from 1 here and from 0 in the FDF document: page 3 becomes /Page 2. The name is
    // made from the source annotation, and only when the copy brought none.
    copy.PutNumber("Page", page - 1);
    if (SDF::FindText(&copy, N::NM).Empty()) copy.PutString(N::NM, MakeAnnotName(annot));
  }

  // False for a widget without a field.
  bool Prepare(const PlacedAnnot& it, Obj& copy) {
    // An /Aprefs that came over with the source says nothing about this extraction, so it goes
    // before anything is written.
    copy.Erase("Aprefs");
    SetPlace(it.annot, it.page, copy);
    // The popup was cloned along with its annotation and gets the same page, but its name comes
    // from its own source.
    Obj* const popup = SDF::FindDict(&copy, N::Popup);
    if (popup) SetPlace(Annot(SDF::FindDict(it.annot.GetSDFObj(), N::Popup)), it.page, *popup);
    const Annot::Type type = it.annot.GetType();
    const Field field = type == Annot::e_widget ? m_owners.Find(*it.annot.GetSDFObj()) : Field();
    if (type == Annot::e_widget && !PrepareWidget(Widget(it.annot), field, copy)) return false;
    // Reads the source because the destinations in the copy have lost their pages.
    if (type == Annot::e_widget || type == Annot::e_link) NumberPages(*it.annot.GetSDFObj(), copy);
    const bool has_custom_appearance = HasCustomAppearance(it.annot, *m_scratch);
    if (has_custom_appearance) {
      FDF::DescribeAppearances(it.annot, copy);
    } else {
      copy.Erase(N::AP);
    }
    // The /NM is there for certain, as SetPlace has run above; it is read from the copy so that
    // both carry the same name.
    if (type == Annot::e_widget && form)
      form->AddWidget(Widget(it.annot), field, it.page, SDF::BytesOf(*copy.FindObj(N::NM)).ToStdString(),
                      has_custom_appearance);
    return true;
  }

  // Gives the copy what it had from its field, so that it can stand alone. A nameless field has
  // nothing to be found by, so its widget is refused before anything is written.
  bool PrepareWidget(Widget widget, Field field, Obj& copy) {
    const UString name = field.GetName();
    if (name.Empty()) return false;
    AddField(field);
    copy.PutText(N::T, name);
    // Only simple values are taken, and directly, so that no reference leads back into the source
    // document.
    for (const N key : {N::FT, N::Ff, N::DA}) {
      const Obj* const value = field.FindAttribute(key);
      if (value && (value->IsName() || value->IsNumber() || value->IsString())) copy.PutCopy(key, *value->GetDirect());
    }
    // PutValue writes nothing for a signature or a missing value, and the cloned /V would then
    // stay.
    copy.Erase(N::V);
    PutValue(copy, field.ResolveFieldDict());
    // For a button /V becomes the state of this very widget, not of its group. In a group with the
    // value b, a widget with the on state a has /N (a) and /V /Off.
    if (const char* const on = FindOnState(widget.GetSDFObj())) {
      copy.PutString(N::N, on);
      if (const Obj* const state = SDF::FindName(widget.GetSDFObj(), N::AS)) copy.PutName(N::V, state->GetName());
    }
    // Colours, caption and rotation move up into the annotation itself. The /MK is erased last
    // because they are read from it until then.
    if (const Obj* const appearance = SDF::FindDict(&copy, N::MK)) {
      for (const char* const key : {"BC", "BG"})
        if (const Obj* const color = SDF::FindArray(appearance, key)) copy.PutCopy(key, *color);
      if (SDF::FindLive(appearance, N::CA)) copy.PutText("ButtonLabel", widget.GetCaption());
      if (const Obj* const degrees = SDF::FindNumber(appearance, N::R)) copy.PutNumber(N::R, degrees->GetNumber());
      copy.Erase(N::MK);
    }
    // The cloner left the field behind, so this entry would lead nowhere.
    copy.Erase(N::Parent);
    return true;
  }

  const PDFDoc& m_source;
  std::set<const Obj*> m_fields;  // those that are there: damaged forms have several of a name
  std::optional<FDF::FDFFieldTree> m_tree;
  std::optional<std::unordered_map<const Obj*, uint32_t>> m_pages;  // of annotations that don't tell their own
  WidgetOwners m_owners;
  // One scratch document serves the appearance checks of all annotations.
  RefPtr<SDF::Document> m_scratch = MakeRef<SDF::Document>();
};

// Most pages of a document have the same one.
class PageMatrices {
public:
  explicit PageMatrices(FDF::FDFDoc& fdf) : m_matrices(*fdf.GetDocument().CreateIndirectDict()) {
    fdf.GetFDF().Put("PageMatrix", &m_matrices);
  }
  void Add(const PageIterator& page) {
    // From points, 72 to the inch, to pixels at 96 dpi: a page of 612 x 792 points becomes 816 x
    // 1056 pixels.
    constexpr double kScale = 96 / 72.0;
    const Matrix2D matrix = Matrix2D(kScale, 0, 0, kScale) * page.Current().GetDefaultMatrix(true);
    // The first page that is added sets the default, and later ones are written only when they
    // differ. If pages 1 and 2 agree and page 3 is turned, there is one exception, with the key 2.
    if (!m_default) {
      m_default = matrix;
      m_matrices.PutMatrix("DefaultMatrix", matrix);
    } else if (!(*m_default == matrix)) {
      SDF::GetOrCreateDict(m_matrices, "Exceptions").PutMatrix(std::to_string(page.GetPageNumber() - 1), matrix);
    }
  }

private:
  Obj& m_matrices;
  std::optional<Matrix2D> m_default;
};

void CopyFileId(const PDFDoc& doc, FDF::FDFDoc& fdf) {
  // Object 0 stands for the trailer here, which is where a PDF file keeps its /ID.
  const Obj* const ids = SDF::FindArray(doc.GetDocument().GetObj(0), N::ID);
  if (!ids) return;
  Obj& copy = *fdf.GetFDF().PutArray(N::ID);
  for (size_t i = 0; i < ids->Size(); ++i)
    if (ids->GetAt(i)->IsString()) copy.PushBackString(SDF::BytesOf(*ids->GetAt(i)));
}

}  // namespace

FDF::FDFDoc ExtractFDF(const PDFDoc& doc, const PageSet& pages, FDFContent content) {
  Extraction extraction(doc);
  if (content == FDFContent::all) extraction.form.emplace(extraction.fdf.GetFDF());
  CopyFileId(doc, extraction.fdf);
  // The walk over the pages below goes forward once with a single position in this list, so the
  // numbers must ascend without repeats.
  const PageSet wanted = pages.Sorted().ClippedTo(doc.GetPageCount());
  const std::vector<uint32_t>& numbers = wanted.GetPages();
  const bool has_fields = content == FDFContent::fields || content == FDFContent::all;
  // Extracting pages 1 to 5 and then 6 to 10 gives the whole form only once. Without page 1,
  // widgets still bring their own fields through PrepareWidget.
  if (has_fields && !numbers.empty() && numbers[0] == 1) {
    for (FieldIterator field(doc.GetAcroForm()); !field.AtEnd(); field.Next())
      extraction.AddField(field.GetNamedField());
  }
  // Fields alone need neither page matrices nor a list of annotations.
  if (content == FDFContent::fields) return extraction.fdf;
  if (extraction.form) extraction.form->AddDocument(doc, !numbers.empty() && numbers[0] == 1);
  PageMatrices matrices(extraction.fdf);
  std::vector<PlacedAnnot> annots;
  auto next = numbers.begin();
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd() && next != numbers.end(); ++page) {
    if (page.GetPageNumber() != *next) continue;
    ++next;
    matrices.Add(page);
    if (extraction.form) extraction.form->AddPage(page.Current(), page.GetPageNumber());
    for (uint32_t i = 0; i < page.Current().GetNumAnnots(); ++i) {
      const Annot annot(page.Current().GetAnnot(i));
      if (annot.IsValid() && IsChosen(annot.GetType(), content)) annots.push_back({annot, page.GetPageNumber()});
    }
  }
  // An empty list says that there are no comments, and none that they weren't asked for.
  const bool has_comments = content != FDFContent::page_matrices && content != FDFContent::links;
  if (has_comments || !annots.empty()) extraction.AddAnnots(annots, *extraction.fdf.GetFDF().PutArray(N::Annots));
  return extraction.fdf;
}

// The /Annots array is made even when nothing could be placed; ChangeAnnots counts on finding it.
FDF::FDFDoc ExtractFDF(const PDFDoc& doc, const std::vector<Annot>& annots) {
  Extraction extraction(doc);
  extraction.DescribeForm(annots);
  extraction.AddAnnots(extraction.Place(annots), *extraction.fdf.GetFDF().PutArray(N::Annots));
  return extraction.fdf;
}

FDF::FDFDoc ExtractFDF(const PDFDoc& doc, const std::vector<Annot>& added, const std::vector<Annot>& modified,
                       const std::vector<Annot>& deleted) {
  Extraction extraction(doc);
  extraction.DescribeForm(added);
  extraction.DescribeForm(modified);
  Obj& fdf = extraction.fdf.GetFDF();
  extraction.AddAnnots(extraction.Place(added), *fdf.PutArray("Add"));
  extraction.AddAnnots(extraction.Place(modified), *fdf.PutArray("Modify"));
  Obj& gone = *fdf.PutArray("Delete");
  // The dictionaries of the deleted annotations are still read here, so this has to run while they
  // exist.
  for (const Annot& annot : deleted) {
    Obj& record = *gone.PushBackDict();
    const bool has_name = !SDF::FindText(annot.GetSDFObj(), N::NM).Empty();
    record.PutString(N::NM, has_name ? SDF::BytesOf(*annot.GetUniqueID()).ToStdString() : MakeAnnotName(annot));
    for (const N key : {N::M, N::CreationDate})
      if (const Obj* const date = SDF::FindLive(annot.GetSDFObj(), key); date && date->IsString())
        record.PutString(key, SDF::BytesOf(*date));
    // This number counts from 1, unlike /Page: an annotation on the third page has /Page 2 under
    // /Add but /P 3 here.
    if (const Page page = annot.GetPage(); page.IsValid() && page.GetIndex()) record.PutNumber(N::P, page.GetIndex());
  }
  return extraction.fdf;
}

}  // namespace qox::PDF
