// Short texts as numbers, so that a switch can tell them apart.
#pragma once

#include <cstdint>
#include <string_view>

namespace qox::PDF {

// 0 for an empty text and for one of more than eight bytes.
constexpr uint64_t Word(std::string_view text) {
  uint64_t word = 0;
  if (text.size() <= 8)
    for (const char c : text) word = word << 8 | static_cast<unsigned char>(c);
  return word;
}

}  // namespace qox::PDF
