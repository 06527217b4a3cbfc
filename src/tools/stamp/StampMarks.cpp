/*
 * Marks the form, the layer and the page streams of a stamp, and finds stamps by these marks to
 * take them away again. Deleting goes from the pages outwards: marked streams leave the contents
 * of the wanted pages, then forms leave the resources that no stamped page uses any more, and
 * last, if all pages were asked for, the layers go. The order matters, because the streams that
 * are left decide which resources are still in use.
 */
#include "tools/stamp/StampMarks.h"

#include <set>

#include "pdf/annot/Annot.h"
#include "pdf/doc/Date.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/ocg/Group.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

using SDF::N;
using SDF::Obj;

// The mark is returned so that callers can add entries to it.
Obj& PutMark(Obj& dictionary) {
  Obj& mark = *dictionary.PutDict(N::KAVELLO);
  mark.PutName(N::Private, N::Watermark);
  return mark;
}

// The key alone decides; what the mark contains isn't compared.
bool IsMarked(const Obj* object) { return SDF::FindLive(object, N::KAVELLO); }

// The mark of the form itself goes when a document is optimized.
bool IsStampForm(const Obj* object) {
  // The way leads from the form over the membership in its /OC to the group, which has a mark as
  // well. AddLayer builds just this chain.
  return SDF::HasName(object, N::Subtype, N::Form) && IsMarked(SDF::FindDict(SDF::FindDict(object, N::OC), N::OCGs));
}

// Puts the form on a layer whose usage says whether it is there on the screen, and on paper.
void AddLayer(Obj& form, bool shows_on_screen, bool shows_on_print) {
  SDF::Document& doc = form.RequireDoc();
  Obj& group = *OCG::Group::Create(doc, UString("Watermark")).GetSDFObj();
  PutMark(group);
  Obj& usage = *group.PutDict(N::Usage);
  usage.PutDict("PageElement")->PutName(N::Subtype, N::FG);
  usage.PutDict(N::View)->PutName(N::ViewState, shows_on_screen ? N::ON : N::OFF);
  usage.PutDict(N::Print)->PutName(N::PrintState, shows_on_print ? N::ON : N::OFF);

  // The form names its group by way of a membership. IsStampForm and GetLayersOfAnnotations follow
  // these two steps, so they must change together.
  Obj& membership = *doc.CreateIndirectDict();
  membership.PutName(N::Type, N::OCMD);
  membership.Put(N::OCGs, &group);
  form.Put(N::OC, &membership);

  Obj& config = SDF::GetOrCreateDict(OCG::GetOrMakeProperties(doc), N::D);
  SDF::GetOrCreateArray(config, N::ON).PushBack(&group);
  // A usage alone has no effect. Readers apply the state for the screen or for paper only where an
  // entry here ties the event to the category and the group.
  for (const N event : {N::Print, N::View}) {
    Obj& usages = *SDF::GetOrCreateArray(config, N::AS).PushBackDict();
    usages.PutArray(N::Category)->PushBackName(event);
    usages.PutName(N::Event, event);
    usages.PutArray(N::OCGs)->PushBack(&group);
  }
}

bool HasStampContent(const Page& page) {
  const Obj* const contents = page.GetContents();
  // The contents may be a single stream instead of an array, and then its mark is the whole
  // answer.
  if (!contents || !contents->IsArray()) return IsMarked(contents);
  for (size_t i = 0; i < contents->Size(); ++i) {
    if (IsMarked(contents->GetAt(i))) return true;
  }
  return false;
}

// Other pages may share the old array.
void RemoveStampContent(Page page) {
  // Call this only where HasStampContent holds: there are contents then, and a single stream is
  // the stamp itself, so the entry goes as a whole.
  const Obj* const contents = page.GetContents();
  if (!contents->IsArray()) return page.GetSDFObj()->Erase(N::Contents);
  SDF::ObjHolder rest(new SDF::Array);
  for (size_t i = 0; i < contents->Size(); ++i) {
    if (!IsMarked(contents->GetAt(i))) rest->PushBackCopy(*contents->GetAt(i));
  }
  page.GetSDFObj()->Put(N::Contents, std::move(rest));
}

// Resources may come from a node above the page, so several pages can have the same list.
Obj* GetForms(const Page& page) { return SDF::FindDict(page.FindInheritedAttribute(N::Resources), N::XObject); }

// Pages that share their resources may still show some of them.
void RemoveStampForms(PDFDoc& doc, const std::set<Obj*>& lists) {
  // All pages of the document are asked, not just the wanted ones. If pages 1 and 2 share a list
  // and only page 1 was cleaned, page 2 still has its stream, and the list stays as it is.
  std::set<const Obj*> in_use;
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    if (!page.Current().IsValid() || !HasStampContent(page.Current())) continue;
    if (const Obj* const forms = GetForms(page.Current())) in_use.insert(forms->GetDirect());
  }
  for (Obj* const forms : lists) {
    if (in_use.contains(forms)) continue;
    // The names are collected first, since erasing would change the entries while they are gone
    // through.
    std::vector<std::string> gone;
    for (const SDF::DictEntry entry : forms->Entries()) {
      if (IsStampForm(entry.value)) gone.emplace_back(entry.key->GetName());
    }
    for (const std::string& name : gone) forms->Erase(name);
  }
}

// Stamps that are annotations have their form in the resources of their appearance. Deleting
// leaves them alone, so the layers of their forms have to stay as well.
std::set<const Obj*> GetLayersOfAnnotations(const PDFDoc& doc) {
  std::set<const Obj*> layers;
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    for (uint32_t i = 0, count = page.Current().GetNumAnnots(); i < count; ++i) {
      const Annot annot(page.Current().GetAnnot(i));
      if (!annot.Is(Annot::e_stamp)) continue;
      const Obj* const forms = SDF::FindDict(SDF::FindDict(annot.FindAppearance(), N::Resources), N::XObject);
      if (!forms) continue;
      for (const SDF::DictEntry entry : forms->Entries()) {
        if (const Obj* const layer = SDF::FindDict(SDF::FindDict(entry.value, N::OC), N::OCGs))
          layers.insert(layer->GetDirect());
      }
    }
  }
  return layers;
}

void RemoveLayers(const PDFDoc& doc) {
  Obj* const properties = doc.GetOCProperties();
  const std::set<const Obj*> stay = GetLayersOfAnnotations(doc);
  // Takes marked groups out of a list, except for those that annotations need. It runs backwards,
  // so that erasing doesn't move the ones still to come, and drops a list that has become empty.
  const auto remove_from = [&](Obj* dictionary, N key) {
    Obj* const groups = SDF::FindArray(dictionary, key);
    if (!groups) return;
    for (size_t i = groups->Size(); i-- > 0;) {
      if (IsMarked(groups->GetAt(i)) && !stay.contains(groups->GetAt(i)->GetDirect())) groups->EraseAt(i);
    }
    if (groups->Size() == 0) dictionary->Erase(key);
  };
  remove_from(properties, N::OCGs);
  // Without groups there is nothing left to configure, so the properties go as a whole.
  if (!SDF::FindArray(properties, N::OCGs)) return doc.GetRoot()->Erase(N::OCProperties);
  Obj* const config = SDF::FindDict(properties, N::D);
  const Obj* const usages = SDF::FindArray(config, N::AS);
  // Lists outside of /OCGs must not name a group that is gone, so the usages and /ON are cleared
  // of the same groups.
  for (size_t i = 0; usages && i < usages->Size(); ++i) remove_from(usages->GetAt(i), N::OCGs);
  remove_from(config, N::ON);
}

}  // namespace

void MarkStampForm(Obj& form, bool shows_on_screen, bool shows_on_print) {
  Date now;
  now.SetCurrentTime();
  // Private data in /PieceInfo needs a date of its last change, so the mark of the form has one.
  PutMark(*form.PutDict(N::PieceInfo)).PutString(N::LastModified, now.ToString());
  AddLayer(form, shows_on_screen, shows_on_print);
}

void MarkStampContent(Obj& stream) { PutMark(stream); }

bool HasStamps(const PDFDoc& doc, const PageSet& pages) {
  // Each number is passed to GetPage, so those beyond the last page are dropped first.
  const PageSet wanted = pages.Sorted().ClippedTo(doc.GetPageCount());
  return std::ranges::any_of(wanted.GetPages(), [&](uint32_t number) { return HasStampContent(doc.GetPage(number)); });
}

void DeleteStamps(PDFDoc& doc, const PageSet& pages) {
  const PageSet wanted = pages.Sorted().ClippedTo(doc.GetPageCount());
  bool has_any = false;
  std::set<Obj*> forms;
  for (const uint32_t number : wanted.GetPages()) {
    const Page page = doc.GetPage(number);
    if (!HasStampContent(page)) continue;
    has_any = true;
    RemoveStampContent(page);
    // The list is noted even though other pages may use it; that is decided once all wanted pages
    // are cleaned.
    if (Obj* const list = GetForms(page)) forms.insert(list->GetDirect());
  }
  // A document without stamps on these pages stays untouched, including its layers.
  if (!has_any) return;
  RemoveStampForms(doc, forms);
  // Layers belong to the whole document. With 9 of 10 pages wanted they all stay, since the tenth
  // may still need them.
  if (wanted.GetPages().size() == doc.GetPageCount()) RemoveLayers(doc);
}

}  // namespace qox::PDF
