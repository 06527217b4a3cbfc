// Texts with wildcards: "?" is any character, "*" any run of them, "~" takes the meaning from the sign behind it. Case
// doesn't matter.
#pragma once

#include <string>
#include <vector>

#include "base/core/StringRef.h"

namespace qox::Calc {

class TextPattern {
public:
  explicit TextPattern(StringRef text);

  bool HasWildcards() const { return m_has_wildcards; }
  const std::string& GetText() const { return m_text; }          // without signs that had no meaning, in lower case
  bool Matches(StringRef text) const;                            // as a whole
  size_t FindIn(const std::string& folded, size_t begin) const;  // npos: nowhere from there on

private:
  std::string m_text;  // the wildcards in it are bytes that UTF-8 never has
  bool m_has_wildcards = false;
};

}  // namespace qox::Calc
