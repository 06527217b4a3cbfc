// The expressions made here hold nothing but characters, "." and a starred "." or space. They are matched directly:
// a general engine gives up on patterns with many stars, and takes a byte for a character or refuses broken UTF-8.
#include "base/text/Wildcard.h"

#include <string_view>

namespace qox {
namespace {

using std::string_view;

constexpr string_view kEscaped = ".$^{[(|)\\+";

// Length of the character at the start of a text; 1 for a byte that begins none.
size_t CharacterLength(string_view text) {
  const auto lead = static_cast<unsigned char>(text[0]);
  const size_t length = lead < 0xC2 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : lead < 0xF5 ? 4 : 1;
  if (length > text.size()) return 1;
  for (size_t i = 1; i < length; ++i) {
    if ((text[i] & 0xC0) != 0x80) return 1;
  }
  return length;
}

// One step of an expression.
struct Step {
  enum Kind { kByte, kAny, kAnyRun, kSpaceRun } m_kind;
  char m_byte;
  size_t m_length;  // in the expression
};

Step ReadStep(string_view expression) {
  const char c = expression[0];
  const bool starred = expression.size() > 1 && expression[1] == '*';
  if (c == '\\') return {Step::kByte, expression[1], 2};
  if (c == '.') return starred ? Step{Step::kAnyRun, 0, 2} : Step{Step::kAny, 0, 1};
  if (c == ' ' && starred) return {Step::kSpaceRun, 0, 2};
  return {Step::kByte, c, 1};
}

}  // namespace

WildcardRegex WildcardToRegex(StringRef pattern, bool spaces) {
  WildcardRegex regex;
  const char any = spaces ? ' ' : '.';
  for (const char c : pattern) {
    if (c == '?' || c == '*') {
      regex.m_expression += any;
      if (c == '*') regex.m_expression += '*';
    } else {
      if (kEscaped.find(c) != string_view::npos) regex.m_expression += '\\';
      regex.m_expression += c;
    }
  }
  return regex;
}

bool WildcardMatch(const WildcardRegex& expression, StringRef text) {
  string_view steps = expression.Expression();
  string_view rest = text.View();
  // Where to go on when a step fails: behind the last run, which then takes one character more. Earlier runs need no
  // second try, since the last one can take whatever they could leave to it.
  string_view retry_steps;
  string_view retry_rest;
  enum { kNoRun, kAny, kSpaces } run = kNoRun;

  while (true) {
    if (!steps.empty()) {
      const Step step = ReadStep(steps);
      if (step.m_kind == Step::kAnyRun || step.m_kind == Step::kSpaceRun) {
        steps.remove_prefix(step.m_length);
        run = step.m_kind == Step::kAnyRun ? kAny : kSpaces;
        retry_steps = steps;
        retry_rest = rest;
        continue;
      }
      if (!rest.empty() && (step.m_kind == Step::kAny || step.m_byte == rest[0])) {
        steps.remove_prefix(step.m_length);
        rest.remove_prefix(step.m_kind == Step::kAny ? CharacterLength(rest) : 1);
        continue;
      }
    } else if (rest.empty()) {
      return true;
    }
    if (run == kNoRun || retry_rest.empty() || (run == kSpaces && retry_rest[0] != ' ')) return false;
    retry_rest.remove_prefix(CharacterLength(retry_rest));
    steps = retry_steps;
    rest = retry_rest;
  }
}

std::string RegexToWildcard(const WildcardRegex& expression) {
  std::string pattern;
  for (string_view steps = expression.Expression(); !steps.empty();) {
    const Step step = ReadStep(steps);
    switch (step.m_kind) {
      case Step::kByte:
        pattern += step.m_byte;
        break;
      case Step::kAny:
        pattern += '?';
        break;
      case Step::kAnyRun:
        pattern += '*';
        break;
      case Step::kSpaceRun:
        pattern += " *";
        break;
    }
    steps.remove_prefix(step.m_length);
  }
  return pattern;
}

}  // namespace qox
