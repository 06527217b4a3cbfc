#include "pdf/font/CMapText.h"

#include <algorithm>
#include <cstdio>

namespace qox::PDF::Fnt {

std::string Hex(uint32_t value, int digits, bool small_letters) {
  char text[9];
  const int size = std::snprintf(text, sizeof text, small_letters ? "%0*x" : "%0*X", digits, value);
  return {text, static_cast<size_t>(size)};
}

void AppendTable(std::string& program, const std::vector<std::string>& lines, const std::string& kind) {
  constexpr size_t kMostLines = 100;
  for (size_t at = 0; at < lines.size(); at += kMostLines) {
    const size_t count = std::min(kMostLines, lines.size() - at);
    program += std::to_string(count) + " begin" + kind + '\n';
    for (size_t i = 0; i < count; ++i) program += lines[at + i];
    program += "end" + kind + '\n';
  }
}

}  // namespace qox::PDF::Fnt
