/*
 * Checks the decoder of embedded OpenType fonts. Embed wraps plain font data in headers of several
 * versions, Decode returns the font or "(damaged)", and TableInHex and Number take the result
 * apart. The second test reads a compressed seed by a relative path, so it has to run from the
 * folder that holds tests/.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <iterator>

#include "io/packages/EmbeddedOpenTypeDecode.h"
#include "io/streams/ExtBufInputFilter.h"

namespace qox::Filters {
namespace {

// IsDecoded must hold for damaged files too; IsGood alone separates them from the others.
std::string Decode(const std::string& file) {
  EmbeddedOpenTypeDecode decoder(std::make_unique<ExtBufInputFilter>(StringRef(file).Bytes(), file.size()));
  decoder.Process();
  EXPECT_TRUE(decoder.IsDecoded());
  const std::vector<unsigned char>& font = decoder.GetFont();
  return decoder.IsGood() ? std::string(font.begin(), font.end()) : "(damaged)";
}

// Highest byte first, as fonts store numbers. An offset too near the end makes at() throw.
uint32_t Number(const std::string& font, size_t offset) {
  uint32_t value = 0;
  for (size_t i = offset; i < offset + 4; ++i) value = value << 8 | static_cast<unsigned char>(font.at(i));
  return value;
}

// The search starts behind the 12 bytes of the font header, so it meets the tag in the directory
// first. There the offset of the table lies 8 bytes after the tag and its length 12.
std::string TableInHex(const std::string& font, const std::string& tag) {
  std::string hex;
  const size_t entry = font.find(tag, 12);
  for (const unsigned char byte : font.substr(Number(font, entry + 8), Number(font, entry + 12))) {
    hex += "0123456789abcdef"[byte >> 4];
    hex += "0123456789abcdef"[byte & 15];
  }
  return hex;
}

std::string LittleEndian(uint32_t value, int size = 4) {
  std::string bytes;
  for (; size--; value >>= 8) bytes += static_cast<char>(value);
  return bytes;
}

// The total comes first and counts itself and the data size, hence the 8. With version 0x10000 and
// "ab", 72 bytes of fixed fields, 26 of names and 2 of data make 100, so the total is 108.
std::string Embed(uint32_t version, uint32_t flags, const std::string& data) {
  std::string file = LittleEndian(version) + LittleEndian(flags) + std::string(64, 'x');
  for (int i = version == 0x10000 ? 4 : 5; i > 0; --i) file += "--" + LittleEndian(i, 2) + std::string(i, 'n');
  if (version == 0x20002) file += "ssssCCCC--" + LittleEndian(1, 2) + "sFFFF" + LittleEndian(2) + "uu";
  file += data;
  return LittleEndian(8 + file.size()) + LittleEndian(data.size()) + file;
}

}  // namespace

TEST(EmbeddedOpenType, PlainFontsAreTakenAsTheyAre) {
  const std::string obfuscated{'a' ^ 0x50, 'b' ^ 0x50};
  EXPECT_EQ(Decode(Embed(0x10000, 0, "ab")), "ab");
  EXPECT_EQ(Decode(Embed(0x20001, 0x10000000, obfuscated)), "ab");
  EXPECT_EQ(Decode(Embed(0x20002, 0, "ab")), "ab");
  EXPECT_EQ(Decode(Embed(0x20000, 0, "ab")), "(damaged)");
  EXPECT_EQ(Decode(Embed(0x10000, 0, "ab").substr(1)), "(damaged)");
  std::string wrong_size = Embed(0x10000, 0, "ab");
  // Total and length of the file both become 109, but its parts still add up to 108.
  ++wrong_size[0];
  EXPECT_EQ(Decode(wrong_size + "c"), "(damaged)");
  EXPECT_EQ(Decode(Embed(0x10000, 4, "\2" + std::string(20, '\0'))), "(damaged)");
}

// The font has distances of every length, repeated numbers before instructions, a bounding box that is not that of its
// points, a composite glyph, and widths in pixels. Other programs read the same outlines from it.
TEST(EmbeddedOpenType, CompressedFontsAreRebuilt) {
  std::ifstream seed("tests/fuzz/seeds/EOT-small", std::ios::binary);
  const std::string font = Decode(std::string(std::istreambuf_iterator<char>(seed), {}));
  EXPECT_EQ(
      TableInHex(font, "glyf"),
      "0002b1defce01388014a00050009001bb007bc012c0007fffe000703e8b5070102030403b80258b0032121311136210902252e012801cc"
      "01f40fa0ec82b1d60101012c1efda8fdee03340a0101000001fffffffe0065006600020000313335646400ffff000000000064006400"
      "2a000205fb200001030002012cfed40003b0092100");
  // Offsets are stored halved: 0, 0, 78, 98 and 130 bytes. So the first glyph is empty, and 130 is
  // the length of glyf.
  EXPECT_EQ(TableInHex(font, "loca"), "00000000002700310041");
  EXPECT_EQ(TableInHex(font, "cvt "), "00000064ff9c03e8fbb47d00");
  EXPECT_EQ(TableInHex(font, "hdmx"), "00000002000000080c0c06080c01000014130c0c13050000");
  EXPECT_EQ(font.find("VDMX"), std::string::npos);
  // By the OpenType rules the 32-bit words of a whole font add up to this number, once the
  // adjustment in its head table is right.
  uint32_t sum = 0;
  for (size_t i = 0; i < font.size(); i += 4) sum += Number(font, i);
  EXPECT_EQ(sum, 0xB1B0AFBA);
}

}  // namespace qox::Filters
