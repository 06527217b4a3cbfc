/*
 * Converts doubles to decimal text without an exponent, and back. The default procs do the work
 * until a client sets its own; the current ones are held in atomic pointers, and GetNumberText
 * writes through them. A write proc returns where the text starts, which need not be the start of
 * the buffer, or null when there is no room.
 */
#include "io/streams/NumberText.h"

#include <atomic>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <cstring>

#include "base/core/Ascii.h"
#include "base/core/Exception.h"

namespace qox::Filters {
namespace {

constexpr int kMaxDigits = 7;

std::atomic<NumberWriteProc> g_write_proc{DefaultNumberWriteProc};
std::atomic<NumberReadProc> g_read_proc{DefaultNumberReadProc};

// Right-aligned before the terminating zero.
const char* WriteIntegral(int64_t value, char* buffer, int size) {
  char digits[24];
  const auto length = static_cast<int>(std::to_chars(digits, std::end(digits), value).ptr - digits);
  // The terminating zero needs a place too. In a buffer of 10, 42 starts at index 7 and the zero
  // is at index 9.
  if (length >= size) return nullptr;
  char* text = buffer + size - 1 - length;
  std::memcpy(text, digits, length);
  text[length] = '\0';
  return text;
}

const char* WriteTiny(char* buffer, int size) { return size > 3 ? std::strcpy(buffer, "0.0") : nullptr; }

double PowerOfTen(int exponent) {  // up to 10^49
  static constexpr double kOnes[] = {1, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9};
  static constexpr double kTens[] = {1, 1e10, 1e20, 1e30, 1e40};
  // 23 gives 1e3 * 1e20. A negative exponent would index outside the tables, so callers negate it
  // first.
  return kOnes[exponent % 10] * kTens[exponent / 10];
}

const char* SkipDigits(const char* text) {
  while (IsDigit(*text)) ++text;
  return text;
}

// The value of the digits and the point up to `end`; 0 when there are none
double ReadDigits(const char* text, const char* end, ptrdiff_t num_decimals) {
  constexpr ptrdiff_t kFewDigits = 15;  // a double holds such a number, and its power of ten, without rounding
  double value = 0;
  if (end - text > kFewDigits) {
    std::from_chars(text, end, value);
    return value;
  }
  int64_t digits = 0;
  for (; text != end; ++text)
    if (*text != '.') digits = digits * 10 + (*text - '0');
  value = static_cast<double>(digits);
  // Both operands are exact, so only the division rounds. "12.50" arrives as 1250 with two
  // decimals and gives 12.5.
  return num_decimals ? value / PowerOfTen(static_cast<int>(num_decimals)) : value;
}

}  // namespace

const char* DefaultNumberWriteProc(double x, char* buffer, int size) {
  // Whole numbers up to about 2^51 take this way and get no point; the range also keeps the cast
  // defined.
  if (x == std::floor(x) && x < 2251799813685247.0 && x >= -2251799813685248.0) {
    return WriteIntegral(static_cast<int64_t>(x), buffer, size);
  }
  const double magnitude = std::fabs(x);
  // Negated so that NaN, which fails every comparison, ends up here too, as infinity does.
  if (!(magnitude > 1e-39 && magnitude < 1e42)) return WriteTiny(buffer, size);

  // Scale to one digit before the point, rounded to the digits that count.
  const int num_digits = x > 0.9 && x < 1.1 ? 7 : 6;
  int exponent = static_cast<int>(std::floor(std::log10(magnitude)));
  double scaled = exponent < 0 ? magnitude * PowerOfTen(-exponent) : magnitude / PowerOfTen(exponent);
  // Adds half a unit of the last digit, since the loop below just cuts off: 1234.567 is scaled to
  // 1.234567, becomes 1.234572 and yields 1234.57.
  scaled += 5 / PowerOfTen(num_digits);
  // Rounding may carry into a new digit: 999999.7 reaches 10.000002, and goes on as 1.0000002 with
  // exponent 6.
  if (scaled >= 10) {
    scaled /= 10;
    ++exponent;
  }
  if (exponent < -38 || exponent > 40) return WriteTiny(buffer, size);

  char digits[kMaxDigits];
  int trimmed = 0;  // digits without the zeros at the end
  for (int i = 0; i < num_digits; ++i) {
    const int digit = static_cast<int>(scaled);
    digits[i] = static_cast<char>('0' + digit);
    scaled = (scaled - digit) * 10;
    if (digit) trimmed = i + 1;
  }

  // The longest text has 46 characters: sign, "0.", 37 zeros and six digits.
  char text[64];
  char* out = text;
  const auto copy = [&](int from, int to) { out = std::copy(digits + from, digits + to, out); };
  const auto zeros = [&](int count) { out = std::fill_n(out, count, '0'); };
  const int integers = exponent + 1;
  if (x < 0) *out++ = '-';
  if (integers >= num_digits) {
    copy(0, num_digits);
    zeros(integers - num_digits);
    *out++ = '.';
    *out++ = '0';
  } else if (integers > 0) {
    copy(0, integers);
    *out++ = '.';
    // Keeps at least one decimal: 5.0000001 has only one digit left after trimming and becomes
    // 5.0.
    copy(integers, std::max(trimmed, integers + 1));
  } else {
    *out++ = '0';
    *out++ = '.';
    // 0.00123 has exponent -3, so integers is -2 and two zeros come before 123.
    zeros(-integers);
    copy(0, trimmed);
  }
  const auto length = static_cast<int>(out - text);
  if (length >= size) return nullptr;
  std::memcpy(buffer, text, length);
  buffer[length] = '\0';
  return buffer;
}

bool DefaultNumberReadProc(const char* text, double* result) {
  constexpr int kMaxIntegerDigits = 38;
  constexpr double kMaxInteger = 2147483647;

  // Only the first sign counts, though more are skipped: "--5" is -5.
  const bool negative = *text == '-';
  while (*text == '+' || *text == '-') ++text;
  const char* integers_end = SkipDigits(text);
  const bool is_real = *integers_end == '.';
  const char* end = is_real ? SkipDigits(integers_end + 1) : integers_end;
  *result = 0;
  if (*end != '\0' || integers_end - text > kMaxIntegerDigits) return false;

  // Without any digits, as in an empty text, this is 0 and the call succeeds.
  const double magnitude = ReadDigits(text, end, is_real ? end - integers_end - 1 : 0);
  *result = negative ? -magnitude : magnitude;
  // An integer must fit 32 bits: -2147483648 passes and 2147483648 doesn't, though *result is set
  // either way.
  return is_real || magnitude <= kMaxInteger + negative;
}

void SetNumberWriteProc(NumberWriteProc proc) noexcept { g_write_proc = proc ? proc : DefaultNumberWriteProc; }
void SetNumberReadProc(NumberReadProc proc) noexcept { g_read_proc = proc ? proc : DefaultNumberReadProc; }
NumberWriteProc GetNumberWriteProc() noexcept { return g_write_proc.load(std::memory_order_relaxed); }
NumberReadProc GetNumberReadProc() noexcept { return g_read_proc.load(std::memory_order_relaxed); }

std::string GetNumberText(double value) {
  char room[64];
  const char* const text = GetNumberWriteProc()(value, room, sizeof room);
  // Default texts fit in 64 bytes, so only a client's proc can fail here.
  QOX_REQUIRE(text, "The number has no text");
  return text;
}

}  // namespace qox::Filters
