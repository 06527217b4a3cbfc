// Wildcard patterns: "?" is any one character, "*" any run of them. In the spaces mode both stand for spaces only.
#pragma once

#include <string>

#include "base/core/StringRef.h"

namespace qox {

// A pattern as the regular expression (Perl syntax) that says the same, ready to match: "a?.*" is "a.\..*".
class WildcardRegex {
public:
  WildcardRegex() = default;
  const std::string& Expression() const noexcept { return m_expression; }

private:
  friend WildcardRegex WildcardToRegex(StringRef pattern, bool spaces);
  std::string m_expression;
};

WildcardRegex WildcardToRegex(StringRef pattern, bool spaces = false);
// Whole texts only, and letters match their own case only. Bytes that are not UTF-8 count as characters.
bool WildcardMatch(const WildcardRegex& expression, StringRef text);
// The pattern that gave the expression, unless in the spaces mode.
std::string RegexToWildcard(const WildcardRegex& expression);

}  // namespace qox
