// Letters with all that belongs to them: accents, joiners, variants. No font, line or format may come in between.
#pragma once

#include <string>

#include "base/core/StringRef.h"

namespace qox::Layout {

// Takes the first cluster off valid UTF-8 text.
StringRef TakeCluster(StringRef& text);

// With one character for a letter and its accents, where there is one.
std::string Compose(StringRef cluster);

// A number of Unicode's for the script of a cluster; the same one for all that any script may use, such as commas.
int GetScript(StringRef cluster);
constexpr int kCommonScript = 0;

}  // namespace qox::Layout
