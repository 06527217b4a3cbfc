// Fonts that an old Word file brings along.
//
//   table   five words, the second the number of fonts; 12 bytes each: 0 where its data begin, 4 16 bits number of the
//           font, 6 bits 0 bold, 1 italic
//   data    in the main stream, an Embedded OpenType font, which tells its size first
#pragma once

#include "io/opc/OfficePackage.h"
#include "legacy/word/format/FormatSource.h"

namespace qox::Legacy {

// Makes them parts, which the entries of the part's fonts name. Those that can't be read are left out.
void PutEmbeddedFonts(XML::Tree& tree, opc::Part& part, const FormatSource& source);

}  // namespace qox::Legacy
