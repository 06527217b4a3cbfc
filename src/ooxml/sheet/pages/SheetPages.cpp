#include "ooxml/sheet/pages/SheetPages.h"

#include <algorithm>

#include "io/schema/office/x.h"
#include "layout/elements/boxes/Box.h"
#include "ooxml/sheet/pages/PageTable.h"
#include "ooxml/sheet/pages/SheetHeaders.h"

namespace qox::Sheets {

using Layout::Direction;
using Layout::Unit;
using Layout::Vec;

SheetPages::SheetPages(Workbook& workbook, Worksheet sheet, CellTexts& texts, RunInfo& info)
    : m_workbook(workbook),
      m_sheet(std::move(sheet)),
      m_texts(texts),
      m_setup(ReadSheetSetup(workbook, m_sheet)),
      m_looks(workbook, m_sheet, info),
      m_merged(m_sheet.root->Child(XML::x::el::mergeCells)),
      m_grid(workbook, m_sheet, m_looks, m_merged, texts),
      m_cuts(CutPages(m_grid, m_setup, workbook.GetOptions().cuts_sheets, workbook.GetOptions().cuts_high_sheets)) {
  DropEmptyPages();
}

// At the end, but for the first one
void SheetPages::DropEmptyPages() {
  const auto is_seen = [this](const CellRange& page) {
    const auto crosses = [&page](const CellRange& range) {
      return range.first.row <= page.last.row && range.last.row >= page.first.row &&
             range.first.column <= page.last.column && range.last.column >= page.first.column;
    };
    if (std::ranges::any_of(m_merged.GetRanges(), crosses)) return true;
    for (const LongText& text : m_grid.GetLongTexts())
      if (crosses({{text.place.row, text.first_column}, {text.place.row, text.last_column}})) return true;
    const auto& rows = m_sheet.cells->GetRows();
    for (auto row = std::ranges::lower_bound(rows, page.first.row, {}, &SheetRow::number);
         row != rows.end() && row->number <= page.last.row; ++row)
      if (const auto cells = m_sheet.cells->GetCells(*row);
          !row->is_hidden && !cells.empty() && cells.back().column >= page.first.column)
        return true;
    return false;
  };
  while (m_cuts.pages.size() > 1 && !is_seen(m_cuts.pages.back())) m_cuts.pages.pop_back();
}

// The page is the paper, or as large as its cells with the margins around them.
void SheetPages::SetPaper(Vec content, Layout::PageFormat& page) const {
  page.margins = m_setup.margins;
  page.header_distance = m_setup.header_distance;
  page.footer_distance = m_setup.footer_distance;
  page.header_moves_body = page.footer_moves_body = false;
  const Vec beside{page.margins[Direction::left] + page.margins[Direction::right],
                   page.margins[Direction::up] + page.margins[Direction::down]};
  if (!m_workbook.GetOptions().cuts_sheets) {
    page.width = std::max(content.x, 1) + beside.x;
    page.height = std::max(content.y, 1) + beside.y;
    return;
  }
  page.width = std::max(m_setup.paper.x, beside.x + 1);
  page.height = std::max(m_setup.paper.y, beside.y + 1);
  page.scale_across = page.scale_down = m_cuts.scale;
}

// The paper doesn't cut the cells.
void SheetPages::Place(Vec content, Layout::Box& frame, Layout::Section& section) const {
  frame.excess = Layout::Excess::is_seen;
  frame.width = std::max(content.x, 1);
  if (m_setup.is_centered_across)
    frame.across = Layout::Alignment::middle;
  else if (m_sheet.cells->right_to_left)
    frame.across = Layout::Alignment::end;
  if (!m_setup.is_centered_down) return;
  section.down = Layout::Alignment::middle;
  frame.height = std::min(content.y, static_cast<Unit>(section.page.GetRoom().y / m_cuts.scale) - 1);
}

std::shared_ptr<Layout::FlowDocument> SheetPages::Build(size_t index, uint32_t number, uint32_t page_count) {
  const CellRange& page = m_cuts.pages[index];
  std::vector<PageBand> rows, columns;
  const CellRange& titles = m_setup.titles;
  if (titles.first.row && page.first.row > titles.last.row) rows.push_back({titles.first.row, titles.last.row});
  if (titles.first.column && page.first.column > titles.last.column)
    columns.push_back({titles.first.column, titles.last.column});
  rows.push_back({page.first.row, page.last.row});
  columns.push_back({page.first.column, page.last.column});

  auto document = std::make_shared<Layout::FlowDocument>();
  document->made_for = Layout::DocumentKind::sheet;
  PutTextLook(m_workbook.GetSource().styles.GetNormalText(), *document->style);
  Layout::Section& section = document->GetBody();
  auto& frame = section.Add<Layout::Box>();
  const PageSource source{m_workbook, *m_sheet.cells, m_setup, m_looks, m_grid, m_merged, m_texts};
  const Vec size = BuildPageTable(source, rows, columns, frame.Add<Layout::Table>());
  SetPaper(size, section.page);
  Place(size, frame, section);
  const HeaderPage header{number, index == 0, page_count, m_cuts.scale};
  section.header.other = BuildHeader(m_workbook, m_sheet, header);
  section.footer.other = BuildFooter(m_workbook, m_sheet, header);
  return document;
}

}  // namespace qox::Sheets
