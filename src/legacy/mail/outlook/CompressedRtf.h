// The text of Outlook's messages, as it is packed in them [MS-OXRTFCP].
//
//   16 bytes  0 size behind this number, 4 size of the text, 8 "LZFu", or "MELA" for a text as it is, 12 checksum
//   then      a byte whose bits tell of the next eight pieces, from the lowest on: 0 a byte of text, 1 two bytes that
//             repeat earlier text: 12 bits its place in the last 4096 bytes, 4 bits its length less 2
//
// Earlier text includes the words that most RTF documents begin with. A place where the next byte goes ends it.
#pragma once

#include <string>

#include "legacy/cfb/ByteReader.h"

namespace qox::Legacy {

std::string UnpackRtf(Bytes packed);  // empty when it is damaged

}  // namespace qox::Legacy
