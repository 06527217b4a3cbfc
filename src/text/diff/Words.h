// Text in words and what stands between them.
#pragma once

#include <cstdint>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace qox::PDF::Text {

bool IsPunctuation(char16_t unit) noexcept;
char32_t CodePointAt(std::u16string_view text, size_t at) noexcept;
bool IsIdeograph(char32_t code_point) noexcept;  // each of them is a word
// A blank, an ideograph or an ellipsis
bool HasWordBreak(std::u16string_view text) noexcept;

// Where each token begins, and the end: a token is a word, or one character that is no part of any.
std::vector<size_t> SplitTokens(std::u16string_view text);

// Equal numbers for equal texts, which must last.
class TextNumbers {
public:
  uint32_t Get(std::u16string_view text) {
    return m_numbers.try_emplace(text, static_cast<uint32_t>(m_numbers.size())).first->second;
  }

private:
  std::unordered_map<std::u16string_view, uint32_t> m_numbers;
};

}  // namespace qox::PDF::Text
