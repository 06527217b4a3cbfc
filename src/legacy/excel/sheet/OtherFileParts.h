// Other files that formulas refer to, with the cells that the workbook has stored of them.
//
//   cells    16 bits unused, 16 bits number of the sheet; then its rows
//   row      8 bits last and first column, 16 bits row; for each cell 8 bits kind: 1 number, 2 text, 4 flag, 16 error;
//            the value in 8 bytes, but for texts
//   address  1, then the text with 1 and a letter for a drive, 2 for the same one, 3 between folders, 4 one level up
#pragma once

#include "io/opc/OfficePackage.h"
#include "legacy/excel/file/OldWorkbook.h"

namespace qox::Legacy {

// One part for each; the ids of the relationships, in the order of their numbers
std::vector<std::string> AddOtherFiles(opc::Part& workbook_part, const OldWorkbook& workbook);

}  // namespace qox::Legacy
