/*
 * Checks ToMathCharacter in two ways: many letters are made in each style and led back through
 * Unicode's own decompositions, and a few results are compared with fixed code points.
 */
#include "layout/paginate/text/MathLetters.h"

#include <gtest/gtest.h>
#include <unicode/unorm2.h>

namespace qox::Layout {
namespace {

// Unicode knows which plain letter each of these characters comes from.
uint32_t ToPlain(uint32_t code_point) {
  UErrorCode error = U_ZERO_ERROR;
  UChar text[8];
  // The raw mapping goes back one step only. A bold ϴ must come back as ϴ, while the full
  // decomposition would go on to Θ.
  const int32_t length = unorm2_getRawDecomposition(unorm2_getNFKCInstance(&error), static_cast<UChar32>(code_point),
                                                    text, std::size(text), &error);
  // The length is negative for characters without a decomposition; they stand for themselves.
  return length == 1 ? text[0] : code_point;
}

TEST(MathLetters, EachCharacterStaysWhatItWas) {
  for (int alphabet = 4; alphabet <= 9; ++alphabet)
    for (int style = 0; style < 4; ++style)
      for (const char16_t c : std::u16string_view(u"AZazBCEFHILMNPQRZego09ΑΩϴαωςϖ∇∂")) {
        const uint32_t made = ToMathCharacter(c, MathAlphabet(alphabet), style & 1, style & 2);
        EXPECT_TRUE(made == c || ToPlain(made) == c)
            << alphabet << ' ' << style << ' ' << std::hex << uint32_t{c} << ' ' << made;
      }
}

TEST(MathLetters, Styles) {
  EXPECT_EQ(ToMathCharacter('x', MathAlphabet::serif, false, true), 0x1D465u);
  // Italic h isn't in one row with italic x: Unicode has it among the letterlike symbols.
  EXPECT_EQ(ToMathCharacter('h', MathAlphabet::serif, false, true), 0x210Eu);
  EXPECT_EQ(ToMathCharacter('x', MathAlphabet::serif, false, false), uint32_t{'x'});
  EXPECT_EQ(ToMathCharacter('R', MathAlphabet::double_struck, false, false), 0x211Du);
  EXPECT_EQ(ToMathCharacter('2', MathAlphabet::monospace, false, false), 0x1D7F8u);
  EXPECT_EQ(ToMathCharacter('-', MathAlphabet::script, false, false), 0x2212u);
}

}  // namespace
}  // namespace qox::Layout
