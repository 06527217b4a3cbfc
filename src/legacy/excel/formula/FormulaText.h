// Formulas of old Excel files as the text that people write.
#pragma once

#include <optional>

#include "legacy/excel/file/CellNames.h"
#include "legacy/excel/file/OldWorkbook.h"

namespace qox::Legacy {

// Without "=". What is relative counts from the base in shared formulas, names and rules. Empty: it can't be written.
std::string FormulaText(const OldWorkbook& workbook, const OldFormula& formula, OldCell base = {});

// The cell whose shared or array formula this one is
std::optional<OldCell> FindFormulaHome(const OldFormula& formula);

// 16 bits size of the tokens, these, and the constants up to the end
OldFormula ReadFormula(ByteReader& reader);

}  // namespace qox::Legacy
