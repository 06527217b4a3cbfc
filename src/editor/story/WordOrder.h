// Words of lines that run from the right: from their order on the line to that in which they are read, and back.
#pragma once

#include <algorithm>
#include <vector>

namespace qox::PDF::Editor {

template <class Word, class Question>
void OrderWords(std::vector<Word>& words, Question runs_from_right) {
  std::ranges::reverse(words);
  for (auto at = words.begin(); at != words.end();) {
    at = std::find_if_not(at, words.end(), runs_from_right);
    const auto end = std::find_if(at, words.end(), runs_from_right);
    std::reverse(at, end);
    at = end;
  }
}

}  // namespace qox::PDF::Editor
