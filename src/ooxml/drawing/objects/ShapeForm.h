// The form of an object, whatever its size. It needs the file no longer.
#pragma once

#include "ooxml/drawing/objects/DrawingObject.h"
#include "ooxml/shapes/Outline.h"

namespace qox::OOXML {

struct ShapeForm {
  std::shared_ptr<const Geometry> geometry;
  std::vector<double> adjustments;

  Outline GetOutline(Point size) const { return Evaluate(*geometry, size, adjustments); }  // in points
};
ShapeForm FindForm(const DrawingObject& object);  // a rectangle, unless it says something else

}  // namespace qox::OOXML
