// The corners that the outline of a stroke has at each joint and at each end of a line.
#pragma once

#include <cstdint>
#include <vector>

#include "base/values/Point.h"

namespace qox::inline Geometry {

enum class LineCap : uint8_t { butt, square, round, triangle };
// The outside of a turn. Beyond the miter limit miters are cut off, or become one of the others.
enum class LineJoin : uint8_t { miter, miter_or_bevel, round, bevel, miter_or_round };
enum class InnerJoin : uint8_t { bevel, miter, jag, round };

class StrokeGeometry {
public:
  LineJoin line_join = LineJoin::miter;
  InnerJoin inner_join = InnerJoin::miter;
  double miter_limit = 4;  // both in half widths
  double inner_miter_limit = 1.01;
  double scale = 1;  // device pixels in a unit of the path

  void SetWidth(double width) noexcept;  // the outline of a negative one runs the other way round

  // At b, on the way from a to c; the lengths are those of ab and bc.
  void AddJoin(Point a, Point b, Point c, double length1, double length2, std::vector<Point>& outline) const;
  // At `end`, of the line to `next`
  void AddCap(LineCap cap, Point end, Point next, double length, std::vector<Point>& outline) const;

private:
  struct Joint {
    Point a, b, c;
    Point offset1, offset2;  // from the lines to their edges
  };
  void AddMiter(const Joint& joint, LineJoin join, double limit, double bevel_distance,
                std::vector<Point>& outline) const;
  void AddArc(Point center, Point from, Point to, std::vector<Point>& outline) const;
  double ArcStep() const noexcept;

  double m_width = 0.5;  // half of it
  double m_abs_width = 0.5;
  double m_sign = 1;
};

}  // namespace qox::inline Geometry
