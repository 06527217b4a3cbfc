/*
 * Runs ICU's regular expressions over bytes. ToUnits makes one UTF-16 unit of each byte, in the
 * expression and in the text, so the engine's offsets are byte offsets and groups can be cut
 * straight from the caller's text. The compiled expression is shared and never does the matching
 * itself: each search builds a Matcher around a clone, which keeps the position and the time
 * limit.
 */
#include "base/text/Regex.h"

#include <unicode/uregex.h>

#include <stdexcept>

namespace qox {
namespace {

constexpr int32_t kMostTime = 1000;  // in steps of the engine, of which each takes about a millisecond

struct Close {
  void operator()(URegularExpression* expression) const noexcept { uregex_close(expression); }
};
using Handle = std::unique_ptr<URegularExpression, Close>;

void Check(UErrorCode error) {
  if (U_FAILURE(error)) throw std::runtime_error(std::string("Regular expression: ") + u_errorName(error));
}

// The engine reads UTF-16. Each byte is a unit; those beyond ASCII are private ones, as they aren't letters by
// themselves.
std::u16string ToUnits(std::string_view bytes) {
  std::u16string units;
  units.reserve(bytes.size());
  for (const char c : bytes) {
    const auto byte = static_cast<unsigned char>(c);
    // "é" in UTF-8, C3 A9, becomes F7C3 F7A9. Private units have no case, so ignoring case leaves
    // them alone.
    units += static_cast<char16_t>(byte < 0x80 ? byte : 0xF700 + byte);
  }
  return units;
}

// An expression that looks through a text: several threads may do so with the same one.
class Matcher {
public:
  Matcher(const URegularExpression& expression, std::string_view text) : m_text(text), m_units(ToUnits(text)) {
    // Matching changes an expression's state, hence the clone. ICU calls do nothing once the error
    // code holds a failure, so one Check after all three covers them.
    m_expression.reset(uregex_clone(&expression, &m_error));
    uregex_setTimeLimit(m_expression.get(), kMostTime, &m_error);
    // ICU keeps the pointer and makes no copy, so m_units has to live, unchanged, as long as the
    // expression.
    uregex_setText(m_expression.get(), m_units.data(), static_cast<int32_t>(m_units.size()), &m_error);
    Check(m_error);
  }

  bool MatchesAll() { return Checked(uregex_matches(m_expression.get(), 0, &m_error)); }
  bool FindNext() { return Checked(uregex_findNext(m_expression.get(), &m_error)); }

  // Call it only after a match. ICU's count leaves out the whole match, which is group 0, hence
  // the "<=".
  void GetGroups(Regex::Groups& groups) {
    groups.clear();
    const int32_t count = uregex_groupCount(m_expression.get(), &m_error);
    for (int32_t i = 0; i <= count; ++i) {
      const int32_t begin = uregex_start(m_expression.get(), i, &m_error);
      const int32_t end = uregex_end(m_expression.get(), i, &m_error);
      groups.push_back(begin < 0 ? std::string_view() : m_text.substr(begin, end - begin));
    }
  }

private:
  bool Checked(bool result) const { return Check(m_error), result; }

  std::string_view m_text;
  std::u16string m_units;
  Handle m_expression;
  UErrorCode m_error = U_ZERO_ERROR;
};

}  // namespace

struct Regex::Compiled {
  Handle expression;
};

Regex::Regex(std::string_view expression, bool ignore_case) {
  const std::u16string units = ToUnits(expression);
  UErrorCode error = U_ZERO_ERROR;
  // UREGEX_DOTALL lets "." match line ends as well.
  Handle made(uregex_open(units.data(), static_cast<int32_t>(units.size()),
                          UREGEX_DOTALL | (ignore_case ? UREGEX_CASE_INSENSITIVE : 0), nullptr, &error));
  Check(error);
  m_compiled = std::make_shared<Compiled>(Compiled{std::move(made)});
}

bool Regex::Matches(std::string_view text, Groups* groups) const {
  Matcher matcher(*m_compiled->expression, text);
  if (!matcher.MatchesAll()) return false;
  if (groups) matcher.GetGroups(*groups);
  return true;
}

bool Regex::Search(std::string_view text, Groups* groups) const {
  Matcher matcher(*m_compiled->expression, text);
  if (!matcher.FindNext()) return false;
  if (groups) matcher.GetGroups(*groups);
  return true;
}

std::string Regex::Replace(std::string_view text, const std::function<std::string(const Groups&)>& replacement) const {
  std::string result;
  Groups groups;
  size_t copied = 0;
  // Each FindNext goes on behind the last match. With "b" replaced by "X" in "abc", the loop
  // appends "a" and "X" and sets copied to 2, and the tail adds "c".
  for (Matcher matcher(*m_compiled->expression, text); matcher.FindNext();) {
    matcher.GetGroups(groups);
    // Group 0 is a view of the text, so the distance between the pointers is its offset.
    const auto begin = static_cast<size_t>(groups[0].data() - text.data());
    result.append(text.substr(copied, begin - copied)).append(replacement(groups));
    copied = begin + groups[0].size();
  }
  return result.append(text.substr(copied));
}

}  // namespace qox
