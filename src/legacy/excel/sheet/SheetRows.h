// The rows of an old Excel sheet as elements, made one by one when somebody reads them.
//
//   cell     16 bits each: row, column, number of its format; then the value
//   numbers  row, first column, then a format and a short number for each, last column
//   formula  behind the format 8 bytes result, 16 bits flags, 32 bits unused, the formula. A result that ends with
//            0xFFFF is no number; its first byte says 0 text, in the next record, 1 flag, 2 error, 3 empty text
//   row      16 bits each: row, first and last column, height in 1/20 points, two unused; 32 bits flags: 5 hidden, 6
//   own
//            height, 7 own format, 16 to 27 its number, 28 and 29 thick lines above and below
#pragma once

#include "io/opc/OfficePackage.h"
#include "legacy/excel/sheet/SheetIndex.h"

namespace qox::Legacy {

void MakeRows(const OldWorkbook& workbook, const SheetIndex& sheet, const opc::Part::Take& take);

}  // namespace qox::Legacy
