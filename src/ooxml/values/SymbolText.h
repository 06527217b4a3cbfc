// Text in fonts whose letters are pictures.
#pragma once

#include <string>

#include "base/core/StringRef.h"

namespace qox::OOXML {

// Text in a symbol font, written with the characters that stand for its pictures.
std::string ShowSymbols(StringRef text, StringRef font);

}  // namespace qox::OOXML
