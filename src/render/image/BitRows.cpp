/*
 * Turns rows of one-bit pixels into rows of bytes, at full size or halved in both directions.
 * Without halving, each bit chooses one of two values; otherwise the ones in each square of pixels
 * are summed up in m_sums, and the sum is scaled to lie between the two values. Both ways fetch
 * their rows through Read, which also advances m_rows, on which the end of the picture depends.
 */
#include "render/image/BitRows.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "base/core/Exception.h"
#include "render/image/MixRows.h"

namespace qox::PDF {

namespace {

constexpr uint32_t kWidest = 1u << 30;

// The ones in each pixel of a byte, a byte for each pixel, for every number of halvings
using Counts = std::array<uint64_t, 256>;
// The first pixel is in the lowest byte, which comes first in memory on a little-endian machine.
// The byte 10110000 gives 1, 0, 1, 1, 0, 0, 0, 0 without halving and 1, 2, 0, 0 with one.
constexpr std::array<Counts, BitRows::kMostHalvings + 1> kCounts = [] {
  std::array<Counts, BitRows::kMostHalvings + 1> all{};
  for (uint32_t halvings = 0; halvings < all.size(); ++halvings)
    for (uint32_t byte = 0; byte < 256; ++byte)
      for (uint32_t bit = 0; bit < 8; ++bit)  // the first one is the highest
        all[halvings][byte] += uint64_t{byte >> (7 - bit) & 1} << (bit >> halvings) * 8;
  return all;
}();

}  // namespace

BitRows::BitRows(std::unique_ptr<FilledData> data, uint32_t width, uint32_t height, uint8_t zero, uint8_t one,
                 uint32_t halvings)
    : m_data(std::move(data)),
      m_reader(*m_data),
      m_width(width),
      m_height(height),
      m_halvings(halvings),
      m_zero(zero),
      m_one(one) {
  QOX_REQUIRE(width <= kWidest, "The rows of the image are too long");
  m_bits.resize((width + 7) / 8);
  m_sums.resize(m_bits.size() * (8u >> halvings));
}

bool BitRows::HasEnded() {
  m_reader.Peek();  // reads on, so that an end right here is noticed
  // A row that the data only begin still counts: of 10 bytes in rows of 4, two rows cover 8, so a
  // third one follows.
  return m_data->HasEnded() && uint64_t{m_rows} * m_bits.size() >= m_data->DataSize();
}

void BitRows::Read() {
  m_reader.Read(m_bits.data(), m_bits.size());
  ++m_rows;
  if (const uint32_t used = m_width % 8) {  // the last pixel goes on
    uint8_t& last = m_bits.back();
    const int padding = (1 << (8 - used)) - 1;
    const bool is_one = last >> (8 - used) & 1;
    // The unused bits repeat the last pixel, or they would be counted into a halved pixel at the
    // edge. With a width of 10, a last byte that begins with 01 becomes 01111111.
    last = static_cast<uint8_t>(is_one ? last | padding : last & ~padding);
  }
}

template <class Word>
void BitRows::Count() {
  const Counts& all_counts = kCounts[m_halvings];
  uint8_t* at = m_sums.data();
  for (const uint8_t byte : m_bits) {
    Word sums, counts;
    std::memcpy(&sums, at, sizeof sums);
    std::memcpy(&counts, &all_counts[byte], sizeof counts);
    // One addition serves all the pixels of the word. No byte carries into its neighbour, as a sum
    // is at most 64, after three halvings.
    sums = static_cast<Word>(sums + counts);
    std::memcpy(at, &sums, sizeof sums);
    at += sizeof sums;
  }
}

// Each byte becomes eight pixels.
void BitRows::Expand(uint8_t* row) {
  Read();
  constexpr uint64_t kOnes = 0x01010101'01010101;
  const uint64_t zeros = m_zero * kOnes, difference = (m_zero ^ m_one) * kOnes;
  // Times 255, a one becomes 0xFF and lets through the bits in which the two values differ, which
  // turns m_zero into m_one.
  const auto expand = [&](uint8_t byte) { return zeros ^ (kCounts[0][byte] * 255 & difference); };
  const size_t whole = m_width / 8;
  for (size_t i = 0; i < whole; ++i) {
    const uint64_t pixels = expand(m_bits[i]);
    std::memcpy(row + i * 8, &pixels, 8);
  }
  if (const size_t rest = m_width % 8) {
    const uint64_t pixels = expand(m_bits[whole]);
    std::memcpy(row + whole * 8, &pixels, rest);
  }
}

void BitRows::Next(uint8_t* row) {
  if (m_halvings == 0) return Expand(row);
  std::fill(m_sums.begin(), m_sums.end(), uint8_t{0});
  for (uint32_t i = 0; i < 1u << m_halvings; ++i) {
    // Past the last row, its bits are counted again, so that the divisor still fits: of 5 rows
    // halved once, the third result counts row 5 twice.
    if (i == 0 || m_rows < m_height) Read();
    switch (m_halvings) {
      case 1:
        Count<uint32_t>();
        break;
      case 2:
        Count<uint16_t>();
        break;
      default:
        Count<uint8_t>();
    }
  }
  // The sum is divided by the number of pixels in the square, and half of that is added for
  // rounding. With one halving, values 0 and 255 and three ones, this is (2 + 3 * 255) >> 2 = 191.
  const uint32_t shift = 2 * m_halvings, all = 1u << shift;
  const auto begin = static_cast<uint16_t>(m_zero * all + all / 2);
  const auto step = static_cast<int16_t>(m_one - m_zero);
  const uint32_t count = Halved(m_width, m_halvings);
  for (uint32_t i = 0; i < count; ++i)
    row[i] = static_cast<uint8_t>(static_cast<uint16_t>(begin + step * m_sums[i]) >> shift);
}

}  // namespace qox::PDF
