// Makes an OpenType file ("OTTO") from outlines, for browsers and for packages that bring their fonts along.
//
// The first glyph is the one for what the font lacks. One builder makes many fonts, one after the other.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "graphics/font/CFFFontBuilder.h"
#include "graphics/font/GlyphPath.h"

namespace qox::PDF::Fnt {

class OpenTypeFontBuilder {
public:
  static constexpr uint32_t kNoCode = 0xFFFD;

  uint32_t source_units_per_em = 1000;  // of the outlines
  uint32_t units_per_em = 1000;         // of the font, and of the widths
  double min_advance = 0;
  double ascent = 0, descent = 0;       // of lines, in the units of the font; zeros: as the glyphs need
  uint32_t max_operators = UINT32_MAX;  // glyphs with more are simplified

  // Curves must be cubic. The glyph that had the code first keeps it.
  void AddGlyph(uint32_t code, double width, const GlyphOutline& outline);

  // Where these codes follow each other, the last glyph stands for them.
  void AddLigature(std::u32string codes) {
    m_ligatures.emplace_back(std::move(codes), static_cast<uint16_t>(m_advances.size() - 1));
  }

  // The file; empty when no glyph has a code. The glyphs go into it, the settings stay.
  std::string Create(StringRef full_name, StringRef family);

private:
  struct Metrics;

  CFFFontBuilder m_program;
  std::map<uint32_t, uint16_t> m_glyphs;  // by code
  std::vector<std::pair<std::u32string, uint16_t>> m_ligatures;
  std::vector<uint16_t> m_advances;
  Rect m_box{0, 0, 0, 0};  // of all points and the origin, y growing upwards
};

}  // namespace qox::PDF::Fnt
