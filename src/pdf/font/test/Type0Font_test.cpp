/*
 * Checks composite fonts, whose codes pass through the CMap in /Encoding to a CID, by which the
 * descendant font gives widths, vertical metrics and text. MakeFont takes the entries of the outer
 * font and of its single descendant apart, as each test varies one or both.
 */
#include "pdf/font/Type0Font.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF::Fnt {
namespace {

struct Type0FontTest : testing::Test, TextObjects {
  Font MakeFont(const std::string& entries, const std::string& descendant) {
    return Font(Make("<</Type /Font /Subtype /Type0 /BaseFont /X " + entries + " /DescendantFonts [<</Type /Font " +
                     descendant + ">>]>>"));
  }
  // The question mark tells a failed mapping from a text that is empty.
  static std::u16string TextOf(const Font& font, uint32_t code) {
    char16_t units[8];
    int32_t count = 0;
    return font.MapToUnicode(code, units, count) ? std::u16string(units, static_cast<size_t>(count)) : u"?";
  }
};

TEST_F(Type0FontTest, MetricsGoByCID) {
  // In /W the first entry for a CID wins: 4 keeps 700 from "3 5 700" although "4 20 8" covers it
  // too, and 7 keeps 8. The reversed range "10 9 1" has no effect. CID 21 is in no range and gets
  // /DW, which the maximum of 700 leaves out.
  const Font font = MakeFont(
      "/Encoding /Identity-H",
      "/FontDescriptor <</Flags 4>> /Subtype /CIDFontType2 /DW 900 /W [1 [500 600] 3 5 700 10 9 1 4 20 8 7 [5]]"
      " /DW2 [800 -900] /W2 [3 3 -500 250 850 4 [-400 1 2 -300 3 4 9]]");
  const std::pair<uint32_t, double> widths[] = {{0, 900}, {1, 500}, {2, 600}, {4, 700}, {6, 8}, {7, 8}, {21, 900}};
  for (const auto& [code, width] : widths) EXPECT_EQ(font.GetWidth(code), width) << code;
  EXPECT_EQ(font.GetMaxWidth(), 700);
  // CID 1 is not in /W2, so it takes -900 and 800 from /DW2 and half its width, 500 / 2 = 250, as
  // x. CID 6 has only the lone 9 of an unfinished triple and falls back likewise: 8 / 2 = 4.
  const struct {
    uint32_t code;
    double advance, x, y;
  } vertical[] = {{1, -900, 250, 800}, {3, -500, 250, 850}, {5, -300, 3, 4}, {6, -900, 4, 800}};
  for (const auto& v : vertical) {
    double x, y;
    EXPECT_EQ(font.GetVerticalAdvance(v.code, x, y), v.advance) << v.code;
    EXPECT_EQ(x, v.x) << v.code;
    EXPECT_EQ(y, v.y) << v.code;
  }
}

TEST_F(Type0FontTest, TextComesFromTheFirstSourceThatHasIt) {
  const std::string japanese = "/Subtype /CIDFontType0 /CIDSystemInfo <</Registry (Adobe) /Ordering (Japan1)>>";
  const std::string identity = "/Subtype /CIDFontType2 /CIDSystemInfo <</Registry (Adobe) /Ordering (Identity)>>";
  // In the supplement the key is the code in hexadecimal, and the value is a string or a number:
  // 66 is B. When /ToUnicode names an unknown CMap, the character collection still gives the text,
  // here CID 843 of Japan1.
  const struct {
    std::string entries, descendant;
    uint32_t code;
    std::u16string text;
  } cases[] = {
      {"/Encoding /90ms-RKSJ-V", japanese, 0x82A0, u"\u3042"},
      {"/Encoding /Identity-H", japanese, 843, u"\u3042"},
      {"/Encoding /Identity-H /__toUnicodeSup <</0041 (fi) /0001F600 66>>", identity, 0x41, u"fi"},
      {"/Encoding /Identity-H /__toUnicodeSup <</0041 (fi) /0001F600 66>>", identity, 0x1F600, u"B"},
      {"/Encoding /Identity-H", identity, 0x41, u"?"},
      {"/Encoding /Identity-H /ToUnicode /NoSuchCMap", japanese, 843, u"\u3042"},
  };
  for (const auto& c : cases) EXPECT_EQ(TextOf(MakeFont(c.entries, c.descendant), c.code), c.text) << c.entries;
}

TEST_F(Type0FontTest, AnUnknownEncodingLeavesTheFontUsable) {
  const Font font = MakeFont("/Encoding /Klingon-H", "/Subtype /CIDFontType2");
  EXPECT_TRUE(font.IsSimple());
  EXPECT_TRUE(font.IsHorizontalMode());
  uint32_t code, cid;
  // Codes are read as single bytes, so one byte of the three is used up.
  EXPECT_EQ(font.MapToCID("ABC", code, cid), 1);
  EXPECT_FALSE(MakeFont("/Encoding /V", "/Subtype /CIDFontType2").IsHorizontalMode());
  // An unknown CMap name is tolerated, but a descendant that is no CIDFont, or no /Encoding at
  // all, is an error.
  EXPECT_THROW(MakeFont("/Encoding /V", "/Subtype /TrueType"), Common::Exception);
  EXPECT_THROW(MakeFont("", "/Subtype /CIDFontType2"), Common::Exception);
}

}  // namespace
}  // namespace qox::PDF::Fnt
