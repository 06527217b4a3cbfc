/*
 * Writes the hexadecimal numbers and the counted blocks of lines from which CMap programs are put
 * together.
 */
#include "pdf/font/CMapText.h"

#include <algorithm>
#include <iterator>

namespace qox::PDF::Fnt {

std::string Hex(uint32_t value, int digits, bool small_letters) {
  const char* const letters = small_letters ? "0123456789abcdef" : "0123456789ABCDEF";
  char text[8];
  char* const end = std::end(text);
  char* begin = end;
  // Fills the buffer from its end, so 0x1F with four digits becomes 001F; larger numbers grow to
  // eight digits at most.
  while (begin != text && (value || end - begin < digits)) {
    *--begin = letters[value & 15];
    value >>= 4;
  }
  return {begin, end};
}

void AppendTable(std::string& program, const std::vector<std::string>& lines, const std::string& kind) {
  constexpr size_t kMostLines = 100;
  // 250 lines give blocks of 100, 100 and 50; no lines add nothing.
  for (size_t at = 0; at < lines.size(); at += kMostLines) {
    const size_t count = std::min(kMostLines, lines.size() - at);
    program += std::to_string(count) + " begin" + kind + '\n';
    for (size_t i = 0; i < count; ++i) program += lines[at + i];
    program += "end" + kind + '\n';
  }
}

}  // namespace qox::PDF::Fnt
