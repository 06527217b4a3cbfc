// Compact fonts (CTF): TrueType and OpenType fonts some of whose tables are stored in shorter forms, so that they
// compress well.
#pragma once

#include "io/packages/FontBytes.h"

namespace qox::Filters {

// The plain font. Raises when the data are damaged.
FontBytes RebuildFont(std::span<const unsigned char> tables, std::span<const unsigned char> pushes,
                      std::span<const unsigned char> code);

}  // namespace qox::Filters
