// Numbers as text: of list items, pages, notes and fields, in the 48 formats of word processors.
#pragma once

#include <cstdint>
#include <string>

#include "base/core/StringRef.h"

namespace qox::Layout {

// Documents store these numbers.
enum class NumberFormat : uint8_t {
  none,
  decimal,
  lower_roman,
  upper_roman,
  lower_letter,
  upper_letter,
  ordinal,
  ordinal_text,
  chinese_counting,
  chinese_counting_thousand,
  cardinal_text,
  decimal_zero,
  decimal_double_zero,
  decimal_triple_zero,
  decimal_quadruple_zero,
  arabic_alpha,
  arabic_abjad,
  decimal_enclosed_circle_limit_10,
  decimal_enclosed_circle_limit_20,
  decimal_with_full_stop_limit_20,
  decimal_parenthesized_limit_20,
  decimal_full_width,
  taiwanese_counting,
  taiwanese_digital,
  taiwanese_counting_thousand,
  japanese_counting,
  japanese_legal,
  japanese_digital_ten_thousand,
  korean_digital,
  korean_counting,
  korean_legal,
  korean_digital_2,
  thai_letters,
  thai_numbers,
  thai_counting,
  vietnamese_counting,
  russian_lower,
  russian_upper,
  hebrew_1,  // numerals
  hebrew_2,  // letters
  hindi_vowels,
  hindi_consonants,
  hindi_numbers,
  hindi_counting,
  ideograph_legal_traditional,
  ideograph_traditional,
  ideograph_zodiac,
  ideograph_digital,
  ideograph_zodiac_traditional,
};

// Only the two formats in words read the language, a tag such as "fr-FR". Unknown formats give the sign alone.
std::string FormatNumber(int32_t value, uint32_t format, StringRef language);

std::string FormatRoman(uint32_t value, bool lower_case);
std::string FormatLetters(uint32_t value, char first_letter);  // a to z, aa to zz, aaa ...
std::string FormatOrdinalSuffix(uint32_t value);               // 1st, 2nd

}  // namespace qox::Layout
