/*
 * Translates numeric codes of number formats into tokens by using the code as an index into a
 * table.
 */
#include "legacy/parts/OldNumberFormats.h"

#include <iterator>

#include "io/schema/office/Tokens.h"

namespace qox::Legacy {
namespace {

using namespace XML::tok;

constexpr uint32_t kNone = 255;
// The position is the code, so an entry must not be moved or left out, even where a name stands
// twice as at 39 and 40. The comments between the lines give the code of the entry that follows.
constexpr XML::Token kFormats[] = {
    decimal, upperRoman, lowerRoman, upperLetter, lowerLetter, ordinal, cardinalText, ordinalText, hex, chicago,
    // 10
    ideographDigital, japaneseCounting, aiueo, iroha, decimalFullWidth, decimalHalfWidth, japaneseLegal,
    japaneseDigitalTenThousand, decimalEnclosedCircle, decimalFullWidth2,
    // 20
    aiueoFullWidth, irohaFullWidth, decimalZero, bullet, ganada, chosung, decimalEnclosedFullstop, decimalEnclosedParen,
    decimalEnclosedCircleChinese, ideographEnclosedCircle,
    // 30
    ideographTraditional, ideographZodiac, ideographZodiacTraditional, taiwaneseCounting, ideographLegalTraditional,
    taiwaneseCountingThousand, taiwaneseDigital, chineseCounting, chineseLegalSimplified, chineseCountingThousand,
    // 40
    chineseCountingThousand, koreanDigital, koreanCounting, koreanLegal, koreanDigital2, hebrew1, arabicAlpha, hebrew2,
    arabicAbjad, hindiVowels,
    // 50
    hindiConsonants, hindiNumbers, hindiCounting, thaiLetters, thaiNumbers, thaiCounting, vietnameseCounting,
    numberInDash, russianLower, russianUpper};
// Catches a lost or additional entry, though not two that have changed places.
static_assert(std::size(kFormats) == 60);

}  // namespace

// 255 is asked for first because it lies behind the table and would otherwise become decimal. Code
// 23 gives bullet, 59 russianUpper, and 60 is the first one that falls back to decimal.
XML::Token GetNumberFormat(uint32_t code) {
  if (code == kNone) return none;
  return code < std::size(kFormats) ? kFormats[code] : decimal;
}

}  // namespace qox::Legacy
