// Small questions about the script of a text, asked before a direction, a font or a glyph is picked.
#pragma once

#include <array>
#include <cstdint>

#include "base/core/UStringRef.h"

namespace qox::Uni {

bool IsRightToLeftChar(int unit) noexcept;

// Where the words of a text end. Thai digits and the soft hyphen count, "$" and "+" don't.
bool IsPunctuationChar(uint32_t code_point) noexcept;

constexpr uint32_t kBlockCount = 105;

struct CharSetGuess {
  uint32_t m_char_set = 0;                           // a Windows character set, as font requests name them
  std::array<uint8_t, kBlockCount> m_block_flags{};  // 1 for each Unicode block that the text has units of
};
CharSetGuess GuessCharSet(const char16_t* units, int count);
CharSetGuess GuessCharSet(const uint32_t* code_points, int count);  // a negative count: up to the first 0

// The character that stands for this one in right-to-left text, 0 without one.
uint32_t GetMirroredChar(uint32_t code_point) noexcept;

// What vertical text does with a character: Latin letters, and brackets and dashes of East Asia, lie on their side. Its
// commas and full stops stand, but in the opposite corner of their square.
enum class VerticalForm : uint8_t { lies, stands, changes_corner };
VerticalForm GetVerticalForm(uint32_t code_point) noexcept;

}  // namespace qox::Uni
