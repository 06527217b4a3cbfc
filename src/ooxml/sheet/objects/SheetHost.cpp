#include "ooxml/sheet/objects/SheetHost.h"

#include "ooxml/word/math/OfficeMath.h"

namespace qox::Sheets {

SheetHost::SheetHost(const Workbook& workbook, const Worksheet& sheet, Layout::FlowDocument& flow, RunInfo& info)
    : ChartHost(info),
      m_workbook(workbook),
      m_sheet(sheet),
      m_flow(flow),
      m_context{OOXML::WordColors(workbook.GetTheme()), {}, true} {}

void SheetHost::AddFormula(const XML::Node& formula, const Layout::ResolvedFormat& text,
                           Layout::Paragraph& into) const {
  OOXML::AddShapeFormula({m_context, m_workbook.GetOptions(), m_styles, m_authors}, formula, text, into);
}

// Of this sheet alone; nothing for cells of others
std::vector<Calc::Scalar> SheetHost::GetValues(StringRef reference) const {
  const auto [name, own] = reference.SplitAtChar('!');
  if (!own.empty() && name.Trim("'") != StringRef(m_sheet.entry->name)) return {};
  const std::optional<CellRange> range = ParseRange(own.empty() ? reference : own);
  std::vector<Calc::Scalar> values;
  if (!range) return values;
  for (const SheetRow& row : m_sheet.cells->GetRows())
    if (row.number >= range->first.row && row.number <= range->last.row)
      for (const Cell& cell : m_sheet.cells->GetCells(row)) {
        if (cell.column < range->first.column || cell.column > range->last.column || cell.text.empty()) continue;
        double number = 0;
        if (IsNumber(cell) && cell.text.ParseDouble(&number))
          values.emplace_back(number);
        else
          values.emplace_back(cell.text.ToStdString());
      }
  return values;
}

}  // namespace qox::Sheets
