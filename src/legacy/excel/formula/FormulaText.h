// Formulas of old Excel files: tokens in the order in which they are calculated become the text that people write, and
// say which cells they refer to.
//
//   token      8 bits: 0 to 4 what it is, 5 and 6 whether its result is a reference, a value or an array; then its data
//   column     16 bits: 14 the column is relative, 15 the row is
//   constants  behind all tokens, those of each array in turn
#pragma once

#include <optional>

#include "legacy/excel/file/CellNames.h"
#include "legacy/excel/file/OldWorkbook.h"

namespace qox::Legacy {

// Without "=". What is relative counts from the base in shared formulas, names and rules. Empty: it can't be written.
std::string FormulaText(const OldWorkbook& workbook, const OldFormula& formula, OldCell base = {});

struct SheetArea {
  size_t sheet = 0;  // among all of the workbook
  OldArea area;
};

// What the formula refers to in this workbook, also by a name
std::vector<SheetArea> FindAreas(const OldWorkbook& workbook, const OldFormula& formula);

// The cell whose shared or array formula this one is
std::optional<OldCell> FindFormulaHome(const OldFormula& formula);

// 16 bits size of the tokens, these, and the constants up to the end
OldFormula ReadFormula(ByteReader& reader);

}  // namespace qox::Legacy
