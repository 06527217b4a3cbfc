// What the value formatter compiles a number format code to: up to four sections, each with the condition that a value
// must meet and the form that it then takes. Private to the formatter.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "base/core/StringRef.h"
#include "base/format/DataFormatter.h"

namespace qox::Common::FormatCode {

// The characters of a code. Those that were quoted or escaped carry kQuoted: no search takes them for a part of the
// code, and they need no table to come back from.
using Text = std::u16string;
using TextView = std::u16string_view;
constexpr char16_t kQuoted = 0x100;
constexpr char16_t kValue = 0xFFFF;  // stands where the value's own text goes
// Stands where a character fills the cell. Written as a byte that no text has, so that it is found at the end.
constexpr char kFillByte = '\xFF';
constexpr char16_t kFill = 0xFF | kQuoted;

constexpr bool IsPlace(char16_t c) { return c == '0' || c == '#' || c == '?'; }
constexpr char16_t Lower(char16_t c) { return c >= 'A' && c <= 'Z' ? c + 32 : c; }
constexpr bool IsLetter(char16_t c) { return Lower(c) >= 'a' && Lower(c) <= 'z'; }

Text Quoted(StringRef text);
Text Unquoted(StringRef text);
std::string ToBytes(TextView text);
// A position in the text, or npos; `needle` is lower-case ASCII.
size_t FindIgnoreCase(TextView text, std::string_view needle, size_t from = 0);

struct Separators {
  StringRef decimal;
  StringRef group;
};

struct Value {
  StringRef text;
  int32_t kind;
  std::optional<double> number;
};

struct Condition {
  enum Comparison { kAny, kNoNumber, kGreater, kGreaterOrEqual, kLess, kLessOrEqual, kEqual, kNotEqual };

  int32_t kind = 0;  // 0: any
  Comparison comparison = kAny;
  double limit = 0;

  bool Holds(const Value& value) const;
};

// The places of a number's digits, and the text between them.
struct DigitPattern {
  Text text;
  uint32_t places = 0;
  bool grouped = false;
};

// Text, with the value's own text where the code asks for it.
struct PlainForm {
  Text text;
};

struct FixedForm {
  DigitPattern whole;
  std::optional<DigitPattern> decimals;  // set when the code has a decimal separator
  int64_t shift;                         // of the decimal point: 2 for percent, -3 for thousands
};

struct ScientificForm {
  DigitPattern whole;  // as many places as the exponent's steps
  DigitPattern decimals;
  DigitPattern exponent;
  bool plus;  // is written
};

struct FractionForm {
  std::optional<DigitPattern> whole;  // unset: 9/4 instead of 2 1/4
  DigitPattern numerator;
  DigitPattern denominator;
  uint32_t fixed_denominator;  // 0: the best one that its places can hold
  bool percent;
};

struct DateField {
  enum Kind { kText, kYear, kMonth, kDay, kWeekday, kHour, kMinute, kSecond, kHalfDay };

  Kind kind;
  uint32_t width = 0;     // letters of the code
  uint32_t decimals = 0;  // of seconds
  bool elapsed = false;   // counted through, instead of from the day or hour
  std::string text = {};  // for kHalfDay: before noon
  std::string afternoon = {};
};

struct DateForm {
  std::vector<DateField> fields;
  uint32_t decimals = 0;  // the most that a field shows
  bool elapsed = false;
  bool half_days = false;
};

using Form = std::variant<PlainForm, FixedForm, ScientificForm, FractionForm, DateForm>;

struct Section {
  Condition condition;
  bool unsigned_value = false;  // the section itself says that the value is negative
  std::optional<uint32_t> color;
  std::string pattern;
  std::string fill;  // the character that kFill stands for
  Form form;
};

std::vector<Section> Compile(StringRef code, const Separators& separators);
Form CompileNumber(Text text, const Separators& separators);
DateForm CompileDate(TextView text, const Separators& separators);

// Takes the tokens in brackets off a section's text, but for those of elapsed time.
void TakeBrackets(Text& text, Section& section, const Separators& separators);
// The condition of a section that states none, by its place among the `count` sections for numbers.
void SetConditionByPosition(Section& section, size_t index, size_t count, const Condition* stated_before);

std::string Write(const FixedForm& form, double value, const Separators& separators);
std::string Write(const ScientificForm& form, double value, const Separators& separators);
std::string Write(const FractionForm& form, double value, const Separators& separators);
bool HasDate(const DateForm& form, double value);  // else day 0 is shown
std::string Write(const DateForm& form, double value, const Separators& separators, const MonthDayNames& names);

std::optional<double> ReadNumber(StringRef text);  // blanks around it, at most 15 significant digits
double StringToDouble(StringRef text);             // or raises an error

}  // namespace qox::Common::FormatCode
