// The annotations of a page, as far as they concern the page.
#include <cmath>

#include "base/core/Exception.h"
#include "pdf/annot/Annot.h"
#include "pdf/doc/Page.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

bool IsAnnot(const Obj* annot) { return Annot(const_cast<Obj*>(annot)).IsValid(); }

// What annotations have on their page inside of /Rect: areas, points, the lines of text boxes, and room at the borders.
constexpr const char* kPlaces[] = {"QuadPoints", "L", "Vertices", "InkList", "CL", "RD"};

// Numbers are scaled in the array itself and in arrays directly inside it, as /InkList has its
// strokes. The nested call passes false, so it goes no deeper, and even an array that contains
// itself comes to an end.
void ScalePlace(Obj& place, double factor, bool has_strokes = true) {
  for (size_t i = 0; i < place.Size(); ++i) {
    Obj& part = *place.GetAt(i);
    if (part.IsNumber())
      place.Replace(i, new SDF::Number(part.GetNumber() * factor));
    else if (part.IsArray() && has_strokes)
      ScalePlace(part, factor, false);
  }
}

// The annotation itself is passed over, since its own /Popup would always match.
bool HasOtherWithPopup(const Obj& annots, const Obj& annot, const Obj& popup) {
  for (size_t i = 0, count = annots.Size(); i < count; ++i) {
    const Obj* const other = annots.GetAt(i);
    if (other->IsEqual(&annot) || !IsAnnot(other)) continue;
    const Obj* const others_popup = other->FindObj(N::Popup);
    if (others_popup && others_popup->IsEqual(&popup)) return true;
  }
  return false;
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

// Adds to the counters without resetting them, so the caller sets both beforehand. The try is
// inside the loop: an annotation that throws is left out, and the count goes on with the next.
void Page::CountAnnots(uint32_t* links, uint32_t* others) const {
  for (uint32_t i = 0, count = GetNumAnnots(); i < count; ++i) {
    try {
      const Obj* annot = GetAnnot(i);
      if (!IsAnnot(annot) || SDF::HasName(annot, N::Subtype, N::Popup)) continue;
      ++*(SDF::HasName(annot, N::Subtype, N::Link) ? links : others);
    } catch (const Common::Exception&) {  // a damaged one is none
    }
  }
}

// Scales about the origin: with a factor of 2, a /Rect of 10 10 50 30 becomes 20 20 100 60. The
// places inside it take the same factor, or they would no longer fit the rectangle.
void Page::ScaleAnnots(double factor) {
  for (uint32_t i = 0, count = GetNumAnnots(); i < count; ++i) {
    Annot annot(GetAnnot(i));
    if (!annot.IsValid()) continue;
    for (const char* const key : kPlaces)
      if (Obj* const place = SDF::FindArray(annot.GetSDFObj(), key)) ScalePlace(*place, factor);
    const SDF::RectArray rect = annot.GetRect();
    if (rect.mp_rect)  // not a damaged one
      annot.SetRect({rect.x1 * factor, rect.y1 * factor, rect.x2 * factor, rect.y2 * factor});
  }
}

void Page::AnnotInsert(uint32_t position, Obj* annot, bool rotate_with_page) {
  if (!IsAnnot(annot)) return;
  Obj* annots = GetAnnots();
  if (!annots || !annots->IsArray()) {
    // An /Annots that isn't an array is replaced by a new one, too.
    annots = mp_leaf_node->RequireDoc().CreateIndirectArray();
    mp_leaf_node->Put(N::Annots, annots);
  }
  // /P is a reference to the page, which only an indirect object can have. Like the rotation
  // below, it is set before InsertCopy, so that what goes into the list has it.
  if (mp_leaf_node->IsIndirect()) annot->Put(N::P, mp_leaf_node);
  const auto turns = static_cast<uint32_t>(GetRotation());
  if (rotate_with_page && turns) {
    Annot turned(annot);
    // Each quarter turn of the page adds 90 degrees, and fmod keeps the sum below 360: 300 on a
    // page turned once gives 390, so 30.
    turned.SetRotation(std::fmod(turned.GetRotationInternal() + turns * 90, 360));
  }
  annots->InsertCopy(position, *annot);
}

size_t Page::FindAnnot(const Obj& annot) const {
  const Obj* const annots = GetAnnots();
  if (!annots || !annots->IsArray()) return SIZE_MAX;
  const Obj* const owner = annot.GetIndirect();
  // The list usually has references, while the caller may hold the dictionary they lead to. Then
  // the indirect object is searched for. An annotation that merely lies within some other object
  // is searched for as it is.
  const bool is_value = owner && owner->GetDirect(false) == &annot;  // it stands for its object
  return annots->GetObjIndex(is_value ? owner : &annot);
}

// Its pop-up goes with it, unless another annotation has the same one.
void Page::AnnotRemove(Obj* annot) {
  Obj* annots = GetAnnots();
  if (!annot || !annots) return;
  Obj* popup = annot->IsDict() ? annot->FindObj(N::Popup) : nullptr;  // a damaged file may list anything
  // This is settled while the annotation is still in the list and has its /Popup; a shared pop-up
  // must stay for the others.
  if (popup && HasOtherWithPopup(*annots, *annot, *popup)) popup = nullptr;
  if (const size_t found = FindAnnot(*annot); found != SIZE_MAX) {
    if (annot->IsDict()) {
      annot->Erase(N::P);
      annot->Erase(N::Rotate);
    }
    annots->EraseAt(found);
  }
  // A pop-up that has a /Popup itself is left alone, so the call goes one level deep and pop-ups
  // that point at each other can't keep it going.
  if (popup && IsAnnot(popup) && !popup->FindObj(N::Popup)) AnnotRemove(popup);
}

// Takes out just the list entry: /P, /Rotate and the pop-up stay, unlike in the removal by object.
void Page::AnnotRemove(uint32_t index) {
  if (Obj* annots = GetAnnots()) annots->EraseAt(index);
}

}  // namespace qox::PDF
