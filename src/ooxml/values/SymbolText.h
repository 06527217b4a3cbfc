// Text in fonts whose letters are pictures.
#pragma once

#include <string>

#include "base/core/StringRef.h"

namespace qox::OOXML {

// With the characters of these pictures.
std::string ShowSymbols(StringRef text, StringRef font);

}  // namespace qox::OOXML
