// The fonts of an old Word file, which formats name by their numbers.
//
//   entry   0 kind: bits 0 and 1 pitch, 4 to 6 family; 1 weight, 3 character set; from Word 97: 5 shape (PANOSE), 15
//           six sets of characters, 39 name, another
//           name. Before: 5 names. Each ends with a zero
#pragma once

#include <array>
#include <string>
#include <vector>

#include "legacy/word/file/OldWordFile.h"

namespace qox::Legacy {

struct OldWordFont {
  std::string name, other_name;
  uint8_t charset = 0, family = 0, pitch = 0;
  std::array<unsigned char, 10> panose{};
  std::array<uint32_t, 6> signature{};
};

std::vector<OldWordFont> ReadFonts(const OldWordFile& file);

// Of text before Word 97: the first font with a character set of its own tells, else the document's language.
uint32_t FindCodePage(const OldWordFile& file);
bool IsDoubleByte(uint32_t code_page) noexcept;  // characters may take two bytes

}  // namespace qox::Legacy
