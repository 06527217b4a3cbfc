// Outlines as shapes on a page, with arrows at the ends of their lines.
#include <algorithm>
#include <cmath>
#include <ranges>

#include "ooxml/shapes/Outline.h"

namespace qox::OOXML {

namespace {

using Figure = Outline::Figure;
using Layout::Shape;
using Step = Shape::Step;
using Shapes = std::vector<std::shared_ptr<const Shape>>;

constexpr double kArrowSize = 3, kLeastArrow = 6;  // in widths of the line, and in points
constexpr double kOpenTip = 1.12;                  // how far the joint of an open arrow reaches, in widths of the line

Layout::Vec ToUnits(Point place) { return {Layout::ToUnits({place.x}), Layout::ToUnits({place.y})}; }

struct LineEnd {
  Point tip, outwards;  // the direction has the length 1
};

// Only the last part counts: if it is closed, the figure gets no arrow at its end.
bool HasEnd(const Figure& figure) { return !figure.steps.empty() && figure.steps.back() != Step::close; }
bool HasBegin(const Figure& figure) {
  // The search skips the opening move. Reaching a close first means that the first part is closed
  // and has no beginning for an arrow, while another move first means that it is open. An empty
  // figure skips nothing, so the search stays in range.
  const auto next = std::ranges::find_if(figure.steps.begin() + !figure.steps.empty(), figure.steps.end(),
                                         [](Step step) { return step == Step::close || step == Step::move; });
  return !figure.steps.empty() && (next == figure.steps.end() || *next != Step::close);
}

// Where the line from the first of these points begins. The point itself goes back by `retreat`, so that the line
// doesn't show beside the tip of the arrow.
template <class Points>
LineEnd TakeEnd(Points points, double retreat) {
  // A reference into the figure: the line itself gets shorter, while `end` keeps the place where
  // the arrow's tip belongs.
  Point& tip = *points.begin();
  LineEnd end{tip, {}};
  for (const Point next : points) {
    const double length = Length(tip - next);
    // Passes over the tip itself and points that coincide with it, which give no direction. In a
    // curve the first other point is a control point, so the arrow follows the tangent.
    if (!(length > 0)) continue;
    end.outwards = (tip - next) * (1 / length);
    // A stretch shorter than the retreat stays whole, as its end would otherwise pass the next
    // point and turn round.
    if (length > retreat) tip = tip - end.outwards * retreat;
    break;
  }
  return end;
}

// Diamonds and ovals are centred on the end and cover it, so the line needn't go back.
double GetRetreat(Arrow arrow, double width) {
  if (arrow == Arrow::open) return width * kOpenTip;
  return arrow == Arrow::triangle || arrow == Arrow::stealth ? width : 0;
}

std::shared_ptr<const Shape> DrawArrow(Arrow arrow, const LineEnd& end, double width, const Shape& look) {
  // A line of 1 point gets an arrow of 6, one of 4 points an arrow of 12.
  const double size = std::max(width * kArrowSize, kLeastArrow);
  const Point back = end.outwards * -size, side = Point{-end.outwards.y, end.outwards.x} * (size / 2);
  auto shape = std::make_shared<Shape>();
  shape->fill = look.stroke;
  const auto draw = [&](std::initializer_list<Point> corners) {
    for (const Point corner : corners)
      shape->steps.empty() ? shape->MoveTo(ToUnits(corner)) : shape->LineTo(ToUnits(corner));
    if (arrow != Arrow::open) shape->Close();
  };
  const Point tip = end.tip;
  if (arrow == Arrow::triangle) draw({tip, tip + back + side, tip + back - side});
  if (arrow == Arrow::stealth) draw({tip, tip + back + side, tip + back * 0.6, tip + back - side});
  if (arrow == Arrow::diamond) draw({tip + back * 0.5, tip + side, tip - back * 0.5, tip - side});
  if (arrow == Arrow::oval) shape->AddCircle(ToUnits(tip), Layout::ToUnits({size / 2}));
  if (arrow == Arrow::open) {
    const Point joint = tip - end.outwards * (width * kOpenTip);
    draw({joint + back + side, joint, joint + back - side});
    // The open arrow is a line, so the colour moves from the fill to the stroke and leaves no
    // fill.
    shape->stroke = std::exchange(shape->fill, 0);
    shape->width = look.width;
  }
  return shape;
}

void DrawFigure(Figure figure, const Shape& look, Arrow begin, Arrow end, Shapes& into) {
  // The highest byte of the colour has to be other than 0; a line without it gets no arrows
  // either.
  const bool is_stroked = figure.is_stroked && look.stroke >> 24;
  const double width = Layout::ToPoints(look.width);
  Shapes arrows;
  // The arrows come before the points are converted, because taking an end moves points of the
  // figure. The figure is a copy, so the outline stays as it was.
  if (is_stroked && begin != Arrow::none && HasBegin(figure))
    arrows.push_back(DrawArrow(begin, TakeEnd(std::span(figure.points), GetRetreat(begin, width)), width, look));
  if (is_stroked && end != Arrow::none && HasEnd(figure))
    arrows.push_back(DrawArrow(end, TakeEnd(std::views::reverse(figure.points), GetRetreat(end, width)), width, look));

  auto shape = std::make_shared<Shape>(look);
  shape->even_odd = figure.is_even_odd;
  if (!figure.is_filled) shape->fill = 0, shape->fill_gradient = nullptr, shape->picture = nullptr;
  if (!figure.is_stroked) shape->stroke = 0, shape->stroke_gradient = nullptr;
  shape->steps = std::move(figure.steps);
  shape->points.reserve(figure.points.size());
  for (const Point place : figure.points) shape->points.push_back(ToUnits(place));
  into.push_back(std::move(shape));
  // The arrows follow their line and so lie above it.
  std::ranges::move(arrows, std::back_inserter(into));
}

}  // namespace

Shapes Draw(const Outline& outline, const Shape& look, Arrow begin, Arrow end) {
  Shapes shapes;
  for (const Figure& figure : outline.figures) DrawFigure(figure, look, begin, end, shapes);
  return shapes;
}

}  // namespace qox::OOXML
