// The numbers of font files: big-endian, and the shorter forms of compact fonts.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/core/Exception.h"

namespace qox::Filters {

using FontBytes = std::vector<unsigned char>;

// Raises when the data end early.
class FontReader {
public:
  // Views the data without owning them. A copy of the reader goes on from the same place
  // independently.
  explicit FontReader(std::span<const unsigned char> data) : m_data(data) {}

  std::span<const unsigned char> Take(size_t count) {
    QOX_REQUIRE(count <= m_data.size(), "The font data end early");
    const auto taken = m_data.first(count);
    m_data = m_data.subspan(count);
    return taken;
  }
  uint8_t U8() { return Take(1)[0]; }
  uint16_t U16() {
    const auto b = Take(2);
    return static_cast<uint16_t>(b[0] << 8 | b[1]);
  }
  int16_t S16() { return static_cast<int16_t>(U16()); }
  uint32_t U24() {
    // Read in a statement of its own, because the order in which operands of one expression are
    // evaluated is not fixed.
    const uint32_t high = U16();
    return high << 8 | U8();
  }
  uint32_t U32() {
    const uint32_t high = U16();
    return high << 16 | U16();
  }

  // 0 to 65535, small ones in a byte.
  uint32_t ShortUnsigned() {
    // Codes up to 252 are the value itself; 255 followed by 10 gives 263, and 254 followed by 0
    // gives 506.
    const uint8_t code = U8();
    if (code == 253) return U16();
    if (code == 254) return 506 + U8();
    return code == 255 ? 253 + U8() : code;
  }
  // Signed; codes 251 and 252 have no meaning here.
  int16_t ShortSigned() {
    // Code 250 is a minus sign before the number proper: 250, 5 give -5, and 250, 255, 10 give
    // -260.
    uint8_t code = U8();
    const int sign = code == 250 ? -1 : 1;
    if (code == 250) code = U8();
    const int value = code == 253 ? S16() : code == 254 ? 500 + U8() : code == 255 ? 250 + U8() : code;
    return static_cast<int16_t>(sign * value);
  }
  // Leaves the byte in place for the next read.
  uint8_t Peek() const {
    QOX_REQUIRE(!m_data.empty(), "The font data end early");
    return m_data[0];
  }

private:
  std::span<const unsigned char> m_data;
};

// Drops all but the low 16 bits, which RebuildControlValues relies on when its sums wrap.
inline void Append16(FontBytes& out, uint32_t value) {
  out.push_back(static_cast<unsigned char>(value >> 8));
  out.push_back(static_cast<unsigned char>(value));
}
inline void Append32(FontBytes& out, uint32_t value) {
  Append16(out, value >> 16);
  Append16(out, value);
}
inline void Append(FontBytes& out, std::span<const unsigned char> bytes) {
  out.insert(out.end(), bytes.begin(), bytes.end());
}

}  // namespace qox::Filters
