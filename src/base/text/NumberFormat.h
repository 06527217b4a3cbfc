// Numbers as people write them: never with an exponent, "." before the decimals whatever the host's locale, no
// trailing zeros.
#pragma once

#include <cstdint>
#include <string>

namespace qox {

// At most 15 significant digits. Without a count of decimals there are as many as the magnitude calls for.
std::string FormatDouble(double value, int64_t decimals = -1);

// Rounds a written number in place: 0.0012345 with three digits becomes 0.00123, or 0 when leading zeros count.
void RoundToSignificantDigits(std::string& text, uint64_t count, bool leading_zeros_count);

}  // namespace qox
