// Words of lines that run from the right: from their order on the line to that in which they are read, and back.
#pragma once

#include <algorithm>
#include <vector>

#include "base/text/BIDIwrap.h"

namespace qox::PDF::Editor {

// On which side lines begin that have these letters. Digits run from the left in any text, so they don't tell.
class DirectionCount {
public:
  void Add(char32_t letter) {
    const int direction = ICU::GetDirectionClass(letter);
    m_from_right += direction == 1;
    m_from_left += direction == 0 && !(letter >= U'0' && letter <= U'9');
  }
  bool RunsFromRight() const noexcept { return m_from_right > m_from_left; }

private:
  size_t m_from_right = 0, m_from_left = 0;
};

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
