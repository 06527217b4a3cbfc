// Makes a font program in Compact Font Format from outlines: a CID-keyed one, as PDF embeds it, or a plain one for an
// OpenType file. One builder makes many fonts, one after the other.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "base/core/StringRef.h"
#include "base/values/Rect.h"

namespace qox::PDF::Fnt {

class CFFFontBuilder {
public:
  enum Operator : unsigned char { e_move = 1, e_line = 2, e_curve = 3 };  // a curve takes three points, the others one

  CFFFontBuilder();

  // From the units of outlines and widths to those of the program, of which an em has 1000.
  double scale = 1;
  // When set, coordinates are written as multiples of 1/rounding, which makes the program smaller.
  uint32_t rounding = 0;
  // Outlines with more operators are simplified. Their curves must be cubic then.
  uint32_t max_operators = UINT32_MAX;

  // The first glyph is the one for what the font lacks. The outline has x and y of each point, y growing downwards, and
  // starts with a move. Operators of other values are passed over.
  void AddGlyph(double width, std::span<const double> coordinates, std::span<const unsigned char> operators);

  // Of the font's box, in units of outlines and upwards. Without it, the box holds all points.
  void SetHeight(double bottom, double top) noexcept {
    m_box.y1 = bottom;
    m_box.y2 = top;
  }

  // The program, with the CIDs of all glyphs but the first. The glyphs go into it; scale and rounding stay.
  std::string Finish(StringRef name, std::span<const uint16_t> cids);
  // A plain program. Its glyphs have no names of their own, and `box` holds all of them, y growing upwards.
  std::string FinishPlain(StringRef name, uint32_t units_per_em, const Rect& box);

private:
  void Reset();

  std::string m_charstrings;     // one after the other
  std::vector<uint32_t> m_ends;  // of each glyph's
  Rect m_box;                    // of all points, y growing upwards
};

}  // namespace qox::PDF::Fnt
