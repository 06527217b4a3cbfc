/*
 * Turns the values of formulas into numbers, truths and texts, and puts them in order. The
 * conversions hand back a plain result even when they fail and note the error in the caller's
 * Failure, so that must be looked at before the result is used. Rounding to 15 digits and folding
 * of case happen here for Compare and also for the lookup keys and patterns elsewhere, which have
 * to agree on what is equal.
 */
#include "ooxml/formula/FormulaValue.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "base/text/Unicode.h"
#include "ooxml/formula/WrittenNumbers.h"

namespace qox::Calc {

StringRef GetErrorText(Error error) {
  // In the order of the enum Error, whose value is the index: a new error needs its text at the
  // same place.
  constexpr const char* kTexts[] = {"#NULL!", "#DIV/0!", "#VALUE!", "#REF!", "#NAME?",
                                    "#NUM!",  "#N/A",    "#SPILL!", "#CALC!"};
  return kTexts[static_cast<size_t>(error)];
}

double ToNumber(const Scalar& value, Failure& failure) {
  if (const auto* number = As<double>(value)) return *number;
  if (const auto* truth = As<bool>(value)) return *truth;
  if (IsEmpty(value)) return 0;
  Error error = Error::value;
  if (const auto* text = As<std::string>(value)) {
    // "12%" gives 0.12. A text that ReadNumber refuses, such as "" or "abc", leaves #VALUE! as the
    // error.
    if (const std::optional<double> read = ReadNumber(*text)) return *read;
  } else {
    // Only an error can be left here, so std::get doesn't throw and the value's own error is
    // passed on.
    error = std::get<Error>(value);
  }
  if (!failure) failure = error;
  return 0;
}

bool ToTruth(const Scalar& value, Failure& failure) {
  if (const auto* text = As<std::string>(value)) {
    if (StringRef(*text).EqualsIgnoreCase("true")) return true;
    if (StringRef(*text).EqualsIgnoreCase("false")) return false;
  }
  // Other texts go by their number: "0" is false, "2" is true, and "abc" is false with a failure.
  return ToNumber(value, failure) != 0;
}

std::string ToText(const Scalar& value, Failure& failure) {
  if (const auto* text = As<std::string>(value)) return *text;
  if (const auto* number = As<double>(value)) return WriteGeneral(*number);
  if (const auto* truth = As<bool>(value)) return *truth ? "TRUE" : "FALSE";
  if (const auto* error = As<Error>(value); error && !failure) failure = *error;
  return {};
}

double RoundToDigits(double number) {
  constexpr int kDigits = 15;
  // Whole numbers below 1e15 have 15 digits at most, so they skip the way through text.
  if (!std::isfinite(number) || (std::trunc(number) == number && std::fabs(number) < 1e15)) return number;
  char text[40];
  // One digit before the point and 14 behind it: 0.30000000000000004 becomes 3.00000000000000e-01
  // and is read back as 0.3.
  char* end = std::to_chars(text, std::end(text), number, std::chars_format::scientific, kDigits - 1).ptr;
  std::from_chars(text, end, number);
  return number;
}

bool AreEqual(double a, double b) {
  constexpr double kNear = 1e-14;
  // The cheap test comes first and spares the rounding for numbers that are clearly apart. Beside
  // 0 it lets nothing else pass, as the allowed distance is then 0.
  return a == b || (std::fabs(a - b) <= std::fabs(a) * kNear && RoundToDigits(a) == RoundToDigits(b));
}

std::string WriteGeneral(double number) {
  constexpr double kLargest = 1e21, kSmallest = 1e-9;  // without an exponent
  number = RoundToDigits(number) + 0.0;                // without the sign of -0
  const double size = std::fabs(number);
  // 1e20 is written with all its zeros, 1e21 as "1E+21"; 1e-9 is still "0.000000001", but 5e-10 is
  // "5E-10".
  const bool has_exponent = size >= kLargest || (size != 0 && size < kSmallest);
  char text[40];
  char* end = std::to_chars(text, std::end(text), number,
                            has_exponent ? std::chars_format::scientific : std::chars_format::fixed)
                  .ptr;
  std::string result(text, end);
  if (const size_t exponent = result.find('e'); exponent != std::string::npos) result[exponent] = 'E';
  return result;
}

std::string FoldCase(StringRef text) {
  std::string folded;
  folded.reserve(text.size());
  while (!text.empty()) {
    uint32_t code_point = text.Bytes()[0];
    size_t length = 1;
    if (code_point < 0x80) {
      folded += static_cast<char>(code_point >= 'A' && code_point <= 'Z' ? code_point + 32 : code_point);
    } else if ((length = Uni::TryCodePointFromUTF8(text.Bytes(), text.size(), &code_point)) != 0) {
      uint8_t bytes[4];
      size_t written = 0;
      // The folded character may take fewer or more bytes, so positions in the folded text don't
      // fit the original.
      Uni::CodePoint_to_UTF8_Multi(Uni::SimpleCaseFold(code_point), bytes, sizeof(bytes), &written);
      folded.append(reinterpret_cast<const char*>(bytes), written);
    } else {
      // A byte that isn't valid UTF-8 is copied as it is. The failed call has set the length to 0,
      // with which the loop would never end.
      length = 1;
      folded += text[0];
    }
    text.TakeFront(static_cast<uint32_t>(length));
  }
  return folded;
}

namespace {

int GetRank(const Scalar& value) { return As<double>(value) ? 0 : As<std::string>(value) ? 1 : 2; }

// What an empty cell is beside the other value
Scalar Fill(const Scalar& empty, const Scalar& other) {
  if (!IsEmpty(empty)) return empty;
  if (As<std::string>(other)) return std::string();
  if (As<bool>(other)) return false;
  return 0.0;
}

}  // namespace

int Compare(const Scalar& a, const Scalar& b) {
  // Once filled, neither side is empty, so this calls itself only once. An empty cell thus equals
  // 0, "" and FALSE alike.
  if (IsEmpty(a) || IsEmpty(b)) return IsEmpty(a) && IsEmpty(b) ? 0 : Compare(Fill(a, b), Fill(b, a));
  if (const int difference = GetRank(a) - GetRank(b)) return difference;
  if (const auto* number = As<double>(a)) {
    const double other = std::get<double>(b);
    // Equality goes first, or 0.1 + 0.2 would come behind 0.3.
    return AreEqual(*number, other) ? 0 : *number < other ? -1 : 1;
  }
  if (const auto* text = As<std::string>(a)) return FoldCase(*text).compare(FoldCase(std::get<std::string>(b)));
  return int{std::get<bool>(a)} - int{std::get<bool>(b)};
}

std::string WriteCell(Cell cell, bool is_column_fixed, bool is_row_fixed) {
  std::string letters;
  // There is no digit for zero, hence the - 1: column 28 gives 27 % 26 = 1, "B", then 27 / 26 = 1,
  // "A", so "AB".
  for (uint32_t rest = cell.column; rest != 0; rest = (rest - 1) / 26)
    letters.insert(letters.begin(), static_cast<char>('A' + (rest - 1) % 26));
  return (is_column_fixed ? "$" : "") + letters + (is_row_fixed ? "$" : "") + std::to_string(cell.row);
}

Scalar LimitText(std::string text) {
  if (text.size() > kLongestText) {
    // The limit is in characters, and there are never more of them than bytes, so only texts with
    // many bytes are counted.
    const auto is_first_byte = [](char c) { return (c & 0xC0) != 0x80; };
    if (std::count_if(text.begin(), text.end(), is_first_byte) > kLongestText) return Error::value;
  }
  return text;
}

}  // namespace qox::Calc
