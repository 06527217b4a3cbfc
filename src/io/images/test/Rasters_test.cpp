/*
 * Checks the code that shrinks, selects and rescales raw samples, with inputs small or regular
 * enough to work out the results by hand. The downsampling filters average boxes of pixels while
 * they stream the rows. ChannelSelectedBitmapFilter reads a bitmap in memory and hands out chosen
 * components in a chosen order. The resampling functions take the size and depth by reference and
 * replace them with those of the result, so each call needs fresh variables.
 */
#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "io/codecs/test/Run.h"
#include "io/images/ImageResample.h"
#include "io/images/test/SampleRaster.h"

namespace qox::Filters {
namespace {

// The pointer is good only as long as `text` lives unchanged.
const unsigned char* Bytes(const std::string& text) { return reinterpret_cast<const unsigned char*>(text.data()); }

}  // namespace

// The first box averages 1, 2, 2 and 2 to 1.75, rounded to 2. With a factor of 4 on two columns,
// 1, 3, 3, 3 average to 2.5 and give 3.
TEST(Downsample, AveragesBoxes) {
  // 3 x 3: the last column and row stand for those that lack
  EXPECT_EQ(Decode<ImageHalfDownsample>("\1\2\4\2\2\4\6\6\x8", 5, 1, 3, 3, 3, 1), "\2\4\6\x8");
  // This filter cuts 1.75 to 1 where the other rounds, which is why the two are compared with a
  // tolerance of 1 below.
  EXPECT_EQ(Decode<ImageHalfDownsampleGrayscale>("\1\2\4\2\2\4\6\6\x8", 5, 3, 3, 3), "\1\4\6\x8");
  // two components, a factor of 4, rows with a byte of padding
  EXPECT_EQ(Decode<ImageHalfDownsample>("\1\x11\3\x13_\1\x11\3\x13_", 5, 2, 2, 2, 5, 2), "\3\x13");
  // Zero halvings pass the samples through.
  EXPECT_EQ(Decode<ImageHalfDownsample>("abcdef", 5, 1, 3, 2, 3, 0), "abcdef");

  const std::string wide = Gradient(41, 10, 1);
  const std::string expected = Decode<ImageHalfDownsample>(wide, 5, 1, 41, 10, 41, 1);
  EXPECT_LE(Distance(Decode<ImageHalfDownsampleGrayscale>(wide, 5, 41, 10, 41), expected), 1);
  // Three of the ten rows arrive. They give two rows of 21, the second from a single row, and no
  // filling up to five.
  EXPECT_EQ(Decode<ImageHalfDownsample>(wide.substr(0, 3 * 41), 5, 1, 41, 10, 41, 1).size(), 2 * 21);  // ends early
}

TEST(ChannelSelection, KeepsTheListedComponents) {
  const struct {
    ImageLayout layout;
    std::vector<int> channels;
    std::string expected;
  } kCases[] = {
      {{2, 2, 4, 8}, {2, 1, 0}, "cbagfekjionm"},
      {{2, 2, 3, 8},
       {2, 0},
       "caf"
       "dkinl"},
      {{2, 2, 1, 8}, {0, -1}, std::string("a\0b\0i\0j\0", 8)},
      {{2, 2, 2, 16}, {1}, "cdghklop"},
  };
  const std::string bitmap = "abcdefghijklmnop";
  // Rows lie 8 bytes apart, so the second starts at 'i' even when the first uses fewer. With three
  // components, 'g' and 'h' are padding. Channel -1 gives a zero byte.
  for (const auto& [layout, channels, expected] : kCases) {
    ChannelSelectedBitmapFilter filter(layout, 8, Bytes(bitmap), channels);
    EXPECT_EQ(Rest(filter), expected);
    // The new filter starts at the first row although `filter` has been read to its end.
    EXPECT_EQ(Rest(*filter.CreateInputIterator()), expected);
  }
  // Components of one bit can't be selected.
  EXPECT_THROW(ChannelSelectedBitmapFilter({8, 2, 1, 1}, 1, Bytes(bitmap), {0}), Common::Exception);
  EXPECT_EQ(ImageLayout(1, 1, 1, 12).bits_per_component, -16);
}

TEST(Resample, ScalesEachComponentOnItsOwn) {
  std::string image;
  // Every pixel is alike, so averaging within a component changes nothing, while mixing two
  // components would show.
  for (int i = 0; i < 100 * 50; ++i) image += "\x10\x80\xF0";
  uint32_t width = 100, height = 50, bits = 8;
  std::vector<unsigned char> result;
  // A row takes 100 * 3 = 300 bytes.
  Common::ImageResampleImpl(Bytes(image), width, height, 300, 3, bits, 0.5, 0.5, result);
  EXPECT_EQ((std::vector{width, height, bits}), (std::vector<uint32_t>{50, 25, 8}));
  EXPECT_EQ(std::string(result.begin(), result.end()), image.substr(0, 50 * 25 * 3));
}

TEST(Resample, AnyDepth) {
  // two components, one all black and one all white
  const struct {
    uint32_t bits, new_bits;
    const char* row;
    std::string expected;
  } kCases[] = {{1, 1, "\x55\x55\x55\x55", "\x55"},
                {2, 8, "\x33\x33\x33\x33", std::string("\0\xFF", 2)},
                {4, 8, "\x0F\x0F\x0F\x0F", std::string("\0\xFF", 2)},
                {16, 8, "\0\0\xFF\xFF", std::string("\0\xFF", 2)}};
  for (const auto& [bits, new_bits, row, expected] : kCases) {
    std::string image;
    while (image.size() < 16 * 16 * 2 * bits / 8) image.append(row, 4);
    uint32_t width = 16, height = 16, depth = bits;
    std::vector<unsigned char> result;
    // 16 pixels of two components take 16 * 2 * bits / 8 = 4 * bits bytes a row.
    Common::ImageResampleImpl(Bytes(image), width, height, 4 * bits, 2, depth, 0.5, 0.5, result);
    EXPECT_EQ(depth, new_bits);
    EXPECT_EQ(result.size(), 8 * 8 * 2 * new_bits / 8);
    EXPECT_EQ(std::string(result.begin(), result.begin() + expected.size()), expected) << bits;
  }
}

TEST(Resample, ReachesAnySize) {
  for (uint32_t target : {39u, 45u, 80u}) {
    std::vector<unsigned char> image(10 * 10 * 2), result;
    // The second component is 200 everywhere. The first is 0 in rows 0 to 4 and 100 below, a row
    // being 20 bytes.
    for (size_t i = 0; i < image.size(); ++i) image[i] = i % 2 ? 200 : i / 20 < 5 ? 0 : 100;  // upper half, lower half
    uint32_t width = 10, height = 10, bits = 8;
    Common::ImageResample(image, width, height, 20, 2, bits, target, target, result);
    ASSERT_EQ((std::vector{width, height}), (std::vector{target, target}));
    // The first and the last pixel: the corners must keep their values at each target size.
    EXPECT_EQ((std::vector<int>{result[0], result[1], result.end()[-2], result.back()}),
              (std::vector{0, 200, 100, 200}));
  }
  // A drawing that lies over an image of two pixels: the right half is white.
  std::vector<unsigned char> drawing(1264 * 273), result;
  for (size_t i = 0; i < drawing.size(); ++i) drawing[i] = i % 1264 < 632 ? 0 : 255;
  uint32_t width = 1264, height = 273, bits = 8;
  Common::ImageResample(drawing, width, height, 1264, 1, bits, 2, 2, result);
  EXPECT_EQ((std::vector{width, height}), (std::vector{2u, 2u}));
  // Each result pixel covers 632 columns of one color, so nothing of the other half may leak in.
  EXPECT_EQ(result, (std::vector<unsigned char>{0, 255, 0, 255}));

  uint32_t none = 0;
  std::vector<unsigned char> empty;
  EXPECT_THROW(Common::ImageResample(empty, none, none, 0, 1, bits, 5, 5, empty), Common::Exception);
}

}  // namespace qox::Filters
