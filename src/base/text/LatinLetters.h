// Latin letters, told without ICU, which takes time to load.
#pragma once

#include <cstdint>

namespace qox::Uni {

constexpr bool IsLatinLetter(uint32_t code_point) noexcept {
  const bool is_accented = code_point >= 0xC0 && code_point < 0x250 && code_point != 0xD7 && code_point != 0xF7;
  return is_accented || (code_point | 0x20) - 'a' < 26;
}

}  // namespace qox::Uni
