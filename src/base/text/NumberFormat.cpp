/*
 * Writes doubles as plain decimal text without exponents. The number is first printed with a fixed
 * count of decimals, then rounded as text to 15 significant digits, which hides binary noise: 0.1
 * + 0.2 comes out as "0.3".
 */
#include "base/text/NumberFormat.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "base/core/Ascii.h"

namespace qox {
namespace {

constexpr int64_t kMaxDecimals = 1100;  // a double has no more; beyond them there are only zeros
constexpr size_t kMaxIntegerDigits = 310;

// Enough decimals for about 16 significant digits: 0.05 has magnitude -2 and gets 17.
int64_t DecimalsFor(double value) {
  if (value == 0 || !std::isfinite(value)) return 0;
  const int magnitude = static_cast<int>(std::floor(std::log(std::fabs(value)) * 0.4342944819032518));
  return std::max(0, 15 - magnitude);
}

// The index behind the digit that is rounded.
size_t FindCut(const std::string& text, uint64_t count, bool leading_zeros_count) {
  size_t i = 0;
  for (uint64_t digits = 0; i < text.size() && digits < count; ++i) {
    if (IsDigit(text[i]) && (text[i] != '0' || digits > 0 || leading_zeros_count)) ++digits;
  }
  return i;
}

// Goes from the end to the front. Each digit behind the cut overwrites the carry, so the first one
// there decides. "9.96" cut at 3 becomes "10.00", with the new 1 put behind any minus sign.
void RoundAt(std::string& text, size_t cut) {
  bool carry = false;
  for (size_t i = text.size(); i-- > 0;) {
    if (!IsDigit(text[i])) continue;
    if (i >= cut) {
      carry = text[i] >= '5';
      text[i] = '0';
    } else if (!carry) {
      return;
    } else if (text[i] != '9') {
      ++text[i];
      return;
    } else {
      text[i] = '0';
    }
  }
  if (carry) text.insert(text.starts_with('-') ? 1 : 0, 1, '1');
}

}  // namespace

std::string FormatDouble(double value, int64_t decimals) {
  if (decimals == -1) decimals = DecimalsFor(value);
  // Negative counts other than -1 mean six decimals.
  if (decimals < 0) decimals = 6;
  decimals = std::min(decimals, kMaxDecimals);
  std::string text(kMaxIntegerDigits + 2 + decimals, '\0');
  const auto end = std::to_chars(text.data(), text.data() + text.size(), value, std::chars_format::fixed,
                                 static_cast<int>(decimals));
  text.resize(end.ptr - text.data());
  RoundToSignificantDigits(text, 15, false);
  return text;
}

void RoundToSignificantDigits(std::string& text, uint64_t count, bool leading_zeros_count) {
  RoundAt(text, FindCut(text, count, leading_zeros_count));
  const size_t separator = text.find_last_of(",.");
  // Without a separator the zeros at the end belong to the integer, as in "100", and must stay.
  if (separator == std::string::npos) return;
  text.resize(text.find_last_not_of('0') + 1);
  if (text.size() == separator + 1) text.pop_back();
}

}  // namespace qox
