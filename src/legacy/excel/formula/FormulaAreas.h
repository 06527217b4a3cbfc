// The cells that a formula of an old Excel file refers to.
#pragma once

#include "legacy/excel/file/CellNames.h"
#include "legacy/excel/file/OldWorkbook.h"

namespace qox::Legacy {

struct SheetArea {
  size_t sheet = 0;  // among all of the workbook
  OldArea area;
};

// What the formula refers to in this workbook, also by a name
std::vector<SheetArea> FindAreas(const OldWorkbook& workbook, const OldFormula& formula);

}  // namespace qox::Legacy
