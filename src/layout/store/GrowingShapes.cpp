/*
 * Records how the points of a box's drawing move as the box grows, and draws it for other sizes
 * from that. RecordShapes calls draw_shapes three times, so the box must have one; DrawShapes
 * needs only the record.
 */
#include "layout/store/GrowingShapes.h"

#include "base/core/Rounding.h"

namespace qox::Layout {
namespace {

using Shapes = std::vector<std::shared_ptr<const Shape>>;

// Nothing when the larger drawing has other points: then this shape stays as it is.
std::vector<Vec> CompareShapes(const Shape& shape, const Shapes& larger, size_t index) {
  // The loop below counts on equal steps having equally many points.
  if (index >= larger.size() || larger[index]->steps != shape.steps) return {};
  std::vector<Vec> moves;
  for (size_t i = 0; i < shape.points.size(); ++i) moves.push_back(larger[index]->points[i] - shape.points[i]);
  return moves;
}

}  // namespace

GrowingShapes RecordShapes(const Box& box) {
  constexpr Unit kStep = GrowingShapes::kStep;
  const Vec size{box.width > 0 ? box.width : kStep, box.height > 0 ? box.height : kStep};
  const Shapes shapes = box.draw_shapes(size), wider = box.draw_shapes(size + Vec{kStep, 0}),
               higher = box.draw_shapes(size + Vec{0, kStep});
  GrowingShapes recorded{size, {}};
  for (size_t i = 0; i < shapes.size(); ++i)
    recorded.parts.push_back({shapes[i], CompareShapes(*shapes[i], wider, i), CompareShapes(*shapes[i], higher, i)});
  return recorded;
}

std::vector<std::shared_ptr<const Shape>> DrawShapes(const GrowingShapes& recorded, Vec size) {
  // Shares of a step, negative for smaller boxes: recorded at 2000 and drawn at 8000, across is
  // (8000 - 2000) / 4000 = 1.5, and a point that moved by 4000 goes 6000 to the right.
  const double across = double(size.x - recorded.size.x) / GrowingShapes::kStep,
               down = double(size.y - recorded.size.y) / GrowingShapes::kStep;
  const auto move = [](std::vector<Vec>& points, const std::vector<Vec>& moves, double share) {
    for (size_t i = 0; i < std::min(points.size(), moves.size()); ++i)
      points[i] = points[i] + Vec{RoundEven(moves[i].x * share), RoundEven(moves[i].y * share)};
  };
  Shapes shapes;
  for (const GrowingShapes::Part& part : recorded.parts) {
    // Changes a copy, since the record serves later sizes, too.
    auto shape = std::make_shared<Shape>(*part.shape);
    move(shape->points, part.across, across);
    move(shape->points, part.down, down);
    shapes.push_back(std::move(shape));
  }
  return shapes;
}

}  // namespace qox::Layout
