/*
 * Creates popup annotations, links them to the annotation that they belong to and tells whether
 * they are open, which they are not as long as /Open is absent.
 */
#include "annots/notes/Popup.h"

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

Popup Popup::Create(SDF::Document& doc, const Rect& rect) {
  Popup popup(Annot::Create(doc, e_popup, rect).GetSDFObj());
  popup.SetFlag(e_print, false);
  return popup;
}

void Popup::SetParent(Annot parent) {
  SDF::Obj& dict = Dict();
  QOX_REQUIRE(parent.GetSDFObj(), "The value can't be NULL (0)");
  dict.PutCopy(SDF::N::Parent, *parent.GetSDFObj());
}

bool Popup::IsOpen() const {
  const SDF::Obj* const open = Dict().FindObj(SDF::N::Open);
  return open && open->GetBool();
}

}  // namespace qox::PDF
