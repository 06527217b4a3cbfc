// The rows of an old Excel sheet as elements, made one by one when somebody reads them.
//
//   formula  behind the format of the cell 8 bytes result, 16 bits flags, 32 bits unused, the formula
//   row      16 bits each: row, first and last column, height in 1/20 points, two unused; 32 bits flags: 5 hidden, 6
//            own height, 7 own format, 16 to 27 its number, 28 and 29 thick lines above and below
#pragma once

#include "io/opc/OfficePackage.h"
#include "legacy/excel/file/OldWorkbook.h"

namespace qox::Legacy {

void MakeRows(const OldWorkbook& workbook, const SheetIndex& sheet, const opc::Part::Take& take);

}  // namespace qox::Legacy
