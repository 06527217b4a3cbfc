// Tables. First they become a plain grid, in which merged cells are one; then the layout's table is made in one pass.
#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "layout/elements/tables/Table.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/word/controls/BoundControls.h"
#include "ooxml/word/tables/TableLook.h"
#include "ooxml/word/tables/TableRows.h"
#include "ooxml/word/tables/TurnedCell.h"
#include "ooxml/word/text/WordFloats.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using Layout::Alignment;
using Layout::Direction;
using XML::Node;

constexpr uint32_t kMostColumns = 16384;
constexpr double kTwipsPerPoint = 20;
constexpr int kMostTables = 50;  // in each other; the text of deeper ones goes into the last

struct GridCell {
  const Node* node;
  uint32_t column, columns;
  uint32_t rows = 1;
  bool goes_on = false;     // it belongs to the one above
  const Node* last = node;  // of those that belong to it
};

struct GridRow {
  const Node* node;
  const Node* exceptions;  // from the table's properties; null: none
  std::vector<GridCell> cells;
  std::vector<DataItem> items;  // of the data that it is about
};

struct Grid {
  std::vector<GridRow> rows;
  uint32_t columns = 0;
};

const Node* FindProperty(const Node& node, XML::Name properties, XML::Name name) {
  const Node* group = node.Child(properties);
  return group ? group->Child(name) : nullptr;
}

uint32_t ReadCount(const Node& node, XML::Name properties, XML::Name name, uint32_t otherwise) {
  const Node* count = FindProperty(node, properties, name);
  const int32_t value = count ? count->Get(w::DecimalNumber::val).value_or(0) : 0;
  return value > 0 ? std::min<uint32_t>(value, kMostColumns) : otherwise;
}

void ReadRow(const Node& node, std::vector<DataItem> items, Grid& grid) {
  GridRow row{&node, node.Child(w::el::tblPrEx), {}, std::move(items)};
  uint32_t column = ReadCount(node, w::el::trPr, w::el::gridBefore, 0);
  for (XML::Walk walk(node); const Node* cell = walk.Next();) {
    if (cell->GetName() != w::el::tc || column >= kMostColumns) continue;
    const uint32_t columns = std::min(ReadCount(*cell, w::el::tcPr, w::el::gridSpan, 1), kMostColumns - column);
    const Node* merge = FindProperty(*cell, w::el::tcPr, w::el::vMerge);
    const bool goes_on = merge && merge->Get(w::VMerge::val) != tok::restart;
    const Node* across = FindProperty(*cell, w::el::tcPr, w::el::hMerge);
    if (across && across->Get(w::HMerge::val) != tok::restart && !row.cells.empty())
      row.cells.back().columns += columns;
    else
      row.cells.push_back({cell, column, columns, 1, goes_on});
    column += columns;
  }
  grid.columns = std::max(grid.columns, column);
  grid.rows.push_back(std::move(row));
}

using CellsAbove = std::map<uint32_t, GridCell*>;  // by their columns

// How many cells from `first` on go on from cells above that have the same edges on both sides. 0: none
size_t CountContinued(const std::vector<GridCell>& cells, size_t first, const CellsAbove& above) {
  auto upper = above.find(cells[first].column);
  uint32_t end = cells[first].column, upper_end = end;
  for (size_t i = first; i < cells.size() && cells[i].goes_on && cells[i].column == end; ++i) {
    end += cells[i].columns;
    for (; upper_end < end && upper != above.end() && upper->first == upper_end; ++upper)
      upper_end += upper->second->columns;
    if (upper_end == end) return i + 1 - first;
    if (upper_end < end) break;
  }
  return 0;
}

// Cells reach down over those that go on below them. One that has nothing to go on from stands for itself.
void MergeDown(Grid& grid) {
  CellsAbove above;
  for (GridRow& row : grid.rows) {
    CellsAbove next;
    for (size_t i = 0; i < row.cells.size();) {
      const size_t count = row.cells[i].goes_on ? CountContinued(row.cells, i, above) : 0;
      if (!count) {
        row.cells[i].goes_on = false;
        next[row.cells[i].column] = &row.cells[i];
        ++i;
        continue;
      }
      const GridCell& last = row.cells[i + count - 1];
      for (auto upper = above.find(row.cells[i].column);
           upper != above.end() && upper->first < last.column + last.columns; ++upper) {
        ++upper->second->rows;
        upper->second->last = last.node;
        next.insert(*upper);
      }
      i += count;
    }
    above = std::move(next);
  }
}

Grid ReadGrid(WordBuild& build, const Node& table) {
  Grid grid;
  for (TableRowRef& row : ListRows(build, table)) ReadRow(*row.node, std::move(row.items), grid);
  MergeDown(grid);
  return grid;
}

// The first row, and those behind it that come again on each page
uint32_t CountHeaderRows(const Grid& grid) {
  uint32_t count = 1;
  while (count < grid.rows.size()) {
    const Node* header = FindProperty(*grid.rows[count].node, w::el::trPr, w::el::tblHeader);
    if (!header || !IsOn(*header)) break;
    ++count;
  }
  return count;
}

bool HasText(const Layout::ContentNode& node) {
  for (const Layout::Element* element = &node; element; element = Layout::NextInTree(*element, node))
    if (Layout::IsLeaf(element->GetKind())) return true;
  return false;
}

class TableBuilder {
public:
  TableBuilder(WordBuild& build, const Story& story, const Node& node)
      : m_build(build),
        m_story(story),
        m_node(node),
        m_grid(ReadGrid(build, node)),
        m_properties(node.Child(w::el::tblPr)),
        m_look(build.document, m_properties,
               {static_cast<uint32_t>(m_grid.rows.size()), m_grid.columns, CountHeaderRows(m_grid)}),
        m_table(story.into->Add<Layout::Table>()) {}

  void Build() {
    SetWidths();
    SetPlace();
    const std::vector<DataItem> outer_items = GetDataItems(m_build);
    for (uint32_t row = 0; row < m_grid.rows.size(); ++row) BuildRow(row);
    GetDataItems(m_build) = outer_items;
    const Node* place = m_properties ? m_properties->Child(w::el::tblpPr) : nullptr;
    if (place && MayFloat()) {
      m_table.indent = 0;
      if (m_table.width.kind == Layout::ColumnWidth::percent) m_table.width.value = 100;  // of its box
      SetFrame(m_build, m_table, *place);
    }
    if (m_grid.rows.empty()) m_story.into->Take(m_table);
  }

private:
  void SetWidths();
  void TakeCellWidths();
  void SetPlace();
  bool MayFloat() const;
  void BuildRow(uint32_t number);
  const Node* FindRowProperty(uint32_t row, XML::Name name) const;
  void BuildCell(const GridCell& cell, uint32_t row, Layout::TableRow& into);

  WordBuild& m_build;
  const Story& m_story;
  const Node& m_node;
  const Grid m_grid;
  const Node* m_properties;
  const TableLook m_look;
  Layout::Table& m_table;
  std::vector<Layout::Unit> m_shown;  // widths of columns
};

// What the first cells that stand in one column only ask for
std::vector<Layout::ColumnWidth> ReadCellWidths(const Grid& grid) {
  std::vector<Layout::ColumnWidth> widths(grid.columns);
  size_t unknown = widths.size();
  for (const GridRow& row : grid.rows) {
    for (const GridCell& cell : row.cells) {
      Layout::ColumnWidth& width = widths[cell.column];
      const Node* stated = FindProperty(*cell.node, w::el::tcPr, w::el::tcW);
      const double value = stated ? stated->Get(w::TblWidth::w).value_or(0) : 0;
      const auto type = stated ? stated->Get(w::TblWidth::type) : std::nullopt;
      if (width.kind != Layout::ColumnWidth::automatic || cell.columns != 1 || value <= 0 || type == tok::auto_)
        continue;
      width = type == tok::pct ? Layout::ColumnWidth{Layout::ColumnWidth::percent, std::min(value / 50, 100.0)}
                               : Layout::ColumnWidth{Layout::ColumnWidth::fixed, value / kTwipsPerPoint};
      --unknown;
    }
    if (!unknown) break;
  }
  return widths;
}

// The columns of the grid have the widths that the table was last shown with. Programs that don't know these leave them
// out or make them all the same: then those of the cells count.
void TableBuilder::SetWidths() {
  if (const Node* grid = m_node.Child(w::el::tblGrid))
    for (XML::Walk walk(*grid); const Node* column = walk.Next();) {
      const XML::Emu width = column->Get(w::TblGridCol::w).value_or(0);
      if (column->GetName() == w::el::gridCol) m_shown.push_back(ToUnits(width));
      const bool is_known = width > 0 && column->GetName() == w::el::gridCol;
      if (m_table.widths.size() < m_grid.columns)
        m_table.widths.push_back(
            {is_known ? Layout::ColumnWidth::fixed : Layout::ColumnWidth::automatic, ToPoints(width)});
    }
  const bool is_plain =
      m_shown.size() != 1 && std::ranges::all_of(m_shown, [&](Layout::Unit width) { return width == m_shown.front(); });
  if (is_plain) TakeCellWidths();
  const Node* width = m_properties ? m_properties->Child(w::el::tblW) : nullptr;
  const double wanted = width ? width->Get(w::TblWidth::w).value_or(0) : 0;
  double sum = 0;
  for (const Layout::ColumnWidth& column : m_table.widths) sum += column.value;
  if (wanted <= 0 || sum <= 0) return;
  const auto type = width->Get(w::TblWidth::type);
  if (type == tok::pct) {
    m_table.width = {Layout::ColumnWidth::percent, std::min(wanted / 50, 100.0)};
    for (Layout::ColumnWidth& column : m_table.widths)
      column = {Layout::ColumnWidth::percent, column.value / sum * 100};
  } else if (type != tok::auto_) {
    for (Layout::ColumnWidth& column : m_table.widths) column.value *= wanted / kTwipsPerPoint / sum;
  }
}

void TableBuilder::TakeCellWidths() {
  const std::vector<Layout::ColumnWidth> cells = ReadCellWidths(m_grid);
  m_table.widths.resize(cells.size());
  m_shown.resize(cells.size());
  for (size_t i = 0; i < cells.size(); ++i) {
    if (cells[i].kind == Layout::ColumnWidth::automatic) continue;
    m_table.widths[i] = cells[i];
    if (cells[i].kind == Layout::ColumnWidth::fixed) m_shown[i] = Layout::ToUnits({cells[i].value});
  }
}

void TableBuilder::SetPlace() {
  constexpr TokenRow<Alignment> kPlaces[] = {
      {tok::center, Alignment::middle}, {tok::right, Alignment::end}, {tok::end, Alignment::end}};
  const Node* visual = m_properties ? m_properties->Child(w::el::bidiVisual) : nullptr;
  m_table.right_to_left = visual && IsOn(*visual);
  const Node* place = m_properties ? m_properties->Child(w::el::jc) : nullptr;
  if (!place && !m_grid.rows.empty()) place = FindRowProperty(0, w::el::jc);  // rows have one, too
  m_table.cell_spacing = m_look.spacing;
  if (m_look.spacing > 0) m_table.border = m_look.GetOuterBorder();
  m_table.across = Map(kPlaces, place ? place->Get(w::Jc::val) : std::nullopt, Alignment::begin);
  const Node* indent = m_properties ? m_properties->Child(w::el::tblInd) : nullptr;
  m_table.indent = indent ? ToUnits(indent->Get(w::TblWidth::w).value_or(0) * kEmuPerTwip) : 0;
  if (m_table.across != Alignment::begin || m_build.document.settings.mode >= 15 || m_story.cell) return;
  // Up to Word 2010 it is the text that stands at the margin, not the edge.
  const TableLook::Look corner = m_look.Get({0, 0, 1, 1, 0, false});
  m_table.indent -= ToUnits(corner.format.left_margin.value_or(0));
}

// What floats stands on one page. A table that may need more stays in the text.
bool TableBuilder::MayFloat() const {
  if (m_story.cell) return false;  // its place counts from the cell
  constexpr size_t kMostRows = 30, kMostText = 3000;
  size_t length = 0;
  for (const Layout::Element* element = &m_table; element; element = Layout::NextInTree(*element, m_table))
    if (const auto* run = Layout::As<Layout::TextRun>(element)) length += run->text.size();
  return m_grid.rows.size() <= kMostRows && length <= kMostText;
}

// The property of the row itself, or the one that the table's style has for it
const Node* TableBuilder::FindRowProperty(uint32_t row, XML::Name name) const {
  if (const Node* own = FindProperty(*m_grid.rows[row].node, w::el::trPr, name)) return own;
  for (const Node* properties : m_look.ListRowProperties(row))
    if (const Node* found = properties->Child(name)) return found;
  return nullptr;
}

void TableBuilder::BuildRow(uint32_t number) {
  const GridRow& source = m_grid.rows[number];
  auto& row = m_table.Add<Layout::TableRow>();
  if (const Node* height = FindRowProperty(number, w::el::trHeight)) {
    constexpr Layout::Unit kHighest = 22 * 72 * 40;  // that Word knows
    row.height = std::min(ToUnits(height->Get(w::Height::val).value_or(0)), kHighest);
    row.is_exact = height->Get(w::Height::hRule) == tok::exact;
  }
  const auto is_on = [&](XML::Name name) {
    const Node* element = FindRowProperty(number, name);
    return element && IsOn(*element);
  };
  const auto* above = Layout::As<Layout::TableRow>(row.Previous());
  const bool goes_on = std::ranges::any_of(source.cells, [](const GridCell& cell) { return cell.goes_on; });
  row.is_header = is_on(w::el::tblHeader) || (goes_on && above && above->is_header);
  row.keeps_together = is_on(w::el::cantSplit);
  GetDataItems(m_build) = source.items;
  if (!source.items.empty()) ForgetBoundControls(m_build, *source.node);
  uint32_t column = 0;
  for (const GridCell& cell : source.cells) {
    if (cell.column > column) row.Add<Layout::TableCell>().SetSpans(cell.column - column, 1);  // nothing stands there
    column = cell.column + cell.columns;
    if (!cell.goes_on) BuildCell(cell, number, row);
  }
  const bool is_alone = std::ranges::all_of(source.cells, [](const GridCell& c) { return c.rows == 1 && !c.goes_on; });
  if (is_on(w::el::hidden) && is_alone && !HasText(row)) m_table.Take(row);
}

void TableBuilder::BuildCell(const GridCell& source, uint32_t row, Layout::TableRow& into) {
  constexpr TokenRow<Alignment> kPlaces[] = {{tok::center, Alignment::middle}, {tok::bottom, Alignment::end}};
  const std::vector<GridCell>& cells = m_grid.rows[row].cells;
  const CellPlace place{row,
                        source.column,
                        row + source.rows,
                        source.column + source.columns,
                        static_cast<uint32_t>(&source - cells.data()),
                        &source == &cells.back()};
  const TableLook::Look look =
      m_look.Get(place, source.node->Child(w::el::tcPr), m_grid.rows[row].exceptions, source.last->Child(w::el::tcPr));
  auto& cell = into.Add<Layout::TableCell>();
  cell.SetSpans(source.columns, source.rows);
  cell.border = look.border;
  cell.falling = look.format.falling.value_or(Layout::Border());
  cell.rising = look.format.rising.value_or(Layout::Border());
  cell.background = look.format.shading.value_or(0);
  cell.down = Map(kPlaces, look.format.vertical, Alignment::begin);
  cell.padding[Direction::left] = ToUnits(look.format.left_margin.value_or(0));
  cell.padding[Direction::up] = ToUnits(look.format.top_margin.value_or(0));
  cell.padding[Direction::right] = ToUnits(look.format.right_margin.value_or(0));
  cell.padding[Direction::down] = ToUnits(look.format.bottom_margin.value_or(0));
  Story inside = m_story;
  Layout::Unit width = 0;  // as it was last shown
  for (uint32_t column = source.column; column < source.column + source.columns && column < m_shown.size(); ++column)
    width += m_shown[column];
  inside.into = &AddRoomForText(*source.node, width, source.rows == 1 ? into.height : 0, cell);
  inside.cell = &look.text;
  ++inside.depth;
  BuildBlocks(m_build, inside, *source.node);
}

}  // namespace

void BuildTable(WordBuild& build, const Story& story, const Node& table) {
  const TimedSection timed(build.info.timer, SectionTimer::e_tables);
  if (story.depth < kMostTables) {
    TableBuilder(build, story, table).Build();
    for (XML::Walk walk(table); const Node* stray = walk.Next();)  // between the rows, where none belongs
      if (stray->GetName() == w::el::p) BuildParagraph(build, story, *stray);
    return;
  }
  std::vector<XML::Walk> open(1, XML::Walk(table));  // there may be too many levels for the stack
  while (!open.empty()) {
    const Node* node = open.back().Next();
    if (!node)
      open.pop_back();
    else if (node->GetName() == w::el::p)
      BuildParagraph(build, story, *node);
    else
      open.emplace_back(*node);
  }
}

}  // namespace qox::OOXML
