/*
 * Builds small picture files in memory, some with the program's own encoders and some byte by
 * byte, and compares what ImageFile makes of them with values worked out by hand. A test takes its
 * file through Import, looks at the properties of the image and reads its decoded bytes with Read.
 * Encode runs a compressor between two memory filters, while BareTIFF and PutEntry lay out TIFF
 * directories with contents of the test's choosing. Broken files have to end in an exception, in
 * some tests on opening and in others at the latest on decoding.
 */
#include "graphics/image/ImageFile.h"

#include <gtest/gtest.h>

#include <map>

#include "base/core/Exception.h"
#include "graphics/image/TIFFImage.h"
#include "io/images/ImageCodecs.h"

namespace qox::Img {
namespace {

using Bytes = std::vector<int>;
using namespace std::string_literals;

std::unique_ptr<ImageFile> Import(const std::string& file) {
  // Callers pass strings that are gone after the statement, while the image is still read later.
  // So the filter must not merely refer to these bytes.
  return ImageFile::Create(Filters::ExtSharedBufInputFilter::CreateFromCopy(file.data(), file.size()));
}

Bytes Read(const ImageFile& image) {
  const auto data = image.GetDecodedData();
  Bytes bytes;
  // Peek is below zero at the end, so empty data give an empty list. The variable above keeps the
  // filter alive while the reader uses it.
  for (Filters::FilterReader reader(*data); reader.Peek() >= 0;) bytes.push_back(reader.Get());
  return bytes;
}

// What a compressor writes
template <class Write>
std::string Encode(const Bytes& samples, Write&& write) {
  // Samples are ints so that tests can write them in braces. The source refers to this array,
  // which has to last until the compressor has run.
  const std::vector<uint8_t> bytes(samples.begin(), samples.end());
  Filters::ExtBufInputFilter source(bytes.data(), bytes.size());
  Filters::FilterReader reader(source);
  Filters::MemoryFilter file(0, false);
  Filters::FilterWriter writer(file);
  write(writer, reader);
  // The length is passed because a picture file may hold zeros, at which a plain C string would
  // end.
  return {reinterpret_cast<const char*>(file.GetBuffer()), file.GetTotalSize()};
}

std::string EncodeTIFF(const Bytes& samples, uint32_t width, int kind, int bits) {
  return Encode(samples, [&](Filters::FilterWriter& writer, Filters::FilterReader& reader) {
    // All samples make one row, so their number is also its size in bytes: 2 pixels of 4 samples
    // of 8 bits are 8, and 8 pixels of 1 bit are 1.
    Filters::TIF::TIFFCompress(writer, reader, 1, width, samples.size(), kind, bits, nullptr, {300, 300});
  });
}

TEST(PictureFile, PNGWithTransparentPalette) {
  const uint8_t colors[] = {1, 2, 3, 4, 5, 6}, alpha[] = {0, 255};
  // The two pixels of 1 bit are the top bits of 0x40, which are 0 and 1, so each entry of the
  // palette is used once.
  const auto image = Import(Encode({0x40}, [&](Filters::FilterWriter& writer, Filters::FilterReader& reader) {
    Filters::PNG::PNGCompress(writer, reader, 1, 2, 1, Filters::PNG::e_palette, 1, colors, 300, alpha, 2);
  }));
  EXPECT_EQ(image->GetType(), ImageFile::e_png);
  EXPECT_EQ(image->m_color_space, ImageFile::e_indexed);
  EXPECT_EQ(image->m_dpi_x, 300);
  EXPECT_TRUE(image->m_has_alpha);
  // The opacity follows the three colours of each entry, so 2 entries take 8 bytes.
  EXPECT_EQ(image->m_palette, (std::vector<uint8_t>{1, 2, 3, 0, 4, 5, 6, 255}));
  EXPECT_EQ(Read(*image), Bytes{0x40});
}

TEST(PictureFile, TIFF) {
  using namespace Filters::TIF;
  EXPECT_EQ(Read(*Import(EncodeTIFF({0xA5}, 8, e_gray, 1))), Bytes{0xA5});  // stored as a fax, 0 is white there
  // The first pixel has colours no greater than its opacity of 128, so they are divided by it: 64
  // * 255 / 128 is 127.5 and becomes 127, and 128 becomes 255. The second is opaque and stays.
  const auto premultiplied = Import(EncodeTIFF({64, 0, 128, 128, 9, 9, 9, 255}, 2, e_rgba, 8));
  EXPECT_EQ(Read(*premultiplied), (Bytes{127, 0, 255, 128, 9, 9, 9, 255}));
  EXPECT_TRUE(premultiplied->m_has_alpha);
  // 200 is more than the opacity of 128, which colours multiplied by it can't be, so all samples
  // are kept as stored.
  const auto not_premultiplied = Import(EncodeTIFF({200, 0, 128, 128}, 1, e_rgba, 8));
  EXPECT_EQ(Read(*not_premultiplied), (Bytes{200, 0, 128, 128}));
  EXPECT_EQ(Import(EncodeTIFF({1, 2, 3, 4}, 1, e_cmyk, 8))->GetChannelName(3), "Black");
  // Pages count from 0, so page 1 of a file with a single page is an error.
  EXPECT_THROW(TIFFImage(FileBytes(*Import(EncodeTIFF({1}, 1, e_gray, 8))->GetEncodedData()), 1), Common::Exception);
}

void PutEntry(uint32_t tag, uint32_t value, std::string& file) {
  constexpr uint32_t kLong = 4, kCount = 1;
  // An entry is 12 bytes, the lowest byte of each number first. Tag and type share the first
  // number: 256 and 4 give the bytes 0, 1, 4, 0.
  for (const uint32_t number : {tag | kLong << 16, kCount, value})
    for (int shift = 0; shift < 32; shift += 8) file.push_back(static_cast<char>(number >> shift));
}

// The directory stands before the data, which are one strip or one tile.
std::string BareTIFF(bool is_tiled, const std::string& data) {
  // 16 x 16 pixels of one 8-bit sample need 256 bytes. The map hands out the tags in ascending
  // order, as TIFF wants them.
  std::map<uint32_t, uint32_t> entries = {{256, 16}, {257, 16}, {258, 8}, {259, 1}, {262, 1}, {277, 1}};
  if (is_tiled)
    entries.insert({{322, 16}, {323, 16}, {324, 0}, {325, 256}});
  else
    entries.insert({{273, 0}, {278, 16}, {279, 256}});
  const auto size = static_cast<uint32_t>(entries.size());
  // The data begin behind the header of 8 bytes, the count of 2, the entries of 12 each and the 4
  // zeros that end the directory: at 122 for the 9 entries of a strip, at 134 for the 10 of a
  // tile. The key is in the map already, so the count stays right.
  entries[is_tiled ? 324 : 273] = 8 + 2 + 12 * size + 4;
  std::string file = "II*\0\x8\0\0\0"s + static_cast<char>(size) + '\0';
  for (const auto& [tag, value] : entries) PutEntry(tag, value, file);
  return file + "\0\0\0\0"s + data;
}

// What there is of a picture shows. Nothing at all is an error, not a blank page.
TEST(PictureFile, TIFFThatIsCutOff) {
  for (const bool is_tiled : {false, true}) {
    // The first 100 bytes are in the file, and the other 156 come out as 0. The tile is as wide as
    // the picture, so both layouts give the same order.
    Bytes expected(256);
    std::fill_n(expected.begin(), 100, 7);
    EXPECT_EQ(Read(*Import(BareTIFF(is_tiled, std::string(100, 7)))), expected) << is_tiled;
    EXPECT_THROW(Read(*Import(BareTIFF(is_tiled, ""))), Common::Exception) << is_tiled;
  }
}

// Small files that pretend to be large
TEST(PictureFile, TIFFBeyondMemoryAndTime) {
  using Entries = std::map<uint32_t, uint32_t>;
  // One tile of 2^28 x 16 bytes would take 4 GiB, for a picture of 16 pixels.
  const Entries tiles = {{256, 16},      {257, 1},  {258, 8}, {259, 1}, {262, 1},
                         {322, 1 << 28}, {323, 16}, {324, 8}, {325, 16}};
  // A row of 3000 pixels with 4000 samples of 1 bit is 1.5 MB, and 5000 of them are 7.5 GB, said
  // to come from 16 bytes.
  const Entries samples = {{256, 3000}, {257, 5000}, {258, 1}, {259, 4}, {262, 0}, {273, 8}, {277, 4000}, {279, 16}};
  for (const Entries& entries : {tiles, samples}) {
    std::string file = "II*\0\x8\0\0\0"s + static_cast<char>(entries.size()) + '\0';
    for (const auto& [tag, value] : entries) PutEntry(tag, value, file);
    file += "\0\0\0\0"s;
    // Either call may refuse the file, but it has to happen before a pixel is read.
    EXPECT_THROW(Import(file)->GetDecodedData(), Common::Exception);
  }
}

TEST(PictureFile, GIFOnALargerScreen) {
  // The frame begins at column 1 and is 2 wide. Its codes have 3 bits, lowest first: 4 clears the
  // table, 0 and 1 are the pixels, 5 ends. Column 0 stays uncovered and comes out transparent,
  // which is why the image has alpha without a transparent colour in the file.
  const auto image = Import(
      "GIF89a\3\0\1\0\x80\0\0\1\2\3\4\5\6"s  // 3 x 1, two colours
      ",\1\0\0\0\2\0\1\0\0\2\2\x44\x0A\0;"s);
  EXPECT_TRUE(image->m_has_alpha);
  EXPECT_EQ(Read(*image), (Bytes{0, 0, 0, 0, 1, 2, 3, 255, 4, 5, 6, 255}));
  EXPECT_THROW(Import("GIF89a\3\0\1\0\0\0\0,\1\0\0\0\0\0\1\0\0\2\2\x44\x0A\0;"s), Common::Exception);  // a frame 0 wide
}

TEST(PictureFile, BMP) {
  const std::string head = "BM\0\0\0\0\0\0\0\0"s;
  const auto info = [](char height, char bits, char compression) {
    // The height has 32 bits, so the three bytes above the lowest repeat its sign: -2 is FE FF FF
    // FF. The width is 2 in all cases.
    return "\x28\0\0\0\2\0\0\0"s + height + (height < 0 ? "\xFF\xFF\xFF" : "\0\0\0"s) + "\1\0"s + bits + '\0' +
           compression + std::string(15, '\0') + "\2\0\0\0\0\0\0\0"s;
  };
  struct Case {
    const char* what;
    std::string file;
    Bytes rgb;
  };
  const std::string palette = "\3\2\1\0\6\5\4\0"s;
  // Colours are stored as blue, green, red, and rows are filled up to 4 bytes: 2 pixels of 24 bits
  // take 6 and 2 more. Pixels begin at 0x36, behind 14 + 40 bytes of headers, or at 0x3E behind a
  // palette of 2 entries.
  const Case kCases[] = {
      {"from the bottom up",
       head + "\x36\0\0\0"s + info(2, 24, 0) + "\3\2\1\6\5\4\0\0\x9\x8\7\xC\xB\xA\0\0"s,
       {7, 8, 9, 10, 11, 12, 1, 2, 3, 4, 5, 6}},
      {"from the top down",
       head + "\x3E\0\0\0"s + info(-2, 1, 0) + palette + "\x40\0\0\0\x80\0\0\0"s,
       {1, 2, 3, 4, 5, 6, 4, 5, 6, 1, 2, 3}},
      {"runs", head + "\x3E\0\0\0"s + info(1, 8, 1) + palette + "\1\1\1\0\0\1"s, {4, 5, 6, 1, 2, 3}},
      {"pixels said to be where the palette is",
       head + "\x36\0\0\0"s + info(1, 1, 0) + palette + "\x40\0\0\0"s,
       {1, 2, 3, 4, 5, 6}},
      {"cut off", head + "\x36\0\0\0"s + info(1, 24, 0) + "\3\2\1"s, {1, 2, 3, 0, 0, 0}},
  };
  for (const Case& c : kCases) EXPECT_EQ(Read(*Import(c.file)), c.rgb) << c.what;
  EXPECT_THROW(Import("BM"), Common::Exception);
}

TEST(PictureFile, JPEGXR) {
  const std::string_view hex =
      "4949bc012000000024c3dd6f034efe4bb1853d77768dc90c0000000000000000080001bc0100100000000800000002bc0400"
      "010000000000000080bc0400010000000200000081bc0400010000000100000082bc0b00010000000000c04283bc0b000100"
      "00000000c042c0bc04000100000086000000c1bc0400010000005100000000000000574d50484f544f001144c07100010000"
      "7000c142c38c142c38c162e3800001000000090024ffff000001016cdd73c8f0000001020000000000000000000000000000"
      "000000000000000000000001034720";
  std::string file;
  for (size_t i = 0; i < hex.size(); i += 2)
    file.push_back(static_cast<char>(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16)));
  const auto image = Import(file);
  EXPECT_EQ(image->GetType(), ImageFile::e_hdphoto);
  const Bytes rgb = Read(*image);
  ASSERT_EQ(rgb.size(), 6u);  // red, red
  // The compression loses a little, so each sample may be off by 3.
  for (size_t i = 0; i < 6; ++i) EXPECT_NEAR(rgb[i], i % 3 ? 0 : 255, 3);
  EXPECT_ANY_THROW(Import(file.substr(0, 40)));
}

TEST(PictureFile, PicturesThatLieOnTheirSides) {
  std::string file = Encode({1, 2, 3}, [&](Filters::FilterWriter& writer, Filters::FilterReader& reader) {
    Filters::JPEG::JPEGCompress(*writer.GetAttachedFilter(), reader, 1, 1, 3, Filters::JPEG::e_rgb);
  });
  // The fraction 300 / 1 stands at 0x3E, which is 8 + 2 + 4 * 12 + 4, and both resolutions point
  // to it. 300 per centimetre are 762 per inch.
  const std::string exif =
      "Exif\0\0MM\0*\0\0\0\x8\0\4"s
      "\1\x12\0\3\0\0\0\1\0\6\0\0"s  // the orientation
      "\1\x1A\0\5\0\0\0\1\0\0\0\x3E"s
      "\1\x1B\0\5\0\0\0\1\0\0\0\x3E"s
      "\1\x28\0\3\0\0\0\1\0\3\0\0"s  // in centimetres
      "\0\0\0\0\0\0\1\x2C\0\0\0\1"s;
  // The segment goes right behind the two bytes that start a JPEG. Its length counts itself: 76 +
  // 2 is 78, which fits the lower byte.
  file.insert(2, "\xFF\xE1\0"s + static_cast<char>(exif.size() + 2) + exif);
  const auto image = Import(file);
  EXPECT_EQ(image->m_orientation, 6);
  EXPECT_DOUBLE_EQ(image->m_dpi_x, 762);
  int width, height;
  double rotation;
  EXPECT_TRUE(ImageFile::GetWidthAndHeight(image->GetEncodedData(), width, height, rotation));
  EXPECT_EQ(rotation, 90);

  std::string scan = EncodeTIFF({1}, 1, Filters::TIF::e_gray, 8);
  // The value of an entry stands 8 bytes behind its start, after tag, type and count. This relies
  // on the encoder writing both tags, with the low byte first.
  scan[scan.find("\x12\1\3\0"s) + 8] = 6;
  scan[scan.find("\x28\1\3\0"s) + 8] = 3;  // its resolution is in centimetres, too
  EXPECT_EQ(Import(scan)->m_orientation, 6);
  EXPECT_NEAR(Import(scan)->m_dpi_x, 762, 1e-3);
  EXPECT_NEAR(Import(scan)->m_dpi_y, 762, 1e-3);
}

}  // namespace
}  // namespace qox::Img
