/*
 * Turns a signed number and the stored number of a format into UTF-8 text. FormatNumber splits off
 * the sign and hands the magnitude to FormatMagnitude, which answers the Roman, Latin letter,
 * ordinal and word formats itself and passes the rest to FormatUnicode. There the text is built in
 * UTF-16, so that one letter or digit of the tables here is one unit and can be picked by index,
 * and is converted once at the end. Formats with a short range either start anew or fall back to
 * plain digits.
 */
#include "layout/numbering/Numbering.h"

#include <array>

#include "base/text/Unicode.h"
#include "layout/numbering/CountingSystems.h"
#include "layout/numbering/NumberWords.h"

namespace qox::Layout {
namespace {

// A file may start its list at two billion, and markers must not fill the memory.
constexpr uint32_t kMostRepeats = 255;

constexpr std::u16string_view kArabicAlphabet =
    u"\u0623\u0628\u062a\u062b\u062c\u062d\u062e\u062f\u0630\u0631\u0632\u0633\u0634\u0635"
    u"\u0636\u0637\u0638\u0639\u063a\u0641\u0642\u0643\u0644\u0645\u0646\u0647\u0648\u064a";
constexpr std::u16string_view kArabicAbjad =
    u"\u0623\u0628\u062c\u062f\u0647\u0648\u0632\u062d\u0637\u064a\u0643\u0644\u0645\u0646"
    u"\u0633\u0639\u0641\u0635\u0642\u0631\u0634\u062a\u062b\u062e\u0630\u0636\u0638\u063a";
constexpr std::u16string_view kThaiLetters = u"กขคงจฉชซฌญฎฏฐฑฒณดตถทธนบปผฝพฟภมยรลวศษสหฬอฮ";
// Both Russian rows have 29 letters, without ё, й, ъ and ь, so 10 gives к and 29 gives я. A letter
// put in would shift the markers of the numbers after it.
constexpr std::u16string_view kRussianLower = u"абвгдежзиклмнопрстуфхцчшщыэюя";
constexpr std::u16string_view kRussianUpper = u"АБВГДЕЖЗИКЛМНОПРСТУФХЦЧШЩЫЭЮЯ";
// Without the final forms there are 22 letters. HebrewLetters has this count written into its
// arithmetic, so the two must change together.
constexpr std::u16string_view kHebrewAlphabet =
    u"\u05d0\u05d1\u05d2\u05d3\u05d4\u05d5\u05d6\u05d7\u05d8\u05d9\u05db"
    u"\u05dc\u05de\u05e0\u05e1\u05e2\u05e4\u05e6\u05e7\u05e8\u05e9\u05ea";
constexpr std::u16string_view kStems = u"甲乙丙丁戊己庚辛壬癸";
constexpr std::u16string_view kBranches = u"子丑寅卯辰巳午未申酉戌亥";

std::u16string Padded(uint32_t value, size_t width) {
  std::u16string digits = FormatDigits(value);
  if (digits.size() < width) digits.insert(0, width - digits.size(), u'0');
  return digits;
}

// The ten characters of `digits` must stand in the order of their values, from zero on, and take
// one UTF-16 unit each, since the digit itself is the index.
std::u16string ReplaceDigits(uint32_t value, std::u16string_view digits) {
  std::u16string text = FormatDigits(value);
  for (char16_t& digit : text) digit = digits[digit - u'0'];
  return text;
}

// The alphabet again and again, with each letter once more at each round.
std::u16string CycleLetters(uint32_t value, std::u16string_view alphabet, std::u16string_view between = {}) {
  // Zero has no letter, and value - 1 would wrap around to the largest number.
  if (value == 0) return {};
  // With the 41 Thai letters, 42 gives 41 / 41 + 1 = 2 repeats of letter 41 % 41 = 0, which is the
  // first letter twice.
  const uint32_t repeats = (value - 1) / alphabet.size() + 1;
  if (repeats > kMostRepeats) return FormatDigits(value);
  const char16_t letter = alphabet[(value - 1) % alphabet.size()];
  std::u16string text(1, letter);
  for (uint32_t i = 1; i < repeats; ++i) text.append(between) += letter;
  return text;
}

// As above, but only the first `last_round` letters come in the last round, and then all starts anew.
std::u16string CycleHindiLetters(uint32_t value, uint32_t letters, uint32_t rounds, uint32_t last_round,
                                 std::u16string (*letter)(uint32_t)) {
  if (value == 0) return {};
  // One whole cycle is 8 * 37 + 8 = 304 numbers for 37 letters, and 16 * 18 + 16 = 304 for 18. So
  // 304 has index 303 and repeats letter 303 % 37 = 7 nine times, while 305 is back at the first
  // letter. The cycle also bounds the length, so kMostRepeats isn't needed here.
  const uint32_t index = (value - 1) % ((rounds - 1) * letters + last_round);
  std::u16string text;
  for (uint32_t i = 0; i <= index / letters; ++i) text += letter(index % letters);
  return text;
}

std::u16string HindiConsonant(uint32_t index) { return std::u16string(1, u'\u0915' + index); }

// The first 16 vowels follow each other in Unicode. The last two are the first vowel with a sign
// after it, two units each, which is why the letters come from functions and not from a string to
// index.
std::u16string HindiVowel(uint32_t index) {
  if (index < 16) return std::u16string(1, u'\u0905' + index);
  return index == 16 ? u"\u0905\u0902" : u"\u0905\u0903";
}

// Relies on the enclosed characters following each other in Unicode from `first` on: 20 in a
// circle is ① + 19. Zero and numbers above the limit come as plain digits.
std::u16string Enclosed(uint32_t value, uint32_t limit, char16_t first) {
  if (value == 0 || value > limit) return FormatDigits(value);
  return std::u16string(1, first + value - 1);
}

// Adds up letters for hundreds, tens and units, the largest first.
std::u16string HebrewNumeral(uint32_t value) {
  constexpr std::u16string_view hundreds = u"\u05e7\u05e8\u05e9";
  constexpr std::u16string_view tens = u"\u05d9\u05db\u05dc\u05de\u05e0\u05e1\u05e2\u05e4\u05e6";
  if (value == 0) return {};
  // Numbers start anew after 392, so 393 is 1 again. This also keeps the hundreds at 3 or less,
  // which is as far as their table goes.
  value = (value - 1) % 392 + 1;
  std::u16string text;
  if (value > 99) text += hundreds[value / 100 - 1];
  const uint32_t rest = value % 100;
  if (rest == 15) return text + u"\u05d8\u05d5";  // 9 and 6 or 7: the plain form would spell a holy name
  if (rest == 16) return text + u"\u05d8\u05d6";
  if (rest > 9) text += tens[rest / 10 - 1];
  if (rest % 10) text += u'\u05d0' + rest % 10 - 1;
  return text;
}

// The last letter is repeated for each full round of 22, and one letter of the alphabet ends the
// text: 23 has index 22 and gives one tav and an alef. After 22 * 22 = 484 numbers all starts
// anew, so at most 21 tavs come first. The mark in front sets the direction to right-to-left.
std::u16string HebrewLetters(uint32_t value) {
  if (value == 0) return {};
  const uint32_t index = (value - 1) % 484;
  return u'\u200f' + std::u16string(index / 22, u'\u05ea') + kHebrewAlphabet[index % 22];
}

// Both rows advance by one with each number. As they have 10 and 12 signs, the pairs repeat after
// 60: 61 is the same as 1.
std::u16string StemAndBranch(uint32_t value) {
  if (value == 0) return {};
  return {kStems[(value - 1) % kStems.size()], kBranches[(value - 1) % kBranches.size()]};
}

// Formats without a case here, such as none, give empty text, which leaves FormatNumber with the
// sign alone.
std::u16string FormatUnicode(uint32_t value, NumberFormat format) {
  switch (format) {
    using enum NumberFormat;
    case decimal:
      return FormatDigits(value);
    case decimal_zero:
      return Padded(value, 2);
    case decimal_double_zero:
      return Padded(value, 3);
    case decimal_triple_zero:
      return Padded(value, 4);
    case decimal_quadruple_zero:
      return Padded(value, 5);
    case decimal_full_width:
      return ReplaceDigits(value, u"０１２３４５６７８９");

    case decimal_enclosed_circle_limit_10:
      return Enclosed(value, 10, u'①');
    case decimal_enclosed_circle_limit_20:
      return Enclosed(value, 20, u'①');
    case decimal_with_full_stop_limit_20:
      return Enclosed(value, 20, u'⒈');
    case decimal_parenthesized_limit_20:
      return Enclosed(value, 20, u'⑴');

    // These formats swap digit for digit and have no text for zero, unlike the full-width digits
    // above.
    case taiwanese_digital:
    case ideograph_digital:
      return value ? ReplaceDigits(value, u"〇一二三四五六七八九") : u"";
    case korean_digital:
      return value ? ReplaceDigits(value, u"영일이삼사오육칠팔구") : u"";
    case korean_digital_2:
      return value ? ReplaceDigits(value, u"零一二三四五六七八九") : u"";
    case thai_numbers:
      return value ? ReplaceDigits(value, u"๐๑๒๓๔๕๖๗๘๙") : u"";
    case hindi_numbers:
      return value ? ReplaceDigits(value, u"०१२३४५६७८९") : u"";

    case arabic_alpha:
      return CycleLetters(value, kArabicAlphabet, u"\u200c");  // or the letters would join
    case arabic_abjad:
      return CycleLetters(value, kArabicAbjad, u"\u200c");
    case thai_letters:
      return CycleLetters(value, kThaiLetters);
    case russian_lower:
      return CycleLetters(value, kRussianLower);
    case russian_upper:
      return CycleLetters(value, kRussianUpper);
    // The names and the letters are crossed: hindi_vowels counts with the 37 consonants and
    // hindi_consonants with the 18 vowels. The test expects both, and the letter counts belong to
    // the function passed.
    case hindi_vowels:
      return CycleHindiLetters(value, 37, 9, 8, HindiConsonant);
    case hindi_consonants:
      return CycleHindiLetters(value, 18, 17, 16, HindiVowel);
    case hebrew_1:
      return HebrewNumeral(value);
    case hebrew_2:
      return HebrewLetters(value);
    case ideograph_traditional:
      // For zero, value - 1 wraps to a huge number and fails the comparison, so one check sends
      // both 0 and numbers above 10 to plain digits.
      return value - 1 < 10 ? std::u16string(1, kStems[value - 1]) : FormatDigits(value);
    // Here zero gives empty text by way of CycleLetters, and only numbers above 12 become digits.
    case ideograph_zodiac:
      return value > 12 ? FormatDigits(value) : CycleLetters(value, kBranches);
    case ideograph_zodiac_traditional:
      return StemAndBranch(value);

    case chinese_counting:
    case taiwanese_counting:
    case japanese_digital_ten_thousand:
      return FormatChineseCounting(value);
    case chinese_counting_thousand:
      return FormatChineseCountingThousand(value, false);
    case taiwanese_counting_thousand:
      return FormatChineseCountingThousand(value, true);
    case ideograph_legal_traditional:
      return FormatIdeographLegalTraditional(value);
    case japanese_counting:
      return FormatJapaneseCounting(value);
    case japanese_legal:
      return FormatJapaneseLegal(value);
    case korean_counting:
      return FormatKoreanCounting(value);
    case korean_legal:
      return FormatKoreanLegal(value);
    case thai_counting:
      return FormatThaiCounting(value);
    case vietnamese_counting:
      return FormatVietnameseCounting(value);
    case hindi_counting:
      return FormatHindiCounting(value);
    default:
      return {};
  }
}

std::string FormatMagnitude(uint32_t value, NumberFormat format, StringRef language) {
  switch (format) {
    using enum NumberFormat;
    case lower_roman:
      return FormatRoman(value, true);
    case upper_roman:
      return FormatRoman(value, false);
    case lower_letter:
      return FormatLetters(value, 'a');
    case upper_letter:
      return FormatLetters(value, 'A');
    case ordinal:
      return FormatOrdinalSuffix(value);
    case ordinal_text:
      return FormatOrdinalText(value, language);
    case cardinal_text:
      return FormatCardinalText(value, language);
    default:
      return Uni::FromUTF16Native(FormatUnicode(value, format));
  }
}

}  // namespace

std::string FormatNumber(int32_t value, uint32_t format, StringRef language) {
  // This check comes before the cast, so a number from a document that isn't in the enum is
  // treated as none.
  if (format > static_cast<uint32_t>(NumberFormat::ideograph_zodiac_traditional)) format = 0;
  // Subtracting in unsigned arithmetic also works for INT32_MIN, whose magnitude of 2147483648
  // doesn't fit into an int32_t.
  const uint32_t magnitude = value < 0 ? 0u - value : value;
  return (value < 0 ? "-" : "") + FormatMagnitude(magnitude, static_cast<NumberFormat>(format), language);
}

// Takes the largest numeral that still fits until nothing is left, so the table must fall in value
// and hold the pairs such as CM: 3999 gives MMM, CM, XC, IX. Zero gives empty text.
std::string FormatRoman(uint32_t value, bool lower_case) {
  struct Numeral {
    uint32_t value;
    const char *upper, *lower;
  };
  constexpr std::array<Numeral, 13> numerals = {{{1000, "M", "m"},
                                                 {900, "CM", "cm"},
                                                 {500, "D", "d"},
                                                 {400, "CD", "cd"},
                                                 {100, "C", "c"},
                                                 {90, "XC", "xc"},
                                                 {50, "L", "l"},
                                                 {40, "XL", "xl"},
                                                 {10, "X", "x"},
                                                 {9, "IX", "ix"},
                                                 {5, "V", "v"},
                                                 {4, "IV", "iv"},
                                                 {1, "I", "i"}}};
  // Only M can repeat without end. From 256000 on the number comes in digits.
  if (value / 1000 > kMostRepeats) return std::to_string(value);
  std::string text;
  for (const Numeral& numeral : numerals)
    for (; value >= numeral.value; value -= numeral.value) text += lower_case ? numeral.lower : numeral.upper;
  return text;
}

// Repeats one letter instead of counting on as columns of a sheet do: 53 has (53 - 1) / 26 + 1 = 3
// repeats of letter 0, "aaa". The last number in letters is 255 * 26 = 6630.
std::string FormatLetters(uint32_t value, char first_letter) {
  if (value == 0) return {};
  const uint32_t repeats = (value - 1) / 26 + 1;
  if (repeats > kMostRepeats) return std::to_string(value);
  return std::string(repeats, static_cast<char>(first_letter + (value - 1) % 26));
}

std::string FormatOrdinalSuffix(uint32_t value) {
  constexpr std::array suffixes = {"th", "st", "nd", "rd"};
  // Numbers whose tens digit is 1 take "th" whatever their unit: 111 gives 111th, but 122 gives
  // 122nd.
  const bool teen = value / 10 % 10 == 1;
  const uint32_t unit = value % 10;
  return std::to_string(value) + suffixes[teen || unit > 3 ? 0 : unit];
}

}  // namespace qox::Layout
