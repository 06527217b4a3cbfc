#include "ooxml/word/fields/Calculation.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numeric>
#include <span>
#include <vector>

#include "base/core/Ascii.h"

namespace qox::OOXML {

namespace {

using Values = std::span<const double>;

double Sum(Values values) { return std::accumulate(values.begin(), values.end(), 0.0); }

double Round(Values values) {
  const double scale = std::pow(10, std::trunc(values[1]));
  return std::round(values[0] * scale) / scale;
}

constexpr size_t kAny = SIZE_MAX;
struct Function {
  StringRef name;
  size_t least, most;  // arguments
  double (*compute)(Values);
};
constexpr Function kFunctions[] = {
    {"ABS", 1, 1, [](Values v) { return std::fabs(v[0]); }},
    {"AND", 1, kAny, [](Values v) -> double { return std::ranges::find(v, 0.0) == v.end(); }},
    {"AVERAGE", 1, kAny, [](Values v) { return Sum(v) / static_cast<double>(v.size()); }},
    {"COUNT", 0, kAny, [](Values v) { return static_cast<double>(v.size()); }},
    {"FALSE", 0, 0, [](Values) { return 0.0; }},
    {"IF", 3, 3, [](Values v) { return v[0] != 0 ? v[1] : v[2]; }},
    {"INT", 1, 1, [](Values v) { return std::floor(v[0]); }},
    {"MAX", 1, kAny, [](Values v) { return *std::ranges::max_element(v); }},
    {"MIN", 1, kAny, [](Values v) { return *std::ranges::min_element(v); }},
    {"MOD", 2, 2, [](Values v) { return v[0] - v[1] * std::floor(v[0] / v[1]); }},
    {"NOT", 1, 1, [](Values v) -> double { return v[0] == 0; }},
    {"OR", 1, kAny, [](Values v) -> double { return std::ranges::any_of(v, [](double one) { return one != 0; }); }},
    {"PRODUCT", 1, kAny, [](Values v) { return std::accumulate(v.begin(), v.end(), 1.0, std::multiplies<>()); }},
    {"ROUND", 2, 2, Round},
    {"SIGN", 1, 1, [](Values v) -> double { return (v[0] > 0) - (v[0] < 0); }},
    {"SUM", 0, kAny, Sum},
    {"TRUE", 0, 0, [](Values) { return 1.0; }}};

// Signs that stand between two values, by how strongly they bind
struct Operator {
  StringRef sign;  // longer ones come before their beginnings
  int strength;
  double (*compute)(double, double);
};
constexpr int kSign = 5;  // of a value: -2^2 is 4, as in spreadsheets
constexpr Operator kOperators[] = {{"<>", 1, [](double a, double b) -> double { return a != b; }},
                                   {"<=", 1, [](double a, double b) -> double { return a <= b; }},
                                   {">=", 1, [](double a, double b) -> double { return a >= b; }},
                                   {"<", 1, [](double a, double b) -> double { return a < b; }},
                                   {">", 1, [](double a, double b) -> double { return a > b; }},
                                   {"=", 1, [](double a, double b) -> double { return a == b; }},
                                   {"+", 2, [](double a, double b) { return a + b; }},
                                   {"-", 2, [](double a, double b) { return a - b; }},
                                   {"*", 3, [](double a, double b) { return a * b; }},
                                   {"/", 3, [](double a, double b) { return a / b; }},
                                   {"^", 4, [](double a, double b) { return std::pow(a, b); }}};

// Once something can't be read, all that follows is nothing.
class Calculator {
public:
  Calculator(StringRef text, char separator) : m_rest(text), m_separator(separator) {}

  std::optional<double> Compute() {
    const double value = Read(0);
    SkipBlanks();
    if (!m_rest.empty() || m_has_failed || !std::isfinite(value)) return {};
    return value + 0.0;  // without the sign of -0
  }

private:
  double Fail() {
    m_has_failed = true;
    return 0;
  }
  void SkipBlanks() { m_rest = m_rest.TrimStart(" \t"); }
  bool Take(StringRef sign) {
    SkipBlanks();
    return m_rest.ConsumePrefix(sign);
  }

  // All that binds stronger than this
  double Read(int strength) {
    constexpr int kDeepest = 100;
    if (++m_depth > kDeepest) return Fail();
    double value = ReadValue();
    for (const Operator* next; !m_has_failed && (next = FindOperator()) && next->strength > strength;) {
      m_rest.TakeFront(next->sign.size());
      value = next->compute(value, Read(next->strength));
    }
    --m_depth;
    return value;
  }

  const Operator* FindOperator() {
    SkipBlanks();
    const auto* found =
        std::ranges::find_if(kOperators, [&](const Operator& one) { return m_rest.StartsWith(one.sign); });
    return found == std::end(kOperators) ? nullptr : found;
  }

  double ReadValue() {
    double value = 0;
    if (Take("-")) return -Read(kSign);
    if (Take("+")) return Read(kSign);
    if (Take("(")) {
      value = Read(0);
      if (!Take(")")) return Fail();
    } else if (Take("\"")) {
      std::string text = m_rest.TakeUntilChar('"').Trim(" ").ToStdString();
      std::erase(text, ',');  // between thousands
      if (!Take("\"") || (!text.empty() && !StringRef(text).ParseDouble(&value))) return Fail();
    } else if (!m_rest.empty() && IsLetter(m_rest.Front())) {
      value = Call();
    } else if (!m_rest.ConsumeDouble(&value)) {
      return Fail();
    }
    while (Take("%")) value /= 100;
    return value;
  }

  double Call() {
    size_t length = 0;
    while (length < m_rest.size() && IsLetter(m_rest[static_cast<uint32_t>(length)])) ++length;
    const StringRef name = m_rest.TakeFront(static_cast<uint32_t>(length));
    std::vector<double> values;
    if (Take("(") && !Take(")")) {
      do values.push_back(Read(0));
      while (!m_has_failed && (Take(",") || Take({&m_separator, 1})));
      if (!Take(")")) return Fail();
    }
    for (const Function& function : kFunctions)
      if (function.name.EqualsIgnoreCase(name) && values.size() >= function.least && values.size() <= function.most)
        return function.compute(values);
    return Fail();
  }

  StringRef m_rest;
  const char m_separator;
  int m_depth = 0;
  bool m_has_failed = false;
};

}  // namespace

std::optional<double> Calculate(StringRef formula, char separator) { return Calculator(formula, separator).Compute(); }

std::string WriteNumber(double value) {
  char text[400];  // the largest number has 309 digits
  constexpr int kDigits = 15;
  char* end = std::to_chars(text, std::end(text), value, std::chars_format::scientific, kDigits - 1).ptr;
  std::from_chars(text, end, value);
  end = std::to_chars(text, std::end(text), value, std::chars_format::fixed).ptr;
  return std::string(text, end);
}

}  // namespace qox::OOXML
