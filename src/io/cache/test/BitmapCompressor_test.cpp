/*
 * Sends random pixels through compression, the stored record and decompression, and checks that a
 * wrong size is refused rather than decoded.
 */
#include "io/cache/BitmapCompressor.h"

#include <gtest/gtest.h>

#include <random>

namespace qox::Common {

TEST(BitmapCompressor, PixelsComeBackOrNotAtAll) {
  std::mt19937 random;
  std::vector<unsigned char> pixels(50 * 40 * 4);
  for (unsigned char& byte : pixels) byte = static_cast<unsigned char>(random());
  // 50 by 40 pixels of 4 bytes: 200 bytes a row, 8000 in all.
  BitmapRecord record{pixels.data(), 50, 40, 200, 4, pixels.size(), false, nullptr, 0};
  LZ4Compressor compressor;
  compressor.Compress(record);
  EXPECT_EQ(std::string(record.data, record.data + 4), "\x02\x21\x4C\x18");

  BitmapRecord stored;
  ASSERT_TRUE(ReadBitmapRecord(StoreBitmapRecord(record), stored));
  EXPECT_FALSE(ReadBitmapRecord({pixels.data(), 63}, stored));
  EXPECT_TRUE(stored.compressed && !stored.data);
  // The record read back describes the bitmap but holds no data, so the compressed bytes are
  // attached by hand.
  stored.data = record.data;
  // One pixel less, one more, and a width whose row size overflows 32 bits.
  for (const uint32_t width : {49u, 51u, 0xFFFFFFFFu}) {
    BitmapRecord wrong = stored;
    wrong.width = width;
    EXPECT_FALSE(compressor.Decompress(wrong)) << width;
  }
  BitmapRecord cut = stored;
  cut.size = 3;
  EXPECT_FALSE(compressor.Decompress(cut));
  ASSERT_TRUE(compressor.Decompress(stored));
  EXPECT_EQ(std::vector(stored.data, stored.data + stored.size), pixels);
}

}  // namespace qox::Common
