// Texts on their way to scripts and back. The interpreter counts UTF-16 units, each encoded as if it were a character
// of its own: those above U+FFFF are two characters of three bytes, where UTF-8 has one of four.
#pragma once

#include <string>

#include "base/core/StringRef.h"

namespace qox::js {

std::string ToScriptText(StringRef utf8);
std::string FromScriptText(StringRef text);

}  // namespace qox::js
