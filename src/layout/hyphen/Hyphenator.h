// Where words of a language may be divided, by patterns: each has numbers between its letters. Of all patterns in a
// word the highest number at a place counts, and an odd one allows a hyphen there. A pattern file has one a line:
//
//   UTF-8              the encoding of the file
//   LEFTHYPHENMIN 2    letters that stay together in front of a hyphen, and behind it: RIGHTHYPHENMIN
//   .ab3ol             a dot stands for the beginning or the end of a word
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/core/StringRef.h"

namespace qox::Layout {

class Hyphenator {
public:
  explicit Hyphenator(StringRef pattern_file);

  // That of a language such as "de-AT": English is built in, others may be installed. Null: there is none.
  static const Hyphenator* Find(StringRef language);

  // For each letter of the word whether a hyphen may stand behind it.
  std::vector<bool> FindHyphens(std::u16string_view word) const;

private:
  struct Pattern {
    std::u16string letters;
    std::string numbers;  // the one in front of each letter, and the last one behind them
  };

  static Pattern ReadPattern(std::u16string_view line);

  std::vector<Pattern> m_patterns;  // by their letters
  size_t m_least_before = 2, m_least_behind = 2;
};

}  // namespace qox::Layout
