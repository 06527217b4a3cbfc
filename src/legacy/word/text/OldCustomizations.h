// Key assignments, names of macros and toolbars, which old Word files keep for the program that edits them. 8 bits
// version, then records behind 8 bits kind:
//
//   1       macros: 32 bits count, 24 bytes each
//   2       commands: 32 bits count, 4 bytes each
//   3, 4    keys: 32 bits count, 14 bytes each: 4 key, 8 kind of what it does, 10 a command: bits 0 to 2 its kind,
//           where 2 is a macro, whose
//           number stands at 12
//   16      texts, as in StringTable.h
//   17      names of macros: 16 bits count; for each 16 bits number, 16 bits length, UTF-16, 2 bytes
//   18      toolbars: 7 bytes, 16 bits size, 16 bits number of changes, 32 bits size of controls; controls; changes
#pragma once

#include "io/opc/OfficePackage.h"
#include "legacy/cfb/ByteReader.h"

namespace qox::Legacy {

void AddCustomizations(opc::Part& document, Bytes table);  // nothing when there are none

}  // namespace qox::Legacy
