// The lines around a box. Each side has its own, which may be made of up to three thinner ones.
#pragma once

#include <compare>
#include <cstddef>

#include "layout/values/Units.h"

namespace qox::Layout {

class iContentHandler;

enum class LineKind : uint8_t {  // documents store them; all others are plain lines
  plain = 0,
  two = 1,
  three = 2,
  square_dots = 3,
  dashes = 4,
  dots = 5,
  dash_dot = 6,
  dash_dot_dot = 7,
  near_dashes = 9,
  thin_thick = 10,  // from the outside to the inside
  thick_thin = 11,
  thin_thick_thin = 12,
  half_thick = 13,
  thick_half = 14,
  half_thick_half = 15,
  raised = 16,   // the right side and the lower one are darker
  lowered = 17,  // the other two
};

struct Border {
  Unit thickness = 0;  // of the thickest line
  Unit distance = 0;   // from the box
  uint32_t color = 0;  // none, while its alpha value is 0
  LineKind kind = LineKind::plain;

  bool IsVisible() const { return thickness > 0 && color >> 24; }
  Unit GetWidth() const;  // of all its lines and the gaps between them; 0 when there is none to see
  Unit GetRoom() const { return IsVisible() ? GetWidth() + distance : 0; }
  friend auto operator<=>(const Border&, const Border&) = default;
};

using BoxBorder = Sides<Border>;

void DrawBorder(const BoxBorder& border, Area box, iContentHandler& drawing);  // around the box
// From one point to another, to the right or down, with half of its width on each side. It is longer by this half at
// both ends, so that lines that meet fill their corner.
void DrawLine(const Border& line, Vec from, Vec to, iContentHandler& drawing);

}  // namespace qox::Layout
