// The classes of bytes that PDF syntax is made of.
#pragma once

#include <string_view>

#include "base/core/Ascii.h"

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

}  // namespace qox::SDF
