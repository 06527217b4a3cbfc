#include "ooxml/sheet/objects/SheetHost.h"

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
  std::vector<Calc::Scalar> values;
  for (const Calc::Area& area :
       Calc::Formula(reference).FindAreas(m_workbook.GetFormulas(), m_sheet.values.get(), {1, 1}))
    area.sheet->Visit(area.first, area.last,
                      [&values](Calc::Cell, const Calc::Scalar& value) { values.push_back(value); });
  return values;
}

}  // namespace qox::Sheets
