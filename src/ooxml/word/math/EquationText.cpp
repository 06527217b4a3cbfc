/*
 * Reads the text of an EQ field from left to right into a list of switches and pieces of text. The
 * first name behind a backslash starts a pending switch, further ones become its options, and the
 * opening bracket starts its arguments, after which the switch is complete. Each argument is read
 * by a parser of its own, one level deeper. A switch that never gets a bracket isn't added to the
 * list. The options stay plain text until Has and GetNumber look at them.
 */
#include "ooxml/word/math/EquationText.h"

#include <algorithm>

#include "base/core/Ascii.h"

namespace qox::OOXML {

namespace {

constexpr int kDeepest = 50;  // what lies deeper is text

class Parser {
public:
  Parser(StringRef text, char separator, int depth) : m_text(text), m_separator(separator), m_depth(depth) {}

  std::vector<EquationItem> Parse();

private:
  StringRef Cut(uint32_t begin, uint32_t end) const { return m_text.SubView(static_cast<int32_t>(begin), end - begin); }
  void ReadSwitch();
  void ReadNumber();
  void ReadArguments();
  void AddText(StringRef text) { m_items.push_back({.name = {}, .arguments = {}, .options = {text}}); }

  const StringRef m_text;
  const char m_separator;
  const int m_depth;
  uint32_t m_place = 0;
  EquationItem m_pending;  // a switch whose arguments are still to come
  std::vector<EquationItem> m_items;
};

std::vector<EquationItem> Parser::Parse() {
  if (m_depth > kDeepest) {
    AddText(m_text);
    return std::move(m_items);
  }
  while (m_place < m_text.size()) {
    const char c = m_text[m_place];
    if (c == '\\') {
      ReadSwitch();
    } else if (m_pending.name.empty()) {
      const size_t end = std::min<size_t>(m_text.View().find('\\', m_place), m_text.size());
      AddText(Cut(m_place, static_cast<uint32_t>(end)));
      m_place = static_cast<uint32_t>(end);
    } else if (c == '(') {
      ReadArguments();
    } else {
      // Blanks and other characters between a switch and its bracket are left out.
      ++m_place;
    }
  }
  return std::move(m_items);
}

// The character behind the backslash always belongs to the name, so brackets can be options.
void Parser::ReadSwitch() {
  const uint32_t begin = ++m_place;
  if (begin >= m_text.size()) return;
  m_place = static_cast<uint32_t>(std::min<size_t>(m_text.View().find_first_of("\\( ", begin + 1), m_text.size()));
  // Only options have numbers behind a blank: \co 2 becomes the option "co 2". A first switch ends
  // at the blank.
  if (!m_pending.name.empty()) ReadNumber();
  const StringRef name = Cut(begin, m_place).TrimEnd(" ");
  if (name.empty()) return;
  if (m_pending.name.empty())
    m_pending.name = name;
  else
    m_pending.options.push_back(name);
}

// That of an option may stand behind a blank.
void Parser::ReadNumber() {
  const auto begin = m_text.View().find_first_not_of(' ', m_place);
  if (begin == std::string_view::npos || !IsDigit(m_text[static_cast<uint32_t>(begin)])) return;
  m_place =
      static_cast<uint32_t>(std::min<size_t>(m_text.View().find_first_not_of("0123456789", begin), m_text.size()));
}

// The last argument is lost when no bracket closes it.
void Parser::ReadArguments() {
  // Starts on the opening bracket, which makes the depth 1. Only separators at that depth end an
  // argument, so \f(\r(2,3),4) has the arguments \r(2,3) and 4. An argument without characters
  // isn't stored, and those behind it move up.
  uint32_t begin = m_place + 1;
  int depth = 0;
  const auto end_argument = [&] {
    if (m_place > begin) m_pending.arguments.push_back(Parser(Cut(begin, m_place), m_separator, m_depth + 1).Parse());
    begin = m_place + 1;
  };
  for (; m_place < m_text.size(); ++m_place) {
    const char c = m_text[m_place];
    if (c == '(') ++depth;
    if (c == ')' && --depth == 0) {
      end_argument();
      ++m_place;
      break;
    }
    if (depth == 1 && (c == ',' || c == m_separator)) end_argument();
  }
  // The empty name left in m_pending tells Parse that what follows is text again.
  m_items.push_back(std::exchange(m_pending, {}));
}

}  // namespace

bool EquationItem::Has(StringRef option) const {
  return std::ranges::any_of(options, [&](StringRef one) { return one.EqualsIgnoreCase(option); });
}

int32_t EquationItem::GetNumber(StringRef option, int32_t otherwise, int32_t unreadable) const {
  constexpr int32_t kMost = 10000;
  // `one` is a copy, so the stored option keeps its name. Each match replaces `otherwise`: with
  // \hs2\hs6 the result is 6. Numbers are held between -10000 and 10000.
  for (StringRef one : options) {
    if (!one.ConsumePrefixIgnoreCase(option)) continue;
    const StringRef number = one.Trim(" ");
    int32_t value = 0;
    otherwise = !number.empty() && number.ParseInt32(&value) ? std::clamp(value, -kMost, kMost) : unreadable;
  }
  return otherwise;
}

std::vector<EquationItem> ParseEquation(StringRef text, char separator) { return Parser(text, separator, 0).Parse(); }

}  // namespace qox::OOXML
