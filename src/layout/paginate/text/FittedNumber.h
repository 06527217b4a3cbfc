// Numbers in narrow cells: as many digits as there is room for.
#pragma once

#include <functional>
#include <string>

#include "base/core/StringRef.h"

namespace qox::Layout {

// The number rounded to fewer decimals, or else with an exponent such as 1.23E+05; when neither fits, as a whole one.
// What is no number stays as it is.
std::string FitNumber(StringRef number, const std::function<bool(const std::string&)>& fits);

}  // namespace qox::Layout
