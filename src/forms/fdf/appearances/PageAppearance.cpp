/*
 * Builds the form of a page in a scratch document and imports it into the annotation's document as
 * an appearance, unless the page has no contents or an equal appearance is already there.
 */
#include "forms/fdf/appearances/PageAppearance.h"

#include "pdf/annot/PageForm.h"
#include "sdf/doc/Document.h"
#include "sdf/import/Import.h"

namespace qox::FDF {

using SDF::Obj;

void ShowPage(PDF::Page page, PDF::Annot annot, PDF::Annot::State state, const char* name) {
  if (!page.GetContents()) return;
  PDF::PDFDoc scratch;
  Obj& form = CreatePageForm(page, scratch);
  const Obj* const old = annot.GetAppearance(state, name);
  SDF::EqualityOptions options;
  if (old && old->IsEqualValue(&form, true, options)) return;
  annot.SetAppearance(*SDF::ImportObj(annot.GetSDFObj()->RequireDoc(), &form, true), state, name);
}

}  // namespace qox::FDF
