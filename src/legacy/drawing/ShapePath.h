// Outlines that shapes of old office files have of their own, as paths of VML.
//
//   segments   16 bits each: bits 13 to 15 kind: 0 lines, 1 curves, 2 move, 3 close, 4 end, and how many in the others;
//   5
//              something else: bits 8 to 12 what, 0 to 7 number of points
//   vertices   points; a number from 0x80000000 on is that of a formula
#pragma once

#include <string>

#include "legacy/drawing/ShapeOptions.h"

namespace qox::Legacy {

std::string GetOwnPath(const ShapeOptions& options);  // empty: there is none

}  // namespace qox::Legacy
