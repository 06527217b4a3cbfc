// Fields that users of old Word files fill in.
//
//   in "Data"   32 bits size of all, 16 size of the header, then 0 -1, 4 bits 0 and 1 type, 2 to 6 result, 11 to 13
//               kind of text, 14 calculates when left; 6 most letters, 8
//               size of a check box; name, for text the usual one, else 16
//               bits usual value, format, help, status, two macros, for
//               lists the entries. Texts are 16 bits length, UTF-16, 0
#pragma once

#include "io/schema/Tree.h"
#include "legacy/word/file/OldWordFile.h"

namespace qox::Legacy {

// `position` is that of the mark where the field begins. Nothing for fields of other kinds.
void PutFormField(XML::Tree& tree, const XML::Node& mark, const OldWordFile& file, uint32_t position);

}  // namespace qox::Legacy
