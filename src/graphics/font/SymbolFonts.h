// Symbol fonts draw pictures or Greek letters at the codes of Latin letters. Their text is kept in the private use
// area, on a page of 256 codes that tells the font: page 0xED00 is the font Symbol, whose encoding table has the
// number 13. Encoding tables also serve the 8-bit code pages.
#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "base/text/Unicode.h"

namespace qox::FontSupport {

enum EncodingNumber : uint32_t {
  e_enc_wingdings3 = 1,
  e_enc_webdings = 2,
  e_enc_dingbats = 3,
  e_enc_symbol = 13,
  e_enc_wingdings = 14,
  e_enc_wingdings2 = 15,
  e_enc_no_table = 16,  // of symbol fonts whose characters nobody listed
  e_enc_ibm850 = 17,
  e_enc_cp874 = 18,
  e_enc_cp1250 = 19,  // up to 1258 in this order
  e_enc_cp1251 = 20,
  e_enc_cp1252 = 21,
  e_enc_macintosh = 28,
  e_enc_adobe_standard = 29,
  e_enc_end
};

constexpr uint32_t kSymbolPage = 0xF000;  // of fonts with Microsoft's symbol encoding
constexpr bool IsPrivateUse(uint32_t c) { return c >= 0xE001 && c <= 0xF8FF; }

class EncodingTable {
public:
  explicit EncodingTable(uint32_t number);  // a number without a table gives an empty one

  uint32_t operator[](uint32_t code) const noexcept { return m_unicode[code & 0xFF]; }  // 0: no character

  // 8-bit text to UTF-8; empty when a byte has no character, unless it is the last one.
  std::string DecodeBytes(StringRef bytes) const;

private:
  std::array<uint32_t, 256> m_unicode{};
};

uint32_t GetSymbolFontNumber(StringRef font_name);     // 0: no symbol font
uint32_t GetSymbolPageOfFont(StringRef font_name);     // 0: no symbol font
const EncodingTable* GetSymbolTable(uint32_t number);  // null unless a symbol font has it
inline uint32_t TableOfSymbolPage(uint32_t page) { return page >> 8 & 0x0F; }
// What a character on the page of a symbol font stands for; others stay.
uint32_t FromSymbolPage(uint32_t c);

// These change UTF-8 text in place.
template <class Map>
void MapCodePoints(std::string& text, Map map) {
  std::string result;
  result.reserve(text.size() * 3 / 2);
  for (StringRef rest = text; !rest.empty();) {
    uint8_t utf8[6];
    size_t written;
    Uni::CodePoint_to_UTF8_Multi(map(rest.PopFrontCodePoint()), utf8, sizeof utf8, &written);
    result.append(reinterpret_cast<char*>(utf8), written);
  }
  text = std::move(result);
}

void ToSymbolPrivateUse(std::string& text);
// What the table does not have becomes U+F8FF.
void ToSymbolPage(std::string& text, uint32_t page, const EncodingTable* table = nullptr);
void FromSymbolPrivateUse(std::string& text);

}  // namespace qox::FontSupport
