/*
 * Appends numbers, string bytes and UTF-16 units to a caller's text in the spelling that content
 * streams use.
 */
#include "pdf/flow/ContentText.h"

#include <cmath>

namespace qox::PDF {

void AppendNumber(std::string& text, double value) {
  // Rounded before the sign is looked at: -0.0004 becomes 0 and gets no minus.
  int64_t thousandths = std::llround(value * 1000);
  if (thousandths < 0) text += '-', thousandths = -thousandths;
  text += std::to_string(thousandths / 1000);
  int64_t rest = thousandths % 1000;
  if (rest == 0) return;
  text += '.';
  // 0.05 leaves a rest of 50, which gives '0', then '5', and stops there.
  for (int64_t digit = 100; rest > 0; rest %= digit, digit /= 10) text += static_cast<char>('0' + rest / digit);
}

void AppendByte(std::string& text, uint32_t byte) {
  if (byte == '\r') {  // readers take it for a line feed
    text += "\\r";
    return;
  }
  if (byte == '(' || byte == ')' || byte == '\\') text += '\\';
  text += static_cast<char>(byte);
}

void AppendHex(std::string& text, std::u16string_view units) {
  constexpr const char* digits = "0123456789ABCDEF";
  for (const char16_t unit : units)
    for (int shift = 12; shift >= 0; shift -= 4) text += digits[unit >> shift & 15];
}

}  // namespace qox::PDF
