// The cells of a sheet as formulas see them. What the file has no result for is evaluated when somebody asks.
#pragma once

#include <unordered_map>

#include "ooxml/formula/CellResults.h"
#include "ooxml/sheet/book/SheetTables.h"
#include "ooxml/sheet/cells/Sheet.h"

namespace qox::Sheets {

class SheetValues final : public Calc::iCells {
public:
  // All must outlive it. Hidden rows in the range are those that a filter has hidden.
  SheetValues(const Sheet& sheet, std::optional<CellRange> filtered, Calc::CellResults& results);

  const Calc::Scalar& Get(Calc::Cell cell) override;
  Calc::Cell End() override { return m_end; }
  void Visit(Calc::Cell first, Calc::Cell last,
             const std::function<void(Calc::Cell, const Calc::Scalar&)>& take) override;
  // Nobody asks for more than whether there is one, and whether it is a subtotal.
  StringRef GetFormulaText(Calc::Cell cell) override;
  bool IsRowHidden(uint32_t row) override;
  bool IsRowFiltered(uint32_t row) override;

private:
  const OpenFormula* FindOpenFormula(CellPlace place) const;
  Calc::ComputedCell MakeCell(const OpenFormula& formula);

  const Sheet& m_sheet;
  const std::optional<CellRange> m_filtered;
  Calc::CellResults& m_results;
  Calc::Cell m_end{0, 0};
  std::unordered_map<uint64_t, Calc::ComputedCell> m_known;                // by their places
  std::map<const char*, std::shared_ptr<const Calc::Formula>> m_formulas;  // by their texts
  std::map<const char*, std::shared_ptr<Calc::ComputedArray>> m_arrays;    // likewise
  uint64_t m_array_results = 0;
};

Calc::Scalar ReadValue(const Cell& cell);  // as the file has stored it

}  // namespace qox::Sheets
