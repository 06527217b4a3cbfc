#include "text/search/Surroundings.h"

namespace qox::PDF::Text {
namespace {

bool BeginsSentence(const SearchText& text, uint32_t at) {
  const char16_t next = text.shown[at + 1];
  return text.page->GetPosition(text.shown_from[at]) == kBreakPosition && next >= 'A' && next <= 'Z';
}

// Both walks leave the word of the hit first. Each separator that they pass counts as the end of a word.
uint32_t FindBegin(const SearchText& text, Hit hit, const Reach& reach, bool ends_at_sentences) {
  const std::u16string& units = text.shown;
  int32_t letters = 0, words = -1;
  uint32_t i = hit.begin;  // one behind the unit that is looked at
  for (; i > 0 && !IsSeparator(units[i - 1]); --i) ++letters;
  uint32_t word = i, letter = i;  // where the last word began, and the last unit that is no separator
  for (; i > 0; --i, ++letters) {
    const uint32_t at = i - 1;
    const bool is_separator = IsSeparator(units[at]);
    if (is_separator) {
      ++words;
      word = i;
    } else {
      letter = at;
    }
    if (letters >= reach.letters_before || words >= reach.words_before) {
      const bool is_in_word = at > 0 && !is_separator && !IsSeparator(units[at - 1]);
      return is_in_word ? word : letter;
    }
    if (ends_at_sentences && BeginsSentence(text, at)) return i;
  }
  return 0;
}

uint32_t FindEnd(const SearchText& text, Hit hit, const Reach& reach) {
  const std::u16string& units = text.shown;
  int32_t letters = 0, words = -1;
  uint32_t i = hit.end;
  for (; i < units.size() && !IsSeparator(units[i]); ++i) ++letters;
  uint32_t word = i;  // where the last word ended
  for (; i < units.size(); ++i, ++letters) {
    if (IsSeparator(units[i])) {
      ++words;
      word = i;
    }
    if (letters >= reach.letters_after || words >= reach.words_after) {
      const bool is_in_word = i + 1 < units.size() && !IsSeparator(units[i + 1]);
      return is_in_word ? word : i + 1;
    }
  }
  return i;
}

}  // namespace

Hit FindSurroundings(const SearchText& text, Hit hit, const Reach& reach, bool ends_at_sentences) {
  return {FindBegin(text, hit, reach, ends_at_sentences), FindEnd(text, hit, reach)};
}

}  // namespace qox::PDF::Text
