// What rules lay over cells, and tables over theirs.
//
//   flags      16 bits: 10 to 13 no lines left, right, above, below. 16 bits: 0 no pattern, 1 and 2 no colours, 9
//              number format, 10 font, 11 alignment, 12 lines, 13 fill, 14 protection follow. 16 bits: 0 the user's own
//              number format
//   font       64 bytes name; 32 bits height, -1: none; 32 bits flags: 1 italic, 7 struck out; 16 bits weight, script,
//              8 bits underline; at 80 its colour, -1: none; at 88, 92 and 96 what of these isn't said
//   lines      16 bits styles, 48 bits colours
//   fill       6 bits pattern from bit 10 on, then 7 bits each colour
//   more       6 bytes unused, 16 bits number of properties, as with cell formats
#pragma once

#include "legacy/excel/looks/OldFormats.h"

namespace qox::Legacy {

// Into x:dxf
void PutPartialFormat(XML::Tree& tree, const XML::Node& element, const OldWorkbook& workbook,
                      const PartialFormat& format);

size_t MeasurePartialFormat(Bytes record);  // how many bytes of the record the format takes

}  // namespace qox::Legacy
