/*
 * Gives charts and shapes on a sheet what they need from the workbook: theme colors, formulas set
 * as text, and the values behind a reference. GetValues lays the cells of several areas out as one
 * list, in which a cell's index follows from its place and not from how many cells before it are
 * filled.
 */
#include "ooxml/sheet/objects/SheetHost.h"

#include "layout/elements/charts/ChartModel.h"
#include "ooxml/sheet/book/BookFormulas.h"
#include "ooxml/word/math/OfficeMath.h"

namespace qox::Sheets {

SheetHost::SheetHost(Workbook& workbook, const Worksheet& sheet, Layout::FlowDocument& flow, RunInfo& info)
    : ChartHost(info),
      m_workbook(workbook),
      m_sheet(sheet),
      m_flow(flow),
      m_context{OOXML::WordColors(workbook.GetTheme()), {}, true} {}

void SheetHost::AddFormula(const XML::Node& formula, const Layout::ResolvedFormat& text,
                           Layout::Paragraph& into) const {
  OOXML::AddShapeFormula({m_context, m_workbook.GetOptions(), m_styles, m_authors}, formula, text, into);
}

std::vector<Calc::Scalar> SheetHost::GetValues(StringRef reference) const {
  std::vector<Calc::Scalar> values;  // by the places of their cells, so that empty ones count
  uint64_t begin = 0;
  for (const Calc::Area& area :
       Calc::Formula(reference).FindAreas(m_workbook.GetFormulas(), m_sheet.values.get(), {1, 1})) {
    // Counted in 64 bits, because a whole sheet has more cells than 32 bits can count. In
    // "A1:B2,D1:D3" B2 gets place 1 * 2 + 1 = 3, and D1 gets place 4.
    const uint64_t width = uint64_t{area.last.column} - area.first.column + 1;
    area.sheet->Visit(area.first, area.last, [&](Calc::Cell cell, const Calc::Scalar& value) {
      const uint64_t place = begin + (cell.row - area.first.row) * width + cell.column - area.first.column;
      // Checked before the list grows, so that a reference to whole columns can't fill the memory.
      if (place >= Layout::kMostChartPoints) return;
      if (place >= values.size()) values.resize(place + 1);
      values[place] = value;
    });
    begin += (uint64_t{area.last.row} - area.first.row + 1) * width;
  }
  return values;
}

}  // namespace qox::Sheets
