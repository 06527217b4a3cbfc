// Outlines that shapes of old office files have of their own, as paths of VML.
//
//   segments   16 bits each: bits 13 to 15 kind: 0 lines, 1 curves, 2 move, 3 close, 4 end, and how many in the others;
//              5 something else: bits 8 to 12
//              what, 0 to 7 number of points
//   vertices   points; a number from 0x80000000 on is that of a formula
//   formulas   16 bits operation, whose last 3 tell which operands name something; then 3 operands of 16 bits
#pragma once

#include <string>

#include "io/schema/Tree.h"
#include "legacy/drawing/ShapeOptions.h"

namespace qox::Legacy {

std::string GetOwnPath(const ShapeOptions& options);  // empty: there is none

// What the path needs to be read, into the v:shape or v:shapetype that has it: the space of its vertices, formulas, and
// the room for text.
void PutOwnGeometry(XML::Tree& tree, const XML::Node& shape, const ShapeOptions& options);

}  // namespace qox::Legacy
