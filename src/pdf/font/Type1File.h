// Type 1 font files. PDF has the program without the marks that divide the binary form of these files:
//
//   0x80 1 length  clear text, to "currentfile eexec"
//   0x80 2 length  the encrypted part
//   0x80 1 length  512 zeros and "cleartomark"
//   0x80 3
//
// Lengths have four bytes, the lowest first. Text files have the same parts one after the other, the second in
// hexadecimal digits.
#pragma once

#include "pdf/font/FontProgram.h"

namespace qox::PDF::Fnt {

struct Type1Program {
  FontProgram::Bytes bytes;
  uint32_t lengths[3] = {};  // of the parts
};

Type1Program ReadType1File(StringRef file);  // an error when it is no such file

}  // namespace qox::PDF::Fnt
