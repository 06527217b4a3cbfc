/*
 * Turns the borders of a box, or a single line, into filled rectangles and dashed strokes for a
 * content handler. GetPattern splits a kind into lines and gaps, and GetPart gives each of them
 * its width. GetWidth, DrawLine and DrawBorder all build on these two, so the room that is kept
 * for a border equals the sum of what is drawn. FillLine then chooses by the kind between a
 * rectangle and a stroke.
 */
#include "layout/borders/Border.h"

#include <array>
#include <span>

#include "base/core/Rounding.h"
#include "layout/drawing/ContentHandler.h"
#include "layout/drawing/Shape.h"

namespace qox::Layout {
namespace {

// Lines and the gaps between them, from the outside to the inside, in eighths of the thickness.
struct Pattern {
  // Even places hold lines and odd ones gaps, which both drawing loops rely on. Places from count
  // on stay 0.
  std::array<uint8_t, 5> parts;
  size_t count;
};

// The kinds that have dashes come to the default here, as do raised and lowered, so each of them
// is a single line.
Pattern GetPattern(LineKind kind) {
  switch (kind) {
    case LineKind::two:
      return {{8, 8, 8}, 3};
    case LineKind::three:
      return {{8, 8, 8, 8, 8}, 5};
    case LineKind::thin_thick:
      return {{2, 2, 8}, 3};
    case LineKind::thick_thin:
      return {{8, 2, 2}, 3};
    case LineKind::thin_thick_thin:
      return {{2, 2, 8, 2, 2}, 5};
    case LineKind::half_thick:
      return {{4, 4, 8}, 3};
    case LineKind::thick_half:
      return {{8, 4, 4}, 3};
    case LineKind::half_thick_half:
      return {{4, 4, 8, 4, 4}, 5};
    default:
      return {{8}, 1};
  }
}

// The lengths of dashes and gaps in turn, in thicknesses of the line. Lines without gaps have none.
std::span<const uint8_t> GetDashes(LineKind kind) {
  // Static, because the span that is returned only points at them.
  static constexpr uint8_t dots[] = {1, 1}, wide_dots[] = {2, 2}, dashes[] = {3, 3}, near_dashes[] = {4, 1},
                           dash_dot[] = {9, 3, 3, 3}, dash_dot_dot[] = {9, 3, 3, 3, 3, 3};
  switch (kind) {
    case LineKind::square_dots:
      return dots;
    case LineKind::dots:
      return wide_dots;
    case LineKind::dashes:
      return dashes;
    case LineKind::near_dashes:
      return near_dashes;
    case LineKind::dash_dot:
      return dash_dot;
    case LineKind::dash_dot_dot:
      return dash_dot_dot;
    default:
      return {};
  }
}

void FillLine(Area area, bool is_level, LineKind kind, uint32_t color, iContentHandler& drawing) {
  const std::span<const uint8_t> dashes = GetDashes(kind);
  if (dashes.empty()) return drawing.FillRect(area, color);
  auto line = std::make_shared<Shape>();
  line->stroke = color;
  line->width = is_level ? area.height : area.width;
  for (const uint8_t dash : dashes) line->dashes.push_back(dash * line->width);
  // A stroke spreads to both sides of its path, so the path runs through the middle of the area:
  // an upright line that covers x from 960 to 1000 is drawn along x = 980.
  const Vec start{area.x, area.y}, half{line->width / 2, line->width / 2};
  line->MoveTo(start + (is_level ? Vec{0, half.y} : Vec{half.x, 0}));
  line->LineTo(start + (is_level ? Vec{area.width, half.y} : Vec{half.x, area.height}));
  drawing.AddShape(line);
}

// The division by 8.0 keeps the fraction that one of whole numbers would drop: 2 eighths of 40 are
// 10.
Unit GetPart(Unit thickness, uint32_t eighths) { return RoundEven(thickness * (eighths / 8.0)); }

// Halves red, green and blue in one step and keeps alpha. The mask removes the bit that the shift
// carries from one colour into the next: 0xFFFF0000 becomes 0xFF7F0000.
uint32_t Darken(uint32_t color) { return (color & 0xFF000000) | (color >> 1 & 0x7F7F7F); }

uint32_t GetColor(const Border& border, Direction side) {
  const bool is_dark = border.kind == LineKind::raised    ? side == Direction::right || side == Direction::down
                       : border.kind == LineKind::lowered ? side == Direction::left || side == Direction::up
                                                          : false;
  return is_dark ? Darken(border.color) : border.color;
}

// One of four lines around a box, seen from the outer edges of all four. The corners belong to the upper and lower one.
Area GetLine(Area outside, const Sides<Unit>& widths, Direction side) {
  // The left and right lines leave out the heights of the other two, so no corner is painted
  // twice. With {1000, 950, 520, 350} outside, 40 above and 20 on the right, the right line is
  // {1500, 990, 20, 310}.
  const Unit up = widths[Direction::up], down = widths[Direction::down], width = widths[side];
  switch (side) {
    case Direction::up:
      return {outside.x, outside.y, outside.width, up};
    case Direction::down:
      return {outside.x, outside.y + outside.height - down, outside.width, down};
    case Direction::left:
      return {outside.x, outside.y + up, width, outside.height - up - down};
    case Direction::right:
      break;
  }
  return {outside.x + outside.width - width, outside.y + up, width, outside.height - up - down};
}

}  // namespace

Unit Border::GetWidth() const {
  if (!IsVisible()) return 0;
  const Pattern pattern = GetPattern(kind);
  Unit width = 0;
  for (const uint8_t part : std::span(pattern.parts).first(pattern.count)) width += GetPart(thickness, part);
  return width;
}

void DrawLine(const Border& line, Vec from, Vec to, iContentHandler& drawing) {
  if (!line.IsVisible()) return;
  const Unit half = line.GetWidth() / 2;
  const bool is_level = from.y == to.y;
  const Pattern pattern = GetPattern(line.kind);
  // The first part lies above in level lines and on the left in upright ones. For thick_thin of
  // 40, which is 60 wide, across goes from -30 to 10, 20 and 30.
  Unit across = -half;
  for (size_t part = 0; part < pattern.count; ++part) {
    const Unit width = GetPart(line.thickness, pattern.parts[part]);
    const Area area = is_level ? Area{from.x - half, from.y + across, to.x - from.x + 2 * half, width}
                               : Area{from.x + across, from.y - half, width, to.y - from.y + 2 * half};
    if (part % 2 == 0) FillLine(area, is_level, line.kind, line.color, drawing);
    across += width;
  }
}

// Of several lines, those of one rank on all sides form a box of their own.
void DrawBorder(const BoxBorder& border, Area box, iContentHandler& drawing) {
  constexpr std::array sides{Direction::left, Direction::up, Direction::right, Direction::down};
  Sides<Unit> reach;  // of what isn't drawn yet, from the box
  for (const Direction side : sides) reach[side] = border[side].GetRoom();
  for (size_t part = 0; part < 5; ++part) {
    Sides<Unit> widths;
    for (const Direction side : sides) {
      const Pattern pattern = GetPattern(border[side].kind);
      if (border[side].IsVisible() && part < pattern.count)
        widths[side] = GetPart(border[side].thickness, pattern.parts[part]);
    }
    const Area outside = Grow(box, reach);
    const bool is_gap = part % 2;
    for (const Direction side : sides) {
      if (widths[side] > 0 && !is_gap)
        FillLine(GetLine(outside, widths, side), side == Direction::up || side == Direction::down, border[side].kind,
                 GetColor(border[side], side), drawing);
      // Gaps take up their room too, though nothing is filled. With thick_thin of 40 and no
      // distance, reach goes from 60 to 20, 10 and 0. A side with fewer parts stays at its
      // distance while the others go on inwards.
      reach[side] -= widths[side];
    }
  }
}

}  // namespace qox::Layout
