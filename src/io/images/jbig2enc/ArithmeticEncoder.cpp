/*
 * Codes decisions, and numbers and ids made of them, into bytes by narrowing an interval. Between
 * decisions m_interval lies between 0x8000 and 0xFFFF; when a decision makes it smaller, it is
 * doubled until it is back in range, and m_code moves along and gives off bytes. Contexts belong
 * to the caller and change as they are used, so a decoder has to go through the same contexts in
 * the same order. Finish comes last and once, since it gives the bytes away.
 */
#include "io/images/jbig2enc/ArithmeticEncoder.h"

#include <algorithm>
#include <bit>
#include <exception>

namespace qox::Filters::JBIG2 {

// Table E.1 of T.88, once for each bit that may be the more probable one.
constexpr std::array<Estimate, 94> kEstimates = [] {
  struct Row {
    uint16_t rare_size;
    uint8_t after_frequent, after_rare;
    bool turns;  // the rare bit becomes the more probable one
  };
  constexpr Row kRows[] = {
      {0x5601, 1, 1, true},    {0x3401, 2, 6, false},   {0x1801, 3, 9, false},   {0x0AC1, 4, 12, false},
      {0x0521, 5, 29, false},  {0x0221, 38, 33, false}, {0x5601, 7, 6, true},    {0x5401, 8, 14, false},
      {0x4801, 9, 14, false},  {0x3801, 10, 14, false}, {0x3001, 11, 17, false}, {0x2401, 12, 18, false},
      {0x1C01, 13, 20, false}, {0x1601, 29, 21, false}, {0x5601, 15, 14, true},  {0x5401, 16, 14, false},
      {0x5101, 17, 15, false}, {0x4801, 18, 16, false}, {0x3801, 19, 17, false}, {0x3401, 20, 18, false},
      {0x3001, 21, 19, false}, {0x2801, 22, 19, false}, {0x2401, 23, 20, false}, {0x2201, 24, 21, false},
      {0x1C01, 25, 22, false}, {0x1801, 26, 23, false}, {0x1601, 27, 24, false}, {0x1401, 28, 25, false},
      {0x1201, 29, 26, false}, {0x1101, 30, 27, false}, {0x0AC1, 31, 28, false}, {0x09C1, 32, 29, false},
      {0x08A1, 33, 30, false}, {0x0521, 34, 31, false}, {0x0441, 35, 32, false}, {0x02A1, 36, 33, false},
      {0x0221, 37, 34, false}, {0x0141, 38, 35, false}, {0x0111, 39, 36, false}, {0x0085, 40, 37, false},
      {0x0049, 41, 38, false}, {0x0025, 42, 39, false}, {0x0015, 43, 40, false}, {0x0009, 44, 41, false},
      {0x0005, 45, 42, false}, {0x0001, 45, 43, false}, {0x5601, 46, 46, false}};
  std::array<Estimate, 94> estimates{};
  for (size_t i = 0; i < std::size(kRows); ++i) {
    for (int bit = 0; bit < 2; ++bit) {
      const Row& row = kRows[i];
      // The lowest bit of an index is the more probable bit. From row 0 with bit 0, a rare bit
      // leads to 2 * 1 + 1 = 3, which is row 1 with bit 1, because that row turns.
      estimates[2 * i + bit] = {row.rare_size, static_cast<Context>(2 * row.after_frequent + bit),
                                static_cast<Context>(2 * row.after_rare + (bit ^ row.turns))};
    }
  }
  return estimates;
}();

void ArithmeticEncoder::EncodeRun(Context& context, uint32_t bit, uint32_t count) {
  while (count) {
    if (bit == (context & 1u)) {  // many at a time, as long as the interval needs no more digits
      const uint32_t size = kEstimates[context].rare_size;
      // So many steps leave the interval at 0x8000 or above, where Encode would change neither the
      // context nor the digits. At 0xB000 with a size of 0x0221 that is 22 steps; at 0x8000 it is
      // none, and Encode takes over.
      const uint32_t n = std::min(count, (m_interval - 0x8000) / size);
      m_interval -= n * size;
      m_code += n * size;
      count -= n;
      if (!count) return;
    }
    Encode(context, bit);
    --count;
  }
}

void ArithmeticEncoder::Renormalize() {
  // Brings the highest one to bit 15: 0x3000 is shifted by 2 and becomes 0xC000.
  int shift = std::countl_zero(m_interval) - 16;
  m_interval <<= shift;
  while (shift >= m_free_bits) {
    m_code <<= m_free_bits;
    shift -= m_free_bits;
    PutByte();
  }
  m_code <<= shift;
  m_free_bits -= shift;
}

// A byte after 0xFF holds 7 bits only, so that a carry ends there.
void ArithmeticEncoder::PutByte() {
  constexpr uint32_t kCarry = 0x8000000;
  if (m_out.back() != 0xFF && (m_code & kCarry)) {
    ++m_out.back();
    m_code &= ~kCarry;
  }
  // Chosen after the carry, which may just have made the last byte 0xFF. Then the next byte takes
  // bits 20 to 27, so a later carry has room in its top bit; otherwise it takes bits 19 to 26.
  m_free_bits = m_out.back() == 0xFF ? 7 : 8;
  const int kept = 27 - m_free_bits;
  m_out.push_back(static_cast<unsigned char>(m_code >> kept));
  m_code &= (1u << kept) - 1;
}

Data ArithmeticEncoder::Finish() {
  // the value in the interval that has most ones at its end
  const uint32_t end = m_code + m_interval;
  m_code |= 0xFFFF;
  if (m_code >= end) m_code -= 0x8000;
  for (int i = 0; i < 2; ++i) {
    m_code <<= m_free_bits;
    PutByte();
  }
  // The data end in 0xFF 0xAC, and a last byte that is 0xFF already serves as the first of the
  // two.
  if (m_out.back() != 0xFF) m_out.push_back(0xFF);
  m_out.push_back(0xAC);
  m_out.erase(m_out.begin());
  return std::move(m_out);
}

// The sign, the range that the value lies in, and its place in there. The bits so far choose the context of the next.
void ArithmeticEncoder::EncodeNumber(NumberContexts& contexts, int64_t value) {
  struct Range {
    uint32_t first;
    int prefix, prefix_bits, value_bits;
  };
  static constexpr Range kRanges[] = {{0, 0, 1, 2},   {4, 2, 2, 4},     {20, 6, 3, 6},
                                      {84, 14, 4, 8}, {340, 30, 5, 12}, {4436, 31, 5, 32}};
  constexpr int64_t kMax = 2'000'000'000;
  if (value < -kMax || value > kMax) throw std::bad_exception();

  uint32_t path = 1;
  const auto put = [&](uint64_t bits, int count) {
    while (count-- > 0) {
      const uint32_t bit = bits >> count & 1;
      Encode(contexts[path], bit);
      // The path starts with a 1 that marks its length. From 256 on it keeps that top bit and the
      // last 8 bits, so it stays below 512.
      path = path < 256 ? path << 1 | bit : (((path << 1) | bit) & 511) | 256;
    }
  };
  const uint32_t size = static_cast<uint32_t>(value < 0 ? -value : value);
  // Searched from the largest range down; the one that begins at 0 takes what is left. For -25 the
  // sign is 1, the prefix 110 and the rest 25 - 20 = 5 in 6 bits.
  const Range& range =
      *std::find_if(std::rbegin(kRanges), std::rend(kRanges), [&](const Range& r) { return size >= r.first; });
  put(value < 0, 1);
  put(range.prefix, range.prefix_bits);
  put(size - range.first, range.value_bits);
}

// It is coded as minus 0.
void ArithmeticEncoder::EncodeOutOfBand(NumberContexts& contexts) {
  // These are the contexts that EncodeNumber would pass through for sign 1 and size 0. It gives 0
  // the sign 0, so no number looks like this mark.
  Encode(contexts[1], 1);
  Encode(contexts[3], 0);
  Encode(contexts[6], 0);
  Encode(contexts[12], 0);
}

// The bits so far, led by a 1, choose the context: id 5 in 3 bits uses contexts 1, 3 and 6.
void ArithmeticEncoder::EncodeId(std::vector<Context>& contexts, uint32_t id, int num_bits) {
  uint32_t path = 1;
  while (num_bits-- > 0) {
    const uint32_t bit = id >> num_bits & 1;
    Encode(contexts[path], bit);
    path = path << 1 | bit;
  }
}

}  // namespace qox::Filters::JBIG2
