// Where a text may go on in the next line.
#pragma once

#include <cstdint>

namespace qox::Layout {

constexpr uint32_t kSoftHyphen = 0xAD;

// As wide as a letter n, a sixth of an m and so on. One of them, as wide as a digit, never ends a line.
constexpr bool IsMeasuredSpace(uint32_t code_point) {
  return code_point >= 0x2000 && code_point <= 0x200A && code_point != 0x2007;
}

// These hang over the margin at the end of a line.
constexpr bool IsSpace(uint32_t code_point) {
  return code_point == ' ' || code_point == 0xF020 || IsMeasuredSpace(code_point);
}

// East Asian text breaks between letters, but for punctuation that may not begin or end a line.
bool CanBreakBetween(uint32_t previous, uint32_t next);

// Between `previous` and `next`, when `before` stands in front of both.
bool CanBreakLine(uint32_t before, uint32_t previous, uint32_t next);

// Of Chinese and Japanese, kana among them
bool IsIdeograph(uint32_t code_point);

// Justified lines get wider behind these: spaces, ideographs and their punctuation.
inline bool TakesRoom(uint32_t code_point) {
  return IsSpace(code_point) || (code_point >= 0x3000 && (code_point < 0x3040 || IsIdeograph(code_point) ||
                                                          (code_point >= 0xFF00 && code_point < 0xFF61)));
}

}  // namespace qox::Layout
