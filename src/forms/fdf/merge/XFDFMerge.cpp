#include "forms/fdf/merge/XFDFMerge.h"

#include <map>
#include <set>

#include "base/core/Exception.h"
#include "forms/fdf/extract/FDFExtract.h"
#include "forms/fdf/extract/PageNumbers.h"
#include "forms/fdf/merge/FDFMerge.h"
#include "forms/fdf/xfdf/XFDF.h"
#include "forms/fdf/xfdf/XFDFAnnots.h"
#include "forms/fdf/xfdf/XFDFAttributes.h"
#include "io/streams/MemoryFilter.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/doc/PageIterator.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

using AnnotsByName = std::map<std::u16string, Obj*>;

// Entries that XFDF has beside those of its attributes
constexpr const char* kOtherKeys[] = {"BS",   "BE",       "Border", "L",  "LE",    "CO", "Contents",
                                      "RC",   "DA",       "DS",     "FS", "Sound", "A",  "QoxCustomData",
                                      "Dest", "Vertices", "InkList"};

// What ties an annotation to its document
bool IsTie(StringRef key) {
  constexpr const char* kTies[] = {"Page", "NM", "IRT", "Popup", "Parent", "Type", "Subtype", "AP"};
  return std::ranges::any_of(kTies, [&key](const char* tie) { return StringRef(tie) == key; });
}

void CheckNames(const Obj& annots) {
  std::set<std::u16string> names;
  for (size_t i = 0; i < annots.Size(); ++i) {
    if (SDF::HasName(annots.GetAt(i), N::Subtype, N::Popup)) continue;
    const UString name = SDF::FindText(annots.GetAt(i), N::NM);
    QOX_REQUIRE(
        !name.Empty(),
        "XFDF contains unnamed annotation or widget - MergeXFDF algorithm is not designed to handle this "
        "situation. If you still want to proceed and add all the annotations/widgets to the document, set Force "
        "option to true");
    QOX_REQUIRE(
        names.insert(name.Body()).second,
        "XFDF contains duplicate annotation or widget name (%s) - MergeXFDF algorithm is not designed to handle "
        "this situation. If you still want to proceed and add only the last annotation/widget with duplicate "
        "name to the document, set Force option to true",
        name.ConvertToUtf8().c_str());
  }
}

AnnotsByName FindNamed(const PDFDoc& doc) {
  AnnotsByName annots;
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page)
    for (uint32_t i = 0; i < page.Current().GetNumAnnots(); ++i) {
      Obj* const annot = page.Current().GetAnnot(i);
      if (Annot(annot).IsValid()) annots.try_emplace(GetAnnotName(*annot), annot);
    }
  return annots;
}

std::string ToXFDF(const Obj& annot) {
  Filters::MemoryFilter text(4096, false);
  Filters::FilterWriter out(text);
  XMLTextWriter writer(out, true, false);
  FDF::WriteXFDFAnnot(writer, annot);
  out.Flush();
  return {reinterpret_cast<const char*>(text.GetBuffer()), text.Count()};
}

// The dictionary stays, with all that refers to it; what XFDF can tell comes from the new one.
void Change(const PDFDoc& doc, Obj& annot, const Obj& old_fdf, Obj& fdf, const MergeXFDFOptions& options) {
  Obj& copy = *doc.GetImpl().ImportObj(&fdf, true);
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
  RefreshAppearance(Annot(&annot), {.any_angle = options.any_angle});
}

// Compared as XFDF, the old one and the new one have the same shape.
void ChangeKnown(const PDFDoc& doc, Obj& annots, const AnnotsByName& known, const MergeXFDFOptions& options) {
  std::vector<Annot> old;
  std::vector<Obj*> fresh;
  for (size_t i = 0; i < annots.Size(); ++i) {
    const auto found = known.find(SDF::FindText(annots.GetAt(i), N::NM).Body());
    if (found == known.end() || SDF::HasName(annots.GetAt(i), N::Subtype, N::Popup)) continue;
    old.emplace_back(found->second);
    fresh.push_back(annots.GetAt(i));
  }
  if (old.empty()) return;
  const FDF::FDFDoc extracted = ExtractFDF(doc, old);
  const Obj& old_fdf = *SDF::FindArray(extracted.FindFDF(), N::Annots);
  if (old_fdf.Size() != old.size()) return;  // some lie on no page
  for (size_t i = 0; i < old.size(); ++i)
    if (ToXFDF(*old_fdf.GetAt(i)) != ToXFDF(*fresh[i]))
      Change(doc, *old[i].GetSDFObj(), *old_fdf.GetAt(i), *fresh[i], options);
}

void Delete(const PDFDoc& doc, const std::vector<UString>& names, const AnnotsByName& known) {
  for (const UString& name : names) {
    const auto found = known.find(name.Body());
    if (found == known.end()) continue;
    const Obj* const popup = SDF::FindDict(found->second, N::Popup);
    for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) {
      Page holder = page.Current();
      for (uint32_t i = holder.GetNumAnnots(); i-- > 0;)
        if (holder.GetAnnot(i) == found->second || (popup && holder.GetAnnot(i) == popup)) holder.AnnotRemove(i);
    }
  }
}

}  // namespace

MergeXFDFOptions::MergeXFDFOptions(OptionsBase& options) {
  for (const auto& [name, member] :
       {std::pair{"Force", &MergeXFDFOptions::force}, {"UseNonStandardRotation", &MergeXFDFOptions::any_angle}}) {
    const OptionValue value = options.Get(name);
    QOX_REQUIRE(value.IsNone() || value.m_val_type == kJsonBool, "Wrong %s Type!", name);
    if (!value.IsNone()) this->*member = value.GetBool();
  }
}

void MergeXFDF(PDFDoc& doc, const FDF::XMLNode& xfdf, const MergeXFDFOptions& options) {
  const FDF::FDFDoc fdf = FDF::ReadXFDF(xfdf);
  const std::vector<UString> deleted = FDF::GetDeletedAnnots(xfdf);
  Obj* const annots = SDF::FindArray(fdf.FindFDF(), N::Annots);
  if (annots && !options.force) CheckNames(*annots);
  const AnnotsByName known = annots || !deleted.empty() ? FindNamed(doc) : AnnotsByName();
  if (annots) ChangeKnown(doc, *annots, known, options);
  MergeFDF(doc, fdf);
  Delete(doc, deleted, known);
}

}  // namespace qox::PDF
