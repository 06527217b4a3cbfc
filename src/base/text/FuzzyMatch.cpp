/*
 * Scores in one pass how well the letters of a pattern occur in a text, ignoring case. Pattern
 * hands out the letters one by one, and the loop moves it on with each match. The score starts
 * from the edit distance and gathers bonuses and penalties on the way. A matched letter is first
 * held as a candidate, because a later occurrence of it may score higher.
 */
#include "base/text/FuzzyMatch.h"

#include <algorithm>
#include <optional>

#include "base/text/Unicode.h"

namespace qox {
namespace {

using Uni::LowerCase;

bool IsSeparator(uint32_t c) { return c == '_' || c == ' '; }
// A character without case is neither upper nor lower.
bool IsUpper(uint32_t c) { return LowerCase(c) != c; }
bool IsLower(uint32_t c) { return Uni::UpperCase(c) != c; }

// The letters of the pattern, one after the other.
class Pattern {
public:
  explicit Pattern(StringRef text) : m_rest(text) { Next(); }

  bool Matches(uint32_t c) const { return m_current && LowerCase(*m_current) == LowerCase(c); }
  bool AtEnd() const { return !m_current; }
  bool AtStart() const { return m_at_start; }
  uint32_t BytesLeft() const { return m_rest.size() + m_current_size; }
  void Advance() {
    m_at_start = false;
    Next();
  }

private:
  void Next() {
    uint32_t c = 0;
    m_current_size = m_rest.PopFrontCodePoint(&c);
    m_current = m_current_size ? std::optional(c) : std::nullopt;
  }

  StringRef m_rest;
  std::optional<uint32_t> m_current;
  uint32_t m_current_size = 0;
  bool m_at_start = true;
};

}  // namespace

bool FuzzyMatch(FuzzyMatchWeights& weights, StringRef pattern_text, StringRef text, int32_t* score) {
  Pattern pattern(pattern_text);
  int32_t total = static_cast<int32_t>(std::min(pattern_text.size(), text.size())) -
                  static_cast<int32_t>(pattern_text.EditDistance(text, false));
  // A letter that the pattern may yet find at a better place; its score counts once the next letter is found.
  std::optional<uint32_t> best_letter;
  int32_t best_score = 0;
  // The start of the text counts as following a separator, so a match there earns that bonus.
  bool after_match = false, after_non_upper = false, after_separator = true;
  int32_t index = -1, run = 0, pending = 0;
  weights.longest_run = 0;

  uint32_t c = 0;
  while (text.PopFrontCodePoint(&c)) {
    ++index;
    int32_t step = 0, carried = 0;
    const bool next_match = pattern.Matches(c);
    const bool rematch = best_letter && LowerCase(*best_letter) == LowerCase(c);
    // The held letter is settled once the pattern's next letter turns up, or when that next letter
    // is the same one, as in "ll": a further occurrence then belongs to the second.
    if (best_letter && (next_match || pattern.Matches(*best_letter))) {
      step += best_score;
      best_letter.reset();
      best_score = 0;
    }
    if (!next_match && !rematch) {
      step += weights.unmatched_penalty;
      weights.longest_run = std::max(weights.longest_run, run);
      run = 0;
      after_match = false;
    } else {
      // Only for the first match, hence before Advance. Penalties are negative, so max limits
      // them: with -3 a letter and a limit of -9, five letters cost 9, not 15.
      if (pattern.AtStart()) step += std::max(index * weights.leading_penalty, weights.max_leading_penalty);
      int32_t letter_score = 0;
      // A matched separator neither lengthens nor breaks a run.
      if (!IsSeparator(c)) {
        run = after_match ? run + 1 : 1;
        if (after_match) letter_score += weights.adjacent_bonus;
      }
      if (after_separator) letter_score += weights.separator_bonus;
      if (after_non_upper && !IsSeparator(c) && !IsLower(c)) letter_score += weights.camel_bonus;
      if (next_match) pattern.Advance();
      // On a tie the later occurrence wins, and the one it displaces counts as unmatched.
      if (letter_score >= best_score) {
        if (best_letter) step += weights.unmatched_penalty;
        best_letter = c;
        best_score = letter_score;
      }
      after_match = true;
      carried = pending;
    }
    after_non_upper = !IsUpper(c);
    // What a separator scores waits here and joins the total only if the next character matches;
    // otherwise it is dropped.
    pending = carried + step;
    after_separator = IsSeparator(c);
    if (!after_separator) total += std::exchange(pending, 0);
  }
  weights.longest_run = std::max(weights.longest_run, run);
  if (best_letter) total += best_score;
  *score = pattern.AtEnd() ? total : total - static_cast<int32_t>(pattern.BytesLeft());
  return pattern.AtEnd();
}

}  // namespace qox
