// Numbers: fixed point, scientific, fractions. All but fractions are worked out on decimal digits, so that what a
// person would round up is rounded up.
#include <algorithm>
#include <charconv>
#include <cmath>
#include <utility>

#include "base/format/DataFormatterProgram.h"

namespace qox::Common::FormatCode {
namespace {

// Caps the search at denominators up to 999999999, however many places the code has.
constexpr uint32_t kMaxDenominatorPlaces = 9;

// The significant digits of a number, at most 15, and where the decimal point stands: 1234.5 is "12345" with 4.
// Zero has no digits.
class Decimal {
public:
  // The magnitude must be finite and have no minus sign. Fifteen digits hide the error of binary
  // numbers: 1.005 is stored slightly too low, yet gives "1005" and so rounds to 1.01.
  explicit Decimal(double magnitude) {
    char text[32];
    const auto end = std::to_chars(text, std::end(text), magnitude, std::chars_format::scientific, 14).ptr;
    const char* exponent = std::find(text, end, 'e') + 1;
    int power = 0;
    // `from_chars` does not accept a plus sign, so it is skipped.
    std::from_chars(exponent + (*exponent == '+'), end, power);
    // The first digit, then the 14 behind the point; the point itself and the "e" are left out.
    m_digits.assign(text, 1).append(text + 2, exponent - text - 3);
    m_point = power + 1;
    DropZeros();
  }

  bool IsZero() const { return m_digits.empty(); }
  int64_t Point() const { return m_point; }
  // Multiplies by a power of ten without touching the digits, so nothing is lost.
  void Shift(int64_t places) { m_point += places; }

  // Half up, to so many digits behind the point.
  void Round(int64_t decimals) {
    // How many digits stay. It is negative if the number starts further right than the last place
    // shown, and then nothing is left.
    const int64_t kept = m_point + decimals;
    if (kept >= static_cast<int64_t>(m_digits.size())) return;
    const bool up = kept >= 0 && m_digits[kept] >= '5';
    m_digits.resize(std::max<int64_t>(kept, 0));
    if (up) {
      while (!m_digits.empty() && m_digits.back() == '9') m_digits.pop_back();
      // Only nines were left, or nothing at all. 9.95 to one decimal becomes "1" with the point at
      // 2, which is 10; 0.005 to two decimals becomes 0.01.
      if (m_digits.empty()) {
        m_digits = "1";
        ++m_point;
      } else {
        ++m_digits.back();
      }
    }
    // Cutting can leave zeros at the end. Without them zero is always the empty string, as
    // `IsZero` expects.
    DropZeros();
  }

  // Empty for numbers below 1, so that the pattern decides whether a 0 is shown. "12" with the
  // point at 4 gives "1200".
  std::string Whole() const {
    if (IsZero() || m_point <= 0) return {};
    std::string whole = m_digits.substr(0, m_point);
    whole.resize(m_point, '0');
    return whole;
  }

  std::string Fraction() const {
    if (IsZero()) return {};
    // A negative point stands for zeros before the first digit: 0.05 is "5" with -1 and gives
    // "05".
    return m_point >= 0 ? m_digits.substr(std::min<size_t>(m_point, m_digits.size()))
                        : std::string(-m_point, '0') + m_digits;
  }

private:
  // If there are only zeros, the search gives `npos`, and adding 1 wraps to 0, which empties the
  // string.
  void DropZeros() { m_digits.resize(m_digits.find_last_not_of('0') + 1); }

  std::string m_digits;
  int64_t m_point;
};

size_t CountPlaces(TextView text) { return std::count_if(text.begin(), text.end(), IsPlace); }
bool HasZeroPlace(const DigitPattern& pattern) { return pattern.text.find(u'0') != Text::npos; }

DigitPattern FractionDigits(TextView text) { return {Text(text), static_cast<uint32_t>(CountPlaces(text)), false}; }

// A separator between two places only says that the digits are grouped. A blank says so before three places: numbers
// such as "00 00 00" are written with it too.
DigitPattern WholeDigits(TextView text, StringRef group_separator) {
  // "#,##0" becomes the text "###0" with four places, marked as grouped. The separators are left
  // out because `WriteWhole` sets its own.
  const Text separator = Unquoted(group_separator);
  DigitPattern pattern = {{}, static_cast<uint32_t>(CountPlaces(text)), false};
  for (size_t i = 0; i < text.size();) {
    pattern.text += text[i];
    if (!IsPlace(text[i++]) || separator.empty()) continue;
    size_t next = i;
    while (text.substr(next).starts_with(separator)) next += separator.size();
    // A separator at the end or before other text is no grouping and stays as text.
    if (next == i || next == text.size() || !IsPlace(text[next])) continue;
    const size_t places = std::find_if_not(text.begin() + next, text.end(), IsPlace) - text.begin() - next;
    if (separator == u" " && places != 3) continue;
    pattern.grouped = true;
    i = next;
  }
  return pattern;
}

// What a place shows that has no digit.
void WriteEmptyPlace(std::string& text, char16_t place) {
  if (place == '0') text += '0';
  if (place == '?') text += ' ';
}

// The first place also shows the digits that the pattern has no room for.
void WriteWhole(std::string& text, const DigitPattern& pattern, std::string_view digits, StringRef group_separator) {
  // Counts down to the last digit. "1234" in "##0" starts at 4, so the first place writes two
  // digits and the others one each. A pattern without places writes no digits at all.
  size_t left = std::max<size_t>(digits.size(), pattern.places);  // digits still to come
  size_t places = pattern.places;
  for (const char16_t c : pattern.text) {
    if (!IsPlace(c)) {
      text += static_cast<char>(c);
      continue;
    }
    for (--places; left > places;) {
      const bool has_digit = left <= digits.size();
      if (has_digit) {
        text += digits[digits.size() - left];
      } else {
        WriteEmptyPlace(text, c);
      }
      --left;
      // Separators go by the number of digits still to come, not by their place in the code:
      // 1234567 gets one with 6 and one with 3 left.
      if (!pattern.grouped || left == 0 || left % 3 != 0) continue;
      // Before the number starts, a 0 is grouped like a digit, so 12 in "0,000" is "0,012". A ?
      // puts a blank for the separator too, which keeps columns in line.
      if (has_digit || c == '0') {
        text += group_separator.View();
      } else {
        WriteEmptyPlace(text, c);
      }
    }
  }
}

void WriteFraction(std::string& text, const DigitPattern& pattern, std::string_view digits) {
  // Digits beyond the last place are dropped, so the number must have been rounded to the
  // pattern's places before.
  size_t next = 0;
  for (const char16_t c : pattern.text) {
    if (!IsPlace(c)) {
      text += static_cast<char>(c);
    } else if (next < digits.size()) {
      text += digits[next++];
    } else {
      WriteEmptyPlace(text, c);
    }
  }
}

// Commas behind the last place scale: each one by a thousand. Takes them off the text.
int64_t TakeThousands(Text& text) {
  // The index just behind the last place, or 0 if there is none.
  const size_t behind = std::find_if(text.rbegin(), text.rend(), IsPlace).base() - text.begin();
  if (behind == 0) return 0;
  const size_t end = std::min(text.find_first_not_of(u',', behind), text.size());
  text.erase(behind, end - behind);
  return static_cast<int64_t>(end - behind);
}

// The first decimal separator, but none behind a letter: "No.0" has no decimals.
size_t FindDecimals(TextView text, TextView separator) {
  size_t i = separator.empty() ? TextView::npos : text.find(separator);
  while (i != TextView::npos && i > 0 && IsLetter(text[i - 1])) i = text.find(separator, i + 1);
  return i;
}

FixedForm ReadFixed(Text text, const Separators& separators) {
  const Text separator = Unquoted(separators.decimal);
  FixedForm form = {};
  // Moves the point by two, so 0.5 is shown as 50. The percent sign itself stays in the text and
  // is written with it.
  if (text.find(u'%') != Text::npos) form.shift = 2;
  const size_t point = FindDecimals(text, separator);
  if (point != Text::npos) {
    Text decimals = text.substr(point + separator.size());
    text.resize(point);
    form.shift -= 3 * TakeThousands(decimals);
    form.decimals = FractionDigits(decimals);
    // A code such as ".00" still shows the digit before the point: 0.5 is "0.50".
    if (text.empty()) text = u"0";
  }
  // Must come before `WholeDigits`, which would keep these commas as text.
  form.shift -= 3 * TakeThousands(text);
  form.whole = WholeDigits(text, separators.group);
  return form;
}

ScientificForm ReadScientific(TextView text, size_t exponent, const Separators& separators) {
  const Text separator = Unquoted(separators.decimal);
  const TextView mantissa = text.substr(0, exponent);
  const size_t point = separator.empty() ? TextView::npos : mantissa.find(separator);
  ScientificForm form = {};
  form.whole = WholeDigits(mantissa.substr(0, point), separators.group);
  // Without a place before the point the leading digit would not be written.
  if (form.whole.text.empty()) form.whole = FractionDigits(u"#");
  if (point != TextView::npos) form.decimals = FractionDigits(mantissa.substr(point + separator.size()));
  // Skips the "E" and its sign. `FindExponent` only finds an E with a sign behind it, so both are
  // there.
  form.exponent = FractionDigits(text.substr(exponent + 2));
  form.plus = text[exponent + 1] == '+';
  return form;
}

size_t FindExponent(TextView text) {
  for (size_t i = 0; i + 1 < text.size(); ++i) {
    if (Lower(text[i]) == 'e' && (text[i + 1] == '+' || text[i + 1] == '-')) return i;
  }
  return TextView::npos;
}

size_t FindSlash(TextView text) {
  // Starts at 1 and stops before the last character, since a slash needs a neighbour on both
  // sides. It may be followed by a place or by a fixed denominator, as in "?/8".
  for (size_t i = 1; i + 1 < text.size(); ++i) {
    if (text[i] == '/' && IsPlace(text[i - 1]) &&
        (IsPlace(text[i + 1]) || (text[i + 1] >= '1' && text[i + 1] <= '9'))) {
      return i;
    }
  }
  return TextView::npos;
}

FractionForm ReadFraction(TextView text, size_t slash, const Separators& separators) {
  FractionForm form = {};
  form.percent = text.find(u'%') != TextView::npos;
  // The numerator's places, with the blanks before them; what has places before these is the whole part.
  size_t numerator = slash;
  while (numerator > 0 && IsPlace(text[numerator - 1])) --numerator;
  while (numerator > 0 && text[numerator - 1] == ' ') --numerator;
  if (CountPlaces(text.substr(0, numerator)) > 0) {
    form.whole = WholeDigits(text.substr(0, numerator), separators.group);
  } else {
    numerator = 0;
  }
  form.numerator = FractionDigits(text.substr(numerator, slash - numerator));
  Text denominator(text.substr(slash + 1));
  if (!IsPlace(denominator[0])) {
    const size_t end = std::min(denominator.find_first_not_of(u"0123456789"), denominator.size());
    // The number starts with 1 to 9, so it cannot be 0, which stands for no fixed denominator. One
    // too large for 32 bits becomes 1.
    if (!StringRef(ToBytes(denominator.substr(0, end))).ParseUInt32(&form.fixed_denominator))
      form.fixed_denominator = 1;
    // A single place is enough, as the first place writes all digits.
    denominator.replace(0, end, u"#");
  }
  form.denominator = FractionDigits(denominator);
  return form;
}

struct Ratio {
  double numerator;
  double denominator;
};

// The fraction next to `x`, which is below 1, by continued fractions: they get there in a few steps.
Ratio NearestRatio(double x, double max_denominator) {
  // The two latest fractions, from which the next is made; 1/0 is only a start value. With
  // denominators up to 9, 0.45 goes from 1/2 to 4/9, and the next, 9/20, is too large.
  Ratio before = {1, 0};
  Ratio nearest = {0, 1};
  // A rest this small is only rounding error, and a rest of 0 would make the division infinite.
  for (double rest = x; rest > 1e-15;) {
    const double inverse = 1 / rest;
    const double step = std::floor(inverse);
    const Ratio next = {before.numerator + step * nearest.numerator, before.denominator + step * nearest.denominator};
    if (next.denominator > max_denominator) {
      // Part of the step may still come nearer.
      const double part = std::floor((max_denominator - before.denominator) / nearest.denominator);
      const Ratio other = {before.numerator + part * nearest.numerator,
                           before.denominator + part * nearest.denominator};
      const auto distance = [&](const Ratio& r) { return std::fabs(x - r.numerator / r.denominator); };
      return distance(other) < distance(nearest) ? other : nearest;
    }
    before = std::exchange(nearest, next);
    rest = inverse - step;
  }
  return nearest;
}

// `Whole` is empty for zero, but a numerator or whole part of 0 needs its digit.
std::string DigitsOf(double whole_number) {
  std::string digits = Decimal(whole_number).Whole();
  return digits.empty() ? "0" : digits;
}

// Denominators stand at the left of their places.
void WriteDenominator(std::string& text, const DigitPattern& pattern, double value) {
  const size_t start = text.size();
  WriteWhole(text, pattern, DigitsOf(value), {});
  const size_t digits = text.find_first_not_of(' ', start);
  const size_t end = std::min(text.find_first_not_of("0123456789", digits), text.size());
  std::rotate(text.begin() + start, text.begin() + digits, text.begin() + end);
}

void AddSign(std::string& text, double value) {
  // The sign goes before everything, text in the code included: -5 in "$0" is "-$5".
  if (value < 0) text.insert(0, 1, '-');
}

}  // namespace

Form CompileNumber(Text text, const Separators& separators) {
  // The exponent is looked for first, so a code that has both an exponent and a slash is
  // scientific.
  const size_t exponent = FindExponent(text);
  if (exponent != Text::npos) return ReadScientific(text, exponent, separators);
  const size_t slash = FindSlash(text);
  if (slash != Text::npos) return ReadFraction(text, slash, separators);
  return ReadFixed(std::move(text), separators);
}

std::string Write(const FixedForm& form, double value, const Separators& separators) {
  Decimal number(std::fabs(value));
  // Shifted before rounding, so that the decimals count for what is shown: 0.12345 in "0.0%" is
  // 12.3%.
  number.Shift(form.shift);
  number.Round(form.decimals ? form.decimals->places : 0);
  std::string text;
  WriteWhole(text, form.whole, number.Whole(), separators.group);
  if (form.decimals) {
    text += separators.decimal.View();
    WriteFraction(text, *form.decimals, number.Fraction());
  }
  // Tested after rounding: -0.004 in "0.00" is "0.00" without a minus.
  if (!number.IsZero()) AddSign(text, value);
  return text;
}

std::string Write(const ScientificForm& form, double value, const Separators& separators) {
  Decimal number(std::fabs(value));
  // The exponent moves in steps of the whole part's places: "##0.0E+0" shows only multiples of 3.
  const int64_t step = std::max<int64_t>(form.whole.places, 1);
  int64_t exponent = 0;
  if (!number.IsZero()) {
    const int64_t power = number.Point() - 1;
    // Rounds down for negative powers too, where plain division would round towards zero. With
    // steps of 3, 0.5 has power -1 and gets exponent -3, so it is shown as 500.0E-3.
    exponent = (power >= 0 ? power / step : -((step - 1 - power) / step)) * step;
    number.Shift(-exponent);
    number.Round(form.decimals.places);
    if (number.Point() > step) {  // 9.999 became 10.00
      number.Shift(-step);
      exponent += step;
    }
  }
  std::string text;
  WriteWhole(text, form.whole, number.Whole(), separators.group);
  if (!form.decimals.text.empty()) {
    text += '.';
    WriteFraction(text, form.decimals, number.Fraction());
  }
  text += 'E';
  if (exponent < 0 || form.plus) text += exponent < 0 ? '-' : '+';
  WriteWhole(text, form.exponent, Decimal(std::abs(exponent)).Whole(), {});
  // No test for zero is needed here: the shift leaves a digit before the point, so rounding cannot
  // remove the whole number.
  AddSign(text, value);
  return text;
}

std::string Write(const FractionForm& form, double value, const Separators& separators) {
  const double magnitude = std::fabs(value) * (form.percent ? 100 : 1);
  double whole = std::floor(magnitude);
  Ratio ratio;
  if (form.fixed_denominator) {
    // The nearest count of the fixed parts, not reduced: 0.3 in eighths is 2/8.
    ratio = {std::floor((magnitude - whole) * form.fixed_denominator + 0.5), double(form.fixed_denominator)};
  } else {
    const uint32_t places = std::min(form.denominator.places, kMaxDenominatorPlaces);
    ratio = NearestRatio(magnitude - whole, std::pow(10, places) - 1);
  }
  // The rest was rounded up to a whole, as 0.97 in eighths gives 8/8.
  if (ratio.numerator == ratio.denominator) {
    ++whole;
    ratio.numerator = 0;
  }
  std::string text;
  if (!form.whole) {
    // Without a whole part it goes into the numerator: 2.5 is 5/2.
    ratio.numerator += whole * ratio.denominator;
    whole = 0;
  }
  // A whole number hides its fraction unless a 0 in the code asks for it: 3 is "3 0/1" with zeros
  // and has no slash with "# ?/?".
  const bool shows_ratio =
      !form.whole || ratio.numerator > 0 || HasZeroPlace(form.numerator) || HasZeroPlace(form.denominator);
  if (form.whole) {
    // A whole part of 0 is left to the pattern when a fraction follows, so "#" shows nothing for
    // 0.5. With no fraction the 0 is written, or no digit would be left.
    WriteWhole(text, *form.whole, whole > 0 || !shows_ratio ? DigitsOf(whole) : "", separators.group);
  }
  if (shows_ratio) {
    WriteWhole(text, form.numerator, DigitsOf(ratio.numerator), {});
    text += '/';
    WriteDenominator(text, form.denominator, ratio.denominator);
  } else {
    WriteWhole(text, form.denominator, {}, {});
  }
  // A value that was rounded to 0 gets no minus.
  if (whole > 0 || ratio.numerator > 0) AddSign(text, value);
  return text;
}

}  // namespace qox::Common::FormatCode
