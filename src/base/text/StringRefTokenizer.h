// Walks a list written in text, token by token. The tokens are views into the source; the separator is a whole text,
// and the bytes of a set are trimmed off both ends of every token.
//
//   for (StringRefTokenizer list("a, b", ",", " "); !list.AtEnd(); list.Next()) Use(list.Token());
#pragma once

#include "base/core/StringRef.h"

namespace qox {

class StringRefTokenizer {
public:
  enum Flags : uint32_t {
    e_collapse = 1,      // a run of separators counts as one
    e_skip_leading = 2,  // separators at the start are no token's end
  };

  // Holds the first token already. The texts must outlive the tokenizer, and the separator must not be empty.
  StringRefTokenizer(StringRef source, StringRef separator, StringRef trim = {}, uint32_t flags = 0);

  // False when the source is used up.
  bool Next();
  StringRef Token() const noexcept { return m_token; }
  // True as well on an empty last token, which no other follows.
  bool AtEnd() const noexcept { return m_token.empty() && m_remaining.empty(); }

private:
  void SkipSeparators();

  StringRef m_token;
  StringRef m_remaining;
  StringRef m_separator;
  StringRef m_trim;
  uint32_t m_flags;
};

}  // namespace qox
