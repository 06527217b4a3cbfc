#include "layout/paginate/text/FittedNumber.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace qox::Layout {
namespace {

constexpr int kMostCharacters = 11;  // of a number that stays as it is, without its sign
constexpr int kMostDigits = 10, kMostMantissaDigits = 6;
constexpr size_t kLongest = 512;

// Digits and one point between them, with a sign in front and an exponent behind them; no names of numbers.
bool ReadNumber(StringRef text, double& value) {
  if (text.size() >= kLongest) return false;
  const char* begin = text.begin() + (!text.empty() && text[0] == '+');
  const auto [end, error] = std::from_chars(begin, text.end(), value);
  return error == std::errc() && end == text.end() && std::isfinite(value);
}

// A little farther from zero, so that halves are rounded up. As it is kept, 9.995 lies below its half.
double RaiseHalves(double value) {
  constexpr int kReliableDigits = 15;
  if (std::abs(value) >= 1e15) return value;
  char buffer[40];
  const auto end = std::to_chars(buffer, std::end(buffer), value, std::chars_format::scientific, kReliableDigits - 1);
  std::from_chars(buffer, end.ptr, value);
  return std::nextafter(value, std::copysign(HUGE_VAL, value));
}

void DropTrailingZeros(std::string& digits) {
  if (digits.find('.') == digits.npos) return;
  digits.erase(digits.find_last_not_of('0') + 1);
  if (digits.ends_with('.')) digits.pop_back();
}

std::string Write(double value, std::chars_format format, int decimals) {
  char buffer[400];
  const auto result = std::to_chars(buffer, std::end(buffer), value, format, decimals);
  std::string text(buffer, result.ptr);
  return text == "-0" ? "0" : text;
}

std::string WriteFixed(double value, int decimals) {
  std::string text = Write(value, std::chars_format::fixed, decimals);
  DropTrailingZeros(text);
  return text == "-0" ? "0" : text;
}

std::string WriteScientific(double value, int digits) {
  std::string text = Write(value, std::chars_format::scientific, digits - 1);
  const size_t exponent = text.find('e');
  std::string mantissa = text.substr(0, exponent);
  DropTrailingZeros(mantissa);
  return mantissa + 'E' + text.substr(exponent + 1);
}

}  // namespace

std::string FitNumber(StringRef number, const std::function<bool(const std::string&)>& fits) {
  const std::string given = number.ToStdString();
  const size_t characters = given.size() - given.starts_with('-');
  if (characters <= kMostCharacters && fits(given)) return given;
  double value = 0;
  if (!ReadNumber(number, value)) return given;

  const double size = std::abs(value);
  const int whole_digits = size < 1 ? 1 : static_cast<int>(std::floor(std::log10(size))) + 1;
  value = RaiseHalves(value);
  std::string text, last;
  if (size > 0.0001) {
    // A number without a point has room for one digit more.
    const int most = whole_digits == kMostCharacters ? 0 : kMostDigits - whole_digits;
    for (int decimals = most; decimals >= 0; --decimals) {
      text = WriteFixed(value, decimals);
      if (text != last && fits(text)) return text;
      last = text;
    }
  }
  if (size != 0 && (size < 1 || size >= 10000)) {
    for (int digits = kMostMantissaDigits; digits > 0; --digits) {
      text = WriteScientific(value, digits);
      if (text != last && fits(text)) return text;
      last = text;
    }
  }
  return WriteFixed(value, 0);
}

}  // namespace qox::Layout
