// Letters and digits of ASCII. All other characters are none, and have no lower case.
#pragma once

#include <string>

namespace qox {

constexpr bool IsDigit(int c) noexcept { return c >= '0' && c <= '9'; }
constexpr bool IsUpper(int c) noexcept { return c >= 'A' && c <= 'Z'; }
constexpr bool IsLower(int c) noexcept { return c >= 'a' && c <= 'z'; }
constexpr bool IsLetter(int c) noexcept { return IsUpper(c) || IsLower(c); }

constexpr int HexDigit(int c) noexcept {  // -1: none
  if (IsDigit(c)) return c - '0';
  if (c >= 'a' && c <= 'f') return c - 'a' + 10;
  if (c >= 'A' && c <= 'F') return c - 'A' + 10;
  return -1;
}

constexpr char ToLower(char c) noexcept { return IsUpper(c) ? static_cast<char>(c + 32) : c; }
inline std::string ToLower(std::string text) {
  for (char& c : text) c = ToLower(c);
  return text;
}

}  // namespace qox
