// The outlines of VML shapes, as they or their types state them.
#pragma once

#include "ooxml/shapes/Geometry.h"
#include "ooxml/shapes/VmlValues.h"

namespace qox::OOXML {

// A place inside a page or a group, in its units
struct VmlFrame {
  Point corner, size;
};

// The geometry of v:shape or v:shapetype; null when it has no path.
std::shared_ptr<const Geometry> ReadVmlGeometry(const XML::Node& shape);

// What formulas ask about the shape that they belong to
struct VmlFacts {
  bool is_stroked = true, is_filled = true;
  double line_width = 0;  // in points
  Point size;
};
std::vector<double> ReadVmlAdjustments(const XML::Node& shape, const XML::Node* type, const VmlFacts& facts);

// The geometry of v:line, v:curve and v:polyline, which name points instead of a size. `frame` becomes the area where
// these lie. Null for other elements.
std::shared_ptr<const Geometry> ReadVmlPoints(const XML::Node& shape, VmlUnits units, VmlFrame& frame);

// The geometry of v:arc
std::shared_ptr<const Geometry> ReadVmlArc(const XML::Node& arc, Point size);

}  // namespace qox::OOXML
