// The text around a hit, in whole words.
#pragma once

#include "text/search/SearchPattern.h"

namespace qox::PDF::Text {

// How far it reaches at most, besides the word that holds the hit
struct Reach {
  int32_t letters_before = 30, letters_after = 70;
  int32_t words_before = 1, words_after = 9;
};

// With `ends_at_sentences`, a line that begins with a capital is where it begins, too.
Hit FindSurroundings(const SearchText& text, Hit hit, const Reach& reach, bool ends_at_sentences);

}  // namespace qox::PDF::Text
