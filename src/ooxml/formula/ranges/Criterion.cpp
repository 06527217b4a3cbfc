/*
 * Turns the argument of a criterion into an operator and a value, and tests cells against them.
 * The constructor splits off a leading sign, reads the rest as a value of some kind and, if that
 * is text, makes a pattern of it. Matches then goes through IsEqual for equality and its opposite,
 * and compares values of the same kind for the other operators. HasOneValue tells callers when
 * GetValue can serve as a key for an index.
 */
#include "ooxml/formula/ranges/Criterion.h"

#include "ooxml/formula/WrittenNumbers.h"

namespace qox::Calc {

namespace {

// The order decides the kind: "5" becomes a number and "TRUE" a truth value, and only what is left
// stays text. Error::calc has to be the last error, or later ones would be read as text.
Scalar ReadScalar(StringRef text) {
  if (text.empty()) return {};
  if (text.EqualsIgnoreCase("true")) return true;
  if (text.EqualsIgnoreCase("false")) return false;
  for (int i = 0; i <= static_cast<int>(Error::calc); ++i)
    if (text.EqualsIgnoreCase(GetErrorText(static_cast<Error>(i)))) return static_cast<Error>(i);
  if (const std::optional<double> number = ReadNumber(text)) return *number;
  return text.ToStdString();
}

}  // namespace

Criterion::Criterion(const Scalar& value) : m_value(value) {
  if (IsEmpty(value)) m_value = 0.0;  // a reference to an empty cell
  const auto* text = As<std::string>(value);
  if (!text) return;
  StringRef rest = *text;
  // Signs of two characters come first, or "<=5" would be read as "<" with the rest "=5".
  constexpr std::pair<StringRef, Operator> kSigns[] = {{"<>", Operator::unequal},  {"<=", Operator::at_most},
                                                       {">=", Operator::at_least}, {"<", Operator::less},
                                                       {">", Operator::greater},   {"=", Operator::equal}};
  bool has_sign = false;
  for (const auto& [sign, operation] : kSigns) {
    if (!rest.ConsumePrefix(sign)) continue;
    m_operator = operation;
    has_sign = true;
    break;
  }
  m_value = ReadScalar(rest);
  // "=" alone keeps the empty value and takes empty cells only; a text without sign or content
  // takes texts without a character too.
  if (!has_sign && rest.empty()) m_value = std::string();  // also texts without a character
  if (!As<std::string>(m_value)) return;
  m_pattern = TextPattern(rest);
  // The index is searched for GetValue(), so this has to be the text that the pattern stands for.
  if (m_operator == Operator::equal) m_value = m_pattern.GetText();
}

// Empty cells aren't stored and a wildcard stands for many texts, so neither can be looked up.
bool Criterion::HasOneValue() const {
  const auto* text = As<std::string>(m_value);
  return m_operator == Operator::equal && !IsEmpty(m_value) && !(text && (text->empty() || m_pattern.HasWildcards()));
}

// A text in a cell equals a number if it reads as that number: "5" meets 5. Otherwise values of
// different kinds are unequal, except that an empty cell equals a text without characters.
bool Criterion::IsEqual(const Scalar& value) const {
  if (const auto* text = As<std::string>(value)) {
    if (As<std::string>(m_value)) return m_pattern.Matches(*text);
    const auto* number = As<double>(m_value);
    const std::optional<double> written = number ? ReadNumber(*text) : std::nullopt;
    return written && AreEqual(*written, *number);
  }
  if (IsEmpty(value)) return IsEmpty(m_value) || m_value == Scalar(std::string());
  if (value.index() != m_value.index()) return false;
  return As<Error>(value) ? value == m_value : Compare(value, m_value) == 0;
}

// "<>" is the exact opposite of "=", so "<>5" takes empty cells and words as well. The other
// operators need the same kind: ">5" doesn't take the text "7".
bool Criterion::Matches(const Scalar& value) const {
  if (m_operator == Operator::equal || m_operator == Operator::unequal)
    return IsEqual(value) == (m_operator == Operator::equal);
  if (value.index() != m_value.index() || As<Error>(value) || IsEmpty(value)) return false;
  return Holds(m_operator, Compare(value, m_value));
}

}  // namespace qox::Calc
