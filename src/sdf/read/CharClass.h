// The classes of bytes that PDF syntax is made of.
#pragma once

#include <string_view>

namespace qox::SDF {

struct ByteSet {
  bool has[256] = {};
  constexpr explicit ByteSet(std::string_view bytes) {
    for (char c : bytes) has[static_cast<unsigned char>(c)] = true;
  }
  constexpr bool operator()(int c) const { return c >= 0 && has[c]; }
};

inline constexpr ByteSet kWhiteSpace(std::string_view("\0\t\n\f\r ", 6));
inline constexpr ByteSet kDelimiters("()<>[]{}/");
inline constexpr ByteSet kTokenEnds(std::string_view("\0\t\n\f\r ()<>[]{}/%", 16));

constexpr bool IsDigit(int c) { return c >= '0' && c <= '9'; }
constexpr bool IsLetter(int c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
constexpr int HexDigit(int c) {  // -1: none
  if (IsDigit(c)) return c - '0';
  if (c >= 'a' && c <= 'f') return c - 'a' + 10;
  if (c >= 'A' && c <= 'F') return c - 'A' + 10;
  return -1;
}

}  // namespace qox::SDF
