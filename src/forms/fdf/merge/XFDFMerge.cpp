/*
 * Reads XFDF as FDF data and merges these into a document. Names are checked first, unless Force
 * is set, and repeated annotations are dropped from the data, both before the document is touched.
 * Then annotations and widgets that it knows are changed, the merger runs for the whole data, and
 * the deletions come last. KnownAnnots is shared by the changes and the deletions, so both mean
 * the same annotations by a name.
 */
#include "forms/fdf/merge/XFDFMerge.h"

#include <set>

#include "base/core/Exception.h"
#include "forms/fdf/merge/AnnotChanges.h"
#include "forms/fdf/merge/FDFMerge.h"
#include "forms/fdf/merge/WidgetChanges.h"
#include "forms/fdf/xfdf/XFDF.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// Names must be unique over all pages here, while EraseRepeated compares them page by page.
// Pop-ups need no name.
void CheckNames(const Obj& annots) {
  std::set<std::u16string> names;
  for (size_t i = 0; i < annots.Size(); ++i) {
    if (SDF::HasName(annots.GetAt(i), N::Subtype, N::Popup)) continue;
    const UString name = SDF::FindText(annots.GetAt(i), N::NM);
    QOX_REQUIRE_AS(
        "!name.Empty()", !name.Empty(),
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

// Of several with the same name on a page only the last one stays. Their pop-ups stand before them.
void EraseRepeated(Obj& annots) {
  std::set<std::pair<double, std::u16string>> names;
  std::set<const Obj*> popups;  // of those that went
  // Going backwards meets the last of a name first, which stays, and erasing at i doesn't move the
  // entries still to come. A pop-up is reached after its annotation, when it is known whether that
  // one went.
  for (size_t i = annots.Size(); i-- > 0;) {
    const Obj* const annot = annots.GetAt(i);
    const bool is_popup = SDF::HasName(annot, N::Subtype, N::Popup);
    const UString name = SDF::FindText(annot, N::NM);
    // Annotations without a page share the number -1, so they can repeat each other. Those without
    // a name stay.
    const Obj* const page = SDF::FindNumber(annot, "Page");
    if (is_popup ? !popups.contains(annot)
                 : name.Empty() || names.emplace(page ? page->GetNumber() : -1, name.Body()).second)
      continue;
    if (!is_popup) popups.insert(SDF::FindDict(annot, N::Popup));
    annots.EraseAt(i);
  }
}

// Whether the merger knows all annotations that the data speak of, by their pages
bool NamesPages(const FDF::FDFDoc& fdf, const Obj& annots) {
  if (SDF::FindDict(fdf.FindFDF(), "PDFInfo")) return false;  // which describes widgets
  for (size_t i = 0; i < annots.Size(); ++i) {
    // One entry without a page, or with a negative one, is enough for false. MergeXFDF then tells
    // KnownAnnots so by its second argument.
    const Obj* const page = SDF::FindNumber(annots.GetAt(i), "Page");
    if (!page || !(page->GetNumber() >= 0)) return false;
  }
  return true;
}

}  // namespace

MergeXFDFOptions::MergeXFDFOptions(OptionsBase& options) {
  // Pairs each option name with the member it sets. An absent option leaves the default, and a
  // value that isn't a bool throws, such as the number 1.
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
  // Must come before EraseRepeated, which would remove the duplicates that are to be reported.
  if (annots && !options.force) CheckNames(*annots);
  if (annots) EraseRepeated(*annots);
  AppearanceSources none;
  FDFMerger merger(doc, fdf, none, true);
  // Deletions name annotations without a page, so they need the same wider knowledge as data that
  // lack pages.
  KnownAnnots known(doc, !deleted.empty() || (annots && !NamesPages(fdf, *annots)));
  if (annots) {
    ChangeAnnots(doc, *annots, known, merger, options.any_angle);
    ChangeWidgets(doc, fdf, known);
  }
  merger.Run();
  known.Delete(deleted);
}

}  // namespace qox::PDF
