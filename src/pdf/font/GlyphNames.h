// Names of glyphs: what they are in Unicode, and the codes that the encodings of simple fonts give them. All texts are
// built into the library and end with a zero.
#pragma once

#include <array>
#include <cstdint>

#include "base/core/StringRef.h"

namespace qox::PDF::Fnt {

using EncodingTable = std::array<const char*, 256>;  // null for a code without a glyph

enum class BaseEncoding { None, Standard, WinAnsi, MacRoman, MacExpert, Symbol, ZapfDingbats };
const EncodingTable& GetEncodingTable(BaseEncoding which);  // None has no names
BaseEncoding FindBaseEncoding(StringRef name);              // such as "WinAnsiEncoding"; None for any other
int GetMacRomanCode(StringRef glyph_name);                  // -1 when there is none

// The first UTF-16 unit of the glyph; 0 for a name that is in no list.
char16_t FindUnicode(StringRef glyph_name);
char16_t FindUnicodeOfDingbat(StringRef glyph_name);
const char* FindGlyphName(char16_t unicode);  // null when there is none

// The fonts that come with Windows begin with the same glyphs in the same order. 0 for others, and for fonts that aren't
// known for it.
char16_t FindUnicodeOfGlyph(StringRef font_family, uint32_t glyph);

// Small capitals, old-style figures and the like have private characters. This gives the ordinary ones; others stay.
char16_t FoldPrivateUse(char16_t unicode);

}  // namespace qox::PDF::Fnt
