/*
 * Brings annotations of a document in line with FDF data, and deletes those that are named.
 * KnownAnnots indexes the annotations by name and page; ChangeAnnots finds the counterpart of each
 * entry, extracts the old state of all of them in one go and compares old and new as XFDF text.
 * Only where these differ does Change rewrite entries, and the appearance is then either taken
 * from the data or drawn anew. TakeSignatureAppearances works apart from that comparison and looks
 * at marked annotations only.
 */
#include "forms/fdf/merge/AnnotChanges.h"

#include <algorithm>
#include <ranges>
#include <unordered_set>

#include "forms/fdf/extract/FDFExtract.h"
#include "forms/fdf/extract/PageNumbers.h"
#include "forms/fdf/merge/FDFMerge.h"
#include "forms/fdf/xfdf/AppearanceXML.h"
#include "forms/fdf/xfdf/XFDFAnnots.h"
#include "forms/fdf/xfdf/XFDFAttributes.h"
#include "io/streams/MemoryFilter.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/field/FieldMerge.h"
#include "sdf/doc/Document.h"
#include "sdf/import/Import.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// Entries that XFDF has beside those of its attributes
constexpr const char* kOtherKeys[] = {"BS",       "BE",      "Border", "L",  "LE",    "CO", "Contents",
                                      "RC",       "DA",      "DS",     "FS", "Sound", "A",  "QoxCustomData",
                                      "Vertices", "InkList", "OC"};

// What ties an annotation to its document
bool IsTie(StringRef key) {
  // These are neither overwritten nor erased by Change. The appearance is among them because
  // TakeAppearance deals with it.
  constexpr const char* kTies[] = {"Page", "NM", "IRT", "Popup", "Parent", "Type", "Subtype", "AP", "Aprefs"};
  return std::ranges::any_of(kTies, [&key](const char* tie) { return StringRef(tie) == key; });
}

std::string ToXFDF(const Obj& annot) {
  Filters::MemoryFilter text(4096, false);
  Filters::FilterWriter out(text);
  XMLTextWriter writer(out, true, false);
  FDF::WriteXFDFAnnot(writer, annot);
  // Has to come before the buffer is read, or the end of the text could still be in the writer.
  out.Flush();
  return {reinterpret_cast<const char*>(text.GetBuffer()), text.Count()};
}

void Change(const PDFDoc& doc, Obj& annot, const Obj& old_fdf, Obj& fdf) {
  // Imported first, so that what is put into the annotation already belongs to its document.
  Obj& copy = *SDF::ImportObj(doc.GetDocument(), &fdf, true);
  AddPlainText(copy);
  const std::span<const FDF::XFDFAttribute> rows = FDF::GetXFDFAttributes();
  for (const SDF::DictEntry entry : copy.Entries()) {
    const auto row = std::ranges::find_if(rows, [&](const auto& r) { return StringRef(r.key) == entry.key->Text(); });
    const Obj* const old = annot.FindObj(*entry.key);
    // Colours and numbers lose some digits on their way.
    const bool is_same = row != rows.end() && old && row->write(*old) == row->write(*entry.value);
    if (!is_same && !IsTie(entry.key->Text())) annot.PutCopy(*entry.key, *entry.value);
  }
  const auto erase_missing = [&](const char* key) {
    // An entry goes only when the extraction of the old state had it and the new data don't. Keys
    // outside these two lists stay, since XFDF data can't tell whether they were removed.
    if (!IsTie(key) && old_fdf.FindObj(key) && !copy.FindObj(key)) annot.Erase(key);
  };
  for (const FDF::XFDFAttribute& row : rows) erase_missing(row.key);
  for (const char* const key : kOtherKeys) erase_missing(key);
  // The data have destinations as actions, see NumberPages, and an old /Dest beside the new action
  // would compete with it.
  if (copy.FindObj(N::A)) annot.Erase(N::Dest);
  Annot(&annot).DeleteCustomData(kTakesSignatureAppearance);
  // Comes last, as the /A just copied may still hold page numbers.
  PointAtPages(doc, annot);
}

// XFDF stores streams anew, so the old ones are also compared as they would come back from there.
bool AreSame(const Obj& old, const Obj& fresh) {
  SDF::EqualityOptions options, options_of_copy;
  if (old.IsEqualValue(&fresh, true, options)) return true;
  const auto scratch = MakeRef<SDF::Document>();
  const SDF::ObjHolder copy = FDF::ReadAppearances(FDF::WriteAppearances(old), *scratch);
  return copy && copy->IsEqualValue(&fresh, true, options_of_copy);
}

// The copy of the old one is compared, as both may come from an encrypted document.
void TakeAppearance(const PDFDoc& doc, Obj& annot, const Obj& old_fdf, Obj& appearances) {
  const Obj* const copy = SDF::FindDict(&old_fdf, N::AP);
  // The extraction drops an appearance that isn't custom. The annotation's own is compared in that
  // case.
  const Obj* const old = copy ? copy : SDF::FindDict(&annot, N::AP);
  if (old && AreSame(*old, appearances)) return;
  annot.PutCopy(N::AP, *SDF::ImportObj(doc.GetDocument(), &appearances, true)->GetDirect());
}

// Data that say it formatted only, but as before, change nothing.
void LeaveOutRepeatedText(Obj& old_fdf, const Obj& fdf) {
  if (SDF::FindLive(&fdf, N::Contents) || !SDF::FindLive(&fdf, N::RC)) return;
  // Without this the missing /Contents alone would count as a change, and the appearance would be
  // drawn anew.
  if (Annot(&old_fdf).GetContents() == Annot(const_cast<Obj*>(&fdf)).GetContents()) old_fdf.Erase(N::Contents);
}

Annot FindKnown(const Obj& data, const KnownAnnots& known, const FDFMerger& merger) {
  // With a page the merger looks for the match. Without one the name has to be enough, so it must
  // be unique in the document. The result holds null when nothing fits.
  const Obj* const page = SDF::FindNumber(&data, "Page");
  if (page && page->GetNumber() >= 0) return Annot(merger.FindMatch(data));
  Obj* const named = known.Find(SDF::FindText(&data, N::NM).Body());
  return Annot(named && IsMeant(data, *named) ? named : nullptr);
}

}  // namespace

KnownAnnots::KnownAnnots(const PDFDoc& doc, bool are_needed) : m_doc(doc) {
  // The walk over all pages is saved, and Find then knows no annotation.
  if (!are_needed) return;
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page)
    for (uint32_t i = 0; i < page.Current().GetNumAnnots(); ++i) {
      Obj* const annot = page.Current().GetAnnot(i);
      if (Annot(annot).IsValid()) m_annots.emplace(GetAnnotName(*annot), Place{annot, page.GetPageNumber()});
    }
}

// A page of 0 means any page. If the name is on pages 1 and 3, searching without a page gives null
// because it is ambiguous, while searching with page 3 gives the one there.
Obj* KnownAnnots::Find(const std::u16string& name, double page) const {
  Obj* found = nullptr;
  const auto [begin, end] = m_annots.equal_range(name);
  for (auto it = begin; it != end; ++it) {
    if (page && it->second.page != page) continue;
    if (found) return nullptr;
    found = it->second.annot;
  }
  return found;
}

void KnownAnnots::Delete(const std::vector<UString>& names) {
  std::vector<Place> places;
  for (const UString& name : names)
    if (const auto found = m_annots.find(name.Body()); found != m_annots.end()) places.push_back(found->second);
  Delete(places);
}

// The index itself isn't updated, so the names of deleted annotations must not be looked up
// afterwards.
void KnownAnnots::Delete(const std::vector<Place>& places) {
  std::map<uint32_t, std::unordered_set<const Obj*>> by_page;
  for (const Place& place : places) by_page[place.page].insert(place.annot);
  for (const auto& [number, wanted] : by_page) {
    Page page = m_doc.GetPage(number);
    std::unordered_set<const Obj*> gone;  // pages may share their list, so some may have gone before
    // Collects first and removes later: a popup may stand before its annotation in the list, where
    // a single pass would miss it.
    for (uint32_t i = 0; i < page.GetNumAnnots(); ++i) {
      Obj* const annot = page.GetAnnot(i);
      if (!wanted.contains(annot)) continue;
      gone.insert(annot);
      if (const Obj* const popup = SDF::FindDict(annot, N::Popup)) gone.insert(popup);
      if (SDF::HasName(annot, N::Subtype, N::Widget)) UnlinkField(*annot);
    }
    std::vector<uint32_t> places_of_gone;  // removing one deletes it when it is a direct object
    for (uint32_t i = 0; i < page.GetNumAnnots(); ++i)
      if (gone.contains(page.GetAnnot(i))) places_of_gone.push_back(i);
    // From the back, so that the remaining indices still hold: of 2 and 5, removing 2 first would
    // move the other to 4.
    for (const uint32_t index : places_of_gone | std::views::reverse) page.AnnotRemove(index);
  }
}

void AddPlainText(Obj& annot) {
  if (SDF::FindLive(&annot, N::Contents) || !SDF::FindLive(&annot, N::RC)) return;
  if (const UString text = Annot(&annot).GetContents(); !text.Empty()) annot.PutText(N::Contents, text);
}

// Compared as XFDF, the old one and the new one have the same shape. Widgets have none there.
void ChangeAnnots(const PDFDoc& doc, const Obj& annots, const KnownAnnots& known, const FDFMerger& merger,
                  bool any_angle) {
  std::vector<Annot> old;
  std::vector<Obj*> fresh;
  for (size_t i = 0; i < annots.Size(); ++i) {
    const Annot annot = FindKnown(*annots.GetAt(i), known, merger);
    // Skipped entries go into neither list, so old and fresh stay parallel.
    if (!annot.GetSDFObj() || annot.Is(Annot::e_popup) || annot.Is(Annot::e_widget)) continue;
    old.push_back(annot);
    fresh.push_back(annots.GetAt(i));
  }
  if (old.empty()) return;
  // Taken before anything is changed, so each comparison is with the state before the merge.
  const FDF::FDFDoc extracted = ExtractFDF(doc, old);
  const Obj& old_fdf = *SDF::FindArray(extracted.FindFDF(), N::Annots);
  // Extraction may leave out annotations, and the indices would then pair data with the wrong one.
  QOX_REQUIRE(old_fdf.Size() == old.size(), "An annotation of the document can't be compared");
  for (size_t i = 0; i < old.size(); ++i)  // a made-up name may be another one in each copy of the document
    if (const Obj* const name = SDF::FindLive(fresh[i], N::NM)) old_fdf.GetAt(i)->PutCopy(N::NM, *name);
  for (size_t i = 0; i < old.size(); ++i) {
    Obj& annot = *old[i].GetSDFObj();
    if (const Obj* const page = SDF::FindNumber(fresh[i], "Page"))  // several pages may have the annotation
      old_fdf.GetAt(i)->PutNumber("Page", page->GetNumber());
    LeaveOutRepeatedText(*old_fdf.GetAt(i), *fresh[i]);
    const bool is_changed = ToXFDF(*old_fdf.GetAt(i)) != ToXFDF(*fresh[i]);
    if (is_changed) Change(doc, annot, *old_fdf.GetAt(i), *fresh[i]);
    if (Obj* const appearances = SDF::FindDict(fresh[i], N::AP)) {
      TakeAppearance(doc, annot, *old_fdf.GetAt(i), *appearances);
    } else if (is_changed) {
      // Drawn only after Change, from the new entries. Unchanged data without an appearance leave
      // the old one alone.
      DrawAppearance(old[i], {.any_angle = any_angle});
    }
  }
}

void TakeSignatureAppearances(const PDFDoc& doc, const Obj& annots, const KnownAnnots& known, const FDFMerger& merger) {
  for (size_t i = 0; i < annots.Size(); ++i) {
    const Annot fresh(annots.GetAt(i));
    // The mark is read from the data, not from the document. Widgets aren't passed over here,
    // unlike in ChangeAnnots.
    if (fresh.GetCustomData(kTakesSignatureAppearance) != UString(u"true")) continue;
    Annot annot = FindKnown(*annots.GetAt(i), known, merger);
    Obj* const appearance = annot.GetSDFObj() ? fresh.GetAppearance() : nullptr;
    SDF::EqualityOptions options;
    if (!appearance || appearance->IsFree() || !appearance->IsStream()) continue;
    // An equal appearance isn't imported again, so repeating a merge adds no further streams.
    if (const Obj* const old = annot.GetAppearance(); old && old->IsEqualValue(appearance, true, options)) continue;
    annot.SetAppearance(*SDF::ImportObj(doc.GetDocument(), appearance, true));
  }
}

}  // namespace qox::PDF
