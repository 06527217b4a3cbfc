#include "forms/fdf/merge/AnnotChanges.h"

#include <algorithm>

#include "forms/fdf/extract/FDFExtract.h"
#include "forms/fdf/extract/PageNumbers.h"
#include "forms/fdf/merge/FDFMerge.h"
#include "forms/fdf/xfdf/XFDFAnnots.h"
#include "forms/fdf/xfdf/XFDFAttributes.h"
#include "io/streams/MemoryFilter.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/doc/PageIterator.h"
#include "sdf/import/Import.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// Entries that XFDF has beside those of its attributes
constexpr const char* kOtherKeys[] = {"BS",       "BE",     "Border", "L",  "LE",    "CO", "Contents",
                                      "RC",       "DA",     "DS",     "FS", "Sound", "A",  "QoxCustomData",
                                      "Vertices", "InkList"};

// What ties an annotation to its document
bool IsTie(StringRef key) {
  constexpr const char* kTies[] = {"Page", "NM", "IRT", "Popup", "Parent", "Type", "Subtype", "AP"};
  return std::ranges::any_of(kTies, [&key](const char* tie) { return StringRef(tie) == key; });
}

std::string ToXFDF(const Obj& annot) {
  Filters::MemoryFilter text(4096, false);
  Filters::FilterWriter out(text);
  XMLTextWriter writer(out, true, false);
  FDF::WriteXFDFAnnot(writer, annot);
  out.Flush();
  return {reinterpret_cast<const char*>(text.GetBuffer()), text.Count()};
}

void Change(const PDFDoc& doc, Obj& annot, const Obj& old_fdf, Obj& fdf, bool any_angle) {
  const Obj& copy = *SDF::ImportObj(doc.GetImpl(), &fdf, true);
  const std::span<const FDF::XFDFAttribute> rows = FDF::GetXFDFAttributes();
  for (const SDF::DictEntry entry : copy.Entries()) {
    const auto row = std::ranges::find_if(rows, [&](const auto& r) { return StringRef(r.key) == entry.key->Text(); });
    const Obj* const old = annot.FindObj(*entry.key);
    // Colours and numbers lose some digits on their way.
    const bool is_same = row != rows.end() && old && row->write(*old) == row->write(*entry.value);
    if (!is_same && !IsTie(entry.key->Text())) annot.PutCopy(*entry.key, *entry.value);
  }
  const auto erase_missing = [&](const char* key) {
    if (!IsTie(key) && old_fdf.FindObj(key) && !copy.FindObj(key)) annot.Erase(key);
  };
  for (const FDF::XFDFAttribute& row : rows) erase_missing(row.key);
  for (const char* const key : kOtherKeys) erase_missing(key);
  if (copy.FindObj(N::A)) annot.Erase(N::Dest);
  PointAtPages(doc, annot);
  RefreshAppearance(Annot(&annot), {.any_angle = any_angle});
}

}  // namespace

AnnotsByName FindAnnots(const PDFDoc& doc) {
  AnnotsByName annots;
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page)
    for (uint32_t i = 0; i < page.Current().GetNumAnnots(); ++i) {
      Obj* const annot = page.Current().GetAnnot(i);
      if (Annot(annot).IsValid()) annots.try_emplace(GetAnnotName(*annot), KnownAnnot{annot, page.GetPageNumber()});
    }
  return annots;
}

// Compared as XFDF, the old one and the new one have the same shape. Widgets have none there: their fields change.
void ChangeAnnots(const PDFDoc& doc, const Obj& annots, const AnnotsByName& known, bool any_angle) {
  std::vector<Annot> old;
  std::vector<Obj*> fresh;
  for (size_t i = 0; i < annots.Size(); ++i) {
    const auto found = known.find(SDF::FindText(annots.GetAt(i), N::NM).Body());
    if (found == known.end()) continue;
    const Annot annot(found->second.annot);
    if (annot.GetType() == Annot::e_popup || annot.GetType() == Annot::e_widget) continue;
    old.push_back(annot);
    fresh.push_back(annots.GetAt(i));
  }
  if (old.empty()) return;
  const FDF::FDFDoc extracted = ExtractFDF(doc, old);
  const Obj& old_fdf = *SDF::FindArray(extracted.FindFDF(), N::Annots);
  QOX_REQUIRE(old_fdf.Size() == old.size(), "An annotation of the document can't be compared");
  for (size_t i = 0; i < old.size(); ++i)
    if (ToXFDF(*old_fdf.GetAt(i)) != ToXFDF(*fresh[i]))
      Change(doc, *old[i].GetSDFObj(), *old_fdf.GetAt(i), *fresh[i], any_angle);
}

void DeleteAnnot(const PDFDoc& doc, const KnownAnnot& known) {
  Page page = doc.GetPage(known.page);
  const Obj* const popup = SDF::FindDict(known.annot, N::Popup);
  for (uint32_t i = page.GetNumAnnots(); i-- > 0;)
    if (page.GetAnnot(i) == known.annot || (popup && page.GetAnnot(i) == popup)) page.AnnotRemove(i);
}

}  // namespace qox::PDF
