#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "io/codecs/test/Run.h"

namespace qox::Filters {
namespace {

struct FaxParameters {
  int k = -1;
  bool end_of_line = false;
  int rows = 0;
  int damaged_rows = 0;
  int columns = 20;
  bool aligned = false;
};

std::string DecodeFax(const std::string& data, const FaxParameters& p, size_t window = 3) {
  return Decode<CCITTFaxDecode>(data, window, p.k, p.end_of_line, p.aligned, p.columns, p.rows, true, true,
                                p.damaged_rows);
}

// Five rows of 20 pixels, 1 is black, as another program packed them.
const char* const kPicture = "FFFFF0 C0FE00 80FE00 7FFFE0 7FFFE0";
const char* const kGroup4 = "26a1a27e23caec8103f0010010";
const char* const kGroup3 = "001350d00026bf0f0004d578f0004702070011c081c0";
const char* const kGroup3Mixed = "0019a8680014fc478003355e3c00132040e0031c081c";
const char* const kGroup3Aligned = "0001350d000135f8780001355e3c00011c081c00011c081c";

}  // namespace

TEST(CCITTFax, ReadsAllCodings) {
  const std::string picture = FromHex(kPicture);
  for (size_t window : {1, 4096}) {
    EXPECT_EQ(DecodeFax(FromHex(kGroup4), {}, window), picture);
    EXPECT_EQ(DecodeFax(FromHex(kGroup3), {.k = 0, .end_of_line = true}, window), picture);
    EXPECT_EQ(DecodeFax(FromHex(kGroup3Mixed), {.k = 4, .end_of_line = true}, window), picture);
    EXPECT_EQ(DecodeFax(FromHex(kGroup3Aligned), {.k = 0, .end_of_line = true}, window), picture);
    EXPECT_EQ(DecodeFax(FromHex("350D00 35F878 355E3C 1C081C 1C081C"), {.k = 0, .aligned = true}, window), picture);
  }
}

TEST(CCITTFax, RowsDecideWhereItEnds) {
  const std::string picture = FromHex(kPicture);
  EXPECT_EQ(DecodeFax(FromHex(kGroup4), {.rows = 2}), picture.substr(0, 6));
  EXPECT_EQ(DecodeFax(FromHex(kGroup4), {.rows = 7}), picture + FromHex("7FFFE0 7FFFE0"));  // the last row again
  EXPECT_EQ(DecodeFax("", {.rows = 1}), std::string(3, '\0'));
}

TEST(CCITTFax, DamagedRowsAreCompletedInWhite) {
  // The second row of the Group 3 data loses its last run.
  const std::string damaged = FromHex("0001350d 000135f8 0001355e3c 00011c081c 00011c081c");
  const std::string first = FromHex("FFFFF0 C00000");
  EXPECT_EQ(DecodeFax(damaged, {.k = 0, .end_of_line = true}), first);
  EXPECT_EQ(DecodeFax(damaged, {.k = 0, .end_of_line = true, .damaged_rows = 2}),
            first + FromHex("80FE00 7FFFE0 7FFFE0"));
  EXPECT_EQ(DecodeFax(FromHex("001000"), {.k = 4, .end_of_line = true}), "");  // refers to a row before the first
  EXPECT_THROW(DecodeFax(FromHex("29D020"), {}), Common::Exception);           // a run that ends before it begins
}

TEST(CCITTFax, EncodedRowsComeBack) {
  for (int columns : {1, 9, 64, 131, 6000}) {
    const size_t row_size = (columns + 7) / 8;
    std::string rows;
    uint32_t state = 7;
    for (int y = 0; y < 60; ++y) {  // each row a few changes away from the one before
      std::string row = y ? rows.substr(rows.size() - row_size) : std::string(row_size, '\0');
      for (int changes = y % 5; changes--;) {
        state = state * 1664525 + 1013904223;
        row[state % row_size] ^= state >> 24;
      }
      if (y % 20 == 19) row.assign(row_size, '\xFF');
      row.back() &= 0xFF << (row_size * 8 - columns);
      rows += row;
    }
    const std::string packed = Encode<CCITTFaxEncode>(rows, 10, static_cast<uint32_t>(columns), size_t{1000});
    EXPECT_EQ(DecodeFax(packed, {.rows = 60, .columns = columns}), rows) << columns;
  }
}

TEST(CCITTFax, WritesWhatOthersWrite) {
  std::string packed = Encode<CCITTFaxEncode>(FromHex(kPicture), 10, 20u);
  ASSERT_GT(packed.size(), 5u);
  packed.pop_back();  // theirs goes on with an end of block
  EXPECT_TRUE(FromHex(kGroup4).starts_with(packed));
}

}  // namespace qox::Filters
