// Texts of spreadsheets, in which "_x000D_" stands for a character that XML can't carry.
#pragma once

#include <string>

#include "base/core/StringRef.h"

namespace qox::XML {

// A carriage return becomes a line feed, together with the one that follows it. Two surrogates become one character.
std::string DecodeXstring(StringRef text);

}  // namespace qox::XML
