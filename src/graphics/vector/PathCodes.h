// The two alphabets of paths. Elements, outlines of glyphs and the C interface write operators, each followed by
// numbers in a list of its own. What flattens, strokes and fills reads vertices, each with its command.
#pragma once

#include <cstdint>
#include <span>

namespace qox::inline Geometry {

// The operators of a path, and how many numbers each has in the list of points.
enum PathCode : uint8_t {
  e_moveto = 1,  // 2
  e_lineto,      // 2
  e_cubicto,     // 6
  e_conicto,     // 4: control point and end
  e_rect,        // 4: x, y, width, height
  e_closepath    // 0
};
constexpr int GetPointNumbers(uint8_t code) {
  constexpr int kNumbers[] = {0, 2, 2, 6, 4, 4, 0};
  return code <= e_closepath ? kNumbers[code] : 0;
}

struct PathView {
  std::span<const uint8_t> codes;
  std::span<const double> numbers;
};

constexpr uint8_t kSkippedPoint = 7;  // 2: hinted paths keep the points that they no longer draw

// Beware: cubic and conic curves have changed places.
enum class VertexCommand : uint8_t {
  stop,
  move_to,
  line_to,
  conic_to,         // twice: control point and end
  cubic_to,         // three times: both control points and end
  end_poly = 0x0F,  // the part of the path stays open; has no point
  close_poly = 0x4F
};
constexpr bool IsVertex(VertexCommand c) { return c >= VertexCommand::move_to && c <= VertexCommand::cubic_to; }
constexpr bool IsEndPoly(VertexCommand c) { return c == VertexCommand::end_poly || c == VertexCommand::close_poly; }

}  // namespace qox::inline Geometry
