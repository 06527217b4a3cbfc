/*
 * Classifies UTF-16 text and cuts it into tokens: SplitTokens reads code points with CodePointAt
 * and asks IsIdeograph, IsBlank and IsPunctuation whether each one goes on with a word. No state
 * is kept between calls.
 */
#include "text/diff/Words.h"

#include "base/text/ScriptClass.h"
#include "text/intake/GlyphIntake.h"

namespace qox::PDF::Text {

bool IsPunctuation(char16_t unit) noexcept { return Uni::IsPunctuationChar(unit); }

// The index must lie inside the text. D83D DE00 gives 0x10000 + (0x3D << 10) + 0x200 = 0x1F600; an
// unpaired surrogate comes back as it is.
char32_t CodePointAt(std::u16string_view text, size_t at) noexcept {
  const char16_t first = text[at], second = at + 1 < text.size() ? text[at + 1] : u'\0';
  const bool is_pair = (first & 0xFC00) == 0xD800 && (second & 0xFC00) == 0xDC00;
  return is_pair ? 0x10000 + ((first & 0x3FFu) << 10) + (second & 0x3FFu) : first;
}

bool IsIdeograph(char32_t c) noexcept {
  return (c >= 0x4E00 && c <= 0x9FFF) || (c >= 0xAC00 && c <= 0xD7A3) || (c >= 0xF900 && c <= 0xFAFF) ||
         (c >= 0x20000 && c <= 0x2A6DF) || (c >= 0x2A700 && c <= 0x2CEAF) || (c >= 0x2F800 && c <= 0x2FA1F);
}

bool HasWordBreak(std::u16string_view text) noexcept {
  for (size_t i = 0; i < text.size(); ++i) {
    if (IsBlank(text[i]) || IsIdeograph(CodePointAt(text, i)) || text.substr(i, 2) == u"..") return true;
  }
  return false;
}

std::vector<size_t> SplitTokens(std::u16string_view text) {
  std::vector<size_t> tokens;
  bool is_in_word = false;
  for (size_t i = 0; i < text.size();) {
    const char32_t c = CodePointAt(text, i);
    const bool is_letter = !IsIdeograph(c) && (c > 0xFFFF || (!IsBlank(text[i]) && !IsPunctuation(text[i])));
    if (!is_letter || !is_in_word) tokens.push_back(i);
    is_in_word = is_letter;
    i += c > 0xFFFF ? 2 : 1;
  }
  // "the cat" gives 0, 3, 4, 7, and empty text just 0.
  tokens.push_back(text.size());
  return tokens;
}

}  // namespace qox::PDF::Text
