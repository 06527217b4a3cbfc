/*
 * Builds on the merge: annotations that the data match are changed, those that they lack are
 * deleted, and the new ones are added last. One merger serves all steps, so changing, deleting and
 * inserting rest on the same pairing.
 */
#include "forms/fdf/merge/FDFUpdate.h"

#include "forms/fdf/merge/AnnotChanges.h"
#include "forms/fdf/merge/FDFMerge.h"
#include "forms/fdf/merge/WidgetChanges.h"
#include "pdf/annot/Annot.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

void DeleteMissing(const Obj& annots, const FDFMerger& merger, KnownAnnots& known) {
  bool has_links = false, has_widgets = false, has_comments = annots.Size() == 0;
  for (size_t i = 0; i < annots.Size(); ++i) {
    const Annot::Type type = Annot(annots.GetAt(i)).GetType();
    has_links |= type == Annot::e_link;
    has_widgets |= type == Annot::e_widget;
    // A pop-up alone doesn't count as a comment. Data with a single link let missing links go, but
    // leave widgets and comments alone.
    has_comments |= type != Annot::e_link && type != Annot::e_widget && type != Annot::e_popup;
  }
  // Collected first, as Delete is called on the very object whose map is being walked.
  std::vector<KnownAnnots::Place> missing;
  for (const auto& [name, place] : known.GetAll()) {
    const Annot annot(place.annot);
    const Annot::Type type = annot.GetType();
    // A widget without a field, or of one without a type, has no place in FDF documents.
    const Field field(type == Annot::e_widget ? place.annot : nullptr);
    const bool has_field =
        type == Annot::e_widget && field.FindAttribute(N::FT) && !field.GetName().Empty() && !IsSigned(field);
    const bool is_meant = type == Annot::e_link     ? has_links
                          : type == Annot::e_widget ? has_widgets && has_field
                                                    : annot.IsMarkup() && has_comments;
    if (is_meant && !merger.Knows(*place.annot)) missing.push_back(place);
  }
  known.Delete(missing);
}

}  // namespace

void UpdateFromFDF(PDFDoc& doc, const FDF::FDFDoc& fdf, AppearanceSources& appearances) {
  // Must come before the changes: the pairing compares place and text, which they can alter.
  FDFMerger merger(doc, fdf, appearances);
  // Without a list nothing is changed or deleted, unlike with an empty one.
  if (const Obj* const annots = SDF::FindArray(&fdf.GetFDF(), N::Annots)) {
    KnownAnnots known(doc);
    ChangeAnnots(doc, *annots, known, merger, false);
    ChangeWidgets(doc, fdf, known);
    TakeSignatureAppearances(doc, *annots, known, merger);
    DeleteMissing(*annots, merger, known);
  }
  merger.Run();
}

}  // namespace qox::PDF
