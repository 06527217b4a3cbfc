// Numbers in words of English, German, French and Spanish. All other languages, and numbers for which a language has
// no words here, get English ones.
#pragma once

#include <cstdint>
#include <string>

#include "base/core/StringRef.h"

namespace qox::Layout {

std::string FormatCardinalText(uint32_t value, StringRef language);  // Twenty-one
std::string FormatOrdinalText(uint32_t value, StringRef language);   // Twenty-first

}  // namespace qox::Layout
