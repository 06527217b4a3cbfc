// What "=" fields compute: (3 + 4) * 2 or MAX(1, "2.50").
#pragma once

#include <optional>
#include <string>

#include "base/core/StringRef.h"

namespace qox::OOXML {

// Nothing for names that only the program knows that wrote the document, such as SUM(ABOVE). Texts in quotes count as
// the numbers that they show. Arguments end at commas and at this separator.
std::optional<double> Calculate(StringRef formula, char separator);

// With 15 digits and without an exponent: "1234567"
std::string WriteNumber(double value);

}  // namespace qox::OOXML
