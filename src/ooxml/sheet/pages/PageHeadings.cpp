// All of the page's table stands in one cell, which reaches over as many rows and columns as it has itself:
//
//      | A | B
//    --+---+---
//    1 | table
//    2 |
#include "ooxml/sheet/pages/PageHeadings.h"

#include "layout/elements/Paragraph.h"

namespace qox::Sheets {

namespace {

using Layout::Direction;

constexpr Layout::Border kLine{.thickness = 20, .color = 0xFF000000};

// Adds the heading cells to a table in the order in which they are read. AddRow has to come before
// Add and GetRow, as both use the row that was added last. All headings share one centred style,
// made from the look given to the constructor.
class Headings {
public:
  Headings(Layout::Table& table, const TextLook& look) : m_table(table), m_style(std::make_shared<Layout::Style>()) {
    PutTextLook(look, *m_style);
    m_style->Set<&Layout::ResolvedParagraph::justification>(Layout::Justification::center);
  }

  void AddColumn(Layout::Unit width) {
    m_table.widths.push_back({Layout::ColumnWidth::fixed, Layout::ToPoints(width)});
  }
  // The height is exact, so that a heading stays level with its row in the page's table.
  void AddRow(Layout::Unit height) {
    m_row = &m_table.Add<Layout::TableRow>();
    m_row->is_exact = true;
    m_row->height = height;
  }
  void Add(std::string text) {
    auto& cell = m_row->Add<Layout::TableCell>();
    for (const Direction side : {Direction::left, Direction::up, Direction::right, Direction::down})
      cell.border.Own()[side] = kLine;
    cell.down = Layout::Alignment::middle;
    cell.Add<Layout::Paragraph>(m_style).Add<Layout::TextRun>(std::move(text), m_style);
  }
  Layout::TableRow& GetRow() { return *m_row; }

private:
  Layout::Table& m_table;
  const std::shared_ptr<Layout::Style> m_style;
  Layout::TableRow* m_row = nullptr;
};

// Goes through the bands in their order and keeps the numbers whose size isn't zero. Rows 3 to 6
// with row 4 hidden give 3, 5, 6.
template <class GetSize>
std::vector<uint32_t> FindSeen(const std::vector<PageBand>& bands, const GetSize& get_size) {
  std::vector<uint32_t> seen;
  for (const PageBand& band : bands)
    for (uint32_t number = band.first; number <= band.last; ++number)
      if (get_size(number) > 0) seen.push_back(number);
  return seen;
}

}  // namespace

Layout::ContentNode& AddHeadings(const PageSource& source, const std::vector<PageBand>& rows,
                                 const std::vector<PageBand>& columns, Layout::ContentNode& into) {
  const Grid& grid = source.grid;
  const auto letters = FindSeen(columns, [&grid](uint32_t column) { return grid.GetWidth(column); });
  const auto numbers = FindSeen(rows, [&grid](uint32_t row) { return grid.GetHeight(row); });
  // Without a visible row or column there is no place to return, so the caller gets its own node
  // back and no headings are added.
  if (letters.empty() || numbers.empty()) return into;
  auto& table = into.Add<Layout::Table>();
  table.right_to_left = source.sheet.right_to_left;
  Headings headings(table, source.workbook.GetSource().styles.GetNormalText());
  headings.AddColumn(grid.GetHeadingSize().x);
  headings.AddRow(grid.GetHeadingSize().y);
  // The empty corner, above the row numbers and beside the letters.
  headings.Add({});
  for (const uint32_t column : letters) {
    headings.AddColumn(grid.GetWidth(column));
    headings.Add(WriteColumn(column));
  }
  Layout::TableCell* place = nullptr;
  for (const uint32_t row : numbers) {
    headings.AddRow(grid.GetHeight(row));
    headings.Add(std::to_string(row));
    // The place is made only once, in the first numbered row. With columns A and B and rows 1 and
    // 2 it spans two by two, so row 2 gets its number and no further cell.
    if (place) continue;
    place = &headings.GetRow().Add<Layout::TableCell>();
    place->SetSpans(static_cast<uint32_t>(letters.size()), static_cast<uint32_t>(numbers.size()));
  }
  return *place;
}

}  // namespace qox::Sheets
