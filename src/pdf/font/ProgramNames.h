// The names that a font program has for its glyphs.
#pragma once

#include <set>
#include <string>

#include "pdf/font/Font.h"

namespace qox::PDF::Fnt {

std::set<std::string> ReadGlyphNames(const Font& font);  // an error when the program can't be read, or a glyph has none

}  // namespace qox::PDF::Fnt
