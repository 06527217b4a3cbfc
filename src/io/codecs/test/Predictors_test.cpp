/*
 * Checks the PNG and TIFF predictors, which store samples as differences from their neighbours,
 * and the bit reader, which takes samples of changing width from a stream. Rows are written in hex
 * and compared with values worked out by hand; the PNG encoder is checked by decoding its rows
 * again.
 */
#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "io/codecs/BitStreamReader.h"
#include "io/codecs/test/Run.h"

namespace qox::Filters {

TEST(Predictors, PNGRowFilters) {
  // The row filters 3, 4, 0, 1, 2, 3, 4, an unknown one, and 4 on a row that is cut short; 2 bytes a pixel
  const std::string rows = FromHex(
      "0314c80096f597 04f64200f06eb4 000a146667c8c8 01140ab40a42b4 02b40a4cb4be00 03a65bb964a033 040aaf32634255"
      "07c80ac867c869 044cf0e6");
  // In the first row, filter 3 adds half the left pixel, as nothing is above: 00 + 14 / 2 = 0A.
  // The row with the unknown filter 7 comes out as it is, and the cut one gives the 3 bytes it
  // has.
  const std::string expected = FromHex(
      "14c80afafa14 0a0a0afa68c8 0a146667c8c8 140ac8140ac8 c81414c8c8c8 0a65c8fa6814 1414fac80a69 c80ac867c869 14fafa");
  for (size_t window : {1, 4096}) EXPECT_EQ(Decode<PNGPredictorDecode>(rows, window, 8, 2, 3), expected);
  // Two neighbours that are equally near: left and upper left, then upper and upper left
  EXPECT_EQ(Decode<PNGPredictorDecode>(FromHex("000A0B11 04FE0000"), 10, 8, 1, 3), FromHex("0A0B11 080811"));
}

TEST(Predictors, TIFFSamplesOfAnyWidth) {
  const auto decode = [](const char* rows, int bits, int colors, int columns) {
    return Decode<TIFFPredictorDecode>(FromHex(rows), 3, bits, colors, columns);
  };
  // Differences 1, 2, 1, 1 add up to 1, 3, 4, 5. Samples missing from the short row count as 0, so
  // its last value repeats.
  EXPECT_EQ(decode("1211 12", 4, 1, 4), FromHex("1345 1333"));  // a short row comes at full length
  EXPECT_EQ(decode("010203 010101 FF0000", 8, 3, 3), FromHex("010203 020304 010304"));
  EXPECT_EQ(decode("00FF0001 FFFF0001", 16, 1, 2), FromHex("00FF0100 FFFF0000"));
  EXPECT_EQ(decode("FFFFFFFF00000002", 32, 1, 2), FromHex("FFFFFFFF00000001"));
}

TEST(Predictors, EncodedRowsComeBack) {
  const std::string sample = Sample(700);
  // 700 bytes are 100 rows of 7, and a filter byte before each makes 800. The 4 bytes of "rest"
  // fill no row and are left out.
  const std::string rows = Encode<PNGPredictorEncode>(sample + "rest", 50, 7);
  EXPECT_EQ(rows.size(), 800u);
  EXPECT_EQ(Decode<PNGPredictorDecode>(rows, 50, 8, 1, 7), sample);
}

TEST(Predictors, RefuseSizesThatMakeNoRow) {
  // Widths go from 1 to 32 bits. The last two have a row length in bits that overflows an int.
  for (auto [bits, colors, columns] : std::vector<std::array<int, 3>>{
           {0, 1, 1}, {33, 1, 1}, {8, 0, 1}, {8, 1, 0}, {8, 1, -5}, {8, 4, INT32_MAX}, {32, INT32_MAX, INT32_MAX}}) {
    EXPECT_THROW(Decode<PNGPredictorDecode>("x", 1, bits, colors, columns), Common::Exception);
    EXPECT_THROW(Decode<TIFFPredictorDecode>("x", 1, bits, colors, columns), Common::Exception);
  }
}

TEST(BitStreamReader, ReadsWidthsThatChange) {
  SmallSource source(FromHex("A5 ABCDEF 12345678 9A"), 2);
  BitStreamReader reader(source, 1);
  for (uint32_t bit : {1, 0, 1, 0}) EXPECT_EQ(reader.GetSample(), bit);
  reader.SetWidth(8);
  EXPECT_EQ(reader.GetSample(), 0x5Au);
  reader.SetWidth(12);
  EXPECT_EQ(reader.GetSample(), 0xBCDu);
  reader.SetWidth(4);
  EXPECT_EQ(reader.GetSample(), 0xEu);
  // Drops the F of EF, so that the next sample begins at 12.
  reader.SkipToByte();
  reader.SetWidth(32);
  EXPECT_EQ(reader.GetSample(), 0x12345678u);
  EXPECT_FALSE(reader.IsAtEnd());
  // The 8 bits of 9A are left, too few for 32: this is not the end yet, but the read raises and
  // uses them up.
  EXPECT_THROW(reader.GetSample(), Common::Exception);
  EXPECT_TRUE(reader.IsAtEnd());
}

}  // namespace qox::Filters
