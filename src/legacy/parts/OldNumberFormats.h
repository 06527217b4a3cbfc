// How old Word files and RTF number lists, notes and pages: their codes as the names that newer files have for
// w:numFmt.
#pragma once

#include <cstdint>

#include "io/schema/Value.h"

namespace qox::Legacy {

XML::Token GetNumberFormat(uint32_t code);  // "decimal" for codes that nobody knows

}  // namespace qox::Legacy
