/*
 * Decodes bits, numbers and identifiers of JBIG2's arithmetic code. The constructor loads the
 * first bytes, and ReadByte refills m_code when its bits run out. DecodeNumber and DecodeId take
 * bit after bit from Decode, each with the context that the bits before it select.
 */
#include "io/images/jbig2dec/ArithmeticDecoder.h"

namespace qox::Filters::JBIG2 {

ArithmeticDecoder::ArithmeticDecoder(Bytes data) noexcept : m_data(data) {
  m_code = At(0) << 16;
  ReadByte();
  m_code <<= 7;
  m_bits_left -= 7;
}

// A byte after 0xFF holds 7 bits only; 0xFF and a byte above 0x8F end the data.
void ArithmeticDecoder::ReadByte() noexcept {
  const uint32_t next = At(m_at + 1);
  if (At(m_at) != 0xFF) {
    ++m_at;
    m_code += next << 8;
    m_bits_left = 8;
  } else if (next > 0x8F) {
    // m_at stays where it is, so each further call adds ones again.
    m_code += 0xFF00;
    m_bits_left = 8;
    m_has_ended = true;
  } else {
    ++m_at;
    m_code += next << 9;
    m_bits_left = 7;
  }
}

std::optional<int64_t> ArithmeticDecoder::DecodeNumber(NumberContexts& contexts) noexcept {
  struct Range {
    uint32_t first;
    int value_bits;
  };
  static constexpr Range kRanges[] = {{0, 2}, {4, 4}, {20, 6}, {84, 8}, {340, 12}, {4436, 32}};
  uint32_t path = 1;
  const auto get = [&] {
    const uint32_t bit = Decode(contexts[path]);
    // From 256 on, only the last 8 bits stay below a leading 1, which keeps path within 256 to
    // 511.
    path = path < 256 ? path << 1 | bit : (((path << 1) | bit) & 511) | 256;
    return bit;
  };
  const bool is_negative = get();
  // After the sign, the bits 1, 0 choose {4, 4}; 0101 then gives 4 + 5 = 9.
  const Range* range = kRanges;
  while (range < std::end(kRanges) - 1 && get()) ++range;
  int64_t value = 0;
  for (int i = 0; i < range->value_bits; ++i) value = value << 1 | get();
  value += range->first;
  if (!is_negative) return value;
  return value ? std::optional(-value) : std::nullopt;
}

uint32_t ArithmeticDecoder::DecodeId(std::vector<Context>& contexts, int num_bits) noexcept {
  // The leading 1 tells 0 from 00; contexts needs 2^num_bits entries.
  uint32_t path = 1;
  for (int i = 0; i < num_bits; ++i) path = path << 1 | Decode(contexts[path]);
  return path - (1u << num_bits);
}

}  // namespace qox::Filters::JBIG2
