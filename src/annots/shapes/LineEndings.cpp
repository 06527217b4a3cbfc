/*
 * Draws what one end of a line carries and measures the room that the line and its ending take.
 * The vector from the other point to the end gives the direction, and from it come a vector along
 * the line and one across. Most shapes become a list of corners, drawn as one path with the shared
 * paint; the circle is an ellipse of its own. A line with two endings takes two calls with the
 * points swapped.
 */
#include "annots/shapes/LineEndings.h"

#include <cmath>

#include "annots/PointArray.h"
#include "base/text/EnumNames.h"

namespace qox::PDF {
namespace {

struct Outline {
  std::vector<Point> points;
  bool is_closed = false;
};

// The shapes have a size of 3 line widths, those of arrows are half as large again, and their barbs leave the line at
// 30 degrees. `way` has a length of 1, and `across` is `way` turned to the left.
Outline GetOutline(LineEnding ending, Point end, Point way, Point across, double size, double width) {
  // The half opening of an arrow has a tangent of 1 / sqrt(3), hence the 30 degrees. With a width
  // of 2 the size is 6, the spread 9 and the barb 15.6, so each side is 18 long.
  const Point barb = way * std::sqrt(3) * (1.5 * size), spread = across * (1.5 * size);
  const Point beyond = end + way * width;  // the tips of arrows that point backwards
  switch (ending) {
    case LineEnding::square:
      return {{{end.x - size, end.y - size},
               {end.x + size, end.y - size},
               {end.x + size, end.y + size},
               {end.x - size, end.y + size}},
              true};
    case LineEnding::diamond:
      return {{{end.x - size, end.y}, {end.x, end.y + size}, {end.x + size, end.y}, {end.x, end.y - size}}, true};
    case LineEnding::open_arrow:
    case LineEnding::closed_arrow:
      return {{end - barb + spread, end, end - barb - spread}, ending == LineEnding::closed_arrow};
    case LineEnding::reversed_open_arrow:
    case LineEnding::reversed_closed_arrow:
      return {{beyond + barb + spread, beyond, beyond + barb - spread}, ending == LineEnding::reversed_closed_arrow};
    case LineEnding::butt:
      return {{end - across * size, end + across * size}};
    case LineEnding::slash: {
      // Leans 60 degrees from the line: 2.6 sizes across it and 1.5 along it make a half of 3
      // sizes.
      const Point half = spread * std::sqrt(3) + way * (1.5 * size);
      return {{end + half, end - half}};
    }
    default:
      return {};
  }
}

void DrawOutline(const Outline& outline, ShapePaint& paint, ElementBuilder& builder) {
  builder.PathBegin();
  ElementBuilderImpl& path = builder.Path();
  // Needs at least one point; DrawLineEnding() returns earlier when there is none.
  path.MoveTo(outline.points[0].x, outline.points[0].y);
  for (size_t i = 1; i < outline.points.size(); ++i) path.LineTo(outline.points[i].x, outline.points[i].y);
  if (outline.is_closed) path.ClosePath();
  paint.Draw(builder.PathEnd(), true, outline.is_closed && paint.HasFill());
}

}  // namespace

LineEnding ReadLineEnding(const SDF::Obj* name) {
  return name ? static_cast<LineEnding>(kLineEndingStyles.GetType(name->GetName())) : LineEnding::none;
}
const char* GetLineEndingName(LineEnding ending) { return kLineEndingStyles.GetName(static_cast<int32_t>(ending)); }

Rect DrawLineEnding(Point from, Point end, LineEnding ending, ShapePaint& paint, ElementBuilder& builder) {
  const double width = paint.Border().width, size = 3 * std::max(width, 1.);
  // Points that coincide would divide by zero. With this least length both vectors become zero
  // instead.
  const double length = std::max(Length(end - from), 1. / 72);
  const Point way = (end - from) * (1 / length), across{-way.y, way.x};
  Rect box = BoxAround({from, end});
  if (ending == LineEnding::none) {
    AddPoint(box, end + across * (width / 2));
    AddPoint(box, end - across * (width / 2));
    return box;
  }
  if (ending == LineEnding::circle) {
    const double radius = size + width / 2;
    paint.Draw(builder.CreateEllipse(end.x, end.y, size, size), true, paint.HasFill());
    AddPoint(box, {end.x - radius, end.y - radius});
    AddPoint(box, {end.x + radius, end.y + radius});
    return box;
  }
  const Outline outline = GetOutline(ending, end, way, across, size, width);
  if (outline.points.empty()) return box;
  DrawOutline(outline, paint, builder);
  Rect ink = BoxAround(outline.points);
  // The miters of the tips stick out by the width of the line.
  const bool has_tip = ending != LineEnding::square && ending != LineEnding::butt && ending != LineEnding::slash;
  // At a tip of 60 degrees the miter reaches (width / 2) / sin(30 degrees), which is the whole
  // width.
  ink.Inflate(has_tip ? width : width / 2, has_tip ? width : width / 2);
  Join(box, ink);
  return box;
}

void ShortenForEndings(Point& start, Point& end, double width, LineEnding at_start, LineEnding at_end) {
  const double length = Length(end - start);
  // Written so that a length that isn't a number returns too. In a line shorter than two widths
  // the points could pass each other.
  if (!(length > 0) || 2 * width > length) return;
  // From 100 to 0 with a width of 2 the step is -2, so wide endings move the points to 98 and 2.
  const Point step = (end - start) * (width / length);
  if (IsWide(at_start)) start = start + step;
  if (IsWide(at_end)) end = end - step;
}

}  // namespace qox::PDF
