// How a sheet of an old Excel file is printed.
//
//   set-up   16 bits each: paper, percent, first page, pages across, pages down, flags: 0 first across, 1 upright, 2 no
//            printer was asked, 3 without colour, 4 draft, 5 comments, 6 no orientation, 7 a first page, 9 comments at
//            the end, 10 and 11 errors; resolutions, margins of header and footer as doubles, 16 bits copies
//   breaks   16 bits number, then for each 16 bits place, first and last cell
//   headers  from byte 12 on 16 bytes: a user's view, or 0; 16 bits: 0 even pages, 1 the first page have their own, 2
//            scaled with the sheet, 3 as wide as its margins; 16 bits length of each, then the texts that there are
#pragma once

#include "io/schema/Tree.h"
#include "legacy/excel/file/BiffIndex.h"

namespace qox::Legacy {

void PutPageSetup(XML::Tree& tree, const XML::Node& sheet, const BiffIndex& records);       // of cells
void PutChartPageSetup(XML::Tree& tree, const XML::Node& sheet, const BiffIndex& records);  // of a sheet that is one

}  // namespace qox::Legacy
