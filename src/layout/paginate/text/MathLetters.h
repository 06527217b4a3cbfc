// The letters of formulas: characters of their own in Unicode, for each style of mathematical text.
#pragma once

#include <cstdint>

namespace qox::Layout {

enum class MathAlphabet : uint8_t { serif = 4, sans_serif, monospace, double_struck, fraktur, script };  // as stored

// Latin and Greek letters, digits and the minus sign. All others, and those without such a form, stay as they are.
uint32_t ToMathCharacter(uint32_t code_point, MathAlphabet alphabet, bool bold, bool italic);

}  // namespace qox::Layout
