/*
 * Checks how font names are split into family, weight, slope and tag, how the result survives
 * being written to bytes, and how code point sets and symbol encodings behave. Names enter through
 * FontFaceInfo::FromName; the coverage a request carries is a CoverageRanges, which is also tested
 * alone. Range text is half-open: the number after the dash is the first code not covered, so
 * U+61-64 is a, b and c. The symbol tests convert text through tables and need no FontFaceInfo.
 */
#include "graphics/font/FontFaceInfo.h"

#include <gtest/gtest.h>

#include "graphics/font/SymbolFonts.h"

namespace qox::FontSupport {
namespace {

TEST(FontFaceInfo, ReadsNames) {
  struct Case {
    const char *name, *family, *display;
    uint32_t weight_code;
    bool italic;
    const char* tag = "";
  };
  // Six letters and a plus in front of a name are dropped, but ABCDEF+ alone has no name behind
  // them and stays whole. Foo Bold Narrow keeps its weight and loses the last word.
  constexpr Case kCases[] = {
      {"Arial Bold Italic", "Arial", "Arial Bold Italic", 6, true},
      {"Arial Black", "Arial Black", "Arial Black", 8, false},
      {"ABCDEF+TimesNewRoman,BoldItalic", "Times New Roman", "Times New Roman Bold Italic", 6, true},
      {"Times New Roman", "Times New Roman", "Times New Roman", 0, false},
      {"TimesNewRomanPS-BoldMT", "Times New Roman", "Times New Roman Bold", 6, false, "PS"},
      {"Segoe UI Semibold", "Segoe UI", "Segoe UI SemiBold", 5, false},
      {"Rockwell ExtraBold", "Rockwell Extra Bold", "Rockwell Extra Bold Heavy", 7, false},
      {"MS-Gothic", "MS Gothic", "MS Gothic", 0, false, "MS"},
      {"Foo Bold Narrow", "Foo", "Foo Bold", 6, false},
      {"Helvetica-LightOblique", "Helvetica", "Helvetica Light Oblique", 3, true},
      {"ABCDEF+", "ABCDEF+", "ABCDEF+", 0, false},
      {"", "", "", 0, false},
  };
  for (const Case& c : kCases) {
    const FontFaceInfo info = FontFaceInfo::FromName(c.name);
    EXPECT_EQ(info.family, c.family) << c.name;
    EXPECT_EQ(info.GetDisplayName(), c.display);
    EXPECT_EQ(info.WeightCode(), c.weight_code) << c.name;
    EXPECT_EQ(info.IsItalic(), c.italic) << c.name;
    EXPECT_EQ(info.tag, c.tag) << c.name;
  }
  EXPECT_EQ(FontFaceInfo::FromName("TimesNewRoman-BoldItalic").GetStyledName(), u"TimesNewRoman-BoldItalic");
  for (const char* name : {"Times", "Book Antiqua"}) EXPECT_TRUE(FontFaceInfo::FromName(name).style_flags & e_serif);
  EXPECT_FALSE(FontFaceInfo::FromName("Century Gothic").style_flags & e_serif);
}

TEST(FontFaceInfo, RoundsWeights) {
  // The first element is spelled as a pair because the type of the list is deduced from it; bare
  // braces have none. Zero and negative weights give 0, and 1200 still gives 9.
  for (auto [weight, code] : {std::pair(425, 3), {475, 0}, {525, 0}, {575, 5}, {700, 6}, {0, 0}, {-900, 0}, {1200, 9}})
    EXPECT_EQ(WeightCodeOfWeight(weight), code) << weight;
}

TEST(FontFaceInfo, SurvivesSerialization) {
  FontFaceInfo info = FontFaceInfo::FromName("Arial-BoldObliqueMT");
  info.language = e_japanese;
  info.any_face = true;
  info.SetCoverageFromText(u"\u3042ABC");
  FlexStringStream<64> bytes;
  info.Serialize(bytes);
  // Arial takes 5 bytes, and the ranges U+41-44 and U+3042 take 8 each, a first code and a count.
  EXPECT_EQ(bytes.GetStringRef().size(), 24u + 4 + 5 + 2 * 8);
  EXPECT_EQ(FontFaceInfo::Deserialize(bytes.GetStringRef()), info);
  EXPECT_EQ(info.GetRequestKey(), "Arial Bold ObliquejaU+41-44,U+3042~fn~");
  EXPECT_EQ(info.GuessLanguage(), e_japanese);
  EXPECT_EQ(FontFaceInfo::Deserialize("short"), FontFaceInfo());
  // The 28 zeros fill the 24 + 4 bytes in front of an empty family. The first range starts at 0x41
  // with a count of 0xFFFFFFFF, which must be cut at 0x110000, the end of Unicode; the second, 1
  // with a count of 2, must be sorted before it.
  const std::string damaged(28, '\0'),
      ranges = std::string("\x41\0\0\0\xFF\xFF\xFF\xFF", 8) + std::string("\1\0\0\0\2\0\0\0", 8);
  EXPECT_EQ(FontFaceInfo::Deserialize(damaged + ranges).coverage.FormatRanges(), "U+1-3,U+41-110000");
}

TEST(CoverageRanges, ReadsAndWritesText) {
  EXPECT_EQ(CoverageRanges::ParseRangeText("U+41-5B,U+20").FormatRanges(), "U+20,U+41-5B");
  const auto items = CoverageRanges::ParseRangeItems("U+0000-0080,U+0000,u+41,U+7E-U+20,U+10-FFFFFFFF");
  // Unreadable items stay as empty ranges, so positions still match the input. The last count is
  // cut: 0x10 + 0x10FFF0 is 0x110000.
  const std::vector<CodeRange> expected = {{0, 0x80}, {0, 1}, {}, {}, {0x10, 0x10FFF0}};
  EXPECT_EQ(items, expected);
}

TEST(CoverageRanges, CoversWhatItHolds) {
  CoverageRanges ranges;
  EXPECT_FALSE(ranges.CoversCodePoint('\t'));
  // The last three bytes are U+200B, a zero width space, which must not get into the coverage.
  ranges.AddText("ac\xE2\x80\x8B");
  ranges.AddText("bb");
  EXPECT_EQ(ranges.FormatRanges(), "U+61-64");
  EXPECT_TRUE(ranges.CoversText("cab\tcab"));
  EXPECT_FALSE(ranges.CoversText("cabs"));
  // The letter d is 0x64, the first code behind U+61-64.
  EXPECT_FALSE(ranges.CoversText(std::string(600, 'd')));
  EXPECT_TRUE(ranges.Contains(CoverageRanges::ParseRangeText("U+61,U+63")));
  EXPECT_FALSE(ranges.Contains(CoverageRanges::ParseRangeText("U+61,U+63-65")));
  // U+64-66 touches the end of U+61-64 and joins it, U+62 is already inside, and U+41 stays apart.
  ranges.Union(CoverageRanges::ParseRangeText("U+41,U+64-66,U+62"));
  EXPECT_EQ(ranges.FormatRanges(), "U+41,U+61-66");
}

TEST(SymbolFonts, KnowTheirCharacters) {
  EXPECT_EQ(GetSymbolFontNumber("WINGDINGS"), e_enc_wingdings);
  EXPECT_EQ(GetSymbolFontNumber("Symbol "), 0u);
  EXPECT_EQ(GetSymbolPageOfFont("Symbol"), 0xED00u);
  struct Case {
    uint32_t table, code, character;
  };
  constexpr Case kCases[] = {{1, 0x21, 0x2B60},  {1, 0x41, 0x2B91},  {2, 0x33, 0x23F4},  {13, 0x61, 0x3B1},
                             {13, 0x20, 0x20},   {14, 0x28, 0x260E}, {14, 0xFF, 0x229E}, {14, 0x20, 0},
                             {15, 0x25, 0x2704}, {17, 0x80, 0xC7},   {21, 0x83, 0x192},  {28, 0xCA, 0xA0},
                             {29, 0xAE, 0xFB01}, {29, 0x27, 0x2019}};
  for (const Case& c : kCases) EXPECT_EQ(EncodingTable(c.table)[c.code], c.character) << c.table << " " << c.code;
  // Number 17 works as an encoding above but is not a symbol table.
  EXPECT_EQ(GetSymbolTable(17), nullptr);
}

TEST(SymbolFonts, ConvertText) {
  const EncodingTable cp1252(e_enc_cp1252);
  // The literal is split because \x takes all hex digits that follow, and A is one.
  EXPECT_EQ(cp1252.DecodeBytes("\x80"
                               "A"),
            "€A");
  EXPECT_EQ(cp1252.DecodeBytes(StringRef("A\0", 2)), "A");
  // Decoding ends at the first zero byte, even when the given length goes on.
  EXPECT_EQ(cp1252.DecodeBytes(StringRef("\0A", 2)), "");

  std::string text = "a b";
  ToSymbolPrivateUse(text);
  EXPECT_EQ(text, "\uF061 \uF062");
  // Private codes move from page 0xF000 to 0xEE00 and keep their low byte: U+F061 becomes U+EE61.
  // The space stays as it is.
  ToSymbolPage(text, 0xEE00, GetSymbolTable(e_enc_wingdings));
  EXPECT_EQ(text, "\uEE61 \uEE62");
  FromSymbolPrivateUse(text);
  EXPECT_EQ(text, "a b");
}

}  // namespace
}  // namespace qox::FontSupport
