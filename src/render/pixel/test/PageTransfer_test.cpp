/*
 * Sends small pages of premultiplied pixels to pictures in memory, to packed rows and to a raw
 * file, and compares the bytes. Pixels wraps bytes as a target without copying them, and the
 * options decide whether the page is mixed with a background or copied. Page pixels of four inks
 * hold light; the pictures receive 255 minus that, the amount of ink.
 */
#include "render/pixel/PageTransfer.h"

#include <gtest/gtest.h>

#include "io/streams/test/TempFolder.h"
#include "render/pixel/RasterOutputStreamRGBA.h"

namespace qox::PDF {
namespace {

using Bytes = std::vector<uint8_t>;

// The height follows from the size: 16 bytes at width 2 with 3 components are rows of 8, hence 2
// of them. The target points into bytes, which must outlive it.
PixelTarget Pixels(Bytes& bytes, int32_t width, int components) {
  const ptrdiff_t stride = ptrdiff_t{width} * (components + 1);
  return {bytes.data(), width, static_cast<int32_t>(static_cast<ptrdiff_t>(bytes.size()) / stride), stride, components};
}

const TransferOptions kOnBlack{.page_color = {0, 0, 0, 255}}, kOnGrid{.has_grid = true},
    kStraight{.unmultiplies = true}, kCopy{.blends = false};

TEST(PageTransfer, MixesWithTheBackground) {
  struct Case {
    const char* what;
    Bytes page, picture;  // a pixel
    TransferOptions options;
    Bytes expected;
  };
  // Half red on white adds the remaining 127 to each component: 0 + 127 and 128 + 127. Without
  // premultiplying, 64 becomes 64 * 255 / 128 = 127. Inks on white are mixed as light first, 0 +
  // 127, and then turned into ink, 255 - 127 = 128.
  const Case cases[] = {
      {"on white", {0, 0, 128, 128}, {9, 9, 9, 255}, {}, {127, 127, 255, 255}},
      {"on black", {0, 0, 128, 128}, {9, 9, 9, 255}, kOnBlack, {0, 0, 128, 255}},
      {"on a grid", {0, 0, 0, 128}, {9, 9, 9, 255}, kOnGrid, {102, 102, 102, 255}},
      {"nothing below", {0, 0, 128, 128}, {9, 9, 9, 0}, kOnBlack, {0, 0, 128, 128}},
      {"nothing on the page", {0, 0, 0, 0}, {9, 9, 9, 9}, {}, {9, 9, 9, 9}},
      {"not premultiplied", {64, 0, 128, 128}, {0, 0, 0, 0}, kStraight, {127, 0, 255, 128}},
      {"bright on half", {100, 100, 100, 128}, {0, 0, 0, 128}, kStraight, {255, 255, 255, 192}},
      {"a copy", {0, 0, 128, 128}, {9, 9, 9, 255}, kCopy, {0, 0, 128, 128}},
      {"to grey", {0, 0, 255, 255}, {9, 255}, {}, {76, 255}},
      {"inks", {255, 128, 0, 200, 255}, {9, 9, 9, 9, 255}, {}, {0, 127, 255, 55, 255}},
      {"inks on white", {128, 0, 128, 128, 128}, {9, 9, 9, 9, 255}, {}, {0, 128, 0, 0, 255}},
      {"inks copied", {128, 0, 128, 128, 128}, {9, 9, 9, 9, 255}, kCopy, {127, 255, 127, 127, 128}},
      {"black to inks", {0, 0, 0, 0}, {9, 9, 9, 9, 255}, kCopy, {0, 0, 0, 0, 0}},
      {"white ink to colours", {255, 255, 255, 255, 255}, {9, 9, 9, 0}, {}, {255, 255, 255, 255}},
      {"half white ink to colours", {128, 128, 128, 128, 128}, {9, 9, 9, 0}, {}, {128, 128, 128, 128}},
  };
  for (const Case& c : cases) {
    Bytes page = c.page, picture = c.picture;
    EXPECT_TRUE(TransferPage(Pixels(page, 1, static_cast<int>(page.size()) - 1),
                             Pixels(picture, 1, static_cast<int>(picture.size()) - 1), c.options));
    EXPECT_EQ(picture, c.expected) << c.what;
  }
}

TEST(PageTransfer, KeepsToTheRowsOfThePicture) {
  Bytes page(2 * 2 * 4, 255), picture(2 * 12, 7);
  // The negative stride puts the first row last in memory. Of its 12 bytes 8 are pixels; the other
  // 4 must stay 7.
  PixelTarget padded{picture.data() + 12, 2, 2, -12, 3};  // upwards, with a gap after each row
  EXPECT_TRUE(TransferPage(Pixels(page, 2, 3), padded, kCopy));
  EXPECT_EQ(picture, Bytes({255, 255, 255, 255, 255, 255, 255, 255, 7, 7, 7, 7,  //
                            255, 255, 255, 255, 255, 255, 255, 255, 7, 7, 7, 7}));
  // A picture of one row is refused for a page of two.
  padded.height = 1;
  EXPECT_FALSE(TransferPage(Pixels(page, 2, 3), padded, {}));
}

// The first rows are packed where they are read from, the others go a shorter way.
TEST(PageTransfer, PacksAllRowsAlike) {
  const Bytes drawn{0, 0, 0, 0, 0, 0, 128, 128, 10, 20, 30, 255},
      packed{255, 255, 255, 255, 127, 127, 30, 20, 10, 0, 0, 0};
  Bytes page;
  for (int i = 0; i < 8; ++i) page.insert(page.end(), drawn.begin(), drawn.end());
  // Nine bytes of RGB are filled up with zeros to twelve, the length of a drawn row, so row i
  // still starts at i * 12.
  EXPECT_EQ(PackPage(Pixels(page, 3, 3), Bytes(4, 255).data(), e_rgb, {}), packed.size());
  for (int i = 0; i < 8; ++i) EXPECT_TRUE(std::equal(packed.begin(), packed.end(), page.begin() + i * 12)) << i;
}

TEST(PageTransfer, DrawsOverAFile) {
  const Filters::TempFolder folder;
  const std::string path = folder.Path("page.raw").ConvertToUtf8();
  const auto read = [&](int32_t rows) {
    RasterOutputStreamRGBA file(path, 1, rows);
    Bytes all;
    for (bool more = file.Begin(); more; more = file.Next())
      all.insert(all.end(), file.GetRow().begin(), file.GetRow().end());
    return all;
  };
  Bytes red{0, 0, 255, 255, 0, 0, 0, 0}, blue{0, 0, 0, 0, 255, 0, 0, 255};
  TransferPage(Pixels(red, 1, 3), path, {});
  EXPECT_EQ(read(3), Bytes({255, 0, 0, 255, 255, 255, 255, 255, 255, 255, 255, 255}));
  // Needs the file that the first transfer left: red stays where this page is transparent, and
  // blue lands in the second row.
  TransferPage(Pixels(blue, 1, 3), path, {});
  EXPECT_EQ(read(2), Bytes({255, 0, 0, 255, 0, 0, 255, 255}));
  EXPECT_ANY_THROW(TransferPage(Pixels(blue, 1, 3), folder.Path("none/page.raw").ConvertToUtf8(), {}));
}

}  // namespace
}  // namespace qox::PDF
