// Numbers of a chart as text, in the formats of spreadsheets.
#pragma once

#include <string>

#include "base/core/StringRef.h"

namespace qox::Layout {

// Without a format, or with one that nobody can read, all digits that count. A format may hide a number: then the text
// is empty.
std::string ShowNumber(double value, StringRef format);

}  // namespace qox::Layout
