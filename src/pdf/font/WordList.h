// Words of a text that is built into the library. The text is cut up where it stands: its words get zeros at their ends
// and stay good.
#pragma once

#include <cstring>
#include <vector>

namespace qox::PDF::Fnt {

class WordList {
public:
  explicit WordList(char* text) {
    char* rest = nullptr;
    for (char* word = strtok_r(text, " \n", &rest); word; word = strtok_r(nullptr, " \n", &rest))
      m_words.push_back(word);
  }

  size_t size() const noexcept { return m_words.size(); }
  const char* operator[](size_t i) const noexcept { return m_words[i]; }
  auto begin() const noexcept { return m_words.begin(); }
  auto end() const noexcept { return m_words.end(); }

private:
  std::vector<const char*> m_words;
};

}  // namespace qox::PDF::Fnt
