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
  std::vector<DataItem> items;           // of the data that it is about
  std::vector<const Node*> strays = {};  // paragraphs above it that stand in no cell
};

struct Grid {
  std::vector<GridRow> rows;
  uint32_t columns = 0;
  std::vector<const Node*> strays = {};  // below the last row
};

const Node* FindProperty(const Node& node, XML::Name properties, XML::Name name) {
  const Node* group = node.Child(properties);
  return group ? group->Child(name) : nullptr;
}

// More columns than any table has would leave no room for the cells behind them.
uint32_t ReadCount(const Node& node, XML::Name properties, XML::Name name, uint32_t otherwise) {
  const Node* count = FindProperty(node, properties, name);
  const int32_t value = count ? count->Get(w::DecimalNumber::val).value_or(0) : 0;
  return value > 0 && value < int32_t{kMostColumns} ? static_cast<uint32_t>(value) : otherwise;
}

bool GoesOn(const Node& cell) {
  const Node* merge = FindProperty(cell, w::el::tcPr, w::el::vMerge);
  return merge && merge->Get(w::VMerge::val) != tok::restart;
}

bool BeginsMerge(const Node& cell) {
  const Node* merge = FindProperty(cell, w::el::tcPr, w::el::vMerge);
  return merge && merge->Get(w::VMerge::val) == tok::restart;
}

// Tables that come from older files have cells in some rows that are no wider than nothing, besides those that show.
bool IsRemnant(const Node& cell) {
  const Node* width = FindProperty(cell, w::el::tcPr, w::el::tcW);
  return GoesOn(cell) && width && width->Get(w::TblWidth::type) == tok::dxa && width->Get(w::TblWidth::w) == 0;
}

// `columns` are those that the table tells of.
bool HasRemnants(const Node& row, uint32_t columns) {
  uint32_t count = 0;
  for (XML::Walk walk(row); const Node* cell = walk.Next();)
    if (cell->GetName() == w::el::tc && count <= columns) count += ReadCount(*cell, w::el::tcPr, w::el::gridSpan, 1);
  return columns && count > columns;
}

void ReadRow(const Node& node, std::vector<DataItem> items, uint32_t columns_told, Grid& grid) {
  GridRow row{&node, node.Child(w::el::tblPrEx), {}, std::move(items)};
  uint32_t column = ReadCount(node, w::el::trPr, w::el::gridBefore, 0);
  const bool has_remnants = HasRemnants(node, columns_told);
  for (XML::Walk walk(node); const Node* cell = walk.Next();) {
    if (cell->GetName() != w::el::tc || column >= kMostColumns || (has_remnants && IsRemnant(*cell))) continue;
    const uint32_t columns = std::min(ReadCount(*cell, w::el::tcPr, w::el::gridSpan, 1), kMostColumns - column);
    const Node* across = FindProperty(*cell, w::el::tcPr, w::el::hMerge);
    if (across && across->Get(w::HMerge::val) != tok::restart && !row.cells.empty())
      row.cells.back().columns += columns;
    else
      row.cells.push_back({cell, column, columns, 1, GoesOn(*cell)});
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

// Cells that say so reach down over those that go on below them. One that has nothing to go on from stands for itself.
void MergeDown(Grid& grid) {
  CellsAbove above;
  for (GridRow& row : grid.rows) {
    CellsAbove next;
    for (size_t i = 0; i < row.cells.size();) {
      const size_t count = row.cells[i].goes_on ? CountContinued(row.cells, i, above) : 0;
      if (!count) {
        row.cells[i].goes_on = false;
        if (BeginsMerge(*row.cells[i].node)) next[row.cells[i].column] = &row.cells[i];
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

// Paragraphs between the rows, where none belongs. They wait while a cell reaches down past them.
void ReadStrays(const Node& table, Grid& grid) {
  std::map<const Node*, GridRow*> rows;
  for (XML::Walk walk(table); const Node* node = walk.Next();) {
    if (node->GetName() == w::el::p) grid.strays.push_back(node);
    if (node->GetName() != w::el::tr || grid.strays.empty()) continue;
    if (rows.empty())
      for (GridRow& row : grid.rows) rows.try_emplace(row.node, &row);
    const auto row = rows.find(node);
    if (row != rows.end() && std::ranges::none_of(row->second->cells, &GridCell::goes_on))
      row->second->strays = std::exchange(grid.strays, {});
  }
}

Grid ReadGrid(WordBuild& build, const Node& table) {
  Grid grid;
  uint32_t columns = 0;
  if (const Node* told = table.Child(w::el::tblGrid))
    for (XML::Walk walk(*told); const Node* column = walk.Next();) columns += column->GetName() == w::el::gridCol;
  for (TableRowRef& row : ListRows(build, table)) ReadRow(*row.node, std::move(row.items), columns, grid);
  MergeDown(grid);
  ReadStrays(table, grid);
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

// Rows do what the first paragraph of their first cell wants.
bool KeepsWithNext(const Layout::TableRow& row) {
  for (const Layout::Element* element = &row; element; element = Layout::NextInTree(*element, row))
    if (const auto* paragraph = Layout::As<Layout::Paragraph>(element))
      return paragraph->style->Get<&Layout::ResolvedParagraph::keeps_with_next>();
  return false;
}

// The one that was built last, unless it floats
struct LastTable {
  uint64_t serial = 0;
  StringRef style = {};
};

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
    const LastTable last = m_build.Part<LastTable>();  // before those in its cells
    SetWidths();
    SetPlace();
    const std::vector<DataItem> outer_items = GetDataItems(m_build);
    for (uint32_t row = 0; row < m_grid.rows.size(); ++row) {
      BuildStrays(m_grid.rows[row].strays);
      BuildRow(row);
    }
    GetDataItems(m_build) = outer_items;
    const Node* place = m_properties ? m_properties->Child(w::el::tblpPr) : nullptr;
    if (place && !m_story.cell) {  // in cells its place would count from there
      m_table.indent = 0;
      if (m_table.width.kind == Layout::ColumnWidth::percent) m_table.width.value = 100;  // of its box
      SetFrame(m_build, m_table, *place);
    }
    const Node* frame = place ? nullptr : FindFrame();
    if (frame) {
      m_table.indent = 0;
      m_table.across = Alignment::begin;
      SetFrame(m_build, m_table, *frame);
    }
    if (m_grid.rows.empty())
      m_story.into->Take(m_table);
    else
      JoinAbove(last, place || frame);
    for (const Node* stray : m_grid.strays) BuildParagraph(m_build, m_story, *stray);
  }

private:
  const Node* FindFrame() const;
  void JoinAbove(const LastTable& last, bool floats);
  void SetWidths();
  void TakeCellWidths();
  void SetPlace();
  Alignment FindPlace(uint32_t row) const;
  void BuildStrays(const std::vector<const Node*>& strays);
  void BuildRow(uint32_t number);
  const Node* FindRowProperty(uint32_t row, XML::Name name) const;
  std::vector<TableLook::Look> GetLooks(uint32_t row) const;
  void BuildCell(const GridCell& cell, const TableLook::Look& look, Layout::TableRow& into);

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
  const bool is_plain = std::ranges::all_of(m_shown, [&](Layout::Unit width) { return width == m_shown.front(); });
  const bool is_unknown = is_plain && (m_shown.empty() || m_shown[0] <= 0);
  const Node* layout = m_properties ? m_properties->Child(w::el::tblLayout) : nullptr;
  m_table.fits_content = !(layout && layout->Get(w::TblLayoutType::type) == tok::fixed);
  if (is_unknown || (is_plain && m_shown.size() > 1)) TakeCellWidths();
  const Node* width = m_properties ? m_properties->Child(w::el::tblW) : nullptr;
  const double wanted = width ? width->Get(w::TblWidth::w).value_or(0) : 0;
  const auto type = width ? width->Get(w::TblWidth::type) : std::nullopt;
  double sum = 0;
  bool are_shares = false;
  for (const Layout::ColumnWidth& column : m_table.widths) {
    sum += column.value;
    are_shares |= column.kind == Layout::ColumnWidth::percent;
  }
  // No table that fits its content gets wider than the paper. Its columns tell what became of it.
  const bool is_too_wide = m_table.fits_content && !are_shares && sum > 0 && sum < wanted / kTwipsPerPoint &&
                           wanted / kTwipsPerPoint > Layout::ToPoints(m_build.flow.GetBody().page.width);
  const bool has_share = wanted > 0 && type == tok::pct;
  const bool has_width = wanted > 0 && !has_share && type != tok::auto_ && !is_too_wide;
  if (has_share) m_table.width = {Layout::ColumnWidth::percent, std::min(wanted / 50, 100.0)};
  if (has_width && (are_shares || sum <= 0 || m_table.fits_content))
    m_table.width = {Layout::ColumnWidth::fixed, wanted / kTwipsPerPoint};
  if (sum <= 0) return;
  for (Layout::ColumnWidth& column : m_table.widths) {
    if (has_share || are_shares)
      column = {Layout::ColumnWidth::percent, column.value / sum * 100};
    else if (has_width)
      column.value *= wanted / kTwipsPerPoint / sum;
  }
}

// A table stands in the frame that its paragraphs name.
const Node* TableBuilder::FindFrame() const {
  if (m_story.cell || m_grid.rows.empty() || m_grid.rows[0].cells.empty()) return nullptr;
  const Node* first = m_grid.rows[0].cells[0].node->Child(w::el::p);
  const Node* frame = first ? FindProperty(*first, w::el::pPr, w::el::framePr) : nullptr;
  return frame && IsPositioned(*frame) ? frame : nullptr;
}

// Tables of one style and form with nothing between them are one for their readers.
void TableBuilder::JoinAbove(const LastTable& last, bool floats) {
  const auto key = [](const Layout::Table& table) {
    return std::tie(table.widths, table.width, table.indent, table.across, table.right_to_left, table.cell_spacing);
  };
  const Node* named = m_properties ? m_properties->Child(w::el::tblStyle) : nullptr;
  const StringRef style = named ? named->Get(w::String::val).value_or(StringRef()) : StringRef();
  auto* above = Layout::As<Layout::Table>(m_table.Previous());
  if (floats || !above || above->GetSerial() != last.serial || style != last.style || key(*above) != key(m_table)) {
    m_build.Part<LastTable>() = {floats ? 0 : m_table.GetSerial(), style};
    return;
  }
  m_build.Part<LastTable>() = last;
  while (Layout::Element* row = m_table.First()) above->Insert(m_table.Take(*row));
  m_story.into->Take(m_table);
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

Alignment ToPlace(std::optional<XML::Token> place) {
  constexpr TokenRow<Alignment> kPlaces[] = {
      {tok::center, Alignment::middle}, {tok::right, Alignment::end}, {tok::end, Alignment::end}};
  return Map(kPlaces, place, Alignment::begin);
}

Alignment TableBuilder::FindPlace(uint32_t row) const {
  const Node* own = FindRowProperty(row, w::el::jc);
  return ToPlace(own ? own->Get(w::Jc::val) : m_look.place);
}

void TableBuilder::SetPlace() {
  const Node* visual = m_properties ? m_properties->Child(w::el::bidiVisual) : nullptr;
  m_table.right_to_left = visual && IsOn(*visual);
  m_table.cell_spacing = m_look.spacing;
  if (m_look.spacing > 0) m_table.border = m_look.GetOuterBorder();
  m_table.across = m_look.place || m_grid.rows.empty() ? ToPlace(m_look.place) : FindPlace(0);
  m_table.indent = ToUnits(m_look.indent);
  if (m_table.across != Alignment::begin || m_build.document.settings.mode >= 15 || m_story.cell) return;
  // Up to Word 2010 it is the text that stands at the margin, not the edge.
  const TableLook::Look corner = m_look.Get({0, 0, 1, 1, 0, false});
  m_table.indent -= ToUnits(corner.format.left_margin.value_or(0));
}

// The property of the row itself, or the one that the table's style has for it
const Node* TableBuilder::FindRowProperty(uint32_t row, XML::Name name) const {
  if (const Node* own = FindProperty(*m_grid.rows[row].node, w::el::trPr, name)) return own;
  for (const Node* properties : m_look.ListRowProperties(row))
    if (const Node* found = properties->Child(name)) return found;
  return nullptr;
}

// They get a row of their own.
void TableBuilder::BuildStrays(const std::vector<const Node*>& strays) {
  if (strays.empty()) return;
  auto& row = m_table.Add<Layout::TableRow>();
  auto& cell = row.Add<Layout::TableCell>();
  cell.SetSpans(m_grid.columns, 1);
  const CellText plain;
  Story inside = m_story;
  inside.into = &cell;
  inside.cell = &plain;
  ++inside.depth;
  for (const Node* stray : strays) BuildParagraph(m_build, inside, *stray);
  if (!HasText(row)) m_table.Take(row);
}

void TableBuilder::BuildRow(uint32_t number) {
  const GridRow& source = m_grid.rows[number];
  auto& row = m_table.Add<Layout::TableRow>();
  if (const Node* height = FindRowProperty(number, w::el::trHeight)) {
    constexpr Layout::Unit kHighest = 22 * 72 * 40;  // that Word knows
    const auto rule = height->Get(w::Height::hRule);
    const Layout::Unit stated = std::min(ToUnits(height->Get(w::Height::val).value_or(0)), kHighest);
    row.height = rule == tok::auto_ ? 0 : stated;
    row.is_exact = rule == tok::exact;
  }
  if (const Alignment place = FindPlace(number); place != m_table.across) row.across = place;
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
  const std::vector<TableLook::Look> looks = GetLooks(number);
  uint32_t column = 0;
  for (const GridCell& cell : source.cells) {
    if (cell.column > column) row.Add<Layout::TableCell>().SetSpans(cell.column - column, 1);  // nothing stands there
    column = cell.column + cell.columns;
    if (!cell.goes_on) BuildCell(cell, looks[&cell - source.cells.data()], row);
  }
  // Those that come again on each page never end one.
  row.keeps_with_next =
      !m_story.cell && ((row.is_header && m_build.document.settings.mode >= 15) || KeepsWithNext(row));
  const bool is_alone = std::ranges::all_of(source.cells, [](const GridCell& c) { return c.rows == 1 && !c.goes_on; });
  if (is_on(w::el::hidden) && is_alone && !HasText(row)) m_table.Take(row);
}

// Of each cell that begins in the row. The widest margins above and below count for all of them.
std::vector<TableLook::Look> TableBuilder::GetLooks(uint32_t row) const {
  const std::vector<GridCell>& cells = m_grid.rows[row].cells;
  std::vector<TableLook::Look> looks(cells.size());
  XML::Emu above = 0, below = 0;
  for (uint32_t i = 0; i < cells.size(); ++i) {
    const GridCell& cell = cells[i];
    if (cell.goes_on) continue;
    const CellPlace place{row, cell.column, row + cell.rows, cell.column + cell.columns, i, i + 1 == cells.size()};
    looks[i] =
        m_look.Get(place, cell.node->Child(w::el::tcPr), m_grid.rows[row].exceptions, cell.last->Child(w::el::tcPr));
    above = std::max(above, looks[i].format.top_margin.value_or(0));
    below = std::max(below, looks[i].format.bottom_margin.value_or(0));
  }
  for (TableLook::Look& look : looks) {
    look.format.top_margin = above;
    look.format.bottom_margin = below;
  }
  return looks;
}

bool HasFloat(const Layout::TableCell& cell) {
  const Layout::Element* element = cell.First();
  while (element && element->GetKind() != Layout::Kind::floating_box) element = Layout::NextInTree(*element, cell);
  return element;
}

void TableBuilder::BuildCell(const GridCell& source, const TableLook::Look& look, Layout::TableRow& into) {
  constexpr TokenRow<Alignment> kPlaces[] = {{tok::center, Alignment::middle}, {tok::bottom, Alignment::end}};
  auto& cell = into.Add<Layout::TableCell>();
  cell.SetSpans(source.columns, source.rows);
  cell.border = look.border;
  if (look.format.falling) cell.falling = *look.format.falling;
  if (look.format.rising) cell.rising = *look.format.rising;
  cell.background = look.format.shading.value_or(0);
  cell.down = Map(kPlaces, look.format.vertical, Alignment::begin);
  const Node* keeps_lines = FindProperty(*source.node, w::el::tcPr, w::el::noWrap);
  cell.keeps_lines = keeps_lines && IsOn(*keeps_lines);
  cell.padding[Direction::left] = ToUnits(look.format.left_margin.value_or(0));
  cell.padding[Direction::up] = ToUnits(look.format.top_margin.value_or(0));
  cell.padding[Direction::right] = ToUnits(look.format.right_margin.value_or(0));
  cell.padding[Direction::down] = ToUnits(look.format.bottom_margin.value_or(0));
  Story inside = m_story;
  Layout::Unit width = 0;  // as it was last shown
  for (uint32_t column = source.column; column < source.column + source.columns && column < m_shown.size(); ++column)
    width += m_shown[column];
  inside.into = &AddRoomForText(*source.node, width, source.rows == 1 ? into.height : 0, cell);
  CellText text = look.text;
  if (!text.background && m_story.cell) text.background = m_story.cell->background;  // it shows through
  inside.cell = &text;
  ++inside.depth;
  BuildBlocks(m_build, inside, *source.node);
  if (m_build.document.settings.lifts_text_beside_floats && HasFloat(cell)) cell.down = Alignment::begin;
}

}  // namespace

void BuildTable(WordBuild& build, const Story& story, const Node& table) {
  const TimedSection timed(build.info.timer, SectionTimer::e_tables);
  if (story.depth < kMostTables) return TableBuilder(build, story, table).Build();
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
