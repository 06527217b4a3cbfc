// Lines and fillings of old Word files.
//
//   border    8 bytes: 0 colour, 3 255: automatic; 4 width in 1/8 pt, 5 kind, 6 bits 0 to 4 space, 5 shadow. 4 bytes: 0
//             width, 1 kind, 2 colour index, 3 space. 2 bytes, before
//             Word 97: bits 0 to 2 width in 3/4 pt or kind, 3 and 4 kind,
//             5 shadow, 6 to 10 colour index. All bits set: no border
//   shading   10 bytes: two colours of 4 bytes as above, 16 bits pattern. 2 bytes: 5 bits colour index, 5 of the
//             background, 6 pattern
#pragma once

#include "legacy/cfb/ByteReader.h"
#include "legacy/parts/WordNodes.h"

namespace qox::Legacy {

void WriteBorder(XML::Tree& tree, const XML::Node& border, Bytes code);
void PutShading(XML::Tree& tree, const XML::Node& parent, Bytes code);

// "auto" or "rrggbb"; four bytes, the last one says whether it is automatic
std::string ReadColour(Bytes colour);

}  // namespace qox::Legacy
