#include "forms/fdf/merge/FDFUpdate.h"

#include <set>

#include "forms/fdf/merge/AnnotChanges.h"
#include "forms/fdf/merge/FDFMerge.h"
#include "pdf/annot/Annot.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

void DeleteMissing(const PDFDoc& doc, const Obj& annots, const AnnotsByName& known) {
  std::set<std::u16string> names;
  bool has_links = false, has_comments = annots.Size() == 0;
  for (size_t i = 0; i < annots.Size(); ++i) {
    const Annot::Type type = Annot(annots.GetAt(i)).GetType();
    names.insert(GetAnnotName(*annots.GetAt(i)));
    has_links |= type == Annot::e_link;
    has_comments |= type != Annot::e_link && type != Annot::e_widget && type != Annot::e_popup;
  }
  for (const auto& [name, it] : known) {
    const Annot::Type type = Annot(it.annot).GetType();
    const bool is_meant = type == Annot::e_link ? has_links : Annot(it.annot).IsMarkup() && has_comments;
    if (is_meant && !names.contains(name)) DeleteAnnot(doc, it);
  }
}

}  // namespace

void UpdateFromFDF(PDFDoc& doc, const FDF::FDFDoc& fdf) {
  if (const Obj* const annots = SDF::FindArray(&fdf.GetFDF(), N::Annots)) {
    const AnnotsByName known = FindAnnots(doc);
    ChangeAnnots(doc, *annots, known, false);
    DeleteMissing(doc, *annots, known);
  }
  MergeFDF(doc, fdf);
}

}  // namespace qox::PDF
