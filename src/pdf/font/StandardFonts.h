// The 14 fonts that every reader has. The library knows their metrics, and has a program for each.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>

#include "pdf/font/Font.h"
#include "pdf/font/GlyphNames.h"

namespace qox::PDF::Fnt {

class FontProgram;

constexpr int kStandardFonts = 14;

struct StandardFont {
  const char* name;
  int16_t ascent, descent;  // all in thousandths of the size
  int16_t box[4];           // llx, lly, urx, ury

  Rect GetBBox() const noexcept { return Rect(box[0], box[1], box[2], box[3]); }
};

const StandardFont& GetBase14Font(int index);  // an error for any other than 0 to 13
BaseEncoding GetBuiltInEncoding(int index);
std::optional<int> FindStandardWidth(int index, StringRef glyph_name);

// Which standard font a name means; Font::e_null when it means none.
//
// For the name in a font dictionary. Names such as ArialMT and TimesNewRoman,Bold are known, too.
Font::StandardType1Font GetBase14IndexFromName(StringRef name, std::span<const char* const> dropped_words = {});
// For looser names: without the tag of a subset, and without words that hardly change the look.
Font::StandardType1Font GetBase14Index(StringRef name);
// For the name of a family that resembles one of the three text fonts.
Font::StandardType1Font StandardIndexForFamily(StringRef name, bool bold, bool italic);

// Opened at the first call. It lives on for those who hold it when the library stops.
std::shared_ptr<const FontProgram> GetBase14Program(int index);
void ReleaseBase14Fonts() noexcept;
uint32_t GetBase14UnitsPerEm(int index);
bool Base14HasGlyph(StringRef glyph_name, int index);
// Squeezed towards its left edge when it is wider than `width` thousandths; a width of 0 leaves it alone. False when
// the font has no such glyph.
bool GetBase14GlyphPath(int index, StringRef glyph_name, double width, bool only_cubic, GlyphOutline& outline);

}  // namespace qox::PDF::Fnt
