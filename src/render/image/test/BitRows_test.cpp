/*
 * Compares the shade that BitRows gives each block of a one-bit picture with a count made bit by
 * bit, for every number of halvings up to the limit.
 */
#include "render/image/BitRows.h"

#include <gtest/gtest.h>

#include "io/streams/ExtBufInputFilter.h"

namespace qox::PDF {
namespace {

// Beyond its right and lower edge, which here cut through bytes and blocks, the picture goes on with its last pixels.
TEST(BitRows, CountTheOnesOfEachBlock) {
  constexpr uint32_t kWidth = 21, kHeight = 13;
  // 21 bits take 3 bytes a row; the last 3 bits are padding, which is_one never reads.
  std::vector<uint8_t> bits(3 * kHeight);
  for (size_t i = 0; i < bits.size(); ++i) bits[i] = static_cast<uint8_t>(i * i * 2654435761u >> 13);
  const auto is_one = [&](uint32_t x, uint32_t y) {
    x = std::min(x, kWidth - 1);
    return bits[3 * std::min(y, kHeight - 1) + x / 8] >> (7 - x % 8) & 1;
  };
  for (uint32_t halvings = 0; halvings <= BitRows::kMostHalvings; ++halvings) {
    const uint32_t size = 1u << halvings;
    BitRows rows(std::make_unique<FilledData>(std::make_unique<Filters::ExtBufInputFilter>(bits.data(), bits.size())),
                 kWidth, kHeight, 240, 20, halvings);
    for (uint32_t y = 0; y < kHeight; y += size) {
      ASSERT_FALSE(rows.HasEnded());
      uint8_t row[kWidth];
      rows.Next(row);
      for (uint32_t x = 0; x < kWidth; x += size) {
        uint32_t ones = 0;
        for (uint32_t i = 0; i < size * size; ++i) ones += is_one(x + i % size, y + i / size);
        // No ones give 240, nothing but ones 20, and one of four 240 - 55 = 185. Half a step is
        // left for rounding.
        EXPECT_NEAR(row[x / size], 240 - 220. * ones / (size * size), 0.5) << halvings << ": " << x << ", " << y;
      }
    }
    EXPECT_TRUE(rows.HasEnded());
  }
}

}  // namespace
}  // namespace qox::PDF
