/*
 * Cuts strokes where they pass through a band around the way of the rubber. Each stroke is read
 * into points with their thickness, its lines are clipped against the band one after the other,
 * and the pieces that remain are written back, the first in the old place. Thickness goes through
 * the same steps, so that its arrays keep the same indexes as the strokes.
 */
#include "annots/marks/InkEraser.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "annots/PointArray.h"

namespace qox::PDF {

using SDF::Obj;

namespace {

struct InkPoint {
  Point place;
  double thickness = 0;
};
using Stroke = std::vector<InkPoint>;

// The band, measured along the way of the rubber and across it.
class Band {
public:
  Band(Point from, Point to, double width) : m_from(from), m_width(width) {
    const Point way = to - from;
    m_length = Length(way);
    // The two ends must differ, or this divides by zero; EraseInk sees to that.
    m_along = way * (1 / m_length);
  }

  struct Part {
    double begin, end;  // shares of the way from a to b
  };
  // What of the line from a to b lies inside. Lines that only touch the band stay outside.
  std::optional<Part> Cut(Point a, Point b) const {
    const Point step = b - a, offset = a - m_from;
    Part part{0, 1};
    // Narrows the part twice, first along the way, then across it. With a way from (0, 0) to (10,
    // 0) and a width of 1, the line from (5, -3) to (5, 3) keeps 0..1 along and then gets 1/3..2/3
    // across.
    const bool is_inside = Narrow(part, Dot(offset, m_along), Dot(step, m_along), -m_width, m_length + m_width) &&
                           Narrow(part, Cross(m_along, offset), Cross(m_along, step), -m_width, m_width);
    return is_inside ? std::optional(part) : std::nullopt;
  }

private:
  // Keeps the part of the line whose distance, place + share * step, lies between the limits.
  static bool Narrow(Part& part, double place, double step, double low, double high) {
    // A line that runs parallel to the limits never crosses them: it is inside as a whole or not
    // at all.
    if (step == 0) return place > low && place < high;
    // With a negative step the upper limit is met first, hence the sorting. The braces make minmax
    // return values; without them it would return references to temporaries.
    const auto [enter, leave] = std::minmax({(low - place) / step, (high - place) / step});
    part.begin = std::max(part.begin, enter);
    part.end = std::min(part.end, leave);
    return part.begin < part.end;
  }

  Point m_from, m_along;
  double m_width, m_length;
};

// What is left of a stroke: itself when nothing was touched.
std::vector<Stroke> Cut(const Stroke& stroke, const Band& band, bool& is_touched) {
  std::vector<Stroke> left;
  // True while the last piece can go on; a point added when it is false starts a new piece.
  bool is_open = false;
  const auto add = [&](const InkPoint& point) {
    if (!is_open) left.emplace_back();
    is_open = true;
    left.back().push_back(point);
  };
  // A single point gets one round, as a line from itself to itself. An empty stroke mustn't come
  // here: its size less one would wrap around.
  for (size_t i = 0; i < std::max<size_t>(stroke.size() - 1, 1); ++i) {
    const InkPoint &a = stroke[i], &b = stroke[std::min(i + 1, stroke.size() - 1)];
    const auto inside = band.Cut(a.place, b.place);
    is_touched |= inside.has_value();
    // In an open piece this point is there already, as the end of the line before.
    if (!is_open && (!inside || inside->begin > 0)) add(a);
    if (inside) {
      const Point step = b.place - a.place;
      // The cut takes the thickness of the end on its own side. In the example of Band, this
      // leaves (5, -3) to (5, -1) and (5, 1) to (5, 3).
      if (inside->begin > 0) add({a.place + step * inside->begin, a.thickness});
      is_open = false;
      if (inside->end < 1) add({a.place + step * inside->end, b.thickness});
    }
    // A single point was added above as the beginning and would otherwise be there twice.
    if (stroke.size() > 1 && (!inside || inside->end < 1)) add(b);
  }
  return left;
}

Obj* FindThickness(const Obj* thickness, size_t index, size_t points) {
  Obj* const numbers = thickness ? thickness->GetAt(index) : nullptr;
  // One number for each point is required, as EraseInk reads them by the index of the point.
  return numbers && numbers->IsArray() && numbers->Size() == points ? numbers : nullptr;
}

void Write(const Stroke& stroke, Obj& numbers, Obj* thickness) {
  while (numbers.Size()) numbers.EraseAt(numbers.Size() - 1);
  while (thickness && thickness->Size()) thickness->EraseAt(thickness->Size() - 1);
  for (const InkPoint& point : stroke) {
    numbers.PushBackNumber(point.place.x);
    numbers.PushBackNumber(point.place.y);
    if (thickness) thickness->PushBackNumber(point.thickness);
  }
}

}  // namespace

bool EraseInk(Obj& strokes, Obj* thickness, Point from, Point to, double width) {
  // A rubber that didn't move has no direction, so it gets a short way to the right.
  if (from == to) to.x += 5;
  const Band band(from, to, width);
  if (thickness && thickness->Size() != strokes.Size()) thickness = nullptr;
  bool is_any_touched = false;
  // Goes backwards, so that neither erasing an entry nor adding pieces at the end moves a stroke
  // that is still to come, and new pieces aren't cut again.
  for (size_t i = strokes.Size(); i-- > 0;) {
    const std::vector<Point> points = ReadPoints(strokes.GetAt(i));
    if (points.empty()) continue;
    Obj* const widths = FindThickness(thickness, i, points.size());
    Stroke stroke;
    for (size_t k = 0; k < points.size(); ++k)
      stroke.push_back({points[k], widths ? widths->GetAt(k)->GetNumber() : 0});
    bool is_touched = false;
    const std::vector<Stroke> left = Cut(stroke, band, is_touched);
    if (!is_touched) continue;
    is_any_touched = true;
    for (size_t k = 1; k < left.size(); ++k) {
      // Added even when this stroke has no usable thickness: it stays empty then, but the indexes
      // keep matching.
      Obj* const more_widths = thickness ? thickness->PushBackArray() : nullptr;
      Write(left[k], *strokes.PushBackArray(), widths ? more_widths : nullptr);
    }
    if (!left.empty()) {
      Write(left[0], *strokes.GetAt(i), widths);
    } else {
      strokes.EraseAt(i);
      if (thickness) thickness->EraseAt(i);
    }
  }
  return is_any_touched;
}

}  // namespace qox::PDF
