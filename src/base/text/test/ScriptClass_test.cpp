/*
 * Checks what single characters are looked up for, namely right-to-left direction, punctuation and
 * mirrored partner, and the character set guessed from a whole text.
 */
#include "base/text/ScriptClass.h"

#include <gtest/gtest.h>

#include "base/text/Unicode.h"

namespace qox::Uni {
namespace {

TEST(ScriptClass, Direction) {
  for (const auto& [unit, rtl] : {std::pair{0x5D0, true}, {0xFEFC, true}, {0xFB1D, false}, {0x700, false}})
    EXPECT_EQ(IsRightToLeftChar(unit), rtl);
}

TEST(ScriptClass, Punctuation) {
  for (uint32_t c : {0x21, 0x27, 0xAD, 0xE50, 0x3002, 0xFF65}) EXPECT_TRUE(IsPunctuationChar(c)) << c;
  // 0x10021 has the low 16 bits of the exclamation mark, so it would pass as punctuation if the
  // value were cut to 16 bits.
  for (uint32_t c : {0x20, 0x24, 0x2B, 0x41, 0xFF66, 0x10021}) EXPECT_FALSE(IsPunctuationChar(c)) << c;
}

TEST(ScriptClass, CharSet) {
  // One text can hold signs of several character sets: kana beside Hangul gives 129, a lone
  // ideograph 128.
  for (const auto& [text, char_set] : {std::pair{u"", 0},
                                       {u"plain", 1},
                                       {u"a\uf020b", 0},
                                       {u"\u3042\uac00", 129},
                                       {u"\u0161", 1},
                                       {u"\u015f", 238},
                                       {u"\u011f", 162},
                                       {u"\u0101", 186},
                                       {u"\u01a1", 163},
                                       {u"\u4e00", 128},
                                       {u"\u0430", 204},
                                       {u"\u07ff", 0}})
    EXPECT_EQ(GuessCharSet(text, std::char_traits<char16_t>::length(text)).m_char_set, char_set);
  const uint32_t code_points[] = {'a', 0x1F600, 0};
  // The length -1 goes with an array that ends in zero. 0x1F600 is D83D DE00 in UTF-16, hence two
  // block flags for one code point.
  const CharSetGuess guess = GuessCharSet(code_points, -1);
  EXPECT_TRUE(guess.m_block_flags[0] && guess.m_block_flags[91] && guess.m_block_flags[93]);  // a pair's two halves
}

TEST(ScriptClass, MirrorsGoBothWays) {
  int count = 0;
  for (uint32_t c = 0; c < 0x110000; ++c) {
    if (const uint32_t mirror = GetMirroredChar(c)) {
      ++count;
      // Zero means no mirror. A pair entered in one direction alone would fail here.
      EXPECT_EQ(GetMirroredChar(mirror), c);
    }
  }
  EXPECT_EQ(count, 420);
  EXPECT_EQ(GetMirroredChar(0x2BFE), 0x221F);
  EXPECT_EQ(GetMirroredChar('A'), 0);
}

}  // namespace
}  // namespace qox::Uni
