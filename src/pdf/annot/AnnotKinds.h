// What each kind of annotation does in its own way. The packages that know the kinds lie above this one: the table of
// their functions stands in forms/pages/Kinds.cpp.
#pragma once

#include <functional>

#include "pdf/annot/AppearanceStream.h"

namespace qox::PDF {

// Null: this kind does nothing of its own.
struct AnnotKind {
  void (*refresh)(Annot annot, const RefreshOptions& options) = nullptr;  // draws its look anew
  void (*resize)(Annot annot, const Rect& rect) = nullptr;
  bool turns_itself = false;  // its look follows its rotation without being asked
};

const AnnotKind& GetAnnotKind(Annot::Type type);

// Nothing happens to kinds that have no look of their own.
void RefreshAppearance(Annot annot, const RefreshOptions& options = {});
void Resize(Annot annot, const Rect& rect);

// What a page shows of an annotation: a form, or null, and the rectangle that it fills.
struct ShownLook {
  SDF::Obj* form = nullptr;
  Rect rect;
};
// Without a look of its own, the annotation gets one in the document that is handed out, and stays as it is.
ShownLook GetShownLook(Annot annot, const std::function<SDF::SDFDoc&()>& get_scratch);

// The rectangle as it was before the look was turned.
Rect GetUprightRect(const Annot& annot);
// Turns the look around its middle, counter-clockwise, and the rectangle grows around it. Without a look, one is made.
void RotateAppearance(Annot annot, double degrees);

}  // namespace qox::PDF
