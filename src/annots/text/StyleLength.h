// Lengths of rich text.
#pragma once

#include <optional>

#include "base/core/StringRef.h"

namespace qox::PDF {

// In points, of "12pt", "12px" or "12"; none for what is no positive length, as "inherit".
std::optional<double> ReadLength(StringRef text);

}  // namespace qox::PDF
