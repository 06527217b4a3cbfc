/*
 * Turns one sheet into documents for the layout. The constructor measures the grid, places the
 * drawings on it, cuts it into ranges of cells and drops empty ones; Build then makes a document
 * of one such range. For a sheet that is to be filled, BuildTemplate puts all its cells into one
 * table instead, and FitPaper sets the paper once the texts are in. Both ways share the setup,
 * looks, grid and drawings, and take the paper from SetPaper, which needs the size of the content
 * first.
 */
#include "ooxml/sheet/pages/SheetPages.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/x.h"
#include "layout/elements/ElementCopy.h"
#include "layout/elements/boxes/Box.h"
#include "ooxml/drawing/pictures/PictureFill.h"
#include "ooxml/sheet/pages/DialogNotice.h"
#include "ooxml/sheet/pages/PageHeadings.h"
#include "ooxml/sheet/pages/SheetHeaders.h"

namespace qox::Sheets {

using Layout::Direction;
using Layout::Unit;
using Layout::Vec;

// The order in which the members are declared matters, as they are initialized in it: the grid
// needs the objects and sparklines for FindDrawnEnd, PlaceObjects needs the grid, and the cuts
// need the grid and the setup.
SheetPages::SheetPages(Workbook& workbook, Worksheet sheet, CellTexts& texts, RunInfo& info, bool is_template)
    : m_info(info),
      m_workbook(workbook),
      m_sheet(std::move(sheet)),
      m_texts(texts),
      m_setup(ReadSheetSetup(workbook, m_sheet)),
      m_looks(workbook, m_sheet, info),
      m_merged(m_sheet.root->Child(XML::x::el::mergeCells)),
      m_objects(m_sheet, info),
      m_sparklines(ReadSparklines(*m_sheet.root, workbook.GetSource().colors)),
      m_grid(workbook, m_sheet, m_looks, m_merged, texts, FindDrawnEnd(), is_template),
      m_drawn(PlaceObjects(), m_sparklines, m_grid, m_merged),
      m_cuts(CutPages(m_grid, m_setup, workbook.GetOptions().cuts_sheets, workbook.GetOptions().cuts_high_sheets)) {
  // A dialog has no cells to cut. One page of a single cell stands for it, and BuildContent shows
  // a notice there instead.
  if (IsDialog()) m_cuts = {.pages = {{{1, 1}, {1, 1}}}};
  DropEmptyPages();
}

bool SheetPages::IsDialog() const { return m_sheet.root->GetName() == XML::x::el::dialogsheet; }

// Rows and columns are taken apart from each other: objects up to row 10, column 2 and a sparkline
// in row 4, column 7 give row 10, column 7. So the grid also reaches drawings beyond the last
// cell.
CellPlace SheetPages::FindDrawnEnd() const {
  CellPlace end = m_objects.GetEnd();
  for (const Sparkline& sparkline : m_sparklines)
    end = {std::max(end.row, sparkline.cell.row), std::max(end.column, sparkline.cell.column)};
  return end;
}

// Returns the objects so that the placing can happen among the initializers, between the grid and
// m_drawn.
const SheetObjects& SheetPages::PlaceObjects() {
  m_objects.Place(m_grid, m_sheet.root->GetName() == XML::x::el::chartsheet);
  return m_objects;
}

// At the end, but for the first one. A cell far away from the others would leave a million of them in between, so that
// of very many pages all empty ones go.
void SheetPages::DropEmptyPages() {
  constexpr size_t kManyPages = 1000;
  // Kept from before anything is erased, so that all pages are judged by the same rule.
  const bool are_many = m_cuts.pages.size() > kManyPages;
  const auto is_seen = [this, are_many](const CellRange& page) {
    // Both ends belong to a range, so rows 1 to 50 and rows 50 to 60 do cross.
    const auto crosses = [&page](const CellRange& range) {
      return range.first.row <= page.last.row && range.last.row >= page.first.row &&
             range.first.column <= page.last.column && range.last.column >= page.first.column;
    };
    const auto has_merged = [&](const CellRange& range) {  // one over all cells is seen where it begins and ends
      return are_many ? page.Has(range.first) || page.Has(range.last) : crosses(range);
    };
    if (m_drawn.IsSeenIn(page) || std::ranges::any_of(m_merged.GetRanges(), has_merged)) return true;
    // A long text can reach over a page that has no cell of its own.
    for (const LongText& text : m_grid.GetLongTexts())
      if (crosses({{text.place.row, text.first_column}, {text.place.row, text.last_column}})) return true;
    const auto& rows = m_sheet.cells->GetRows();
    // Needs the rows sorted by number: the search jumps to the first one on the page instead of
    // walking through all above it. Hidden rows don't count.
    for (auto row = std::ranges::lower_bound(rows, page.first.row, {}, &SheetRow::number);
         row != rows.end() && row->number <= page.last.row; ++row)
      if (const auto cells = m_sheet.cells->GetCells(*row); !row->is_hidden && !cells.empty()) {
        const auto cell = std::ranges::lower_bound(cells, page.first.column, {}, &Cell::column);
        // Of few pages, one also stays if a cell further right is in its rows; of many, the cell
        // has to be on the page itself.
        if (cell != cells.end() && (!are_many || cell->column <= page.last.column)) return true;
      }
    return false;
  };
  constexpr size_t kMostSteps = 1 << 28;
  // Each page may be compared with each range, so the product is limited. With 9,999 ranges this
  // is 10,000, and pages are picked out below 26,843 of them; from there on, only those at the end
  // go. The 1 prevents a division by zero.
  const size_t ranges = m_merged.GetRanges().size() + m_grid.GetLongTexts().size() + 1;
  if (are_many && m_cuts.pages.size() < kMostSteps / ranges)
    m_cuts.pages.erase(std::remove_if(m_cuts.pages.begin() + 1, m_cuts.pages.end(), std::not_fn(is_seen)),
                       m_cuts.pages.end());
  while (m_cuts.pages.size() > 1 && !is_seen(m_cuts.pages.back())) m_cuts.pages.pop_back();
}

// The page is the paper, or as large as its cells with the margins around them.
void SheetPages::SetPaper(Vec content, Layout::PageFormat& page) const {
  page.margins = m_setup.margins;
  page.header_distance = m_setup.header_distance;
  page.footer_distance = m_setup.footer_distance;
  // The cells begin at the margin, however high the header or footer is.
  page.header_moves_body = page.footer_moves_body = false;
  const Vec beside{page.margins[Direction::left] + page.margins[Direction::right],
                   page.margins[Direction::up] + page.margins[Direction::down]};
  if (!m_workbook.GetOptions().cuts_sheets) {
    page.width = std::max(content.x, 1) + beside.x;
    page.height = std::max(content.y, 1) + beside.y;
    return;
  }
  // Leaves at least one unit between the margins: a paper 100 wide with margins of 60 and 60
  // becomes 121.
  page.width = std::max(m_setup.paper.x, beside.x + 1);
  page.height = std::max(m_setup.paper.y, beside.y + 1);
  page.scale_across = page.scale_down = m_cuts.scale;
}

// The paper doesn't cut the cells.
void SheetPages::Place(Vec content, Layout::Box& frame, Layout::Section& section) const {
  frame.excess = Layout::Excess::is_seen;
  frame.width = std::max(content.x, 1);
  // Centering goes before the direction of the sheet. The frame is as wide as its cells, so that
  // there is something to align.
  if (m_setup.is_centered_across)
    frame.across = Layout::Alignment::middle;
  else if (m_sheet.cells->right_to_left)
    frame.across = Layout::Alignment::end;
  if (!m_setup.is_centered_down) return;
  section.down = Layout::Alignment::middle;
  // The frame is measured before scaling, so the room is divided by the scale: 800 at 0.5 gives
  // 1600, and the frame gets 1599 at most. SetPaper has to come first, since the room depends on
  // it.
  frame.height = std::min(content.y, static_cast<Unit>(section.page.GetRoom().y / m_cuts.scale) - 1);
}

void SheetPages::PrepareDocument(Layout::FlowDocument& document) const {
  document.made_for = Layout::DocumentKind::sheet;
  PutTextLook(m_workbook.GetSource().styles.GetNormalText(), *document.style);
}

// Returns how large it is.
Vec SheetPages::BuildContent(const CellRange& page, Layout::FlowDocument& document, Layout::Box& frame) {
  if (IsDialog()) return BuildDialogNotice(m_workbook, m_sheet, document.style, frame.Add<Layout::Table>());
  std::vector<PageBand> rows, columns;
  const CellRange& titles = m_setup.titles;
  // Titles come again only on pages that begin below them. With titles in rows 1 to 2, the page of
  // rows 1 to 40 has one band, that of rows 41 to 80 has two: 1 to 2, then 41 to 80. A first row
  // of 0 means no titles; columns work alike.
  if (titles.first.row && page.first.row > titles.last.row) rows.push_back({titles.first.row, titles.last.row});
  if (titles.first.column && page.first.column > titles.last.column)
    columns.push_back({titles.first.column, titles.last.column});
  rows.push_back({page.first.row, page.last.row});
  columns.push_back({page.first.column, page.last.column});
  const PageSource source{m_workbook, *m_sheet.cells, m_setup, m_looks, m_grid, m_merged, m_texts};
  const bool right_to_left = m_sheet.cells->right_to_left;
  Layout::ContentNode& place = m_setup.has_headings ? AddHeadings(source, rows, columns, frame) : frame;
  const Vec size = BuildPageTable(source, rows, columns, place.Add<Layout::Table>());
  // Gets the same bands as the table, so that drawings also follow the titles that come again.
  m_drawn.Draw(SheetHost(m_workbook, m_sheet, document, m_info), rows, columns, size, right_to_left, place);
  // The table doesn't count the headings around it, but the paper has to hold them.
  return m_setup.has_headings ? size + m_grid.GetHeadingSize() : size;
}

// Small pictures cover the page side by side, whatever the scale of its cells.
std::shared_ptr<const Layout::Shape> SheetPages::FindBackground(const Layout::PageFormat& page) const {
  const XML::Node* picture = m_sheet.root->Child(XML::x::el::picture);
  if (!picture) return nullptr;
  const OOXML::FlowBlipFillProperties fill{
      .part = m_sheet.entry->part,
      .embed = picture->Get(XML::x::SheetBackgroundPicture::r_id).value_or(StringRef()),
      .tile = OOXML::FlowTile{.alignment = XML::tok::tl}};
  // Fills the whole page, margins included, so the width and height must be set before.
  Layout::Picture placed = OOXML::MakePicture(fill, {m_workbook.GetTheme()}, {0, 0, page.width, page.height});
  if (!placed.source) return nullptr;
  auto shape = std::make_shared<Layout::Shape>();
  shape->picture = std::make_shared<const Layout::Picture>(std::move(placed));
  return shape;
}

// The steps depend on each other: the content gives the size, SetPaper makes the page from it, and
// Place and FindBackground read that page. The index must be below the count of pages.
std::shared_ptr<Layout::FlowDocument> SheetPages::Build(size_t index, uint32_t number, uint32_t page_count) {
  auto document = std::make_shared<Layout::FlowDocument>();
  PrepareDocument(*document);
  Layout::Section& section = document->GetBody();
  auto& frame = section.Add<Layout::Box>();
  const Vec size = BuildContent(m_cuts.pages[index], *document, frame);
  SetPaper(size, section.page);
  Place(size, frame, section);
  document->background = FindBackground(section.page);
  const HeaderPage header{number, index == 0, page_count, m_cuts.scale};
  section.header.other = BuildHeader(m_workbook, m_sheet, header);
  section.footer.other = BuildFooter(m_workbook, m_sheet, header);
  return document;
}

void SheetPages::BuildTemplate(Layout::FlowDocument& document, Layout::Section& section) {
  PrepareDocument(document);
  auto& table = section.Add<Layout::Table>();
  if (IsDialog()) return void(BuildDialogNotice(m_workbook, m_sheet, document.style, table));
  CellRange all{{1, 1}, {m_grid.CountRows(), m_grid.CountColumns()}};
  if (m_setup.area) all.first = m_setup.area->first;
  // The area may reach beyond the grid: one up to row 1000 on a grid of 40 rows ends at row 40.
  if (m_setup.area)
    all.last = {std::min(m_setup.area->last.row, all.last.row), std::min(m_setup.area->last.column, all.last.column)};
  const bool right_to_left = m_sheet.cells->right_to_left;
  const PageSource source{m_workbook, *m_sheet.cells, m_setup, m_looks, m_grid, m_merged, m_texts};
  BuildPageTable(source, {{all.first.row, all.last.row}}, {{all.first.column, all.last.column}}, table);
  LoosenRows(table);
  m_drawn.PutBehindRows(SheetHost(m_workbook, m_sheet, document, m_info), all, right_to_left, table);
  // The number stays 0, so page numbers become fields that the layout fills in, and the texts for
  // first and even pages aren't used.
  const HeaderPage header{.scale = m_cuts.scale};
  section.header.other = BuildHeader(m_workbook, m_sheet, header);
  section.footer.other = BuildFooter(m_workbook, m_sheet, header);
}

// Has to run after the filling, which can change how high the rows are. Without a table the size
// stays zero, and SetPaper keeps the least room.
void SheetPages::FitPaper(Layout::Section& section) const {
  Vec size;
  if (const auto* table = Layout::As<Layout::Table>(section.First())) {  // else nothing of it is left
    for (const Layout::ColumnWidth& width : table->widths) size.x += Layout::ToUnits({width.value});
    TextMeter& meter = m_texts.GetMeter();
    // Measures a copy, so the table itself stays in its section.
    meter.GetDesk().Insert(Layout::CopyElement(*table, [](const Layout::Element&, Layout::Element&) {}));
    size.y = meter.TakeHeight(size.x);
  }
  const OOXML::OfficeOptions& options = m_workbook.GetOptions();
  // A sheet above the limit gets a lower paper, so that its rows go on over several pages.
  if (options.cuts_high_sheets && size.y > kHighestSheet) size.y = kPartOfSheet;
  Layout::PageFormat& page = section.page;
  SetPaper(size, page);
  if (options.cuts_sheets)  // columns have no other page to go on
    page.scale_across = page.scale_down = std::min(m_cuts.scale, double(page.GetRoom().x) / std::max(size.x, 1));
}

}  // namespace qox::Sheets
