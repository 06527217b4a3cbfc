/*
 * Compares texts with patterns. The constructor folds the pattern's case and turns its wildcards
 * into marker bytes, so that an escaped "*" stays an ordinary character. Matches folds its text
 * itself, while FindIn expects one that is folded already and counts in its bytes.
 */
#include "ooxml/formula/TextPattern.h"

#include "ooxml/formula/FormulaValue.h"

namespace qox::Calc {

namespace {

constexpr char kOne = '\xFE', kRun = '\xFF';

size_t SkipCharacter(std::string_view text, size_t position) {
  // Bytes of the form 10xxxxxx continue a character, so "?" takes "é" as one.
  do ++position;
  while (position < text.size() && (text[position] & 0xC0) == 0x80);
  return position;
}

// After a wrong turn, the last run takes one more character.
bool Match(std::string_view pattern, std::string_view text) {
  size_t next = 0, position = 0, behind_run = std::string::npos, run_end = 0;
  while (position < text.size()) {
    if (next < pattern.size() && pattern[next] == kRun) {
      behind_run = ++next;
      run_end = position;
    } else if (next < pattern.size() && pattern[next] == kOne) {
      ++next;
      position = SkipCharacter(text, position);
    } else if (next < pattern.size() && pattern[next] == text[position]) {
      ++next;
      ++position;
    } else if (behind_run != std::string::npos) {
      // Only the last run needs another try. With "*ab" and "aab", "b" fails at the second "a";
      // the run then takes the first "a", and "ab" fits.
      next = behind_run;
      position = run_end = SkipCharacter(text, run_end);
    } else {
      return false;
    }
  }
  while (next < pattern.size() && pattern[next] == kRun) ++next;
  return next == pattern.size();
}

}  // namespace

TextPattern::TextPattern(StringRef text) {
  const std::string folded = FoldCase(text);
  for (size_t i = 0; i < folded.size(); ++i) {
    const char c = folded[i];
    // Before any other character, or at the end, "~" stands for itself.
    if (c == '~' && i + 1 < folded.size() && StringRef("*?~").Contains(folded[i + 1])) {
      m_text += folded[++i];
    } else if (c == '*' || c == '?') {
      m_text += c == '*' ? kRun : kOne;
      m_has_wildcards = true;
    } else {
      m_text += c;
    }
  }
}

bool TextPattern::Matches(StringRef text) const {
  const std::string folded = FoldCase(text);
  return m_has_wildcards ? Match(m_text, folded) : m_text == folded;
}

size_t TextPattern::FindIn(const std::string& folded, size_t begin) const {
  if (!m_has_wildcards) return folded.find(m_text, begin);
  const std::string open = m_text + kRun;  // for whatever follows
  std::string_view rest = std::string_view(folded).substr(begin);
  // Makes sure that there is a match, as the loop below has no other end. It then drops characters
  // from the front until the first match begins the rest.
  if (!Match(kRun + open, rest)) return std::string::npos;
  while (!Match(open, rest)) rest.remove_prefix(SkipCharacter(rest, 0));
  return folded.size() - rest.size();
}

}  // namespace qox::Calc
