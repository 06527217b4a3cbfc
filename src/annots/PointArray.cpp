/*
 * Turns flat arrays of coordinates into points and back, and does the small geometry on rectangles
 * that goes with it. Point n takes the numbers 2n and 2n + 1.
 */
#include "annots/PointArray.h"

#include "base/core/Exception.h"

namespace qox::PDF {

std::vector<Point> ReadPoints(const SDF::Obj* numbers) {
  std::vector<Point> points;
  if (!numbers || !numbers->IsArray()) return points;
  points.reserve(numbers->Size() / 2);
  // A lone number at the end is passed over: five numbers give two points.
  for (size_t i = 0; i + 1 < numbers->Size(); i += 2)
    points.push_back({numbers->GetAt(i)->GetNumber(), numbers->GetAt(i + 1)->GetNumber()});
  return points;
}

void PutPoint(SDF::Obj& numbers, uint32_t index, Point point) {
  constexpr uint32_t kMost = 1000000;
  QOX_REQUIRE(index <= kMost, "The index is too large");
  // Index 3 needs places 6 and 7, so an empty array first gets eight zeros; Replace then finds
  // both places.
  const size_t place = size_t{index} * 2;
  while (numbers.Size() < place + 2) numbers.PushBackNumber(0);
  numbers.Replace(place, new SDF::Number(point.x));
  numbers.Replace(place + 1, new SDF::Number(point.y));
}

Point MovePoint(Point point, const Rect& from, const Rect& to) {
  const auto move = [](double place, double from1, double from2, double to1, double to2) {
    // Equal ends would divide by zero. Otherwise, from 10..20 to 30..50, 15 becomes (15 - 10) * 2
    // + 30 = 40.
    const double scale = from1 == from2 ? 1 : (to2 - to1) / (from2 - from1);
    return (place - from1) * scale + to1;
  };
  return {move(point.x, from.x1, from.x2, to.x1, to.x2), move(point.y, from.y1, from.y2, to.y1, to.y2)};
}

void AddPoint(Rect& box, Point point) { box.AddPoint(point.x, point.y); }

void Join(Rect& box, const Rect& other) {
  AddPoint(box, {other.x1, other.y1});
  AddPoint(box, {other.x2, other.y2});
}

Rect InsideOf(const Rect& rect, double border) {
  Rect inner = rect;
  if (rect.x2 - rect.x1 > border && rect.y2 - rect.y1 > border) inner.Inflate(-border / 2, -border / 2);
  return inner;
}

Rect BoxAround(const std::vector<Point>& points) {
  if (points.empty()) return {};
  // Starts at the first point, as zeros would pull the origin into the box.
  Rect box(points[0].x, points[0].y, points[0].x, points[0].y);
  for (const Point point : points) AddPoint(box, point);
  return box;
}

}  // namespace qox::PDF
