// Values as old Excel files store them.
//
//   short number   32 bits: 0 it is divided by 100, 1 a whole number of 30 bits, else the upper half of a double
#pragma once

#include <cstdint>
#include <string>

#include "base/core/StringRef.h"

namespace qox::Legacy {

double ReadShortNumber(uint32_t bits);
std::string WriteNumber(double number);  // in as few digits as name it alone
StringRef GetErrorName(uint8_t code);    // "#N/A"

}  // namespace qox::Legacy
