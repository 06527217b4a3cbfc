// The table of an OpenType file ("GSUB") by which glyphs that follow each other are shown as one.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <utility>
#include <vector>

namespace qox::PDF::Fnt {

// From codes to the glyph that stands for them. All codes are in `glyphs`. Empty when there are no ligatures.
std::string MakeLigatureTable(const std::vector<std::pair<std::u32string, uint16_t>>& ligatures,
                              const std::map<uint32_t, uint16_t>& glyphs);

}  // namespace qox::PDF::Fnt
