// Numbers as East and South Asian languages count them, with characters or words for ten, hundred and thousand. Where a
// system has no name for the thousands of a number, its digits stand there.
#pragma once

#include <cstdint>
#include <string>

namespace qox::Layout {

std::u16string FormatChineseCounting(uint32_t value);
// With a zero character for skipped places: U+96F6, or U+3007.
std::u16string FormatChineseCountingThousand(uint32_t value, bool full_zero);
std::u16string FormatIdeographLegalTraditional(uint32_t value);
std::u16string FormatJapaneseCounting(uint32_t value);
std::u16string FormatJapaneseLegal(uint32_t value);
std::u16string FormatKoreanCounting(uint32_t value);
std::u16string FormatKoreanLegal(uint32_t value);
std::u16string FormatThaiCounting(uint32_t value);
std::u16string FormatVietnameseCounting(uint32_t value);
std::u16string FormatHindiCounting(uint32_t value);

std::u16string FormatDigits(uint32_t value);  // 0 to 9

}  // namespace qox::Layout
