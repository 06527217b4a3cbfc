// Words of a text that is built into the library, each with a zero at its end.
#pragma once

#include <cstring>
#include <vector>

namespace qox::PDF::Fnt {

class WordList {
public:
  explicit WordList(const char* text) : m_text(text, text + std::strlen(text) + 1) {
    char* rest = nullptr;
    for (char* word = strtok_r(m_text.data(), " \n", &rest); word; word = strtok_r(nullptr, " \n", &rest))
      m_words.push_back(word);
  }
  WordList(const WordList&) = delete;

  size_t size() const noexcept { return m_words.size(); }
  const char* operator[](size_t i) const noexcept { return m_words[i]; }
  auto begin() const noexcept { return m_words.begin(); }
  auto end() const noexcept { return m_words.end(); }

private:
  std::vector<char> m_text;
  std::vector<const char*> m_words;
};

}  // namespace qox::PDF::Fnt
