// The colours and the line of an object, ready to be drawn.
#pragma once

#include "ooxml/drawing/objects/DrawingObject.h"
#include "ooxml/shapes/Outline.h"

namespace qox::OOXML {

// A fill and where its colours come from. It lies in an object or in the theme, which must stay.
struct PaintedFill {
  const FlowFillProperties* fill = nullptr;
  ColorContext colors;
};

// What the object says comes before what its style says. `group` is the fill of the group around.
PaintedFill FindFillOf(const DrawingObject& object, const PaintedFill& group);

struct ShapeLook {
  Layout::Shape shape;  // without a path
  Arrow begin = Arrow::none, end = Arrow::none;

  bool IsSeen() const { return shape.fill >> 24 || shape.fill_gradient || shape.picture || shape.stroke >> 24; }
};
ShapeLook MakeLook(const DrawingObject& object, const PaintedFill& fill, Layout::Vec size);

}  // namespace qox::OOXML
