// Ligatures, and the shapes that Arabic letters take within a word, which PDF text holds in place of plain letters.
#pragma once

#include "base/text/UString.h"

namespace qox::Uni {

enum DecompositionGroup : unsigned {
  e_ligatures = 1,     // Latin, Armenian, Hebrew, and the Arabic ones of two and more letters
  e_single_forms = 2,  // shapes of one Arabic letter, its vowel signs, the rial sign
};

// The plain letters behind a unit, or the unit itself when it belongs to none of the groups.
UStringRef GetDecomposition(const char16_t& unit, unsigned groups);
UString DecomposeString(UStringRef text);
// The ligature of these letters, 0 when there is none. Of several shapes it is the one with the lowest code.
char16_t ComposeLigature(UStringRef letters);

}  // namespace qox::Uni
