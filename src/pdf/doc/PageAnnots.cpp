// The annotations of a page, as far as they concern the page.
#include <cmath>

#include "base/core/Exception.h"
#include "pdf/doc/Page.h"
#include "sdf/doc/SDFDoc.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// Runs the same test that Page makes of its own dictionary. The cast is there because that
// constructor takes a plain pointer.
bool IsAnnot(const Obj* annot) { return Page(const_cast<Obj*>(annot)).IsValid(); }

bool HasType(const Obj& annot, N type) {
  const Obj* subtype = annot.FindObj(N::Subtype);
  return subtype && subtype->IsName(type);
}

// Form fields and screens keep their rotation with what describes their looks.
void Rotate(Obj& annot, double degrees) {
  Obj* holder = &annot;
  N key = N::Rotate;
  // For these two the angle is /R in /MK, which is made here when it is missing or no dictionary.
  if (HasType(annot, N::Widget) || HasType(annot, N::Screen)) {
    holder = annot.FindObj(N::MK);
    if (!holder || !holder->IsDict()) holder = annot.PutDict(N::MK);
    key = N::R;
  }
  const Obj* old = holder->FindObj(key);
  // Adds to the angle that is there: 270 and 180 make 450, of which fmod leaves 90.
  const double angle = std::fmod(degrees + (old ? old->GetNumber() : 0), 360);
  // 270 and 90 make a full turn, and the key goes.
  if (AlmostEqual(angle, 0))
    holder->Erase(key);
  else
    holder->PutNumber(key, angle);
}

}  // namespace

Obj* Page::GetAnnots() const { return IsValid() ? mp_leaf_node->FindObj(N::Annots) : nullptr; }

uint32_t Page::GetNumAnnots() const {
  const Obj* annots = GetAnnots();
  return annots && annots->IsArray() ? static_cast<uint32_t>(annots->Size()) : 0;
}

Obj* Page::GetAnnot(uint32_t index) const {
  const Obj* annots = GetAnnots();
  return annots && index < annots->Size() ? annots->GetAt(index) : nullptr;
}

void Page::CountAnnots(uint32_t* links, uint32_t* others) const {
  for (uint32_t i = 0, count = GetNumAnnots(); i < count; ++i) {
    // Inside the loop, so that the count goes on behind a damaged annotation.
    try {
      const Obj* annot = GetAnnot(i);
      if (!IsAnnot(annot) || HasType(*annot, N::Popup)) continue;
      // Adds to what the counters hold: the caller has to set them first.
      ++*(HasType(*annot, N::Link) ? links : others);
    } catch (const Common::Exception&) {  // a damaged one is none
    }
  }
}

void Page::ScaleAnnots(double factor) {
  for (uint32_t i = 0, count = GetNumAnnots(); i < count; ++i) {
    Obj* annot = GetAnnot(i);
    if (!IsAnnot(annot)) continue;
    Obj* place = annot->FindObj(N::Rect);
    if (!place || !place->IsArray() || place->Size() != 4) continue;
    Rect rect;
    rect.Attach(place);
    rect.Normalize();
    // Scaled about the origin: with a factor of 2, 10 20 30 40 becomes 20 40 60 80.
    annot->PutRect(N::Rect, rect.x1 * factor, rect.y1 * factor, rect.x2 * factor, rect.y2 * factor);
  }
}

void Page::AnnotInsert(uint32_t position, Obj* annot, bool rotate_with_page) {
  if (!IsAnnot(annot)) return;
  Obj* annots = GetAnnots();
  if (!annots || !annots->IsArray()) {
    annots = mp_leaf_node->GetDoc()->CreateIndirectArray();
    mp_leaf_node->Put(N::Annots, annots);
  }
  // Only an indirect page can be referred to from a second place.
  if (mp_leaf_node->IsIndirect()) annot->Put(N::P, mp_leaf_node);
  const auto turns = static_cast<uint32_t>(GetRotation());
  // The enumerator counts quarter turns: three_quarters is 3 and gives 270. This comes before
  // InsertCopy, so that what enters the array has the angle and /P.
  if (rotate_with_page && turns) Rotate(*annot, turns * 90);
  annots->InsertCopy(position, *annot);
}

// Its pop-up goes with it, unless another annotation has the same one.
void Page::AnnotRemove(Obj* annot) {
  Obj* annots = GetAnnots();
  if (!annot || !annots) return;
  Obj* popup = annot->FindObj(N::Popup);
  size_t found = SIZE_MAX;
  for (size_t i = 0, count = annots->Size(); i < count; ++i) {
    const Obj* other = annots->GetAt(i);
    if (other->IsEqual(annot)) {
      // No break here: an annotation that shares the pop-up may stand behind this one.
      found = i;
    } else if (popup && IsAnnot(other)) {
      const Obj* others_popup = other->FindObj(N::Popup);
      if (others_popup && others_popup->IsEqual(popup)) popup = nullptr;
    }
  }
  if (found != SIZE_MAX) {
    annot->Erase(N::P);
    annot->Erase(N::Rotate);
    annots->EraseAt(found);
  }
  // A pop-up with a /Popup of its own stays, so the call goes no deeper than one level.
  if (popup && IsAnnot(popup) && !popup->FindObj(N::Popup)) AnnotRemove(popup);
}

void Page::AnnotRemove(uint32_t index) {
  // Erases the array's element only: the pop-up, /P and /Rotate stay as they are.
  if (Obj* annots = GetAnnots()) annots->EraseAt(index);
}

}  // namespace qox::PDF
