/*
 * Builds the outlines of slices from Bézier curves and finds how far a box has to stand from a
 * place to touch it. GetDirection turns an angle into a way on the page, where y grows downwards,
 * and the other functions build on it.
 */
#include "layout/paginate/charts/round/Circle.h"

#include <numbers>

#include "layout/paginate/charts/parts/ChartPaint.h"

namespace qox::Layout {

namespace {

double ToRadians(double angle) { return std::fmod(angle, 360) * std::numbers::pi / 180; }

// From where the shape is already
void AddArc(Shape& shape, Point middle, double radius, double begin, double sweep) {
  // A curve spans at most 45 degrees, as one cubic follows a longer arc less closely. A sweep of
  // 100 makes three of 33.3. A negative sweep turns step and reach around, so the arc runs
  // backwards.
  const int pieces = static_cast<int>(std::ceil(std::abs(sweep) / 45));
  const double step = sweep / std::max(pieces, 1), reach = radius * 4 / 3 * std::tan(ToRadians(step) / 4);
  for (int i = 0; i < pieces; ++i) {
    const Point from = GetDirection(begin + i * step), to = GetDirection(begin + (i + 1) * step);
    shape.CurveTo(ToPlace(middle + from * radius + Point{-from.y, from.x} * reach),
                  ToPlace(middle + to * radius - Point{-to.y, to.x} * reach), ToPlace(middle + to * radius));
  }
}

}  // namespace

Point GetDirection(double angle) { return {std::sin(ToRadians(angle)), -std::cos(ToRadians(angle))}; }

Shape MakeSector(Point middle, double inner, double outer, double begin, double sweep) {
  const bool is_whole = sweep > 359.99;
  const auto get_place = [&](double radius, double angle) { return ToPlace(middle + GetDirection(angle) * radius); };
  Shape shape;
  shape.MoveTo(get_place(outer, begin));
  AddArc(shape, middle, outer, begin, sweep);
  if (is_whole) shape.Close();
  if (inner > 0) {
    is_whole ? shape.MoveTo(get_place(inner, begin + sweep)) : shape.LineTo(get_place(inner, begin + sweep));
    // The inner arc runs against the outer one, so the hole stays open under a nonzero winding
    // rule, too.
    AddArc(shape, middle, inner, begin + sweep, -sweep);
  } else if (!is_whole) {
    shape.LineTo(ToPlace(middle));
  }
  if (inner > 0 || !is_whole) shape.Close();
  return shape;
}

Point GetWayToBox(Vec size, double angle) {
  const Point out = GetDirection(angle);
  const double across = std::abs(out.x), down = std::abs(out.y);
  // The nearer side ends the way: for a box of 200 by 100, the angle 90 gives 100 to the right,
  // and 45 gives 50 right and 50 up.
  const double to_side = across > 0 ? size.x / 2.0 / across : INFINITY,
               to_top = down > 0 ? size.y / 2.0 / down : INFINITY;
  return out * std::min(to_side, to_top);
}

}  // namespace qox::Layout
