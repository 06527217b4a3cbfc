// Strokes of fixed pages. Their lengths are multiples of the thickness, and each end of a line has a form of its own.
#pragma once

#include "graphics/vector/PathStorage.h"
#include "graphics/vector/StrokeGeometry.h"
#include "io/schema/Node.h"

namespace qox::XPS {

struct XpsPen {
  double thickness = 1;
  LineCap start = LineCap::butt, end = LineCap::butt, dash = LineCap::butt;
  LineJoin join = LineJoin::miter_or_bevel;
  double miter_limit = 10;
  std::vector<double> dashes{};  // in pairs with gaps
  double offset = 0;

  bool IsVisible() const noexcept { return thickness > 1e-5; }
  // Content has one form for all ends of lines, and no triangles.
  bool NeedsOutline() const noexcept;
};

// Lines with more dashes than anybody could see are solid.
XpsPen ReadPen(const XML::Node& path, const PathStorage& outline);

// The operators that set it, for lengths that grow by the scale
std::string GetOperators(const XpsPen& pen, double scale);

// What the stroke covers, to be filled by the non-zero rule. A unit is shown as large as the scale says.
PathStorage GetOutline(const PathStorage& path, const XpsPen& pen, double scale);

}  // namespace qox::XPS
