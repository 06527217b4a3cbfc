// The colours and lines of VML shapes.
#pragma once

#include "io/schema/Node.h"
#include "ooxml/shapes/Outline.h"

namespace qox::OOXML {

struct VmlLook {
  Layout::Shape shape;  // without a path
  Arrow begin = Arrow::none, end = Arrow::none;

  bool IsFilled() const { return shape.fill >> 24 || shape.fill_gradient; }
  bool IsStroked() const { return shape.stroke >> 24; }
};

// What the shape doesn't say, its type does; null: it has none. The size is in points.
VmlLook ReadVmlLook(const XML::Node& shape, const XML::Node* type, Point size);

}  // namespace qox::OOXML
