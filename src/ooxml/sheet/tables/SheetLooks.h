// How each place of a sheet looks: its column, the tables around it, its cell or row, and the rules that hit it, one
// over the other.
#pragma once

#include "ooxml/sheet/rules/CellRules.h"
#include "ooxml/sheet/tables/TableLooks.h"

namespace qox::Sheets {

class SheetLooks {
public:
  // Both must outlive it.
  SheetLooks(Workbook& workbook, const Worksheet& sheet, RunInfo& info)
      : m_styles(workbook.GetSource().styles), m_tables(workbook, sheet), m_rules(workbook, sheet, info) {}

  // The formats are those of the column and of the cell, or of the row where there is none; 0: nothing is stated.
  const CellLook& Get(CellPlace place, uint32_t column_format, uint32_t own_format);
  // Null where nothing at all is stated
  const CellLook* FindEmpty(CellPlace place, uint32_t column_format, uint32_t row_format);
  // This one, or the first behind it in which places look as no cell says; UINT32_MAX: there is none.
  uint32_t FindNextRow(uint32_t row) const { return std::min(m_tables.FindNextRow(row), m_rules.FindNextRow(row)); }

  const CellRules& GetRules() const { return m_rules; }

private:
  std::vector<uint32_t>& Collect(CellPlace place, std::optional<uint32_t> column_format,
                                 std::optional<uint32_t> own_format);

  CellStyles& m_styles;
  TableLooks m_tables;
  CellRules m_rules;
  std::vector<uint32_t> m_formats;  // of the place that was asked for last
};

}  // namespace qox::Sheets
