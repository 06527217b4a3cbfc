/*
 * Builds the shapes of a chart from a path, a fill and a line, and hands them to the drawing if
 * something of them can be seen. The path has to be complete before SetFill, which measures it for
 * gradients; SetLine follows, and AddShape takes the finished shape. Markers are stated as points
 * between -1 and 1 around their middle, mostly, and scaled by half of their size.
 */
#include "layout/paginate/charts/parts/ChartPaint.h"

#include <algorithm>
#include <array>

namespace qox::Layout {
namespace {

using Kind = ChartMarker::Kind;

// The smallest box around the points, over which a gradient is stretched; without points, an empty
// one.
Area FindBounds(const std::vector<Vec>& points) {
  if (points.empty()) return {};
  const auto [left, right] = std::ranges::minmax(points, {}, &Vec::x);
  const auto [top, bottom] = std::ranges::minmax(points, {}, &Vec::y);
  return {left.x, top.y, right.x - left.x, bottom.y - top.y};
}

// Middle and offset are rounded apart, so that equal markers have the same form wherever they
// stand. With a half of 50, the point {-1, 1} lies 50 to the left of the middle and 50 below it.
void AddLines(Shape& shape, Vec middle, double half, std::span<const std::array<Point, 2>> lines) {
  for (const auto& [from, to] : lines) {
    shape.MoveTo(middle + ToPlace(from * half));
    shape.LineTo(middle + ToPlace(to * half));
  }
}

// Needs at least one corner, as the path begins there. Closing it draws the last side.
void AddCorners(Shape& shape, Vec middle, double half, std::span<const Point> corners) {
  shape.MoveTo(middle + ToPlace(corners[0] * half));
  for (const Point corner : corners.subspan(1)) shape.LineTo(middle + ToPlace(corner * half));
  shape.Close();
}

// Signs that are only lines, in halves of the size of the marker
using Lines = std::vector<std::array<Point, 2>>;
// Gives an empty list for the other kinds, by which DrawMarkers knows that it has to draw an area.
// The lists are static, so the reference stays valid.
const Lines& GetLines(Kind kind) {
  static const Lines cross{{{{-1, -1}, {1, 1}}}, {{{-1, 1}, {1, -1}}}}, plus{{{{-1, 0}, {1, 0}}}, {{{0, -1}, {0, 1}}}},
      star{{{{-1, -1}, {1, 1}}}, {{{-1, 1}, {1, -1}}}, {{{0, -1}, {0, 1}}}}, none;
  return kind == Kind::cross ? cross : kind == Kind::plus ? plus : kind == Kind::star ? star : none;
}

void AddArea(Shape& shape, Kind kind, Vec middle, double half) {
  constexpr double kFlat = 0.3;     // the height of dashes, in parts of their length
  // Divided by `half` below and multiplied by it in AddCorners, this is a limit in units. With a
  // half of 50, 20 / 50 = 0.4 exceeds 0.3 and gives 20 units above and below the middle; with 100,
  // 0.3 holds and gives 30.
  constexpr double kThinnest = 20;  // of half of it
  if (kind == Kind::diamond)
    AddCorners(shape, middle, half, std::array<Point, 4>{{{0, -1}, {1, 0}, {0, 1}, {-1, 0}}});
  else if (kind == Kind::triangle)
    AddCorners(shape, middle, half, std::array<Point, 3>{{{0, -1}, {1, 1}, {-1, 1}}});
  else if (kind == Kind::square)
    AddCorners(shape, middle, half, std::array<Point, 4>{{{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}});
  else if (kind == Kind::circle)
    shape.AddCircle(middle, ToPlace({half, 0}).x);
  else if (kind == Kind::dash || kind == Kind::dot) {
    // Short lines, of which dots begin at their place, as office programs have them
    const double left = kind == Kind::dash ? -1 : 0, right = left + 2, thick = std::max(kFlat, kThinnest / half);
    AddCorners(shape, middle, half,
               std::array<Point, 4>{{{left, -thick}, {right, -thick}, {right, thick}, {left, thick}}});
  }
}

}  // namespace

// Reads the points of the shape, so a path that is added later would not count for the box of the
// gradient. The plain color is set beside a gradient too.
void SetFill(Shape& shape, const ChartFill& fill) {
  shape.fill = fill.color;
  if (!fill.gradient) return;
  const ChartGradient& gradient = *fill.gradient;
  shape.fill_gradient = std::make_shared<const Gradient>(
      Gradient::CreateGradientFromBox(gradient.angle, FindBounds(shape.points), gradient.type, gradient.stops));
}

void SetLine(Shape& shape, const ChartLine& line) {
  // Leaves the stroke of the shape as it was.
  if (!line.IsSeen()) return;
  shape.stroke = line.color, shape.width = line.width;
  shape.cap = line.cap, shape.join = line.join, shape.dashes = line.dashes;
}

void AddShape(Drawing& drawing, Shape shape) {
  // The highest byte of a color is its opacity, so the shift tells whether fill or stroke has any.
  // A gradient counts whatever the plain color is.
  if (!shape.points.empty() && ((shape.fill | shape.stroke) >> 24 || shape.fill_gradient))
    drawing.AddShape(std::make_shared<const Shape>(std::move(shape)));
}

void DrawLine(Drawing& drawing, Point from, Point to, const ChartLine& line) {
  if (!line.IsSeen()) return;
  Shape shape;
  shape.MoveTo(ToPlace(from));
  shape.LineTo(ToPlace(to));
  SetLine(shape, line);
  AddShape(drawing, std::move(shape));
}

// A negative size stands for a marker of the same extent in other colors: -100 gives a half of 50,
// as 100 does.
void DrawMarkers(Drawing& drawing, const ChartMarker& marker, std::span<const Point> middles) {
  if (marker.kind == Kind::none || marker.size == 0) return;
  const double half = std::abs(marker.size) / 2.0;
  Shape shape;
  if (const Lines& lines = GetLines(marker.kind); !lines.empty()) {
    for (const Point middle : middles) AddLines(shape, ToPlace(middle), half, lines);
    // Such signs have no area to fill, so without a visible line they take the color of the fill.
    SetLine(shape, marker.line.IsSeen() ? marker.line : ChartLine{marker.fill.color});
  } else {
    for (const Point middle : middles) AddArea(shape, marker.kind, ToPlace(middle), half);
    const bool is_negative = marker.size < 0;
    // Areas of negative size are white with a black line, whatever the marker states. The fill is
    // set after the loop, so a gradient runs across all markers together.
    SetFill(shape, is_negative ? ChartFill{0xFFFFFFFF, {}} : marker.fill);
    SetLine(shape, is_negative ? ChartLine{0xFF000000} : marker.line);
  }
  AddShape(drawing, std::move(shape));
}

}  // namespace qox::Layout
