/*
 * Encodes gradients and short strings to JPEG 2000, wraps the codestreams in boxes built by hand,
 * and checks what JPXDecode makes of them. Pixels gives a bare codestream, Box, Color and File put
 * headers around it, and Decode or Probe reads the result. So a test can state a color space,
 * palette, opacity, composition or movie track that the encoder isn't asked for. Samples are
 * compared within a tolerance where the data are lossy. The later tests cut or falsify files to
 * show which damage still gives a picture and which throws.
 */
#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "base/sys/LongWork.h"
#include "io/codecs/test/Run.h"
#include "io/images/test/SampleRaster.h"

namespace qox::Filters {
namespace {

constexpr int kWidth = 37, kHeight = 21;
using Kind = JPXDecode::ColorKind;

// Takes 8-bit samples with no padding between rows. Both values of `jp2` give a file with boxes,
// which Codestream can strip.
std::string Encode(const std::string& rows, int width, int height, int components, int kind, bool jp2 = true) {
  SmallSource samples(rows, 1000);
  FilterReader source(samples);
  return Contents(*JPX::JPXEncode(source, width, height, width * components, kind, components, jp2));
}

std::string EncodeGradient(int components, int kind, bool jp2 = true) {
  return Encode(Gradient(kWidth, kHeight, components), kWidth, kHeight, components, kind, jp2);
}

// FF 4F starts a codestream and FF 51, the size segment, must follow at once, so the four bytes
// mark its beginning. Without them substr throws std::out_of_range.
std::string Codestream(const std::string& file) { return file.substr(file.find("\xFF\x4F\xFF\x51")); }

// One pixel a letter of `samples`.
std::string Pixels(const std::string& samples, int components = 1) {
  // "adbe" with two components is a row of two pixels, (a, d) and (b, e).
  const int width = static_cast<int>(samples.size()) / components;
  return Codestream(Encode(samples, width, 1, components, 0));
}

// Big-endian, as the boxes need it. Fewer bytes keep the low end: Number(256, 2) gives 01 00.
std::string Number(uint32_t n, int num_bytes = 4) {
  std::string bytes;
  while (num_bytes--) bytes += static_cast<char>(n >> 8 * num_bytes);
  return bytes;
}

// The length counts its own four bytes and the four of the type: a content of 4 bytes gives 12.
std::string Box(const std::string& type, const std::string& content) {
  return Number(content.size() + 8) + type + content;
}

// Method 1 says that a number names the color space; two bytes for precedence and approximation
// follow. 16 is sRGB, 17 gray, 18 sYCC and 12 CMYK.
std::string Color(uint32_t space) { return Box("colr", Number(1, 1) + Number(0, 2) + Number(space)); }

std::string File(const std::string& boxes) { return Box("jP  ", "\r\n\x87\n") + boxes; }

// With -1 for `components` the picture comes out as sRGB; with a count the samples come as they
// are stored. The window of 777 bytes makes boxes and packets straddle fills.
std::string Decode(const std::string& data, int components = -1, bool alpha = false, int bits = 8, bool widen = false) {
  JPXDecode decoder(std::make_unique<SmallSource>(data, 777), components, alpha, bits, widen);
  return Rest(decoder);
}

// A failed probe is reported but doesn't stop the test; the properties are then zeros unless the
// call has set them.
JPXDecode::ImageProperties Probe(const std::string& data) {
  SmallSource source(data, 777);
  JPXDecode::ImageProperties properties{};
  EXPECT_TRUE(JPXDecode::GetImagePropertiesWithOffset(source, 0, properties));
  return properties;
}

}  // namespace

TEST(Jpx, KeepsThePicture) {
  const struct {
    int components, kind;
    bool jp2;
    Kind expected;
  } kCases[] = {{1, JPX::e_gray, true, Kind::e_gray},
                {3, JPX::e_rgb, true, Kind::e_rgb},
                {4, JPX::e_cmyk, false, Kind::e_cmyk},
                {3, 5, false, Kind::e_unstated}};
  // Kind 5 goes with three components and leaves the color unstated.
  for (const auto& [components, kind, jp2, expected] : kCases) {
    const std::string file = EncodeGradient(components, kind, jp2);
    const std::string rows = Gradient(kWidth, kHeight, components);
    EXPECT_LE(Distance(Decode(file, components), rows), 12) << components;
    EXPECT_LE(Distance(Decode(Codestream(file), components), rows), 12) << components;
    const auto properties = Probe(file);
    EXPECT_EQ(properties.color_kind, expected);
    EXPECT_EQ(properties.width, kWidth);
    EXPECT_EQ(properties.num_components, components);
    // Without boxes nothing tells the color, whatever the encoder was given.
    EXPECT_EQ(Probe(Codestream(file)).color_kind, Kind::e_codestream);
  }
}

TEST(Jpx, LargePictures) {
  const int side = 1500;
  const std::string rows = Gradient(side, side, 1);
  EXPECT_LE(Distance(Decode(Encode(rows, side, side, 1, JPX::e_gray), 1), rows), 12);
}

TEST(Jpx, WhoeverLeavesFindsThePictureLater) {
  const std::string data = Encode(Gradient(600, 600, 3), 600, 600, 3, 0);
  JPXDecode decoder(std::make_unique<SmallSource>(data, 777), -1, false, 8, false);
  std::atomic<bool> leaves = true;
  // The flag is declared before the scope that points to it, so it outlives the scope.
  const LongWork::Scope scope(&leaves);
  EXPECT_THROW(Rest(decoder), LongWork::Left);
  leaves = false;
  // The same decoder goes on after the exception, so what it had read by then must not be lost. A
  // plain comparison keeps a failure from printing over a million bytes.
  EXPECT_TRUE(Rest(decoder) == Decode(data));
}

TEST(Jpx, SamplesOfFewerBits) {
  const std::string data = Pixels(std::string("\0\x7F\x80\xFF", 4));
  // Each sample keeps its top bits in a byte of its own: 7F gives 0 and 80 gives 1. Widening
  // spreads them over the full range, so with 4 bits 7F becomes 7 and then 77.
  EXPECT_EQ(Decode(data, 1, false, 1), std::string("\0\0\1\1", 4));
  EXPECT_EQ(Decode(data, 1, false, 1, true), std::string("\0\0\xFF\xFF", 4));
  EXPECT_EQ(Decode(data, 1, false, 4, true), std::string("\0\x77\x88\xFF", 4));
}

TEST(Jpx, PicturesAreSrgb) {
  std::string entries;
  // Both halves of the palette hold one color each, so a small coding error in an index such as C0
  // or 20 doesn't change the result.
  for (int i = 0; i < 256; ++i) entries += i < 128 ? "abc" : "def";
  // 256 entries of 3 columns; each 7 is a column's depth of 8 bits less one.
  const std::string palette = Box("pclr", Number(256, 2) + "\3\7\7\7" + entries);
  // Three output channels take component 0 through the palette (type 1), by columns 0, 1 and 2.
  const std::string mapping = Box("cmap", std::string("\0\0\1\0"
                                                      "\0\0\1\1"
                                                      "\0\0\1\2",
                                                      12));
  // Channel 0 is opacity (type 1) for the whole picture, channel 1 the first color. So the pixel
  // (a, d) comes out as "ddda".
  const std::string opacity = Box("cdef", Number(2, 2) + std::string("\0\0\0\1\0\0"
                                                                     "\0\1\0\0\0\1",
                                                                     12));
  const struct {
    const char* name;
    std::string header;
    std::string codestream;
    bool alpha;
    // CMYK 00 80 FF 00 has no black, so each of the others is taken from 255: FF 7F 00. Where
    // alpha is asked for but the file has none, FF is added.
    std::string expected;
  } kCases[] = {
      {"gray", Color(17), Pixels("ad"), false, "aaaddd"},
      {"CMYK", Color(12), Pixels(std::string("\0\x80\xFF\0", 4), 4), false, std::string("\xFF\x7F\0", 3)},
      {"sYCC", Color(18), Pixels("P\x80\x80", 3), false, "PPP"},
      {"palette", Color(16) + palette + mapping, Pixels("\xC0\x20\xF0"), false, "defabcdef"},
      {"opacity first", Color(17) + opacity, Pixels("adbe", 2), true, "dddaeeeb"},
      {"no opacity", Color(17), Pixels("a"), true, "aaa\xFF"},
  };
  for (const auto& [name, header, codestream, alpha, expected] : kCases) {
    const std::string file = File(Box("jp2h", header) + Box("jp2c", codestream));
    EXPECT_LE(Distance(Decode(file, -1, alpha), expected), 2) << name;  // the data are lossy
  }
}

TEST(Jpx, ProbesColors) {
  const auto kind = [](const std::string& header, int components) {
    return Probe(File(Box("jp2h", header) + Box("jp2c", Pixels(std::string(components, 'a'), components)))).color_kind;
  };
  // Method 2 embeds an ICC profile, whose color space stands at byte 16, right behind these zeros.
  const std::string profile = Number(2, 1) + Number(0, 2) + std::string(16, '\0');
  // The number of components can overrule the stated sRGB: 4 still count as RGB, 1 is single, and
  // 2 leave the color unstated.
  EXPECT_EQ(kind(Color(16), 4), Kind::e_rgb);
  EXPECT_EQ(kind(Color(16), 1), Kind::e_single);
  EXPECT_EQ(kind(Color(16), 2), Kind::e_unstated);
  EXPECT_EQ(kind(Color(14), 3), Kind::e_other);
  // The profile is far longer than the window of 777 bytes, so probing has to get past many fills.
  EXPECT_EQ(kind(Box("colr", profile + "RGB " + std::string(20000, '\0')), 3), Kind::e_rgb);
  EXPECT_EQ(kind(Box("colr", profile + "GRAY"), 2), Kind::e_single);
  EXPECT_EQ(kind("", 3), Kind::e_unstated);
}

TEST(Jpx, FirstFrameOfAComposition) {
  // "ab" moved by one pixel, then the second layer's "d" over the place behind it; a later frame does not count
  const std::string options = Box("copt", Number(1) + Number(4) + '\0');
  // The type 1 + 4 + 32 gives an instruction eight numbers: x, y, life, next use, then the crop's
  // x, y, width and height. The first puts "ab" at x = 1 with life 0, so the next belongs to the
  // same frame. That one crops "d" out of "cd", puts it at x = 3 and ends the frame with life 9.
  // The third would paint over pixel 0.
  const std::string instructions = Box("inst", Number(1 + 4 + 32, 2) + Number(0, 2) + Number(1) +   //
                                                   Number(1) + Number(0) + Number(0) + Number(0) +  //
                                                   Number(0) + Number(0) + Number(2) + Number(1) +  //
                                                   Number(3) + Number(0) + Number(9) + Number(0) +  //
                                                   Number(1) + Number(0) + Number(1) + Number(1) +  //
                                                   Number(0) + Number(0) + Number(9) + Number(0) +  //
                                                   Number(0) + Number(0) + Number(2) + Number(1));
  const std::string file = File(Box("jp2h", Color(17)) + Box("comp", options + instructions) +
                                Box("jp2c", Pixels("ab")) + Box("jp2c", Pixels("cd")));
  // Pixel 0 stays uncovered and transparent. It is written as ones, within the tolerance of 1,
  // because a zero would end the literal.
  const std::string expected =
      "\1\1\1\1aaa\xFF"
      "bbb\xFF"
      "ddd\xFF";
  EXPECT_LE(Distance(Decode(file, -1, true), expected), 1);
}

// Small files that ask for endless work, and for a stack without end
TEST(Jpx, HasLimits) {
  constexpr size_t kMany = 200000;
  std::string groups;
  // Each box holds all that follow: the lengths fall from 1600000 to 8, which nests them 200000
  // deep.
  for (size_t i = 0; i < kMany; ++i) groups += Number(8 * (kMany - i)) + "cgrp";
  EXPECT_THROW(Decode(File(Box("jp2h", groups))), Common::Exception);

  // Type 4 gives an instruction only life and next use. With life 0 throughout, all 200000 fall
  // into the first frame.
  std::string instructions = Number(4, 2) + Number(0, 2) + Number(1);
  for (size_t i = 0; i < kMany; ++i) instructions += Number(0) + Number(1);
  const std::string options = Box("copt", Number(3000) + Number(3000) + '\0');
  const std::string composition = Box("comp", options + Box("inst", instructions));
  EXPECT_EQ(Decode(File(composition + Box("jp2c", Pixels("a")))).size(), 3000 * 3000 * 3);
}

TEST(Jpx, FirstPictureOfAMovie) {
  const std::string picture = Box("jp2c", Pixels("ab"));
  // The sample entry has 78 bytes of fields before its own boxes, where the color is stated.
  const std::string description =
      Box("stsd", Number(0) + Number(1) + Box("mjp2", std::string(78, '\0') + Box("jp2h", Color(17))));
  // The signature box takes 12 bytes and the header of `mdat` 8, so the picture starts at 20. With
  // `mdat` in front, the offset doesn't depend on the size of `moov`.
  const size_t start = File("").size() + 8;
  const std::string table = Box("stbl", description + Box("stco", Number(0) + Number(1) + Number(start)));
  // Version, flags and two times fill the 12 bytes before the track's number.
  const std::string track =
      Box("trak", Box("tkhd", std::string(12, '\0') + Number(1)) + Box("mdia", Box("minf", table)));
  EXPECT_LE(Distance(Decode(File(Box("mdat", picture) + Box("moov", track))), "aaabbb"), 1);
}

// Wherever the data end behind the first packet: in the data of one, in its header or between two. The second file has
// a marker (FF 92) behind each header.
TEST(Jpx, DataThatAreCutOff) {
  const std::string layers = Codestream(EncodeGradient(1, JPX::e_gray));
  const std::string markers = FromHex(
      "ff4fff510029000000000010000000100000000000000000000000100000001000000000000000000001070101ff52000c04000001000104"
      "0400"
      "00ff5c000b42482457d357d35762ff90000a00000000002a0001ff93cf88a0ff9210dc423ce65743e3c0c9601c51219821be76b43380ff92"
      "ffd9");
  const struct {
    std::string data;
    size_t begin, size;
  } kCases[] = {{layers, layers.find("\xFF\x93") + 40, kWidth * kHeight}, {markers, 95, 16 * 16}};
  // `end` stops one byte short of the whole. The size must stay that of the full picture, however
  // little was decoded.
  for (const auto& [data, begin, size] : kCases)
    for (size_t end = begin; end < data.size(); ++end) EXPECT_EQ(Decode(data.substr(0, end), 1).size(), size) << end;
}

TEST(Jpx, DamagedData) {
  const std::string file = EncodeGradient(3, JPX::e_rgb);
  EXPECT_EQ(Decode(file.substr(0, file.size() / 2), 3).size(), kWidth * kHeight * 3);  // coarser
  // 200 bytes hold enough of the header to probe the picture, but Decode throws on the same length
  // below.
  EXPECT_EQ(Probe(file.substr(0, 200)).height, kHeight);
  for (size_t size : {0u, 7u, 90u, 200u}) {
    EXPECT_THROW(Decode(file.substr(0, size)), Common::Exception) << size;
  }
  // Of a tile that the picture doesn't have, nothing can be saved.
  std::string tile = Codestream(EncodeGradient(1, JPX::e_gray));
  const size_t start = tile.find("\xFF\x90");
  // The marker and the segment's length take four bytes, then comes the tile's number in two. This
  // sets its low byte.
  tile[start + 5] = 9;
  EXPECT_THROW(Decode(tile.substr(0, start + 40)), Common::Exception);
  SmallSource text("This is no picture.", 100);
  JPXDecode::ImageProperties properties;
  EXPECT_FALSE(JPXDecode::GetImagePropertiesWithOffset(text, 0, properties));
  EXPECT_THROW(JPXDecode(nullptr), Common::Exception);
  EXPECT_THROW(Encode("", 0, 1, 1, 0), Common::Exception);
}

}  // namespace qox::Filters
