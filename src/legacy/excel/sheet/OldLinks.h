// Links of cells in old Excel files [MS-OSHARED].
//
//   record   first and last row, first and last column; 16 bytes identifier, 32 bits version, 32 bits flags: 0 a
//            target, 3 a place in it, 4 a text that is shown, 7 a frame, 8 the target is a plain text; what is there in
//            the order shown text, frame, target, place. Texts: 32 bits length with the zero at their end, 16 bits a
//            character
//   target   16 bytes kind; an address: 32 bits size, the text; a file: 16 bits levels up, the name in 8 bits behind
//            its size in 32, 24 bytes, 32 bits size of what follows: size, 16 bits, the name in 16 bits a character
#pragma once

#include "legacy/excel/file/CellNames.h"

namespace qox::Legacy {

struct OldLink {
  OldArea area;
  std::string target, place;  // either may be empty
};

OldLink ReadLink(Bytes record);

}  // namespace qox::Legacy
