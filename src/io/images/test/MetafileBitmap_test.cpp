/*
 * Builds device-independent bitmaps field by field and checks the BMP file that DibToImageFile
 * makes of them, mostly by reading single numbers at fixed offsets. Convert returns the pixels as
 * 32-bit numbers, or nothing when the bitmap is refused. The palette memory and the options belong
 * to the fixture: within a test they carry over from one conversion to the next, but each test
 * starts with new ones. The remaining tests cover 1-bit masks, the recognition of WMF headers and
 * the bounds of the byte reader and writer.
 */
#include "io/images/MetafileBitmap.h"

#include <gtest/gtest.h>

#include "io/images/MetafileBytes.h"
#include "io/images/MetafileKind.h"

namespace qox::PDF::EMF {
namespace {

// Copies the numbers as they lie in memory, which matches the file's little-endian fields on a
// little-endian machine.
std::string Numbers(std::initializer_list<uint32_t> numbers) {
  return {reinterpret_cast<const char*>(numbers.begin()), 4 * numbers.size()};
}

// The 40-byte info header. One plane and the depth share a number: 8 bits give 0x00080001. The
// horizontal resolution is 0, the vertical one 3000.
std::string Header(int width, int height, uint32_t bit_count, uint32_t compression = 0, uint32_t num_colors = 0) {
  return Numbers({40, static_cast<uint32_t>(width), static_cast<uint32_t>(height), 1 | bit_count << 16, compression, 0,
                  0, 3000, num_colors, 0});
}

// The span doesn't own the bytes, so `text` has to outlive its use.
std::span<const unsigned char> Bytes(const std::string& text) {
  return {reinterpret_cast<const unsigned char*>(text.data()), text.size()};
}

uint32_t NumberAt(const std::vector<unsigned char>& file, size_t offset) {
  uint32_t number;
  // Offsets such as 2 and 10 aren't aligned for a 32-bit read, hence the copy.
  std::memcpy(&number, &file.at(offset), sizeof number);
  return number;
}

class MetafileBitmapTest : public testing::Test {
protected:
  // The first pixels of the file, or nothing when there is none.
  std::vector<uint32_t> Convert(const std::string& header, const std::string& bits, size_t num_pixels) {
    const std::vector<unsigned char> file = DibToImageFile(m_memory, Bytes(header), Bytes(bits), m_options);
    std::vector<uint32_t> pixels;
    if (file.empty()) return pixels;
    // A BMP file has its own size at 2, the start of the pixels at 10 and the resolutions at 38
    // and 42. The horizontal 0 is replaced by 2835, which is 72 dpi, while 3000 stays.
    EXPECT_EQ(NumberAt(file, 2), file.size());
    EXPECT_EQ(NumberAt(file, 38), 2835);
    EXPECT_EQ(NumberAt(file, 42), 3000);
    for (size_t i = 0; i < num_pixels; ++i) pixels.push_back(NumberAt(file, NumberAt(file, 10) + 4 * i));
    return pixels;
  }

  PaletteMemory m_memory;
  DibOptions m_options;
};

using Pixels = std::vector<uint32_t>;

}  // namespace

TEST_F(MetafileBitmapTest, PixelsOfEachDepth) {
  const std::string black_white = Numbers({0, 0xFFFFFF}), red_blue = Numbers({0xFF0000, 0x0000FF});
  // 0x50 is 0101 0000, so the four pixels have the indexes 0, 1, 0, 1.
  const std::string bits("\x50\0\0\0", 4);
  EXPECT_EQ(Convert(Header(4, 1, 1, 0, 2) + black_white, bits, 4), Pixels({0, 0xFFFFFF, 0, 0xFFFFFF}));
  EXPECT_EQ(Convert(Header(4, 1, 1, 0, 2) + red_blue, bits, 2), Pixels({0x0000FF, 0xFF0000}));
  EXPECT_EQ(Convert(Header(4, 1, 1, 0, 0), bits, 2), Pixels({0xFF000000, 0xFFFFFFFF}));
  // 0x19 holds the indexes 1 and 9. The second lies beyond the two colors and gives opaque white,
  // as 0xC8 does at 8 bits.
  EXPECT_EQ(Convert(Header(2, 1, 4, 0, 2) + red_blue, std::string("\x19\0\0\0", 4), 2),
            Pixels({0xFF0000FF, 0xFFFFFFFF}));
  EXPECT_EQ(Convert(Header(2, 1, 8, 0, 2) + red_blue, std::string("\1\xC8\0\0", 4), 2), Pixels({0x0000FF, 0xFFFFFFFF}));
  // Without masks 16 bits are 5-5-5 and the top bit becomes alpha: 0x7FFF is white with alpha 0,
  // 0x8000 opaque black.
  EXPECT_EQ(Convert(Header(2, 1, 16), std::string("\xFF\x7F\0\x80", 4), 2), Pixels({0x00FFFFFF, 0xFF000000}));
  EXPECT_EQ(Convert(Header(2, 1, 16, 3) + Numbers({0xF800, 0x07E0, 0x001F}), std::string("\0\xF8\xE0\x07", 4), 2),
            Pixels({0xFFFF0000, 0xFF00FF00}));
  EXPECT_EQ(Convert(Header(1, -2, 32), Numbers({1, 2}), 2), Pixels({1, 2}));
  m_options.fill_transparent = true;
  // A pixel with alpha 0 becomes opaque white; one with alpha 0x80 stays.
  EXPECT_EQ(Convert(Header(1, -2, 32), Numbers({1, 0x80000002}), 2), Pixels({0xFFFFFFFF, 0x80000002}));
}

TEST_F(MetafileBitmapTest, PlacesInThePaletteRemembered) {
  const std::string bits("\0\1\2\0", 4);
  Convert(Header(2, 1, 8, 0, 3) + Numbers({10, 20, 30}), bits, 1);
  m_options.no_logical_palette = true;
  // The two table entries now hold four 16-bit places in the palette of the call before: 2, 1, 0
  // and 99. Indexes 0, 1, 2 thus find 30, 20, 10.
  EXPECT_EQ(Convert(Header(3, 1, 8, 0, 2) + Numbers({2 | 1 << 16, 0 | 99 << 16}), bits, 3), Pixels({30, 20, 10}));
}

TEST_F(MetafileBitmapTest, CodedRunsStay) {
  const std::string header = Header(4, 1, 8, 1, 2) + Numbers({1, 2}), runs("\4\1\0\1", 4);
  const std::vector<unsigned char> file = DibToImageFile(m_memory, Bytes(header), Bytes(runs), m_options);
  // The headers take 14 + 40 bytes and the two colors 8, so the runs start at 62, still coded.
  EXPECT_EQ(std::string(file.begin() + 54, file.end()), Numbers({1, 2}) + runs);
  EXPECT_EQ(NumberAt(file, 10), 62);
}

TEST_F(MetafileBitmapTest, SizesThatCantBeTrue) {
  const std::string bits(64, 'x');
  // INT32_MIN has no positive counterpart, the largest sizes overflow when multiplied, and a
  // million rows need far more than 64 bytes.
  for (const std::string& header : {Header(4, 4, 0), Header(4, 4, 0, 5), Header(-4, 4, 8), Header(4, INT32_MIN, 8),
                                    Header(INT32_MAX, INT32_MAX, 32), Header(1, 1000000, 1), std::string("short")})
    EXPECT_EQ(Convert(header, bits, 0), Pixels());
  // Five rows need 80 bytes and 64 are there, so pixel 16, the first of the last row, reads as
  // zero.
  EXPECT_EQ(Convert(Header(4, 5, 32), bits, 17).back(), 0);  // the last row is missing
  // Four bytes for each of 0x40000000 colors overflow 32 bits to 0. The one color present must
  // still be found.
  EXPECT_EQ(Convert(Header(4, 1, 8, 0, 0x40000000) + Numbers({7}), std::string(4, '\0'), 1), Pixels({7}));
  m_options.size_limit = 63;
  EXPECT_TRUE(DibToImageFile(m_memory, Bytes(Header(4, 4, 32)), Bytes(bits), m_options).empty());
}

TEST(MetafileMask, Expands) {
  // Rows are padded to four bytes: the first is 1, 0 and the second 0, 1. In this pattern turning
  // the rows over equals swapping black and white, so the two calls end alike.
  const std::string bits("\x80\0\0\0\x40\0\0\0", 8);
  constexpr uint32_t kBlack = 0xFF000000, kWhite = 0xFFFFFFFF;
  Pixels pixels(4);
  ExpandDibToPixels(Bytes(bits), 2, 2, pixels, true, false, {});
  EXPECT_EQ(pixels, Pixels({kBlack, kWhite, kWhite, kBlack}));
  ExpandDibToPixels(Bytes(bits), 2, -2, pixels, false, true, {});
  EXPECT_EQ(pixels, Pixels({kBlack, kWhite, kWhite, kBlack}));
}

TEST(MetafileKind, TellsByTheHeader) {
  const std::string header("\1\0\x09\0", 4), place = "\xD7\xCD\xC6\x9A" + std::string(18, '\0');
  for (const std::string& text : {header, place + header}) {
    EXPECT_TRUE(IsWMFData(Bytes(text)));
    EXPECT_FALSE(IsWMFData(Bytes(text.substr(0, text.size() - 1))));
  }
  for (const std::string& text : {std::string(), place.substr(0, 4), std::string("\1\0\x0A\0", 4)})
    EXPECT_FALSE(IsWMFData(Bytes(text)));
}

TEST(MetafileBytes, StopAtTheEnd) {
  char data[10] = "012345678";
  const std::string abc = "abc";
  ByteReader reader(Bytes(abc));
  EXPECT_EQ(reader.Read(data, 4), 3);
  EXPECT_EQ(reader.Read(data, 1), 0);
  EXPECT_EQ(reader.Position(), 3);

  unsigned char small[10], large[20];
  ByteWriter writer(small);
  EXPECT_FALSE(writer.Write(data, 10));
  // Nine bytes fit into ten but ten don't: one stays free. The refused write has left nothing
  // behind.
  EXPECT_TRUE(writer.Write(data, 9));
  std::copy_n(small, 9, large);
  // MoveTo copies nothing, so the caller does it first; the count goes on from 9 to 11.
  writer.MoveTo(large);
  EXPECT_TRUE(writer.Write("xy", 2));
  EXPECT_EQ(std::string(large, large + writer.Written()), std::string(data, 9) + "xy");
}

}  // namespace qox::PDF::EMF
