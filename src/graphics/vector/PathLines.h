// The path of an element or a glyph as lines.
#pragma once

#include "base/values/Matrix2D.h"
#include "graphics/vector/CurveFlattener.h"
#include "graphics/vector/PathCodes.h"

namespace qox::inline Geometry {

// Calls MoveTo(x, y), LineTo(x, y) and Close() of a rasterizer or a PathStorage. The points are placed with the matrix
// first: curves are flattened there. The path ends where an operator is unknown or lacks numbers.
template <class Lines>
void AddLines(PathView path, const Matrix2D& matrix, Lines& lines, CurveFlattener flattener = {}) {
  const double* next = path.numbers.data();
  const double* const end = next + path.numbers.size();
  const auto place = [&m = matrix](double x, double y) {
    return Point{m.m_a * x + m.m_c * y + m.m_h, m.m_b * x + m.m_d * y + m.m_v};
  };
  Point last;
  const auto line_to = [&](Point p) {
    lines.LineTo(p.x, p.y);
    last = p;
  };
  std::vector<Point> curve;
  for (const uint8_t code : path.codes) {
    const int count = code == kSkippedPoint ? 2 : GetPointNumbers(code);
    if (end - next < count) return;
    const double* const n = next;
    next += count;
    switch (code) {
      case e_moveto:
        last = place(n[0], n[1]);
        lines.MoveTo(last.x, last.y);
        break;
      case e_lineto:
        line_to(place(n[0], n[1]));
        break;
      case e_cubicto:
      case e_conicto:
        curve.clear();
        if (code == e_cubicto)
          flattener.AddCubic(last, place(n[0], n[1]), place(n[2], n[3]), place(n[4], n[5]), curve);
        else
          flattener.AddConic(last, place(n[0], n[1]), place(n[2], n[3]), curve);
        for (const Point p : curve) line_to(p);
        break;
      case e_rect:
        last = place(n[0], n[1]);
        lines.MoveTo(last.x, last.y);
        line_to(place(n[0] + n[2], n[1]));
        line_to(place(n[0] + n[2], n[1] + n[3]));
        line_to(place(n[0], n[1] + n[3]));
        lines.Close();
        break;
      case e_closepath:
        lines.Close();
        break;
      case kSkippedPoint:
        break;
      default:
        return;
    }
  }
}

}  // namespace qox::inline Geometry
