/*
 * Checks that DecodeText turns bytes of many code pages into UTF-8, for short texts and for ones
 * longer than its buffer, and that CleanText drops control characters.
 */
#include "legacy/cfb/TextDecode.h"

#include <gtest/gtest.h>

namespace qox::Legacy {
namespace {

TEST(TextDecode, CodePages) {
  // The text for 1200 states its length because it contains zero bytes. It ends in half a pair,
  // which must become U+FFFD. Page 42 moves B7 to U+F0B7, and the unknown page 12345 reads E9 as
  // 1252 does.
  const struct {
    uint32_t code_page;
    std::string_view bytes;
    const char* text;
  } cases[] = {
      {1252, "\x80 caf\xE9", "€ café"},
      {1251, "\xC0\xE1", "Аб"},
      {932, "\x81\x40\x93\xFA", "　日"},
      {949, "\xB0\xA1", "가"},
      {936, "\xD6\xD0", "中"},
      {950, "\xA4\xA4", "中"},
      {1361, "\x88\x61 a", "가 a"},
      {1200, {"\xE9\0\x3D\xD8\x00\xDE\x3D\xD8", 8}, "é😀\xEF\xBF\xBD"},
      {42, "\xB7", "\xEF\x82\xB7"},
      {65001, "\xC3\xA9\xFF", "é\xEF\xBF\xBD"},
      {10000, "\x8E", "é"},
      {10007, "\x80", "А"},
      {850, "\x82", "é"},
      {28592, "\xB1", "ą"},
      {874, "\xA1", "ก"},
      {12345, "\xE9", "é"},
      {50220, "\x1B$B0!\x1B(B", "亜"},
  };
  for (const auto& c : cases)
    EXPECT_EQ(DecodeText(Bytes(reinterpret_cast<const unsigned char*>(c.bytes.data()), c.bytes.size()), c.code_page),
              c.text)
        << c.code_page;
}

// Pairs of units fall on the limits of the buffer that longer texts are decoded with.
TEST(TextDecode, LongTexts) {
  // Each sign takes two units of UTF-16, so the one letter in front moves all pairs from even to
  // odd places. Wherever a limit falls, one of the two runs has a pair across it.
  for (const size_t shift : {0, 1}) {
    std::string text(shift, 'a');
    for (int i = 0; i < 3000; ++i) text += "😀";
    const Bytes bytes(reinterpret_cast<const unsigned char*>(text.data()), text.size());
    EXPECT_EQ(DecodeText(bytes, e_page_utf8), text);
  }
}

// The length is given since the text goes on behind a zero, where CleanText must stop. The literal
// is split because "\x1Fc" would be read as one longer escape.
TEST(TextDecode, CleanTextFitsIntoXML) {
  EXPECT_EQ(CleanText(StringRef("a\x01\tb\r\n\x1F"
                                "c\0d",
                                10)),
            "a\tb\r\nc");
}

}  // namespace
}  // namespace qox::Legacy
