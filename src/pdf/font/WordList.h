// Words of a text that is built into the library. The compiler cuts the text up, so that no program does it at its
// start:
//
//   constexpr char kText[] = "one two";
//   constexpr WordList kWords = WordList::Of<kText>();
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

namespace qox::PDF::Fnt {

class WordList {
public:
  template <const auto& kText>  // words between spaces and line ends, the first of which stands before all words
  static constexpr WordList Of() noexcept {
    return {Cut<kText>::kWords.data(), Cut<kText>::kStarts};
  }

  constexpr size_t size() const noexcept { return m_starts.size(); }
  constexpr const char* operator[](size_t i) const noexcept { return m_words + m_starts[i]; }  // ends with a zero

  // Looks for the name among every `step`th word; these must be sorted. size() when it isn't there.
  size_t Find(std::string_view name, size_t step) const noexcept {
    size_t first = 0, last = size() / step;
    while (first < last) {
      const size_t middle = (first + last) / 2;
      const int order = name.compare((*this)[middle * step]);
      if (order == 0) return middle * step;
      if (order < 0)
        last = middle;
      else
        first = middle + 1;
    }
    return size();
  }

private:
  template <const auto& kText>
  struct Cut {
    static constexpr bool IsWord(size_t i) { return kText[i] != ' ' && kText[i] != '\n' && kText[i] != '\0'; }
    static constexpr bool IsStart(size_t i) { return IsWord(i) && !IsWord(i - 1); }
    static constexpr size_t kCount = [] {
      size_t count = 0;
      for (size_t i = 1; i < sizeof kText; ++i) count += IsStart(i);
      return count;
    }();
    static constexpr std::array<uint32_t, kCount> kStarts = [] {
      std::array<uint32_t, kCount> starts{};
      for (size_t i = 1, count = 0; i < sizeof kText; ++i)
        if (IsStart(i)) starts[count++] = static_cast<uint32_t>(i);
      return starts;
    }();
    static constexpr std::array<char, sizeof kText> kWords = [] {
      std::array<char, sizeof kText> words{};
      for (size_t i = 1; i < sizeof kText; ++i) words[i] = IsWord(i) ? kText[i] : '\0';
      return words;
    }();
  };

  constexpr WordList(const char* words, std::span<const uint32_t> starts) noexcept : m_words(words), m_starts(starts) {}

  const char* m_words;
  std::span<const uint32_t> m_starts;
};

}  // namespace qox::PDF::Fnt
