// What the styles of a text come to: flat, and never changed once it is made.
#pragma once

#include <compare>
#include <string>

#include "layout/values/Units.h"

namespace qox::Layout {

enum TextFlags : uint32_t {  // documents store them
  e_bold = 1,
  e_italic = 2,
  e_double_strike = 4,
  e_strike = 8,
  e_all_capitals = 0x10,
  e_small_capitals = 0x20,
  e_superscript = 0x40,
  e_subscript = 0x80,
  e_standard_ligatures = 0x100,
  e_kerning = 0x200,
  e_historical_ligatures = 0x400,
  e_contextual_ligatures = 0x800,
  e_discretionary_ligatures = 0x1000,
  e_contextual_alternates = 0x2000,
  e_right_to_left = 0x20000,
  e_not_selectable = 0x100000,
};

struct ResolvedFormat {
  std::string font, language;
  Unit size = 480;
  uint32_t color = 0xFF000000;  // the alpha value is the top byte
  uint32_t flags = 0;

  friend auto operator<=>(const ResolvedFormat&, const ResolvedFormat&) = default;
};

}  // namespace qox::Layout
