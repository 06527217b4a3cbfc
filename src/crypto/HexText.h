/*
 * Writes bytes as hexadecimal text, with the separator only between them: 0A FF with ":" becomes
 * 0A:FF, and no bytes give an empty text.
 */
#pragma once

#include <span>
#include <string>

namespace qox::Crypto {

// Two upper-case digits a byte.
inline std::string HexText(std::span<const unsigned char> bytes, const char* separator = "") {
  constexpr char kDigits[] = "0123456789ABCDEF";
  std::string text;
  for (const unsigned char byte : bytes) {
    if (!text.empty()) text += separator;
    text += {kDigits[byte >> 4], kDigits[byte & 15]};
  }
  return text;
}

}  // namespace qox::Crypto
