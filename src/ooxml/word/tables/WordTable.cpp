// Tables. First they become a plain grid, in which merged cells are one; then the layout's table is made in one pass.
#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "layout/elements/SharedStyles.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/word/tables/MergedSides.h"
#include "ooxml/word/tables/TableLook.h"
#include "ooxml/word/tables/TableWidths.h"
#include "ooxml/word/tables/TurnedCell.h"
#include "ooxml/word/text/FrameProperties.h"
#include "ooxml/word/text/WordFrames.h"
#include "ooxml/word/text/WordRuns.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using Layout::Alignment;
using Layout::Direction;
using XML::Node;

constexpr double kTwipsPerPoint = 20, kWidestTwips = 31680;  // 22 inches, as Word has it
constexpr int kMostTables = 50;  // in each other; the text of deeper ones goes into the last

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

// The one that was built last, unless it has a place of its own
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
        m_grid(ReadTableGrid(build, node)),
        m_properties(node.Child(w::el::tblPr)),
        m_look(build.document, m_properties,
               {static_cast<uint32_t>(m_grid.rows.size()), m_grid.columns, CountHeaderRows(m_grid)}),
        m_table(story.into->Add<Layout::Table>()),
        m_shown(SetWidths(build, node, m_grid, m_table)) {}

  void Build() {
    const LastTable last = m_build.Part<LastTable>();  // before those in its cells
    SetPlace();
    const std::vector<DataItem> outer_items = GetDataItems(m_build);
    for (uint32_t row = 0; row < m_grid.rows.size(); ++row) {
      TakeBookmarks(m_grid.rows[row].bookmarks);
      BuildStrays(m_grid.rows[row].strays);
      BuildRow(row);
    }
    GetDataItems(m_build) = outer_items;
    if (m_has_same_rows) PartSideLines(m_grid, m_look, m_table);
    const bool has_place = TakePlace();
    if (!has_place) WidenByMargins();
    if (m_grid.rows.empty())
      m_story.into->Take(m_table);
    else
      JoinAbove(last, has_place);
    TakeBookmarks(m_grid.bookmarks);
    for (const Node* stray : m_grid.strays) BuildParagraph(m_build, m_story, *stray);
  }

private:
  bool TakePlace();
  void WidenByMargins();
  const Node* FindFrame() const;
  void JoinAbove(const LastTable& last, bool has_place);
  void SetPlace();
  Alignment FindPlace(uint32_t row) const;
  void TakeBookmarks(const std::vector<const Node*>& marks);
  void BuildStrays(const std::vector<const Node*>& strays);
  Layout::Unit GetShift(const GridRow& row) const;
  void BuildRow(uint32_t number);
  void SetRowFormat(uint32_t number, Layout::TableRow& row) const;
  const Node* FindRowProperty(uint32_t row, XML::Name name) const;
  bool IsRowOn(uint32_t row, XML::Name name) const;
  std::vector<TableLook::Look> GetLooks(uint32_t row) const;
  void BuildCell(const GridCell& cell, const TableLook::Look& look, Layout::TableRow& into);

  WordBuild& m_build;
  const Story& m_story;
  const Node& m_node;
  const TableGrid m_grid;
  const Node* m_properties;
  const TableLook m_look;
  Layout::Table& m_table;
  const std::vector<Layout::Unit> m_shown;  // widths of columns
  bool m_has_same_rows = true;              // the table, as the grid
};

// Whether the table states a place of its own. In cells it stands in the text all the same, as that place would count
// from there.
bool TableBuilder::TakePlace() {
  const Node* place = Descend(m_properties, w::el::tblpPr);
  if (place && m_story.cell) return true;
  const Node* frame = place ? place : FindFrame();
  if (!frame) return false;
  m_table.indent = 0;
  if (!place) m_table.across = Alignment::begin;
  if (place && m_table.width.kind == Layout::ColumnWidth::percent) m_table.width.value = 100;  // of its box
  SetFrame(m_build, m_table, *frame);
  return true;
}

// Up to Word 2010 the text of a table with a share of the page ends where the share does, not its edges.
void TableBuilder::WidenByMargins() {
  const bool has_widths = std::ranges::any_of(m_table.widths, [](const auto& width) { return width.value > 0; });
  if (m_build.document.settings.mode >= 15 || m_story.cell || m_build.flow.GetBody().columns.count > 1 || !has_widths ||
      m_table.width.kind != Layout::ColumnWidth::percent || Descend(m_properties, w::el::tblInd))
    return;
  const CellFormat corner = m_look.Get({0, 0, 1, 1, 0, false}).format;
  m_table.beyond_room = ToUnits(corner.left_margin.value_or(0) + corner.right_margin.value_or(0));
}

// A table stands in the frame that its paragraphs name. One that only some of them name stands in their cell.
const Node* TableBuilder::FindFrame() const {
  if (m_story.cell || m_grid.rows.empty() || m_grid.rows[0].cells.empty()) return nullptr;
  const Node* found = nullptr;
  for (XML::Walk walk(*m_grid.rows[0].cells[0].node); const Node* paragraph = walk.Next();) {
    if (paragraph->GetName() != w::el::p) continue;
    const Node* frame = Descend(paragraph, w::el::pPr, w::el::framePr);
    if (!frame || !ReadFrame(m_build.document.styles, *frame).IsPositioned()) return nullptr;
    if (!found) found = frame;
  }
  return found;
}

// Tables of one style and form with nothing between them are one for their readers.
void TableBuilder::JoinAbove(const LastTable& last, bool has_place) {
  const auto key = [](const Layout::Table& table) {
    return std::tie(table.widths, table.width, table.beyond_room, table.indent, table.across, table.right_to_left,
                    table.cell_spacing);
  };
  const Node* named = Descend(m_properties, w::el::tblStyle);
  const StringRef style = named ? named->Get(w::String::val).value_or(StringRef()) : StringRef();
  auto* above = Layout::As<Layout::Table>(m_table.Previous());
  if (has_place || !above || above->GetSerial() != last.serial || style != last.style || key(*above) != key(m_table)) {
    m_build.Part<LastTable>() = {has_place ? 0 : m_table.GetSerial(), style};
    return;
  }
  m_build.Part<LastTable>() = last;
  while (Layout::Element* row = m_table.First()) above->Insert(m_table.Take(*row));
  m_story.into->Take(m_table);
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
  m_table.right_to_left = IsOn(m_properties, w::el::bidiVisual);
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
  if (const Node* own = Descend(m_grid.rows[row].node, w::el::trPr, name)) return own;
  for (const Node* properties : m_look.ListRowProperties(row))
    if (const Node* found = properties->Child(name)) return found;
  return nullptr;
}

// Bookmarks between rows or cells belong to the next text.
void TableBuilder::TakeBookmarks(const std::vector<const Node*>& marks) {
  std::vector<const Node*>& waiting = m_build.Part<WaitingBookmarks>().marks;
  waiting.insert(waiting.end(), marks.begin(), marks.end());
}

// They get a row of their own.
void TableBuilder::BuildStrays(const std::vector<const Node*>& strays) {
  if (strays.empty()) return;
  auto& row = m_table.Add<Layout::TableRow>();
  auto& cell = row.Add<Layout::TableCell>();
  cell.SetSpans(std::max(m_grid.columns, 1u), 1);  // rows may have no cells
  const CellText plain;
  Story inside = m_story;
  inside.into = &cell;
  inside.cell = &plain;
  ++inside.depth;
  for (const Node* stray : strays) BuildParagraph(m_build, inside, *stray);
  if (HasText(row))
    m_has_same_rows = false;
  else
    m_table.Take(row);
}

bool TableBuilder::IsRowOn(uint32_t row, XML::Name name) const {
  const Node* property = FindRowProperty(row, name);
  return property && IsOn(*property);
}

void TableBuilder::SetRowFormat(uint32_t number, Layout::TableRow& row) const {
  if (const Node* height = FindRowProperty(number, w::el::trHeight)) {
    constexpr Layout::Unit kHighest = 22 * 72 * 40;  // that Word knows
    const auto rule = height->Get(w::Height::hRule);
    const Layout::Unit stated = std::min(ToUnits(height->Get(w::Height::val).value_or(0)), kHighest);
    row.height = rule == tok::auto_ ? 0 : stated;
    row.is_exact = rule == tok::exact;
  }
  if (const Alignment place = FindPlace(number); place != m_table.across) row.across = place;
  const auto* above = Layout::As<Layout::TableRow>(row.Previous());
  const bool goes_on = std::ranges::any_of(m_grid.rows[number].cells, &GridCell::goes_on);
  row.is_header = IsRowOn(number, w::el::tblHeader) || (goes_on && above && above->is_header);
  row.keeps_together = IsRowOn(number, w::el::cantSplit);
}

// Rows may say how wide the room before their first cell is. Columns of unknown widths stay where they are.
Layout::Unit TableBuilder::GetShift(const GridRow& row) const {
  const Node* room = Descend(row.node, w::el::trPr, w::el::wBefore);
  const auto type = room ? room->Get(w::TblWidth::type) : std::nullopt;
  const std::optional<double> width = room ? room->Get(w::TblWidth::w) : std::nullopt;
  if (!width || (type && type != tok::dxa) || row.cells.empty() || row.cells[0].column > m_shown.size()) return 0;
  const std::span before(m_shown.data(), row.cells[0].column);
  if (before.empty() || std::ranges::count(before, 0)) return 0;
  int64_t columns = 0;
  for (const Layout::Unit column : before) columns += column;
  const Layout::Unit stated = Layout::ToUnits({std::clamp(*width, 0.0, kWidestTwips) / kTwipsPerPoint});
  return stated - static_cast<Layout::Unit>(std::min<int64_t>(columns, Layout::kMostUnits));
}

void TableBuilder::BuildRow(uint32_t number) {
  const GridRow& source = m_grid.rows[number];
  auto& row = m_table.Add<Layout::TableRow>();
  SetRowFormat(number, row);
  GetDataItems(m_build) = source.items;
  if (!source.items.empty()) ForgetBoundControls(m_build, *source.node);
  const std::vector<TableLook::Look> looks = GetLooks(number);
  row.shift = GetShift(source);
  uint32_t column = 0;
  for (const GridCell& cell : source.cells) {
    if (cell.column > column) row.Add<Layout::TableCell>().SetSpans(cell.column - column, 1);  // nothing stands there
    column = cell.column + cell.columns;
    if (!cell.goes_on) BuildCell(cell, looks[&cell - source.cells.data()], row);
  }
  // Rows that come again on each page never stand at the end of one.
  row.keeps_with_next =
      !m_story.cell && ((row.is_header && m_build.document.settings.mode >= 15) || KeepsWithNext(row));
  const bool is_alone = std::ranges::all_of(source.cells, [](const GridCell& c) { return c.rows == 1 && !c.goes_on; });
  if (is_alone && IsRowOn(number, w::el::hidden) && !HasText(row)) {
    m_table.Take(row);
    m_has_same_rows = false;
  }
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

void SetCellFormat(const Node& node, const TableLook::Look& look, Layout::TableCell& cell) {
  constexpr TokenRow<Alignment> kPlaces[] = {{tok::center, Alignment::middle}, {tok::bottom, Alignment::end}};
  const CellFormat& format = look.format;
  cell.border = look.border;
  if (format.falling) cell.falling = *format.falling;
  if (format.rising) cell.rising = *format.rising;
  cell.background = format.shading.value_or(0);
  cell.down = Map(kPlaces, format.vertical, Alignment::begin);
  cell.keeps_lines = IsOn(&node, w::el::tcPr, w::el::noWrap);
  cell.padding[Direction::left] = ToUnits(format.left_margin.value_or(0));
  cell.padding[Direction::up] = ToUnits(format.top_margin.value_or(0));
  cell.padding[Direction::right] = ToUnits(format.right_margin.value_or(0));
  cell.padding[Direction::down] = ToUnits(format.bottom_margin.value_or(0));
}

void TableBuilder::BuildCell(const GridCell& source, const TableLook::Look& look, Layout::TableRow& into) {
  auto& cell = into.Add<Layout::TableCell>();
  cell.SetSpans(source.columns, source.rows);
  SetCellFormat(*source.node, look, cell);
  Layout::Unit width = 0;  // as it was last shown
  for (uint32_t column = source.column; column < source.column + source.columns && column < m_shown.size(); ++column)
    width = std::min(width + m_shown[column], Layout::kMostUnits);
  CellText text = look.text;
  if (!text.background && m_story.cell) text.background = m_story.cell->background;  // it shows through
  Story inside = m_story;
  inside.into = &AddRoomForText(*source.node, width, source.rows == 1 ? into.height : 0, cell);
  inside.cell = &text;
  ++inside.depth;
  BuildBlocks(m_build, inside, *source.node);
  if (auto* last = Layout::As<Layout::Paragraph>(inside.into->Last()))
    m_build.Part<Layout::SharedStyles>().Share(*last);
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
