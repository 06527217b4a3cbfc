// What each kind of annotation does in its own way. The packages that know the kinds lie above this one: the table of
// their functions stands in forms/pages/Kinds.cpp.
#pragma once

#include <functional>

#include "pdf/annot/AppearanceStream.h"

namespace qox::PDF {

// Null: this kind does nothing of its own.
struct AnnotKind {
  void (*refresh)(Annot annot, const RefreshOptions& options) = nullptr;  // draws its appearance anew
  void (*resize)(Annot annot, const Rect& rect) = nullptr;
  bool turns_itself = false;  // its appearance follows its rotation without being asked
};

const AnnotKind& GetAnnotKind(Annot::Type type);

// Nothing happens to kinds that have no appearance of their own.
void RefreshAppearance(Annot annot, const RefreshOptions& options = {});
void Resize(Annot annot, const Rect& rect);

// What a page shows of an annotation: a form, or null, and the rectangle that it fills.
struct ShownAppearance {
  SDF::Obj* form = nullptr;
  Rect rect;
};
// Without an appearance of its own, the annotation gets one in the document that is handed out, and stays as it is.
ShownAppearance GetShownAppearance(Annot annot, const std::function<SDF::Document&()>& get_scratch);

// The rectangle as it was before the appearance was turned.
Rect GetUprightRect(const Annot& annot);
// Turns the appearance around its middle, counter-clockwise, and the rectangle grows around it. Without an appearance,
// one is made.
void RotateAppearance(Annot annot, double degrees);

}  // namespace qox::PDF
