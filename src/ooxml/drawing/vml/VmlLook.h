// The colours and lines of VML shapes.
#pragma once

#include "io/opc/OfficePackage.h"
#include "io/schema/Node.h"
#include "ooxml/drawing/paint/FlowSolidFill.h"
#include "ooxml/shapes/Outline.h"

namespace qox::OOXML {

struct VmlLook {
  Layout::Shape shape;  // without a path
  Arrow begin = Arrow::none, end = Arrow::none;

  bool IsFilled() const { return shape.fill >> 24 || shape.fill_gradient || shape.picture; }
  bool IsStroked() const { return shape.stroke >> 24; }
};

// The look of a shape. Its type, which may be null, speaks where the shape is silent. The size is in points; pictures
// are those of the part that the shape lies in.
VmlLook ReadVmlLook(const XML::Node& shape, const XML::Node* type, Point size, const opc::Part* part,
                    const ColorContext& colors);

}  // namespace qox::OOXML
