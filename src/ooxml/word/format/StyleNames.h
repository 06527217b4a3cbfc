// Names of styles in the languages of the programs that write them.
#pragma once

#include <string>

#include "base/core/StringRef.h"

namespace qox::OOXML {

// "Titre 1" and "Überschrift 1" are "heading 1", all in small letters.
std::string NormalizeStyleName(StringRef name);

}  // namespace qox::OOXML
