/*
 * Lays out a table of a slide as a Layout::Table with fixed column widths. TableBuilder first
 * settles rows and columns, then goes through the grid from the top left, skips places that
 * earlier cells reach over, and builds one layout cell for each place left. A cell begins with the
 * look that SlideTableLook finds for its place; its own properties then override fill, lines and
 * margins, and its text goes into a box inside. Rows must be built from top to bottom, since
 * m_covered_until carries the spans downwards.
 */
#include "ooxml/slide/tables/SlideTable.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "layout/elements/tables/Table.h"
#include "ooxml/drawing/objects/ShapeForm.h"
#include "ooxml/drawing/objects/ShapeLook.h"
#include "ooxml/drawing/text/FlowTextBody.h"
#include "ooxml/slide/tables/SlideTableLook.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/word/text/TurnedText.h"

namespace qox::Slides {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;
using Layout::Direction;
using Layout::Unit;
using OOXML::ToUnits;
using XML::Node;

std::vector<const Node*> ListChildren(const Node& parent, XML::Name name) {
  std::vector<const Node*> children;
  for (XML::Walk walk(parent); const Node* child = walk.Next();)
    if (child->GetName() == name) children.push_back(child);
  return children;
}

// Without a grid, the columns of the first row share the room.
std::vector<Unit> ReadColumns(const Node& table, const std::vector<const Node*>& rows, Unit room) {
  std::vector<Unit> widths;
  // A grid column without a width, or with none above zero, still gets one unit.
  if (const Node* grid = table.Child(a::el::tblGrid))
    for (const Node* column : ListChildren(*grid, a::el::gridCol))
      widths.push_back(std::max(ToUnits(column->Get(a::TableCol::w).value_or(0)), 1));
  if (!widths.empty() || rows.empty()) return widths;
  // With a room of 900 units and three cells in the first row, each column gets 300. Counting at
  // least one cell keeps the division valid for an empty row.
  const size_t count = std::max<size_t>(ListChildren(*rows.front(), a::el::tc).size(), 1);
  return std::vector(count, std::max(room / static_cast<Unit>(count), 1));
}

// Each place of the grid has a cell, also where the file has none.
std::vector<const Node*> ListRows(const Node& table) {
  // Bounds the work for huge grids: with 20 columns, no more than 5000 rows are kept. Rows behind
  // that are dropped, but the first one stays however many columns there are.
  constexpr size_t kMostCells = 100'000;
  std::vector<const Node*> rows = ListChildren(table, a::el::tr);
  const Node* grid = table.Child(a::el::tblGrid);
  // The larger of both counts is taken, so that a short grid does not hide how many cells the
  // first row has.
  const size_t columns = std::max(grid ? ListChildren(*grid, a::el::gridCol).size() : 0,
                                  rows.empty() ? 1 : ListChildren(*rows.front(), a::el::tc).size());
  rows.resize(std::min(rows.size(), std::max<size_t>(kMostCells / std::max<size_t>(columns, 1), 1)));
  return rows;
}

class TableBuilder {
public:
  TableBuilder(const OOXML::DrawingObject& table, const SlideTableStyles& styles, const OOXML::iDrawingHost& host,
               Unit room)
      : m_object(table),
        m_host(host),
        m_colors(host.GetColors()),
        m_rows(ListRows(*table.table)),
        m_columns(ReadColumns(*table.table, m_rows, room)),
        m_look(table.table->Child(a::el::tblPr), *table.part, styles, m_colors, CountRows(), CountColumns()),
        m_covered_until(m_columns.size()) {}

  void Build(Layout::Box& into) {
    if (m_rows.empty() || m_columns.empty()) return;
    auto& table = into.Add<Layout::Table>();
    const Node* properties = m_object.table->Child(a::el::tblPr);
    table.right_to_left = properties && properties->Get(a::TableProperties::rtl).value_or(false);
    // The box becomes as wide as its columns together, whatever the width of the canvas.
    for (const Unit width : m_columns) {
      table.widths.push_back({Layout::ColumnWidth::fixed, Layout::ToPoints(width)});
      into.width += width;
    }
    for (uint32_t row = 0; row < CountRows(); ++row) BuildRow(row, table.Add<Layout::TableRow>());
  }

private:
  uint32_t CountRows() const { return static_cast<uint32_t>(m_rows.size()); }
  uint32_t CountColumns() const { return static_cast<uint32_t>(m_columns.size()); }

  // Cells below others are in the file, too, but nobody sees them. Those beyond the grid have no place.
  void BuildRow(uint32_t row, Layout::TableRow& into) {
    const std::vector<const Node*> cells = ListChildren(*m_rows[row], a::el::tc);
    // The height from the file, not below zero; GetSize starts from it, too.
    into.height = std::max(ToUnits(m_rows[row]->Get(a::TableRow::h).value_or(0)), 0);
    for (uint32_t column = 0; column < CountColumns(); ++column) {
      // A cell in row 0 that spans two rows sets the entries of its columns to 2. Row 1 skips
      // them, as 2 > 1, and row 2 fills them again. The same test skips the places to the right of
      // a wide cell within its own row.
      if (m_covered_until[column] > row) continue;
      // Cells are taken by their column, not counted on from the last one built, because the file
      // also lists those that are covered. Null stands for a place that the file leaves out; it
      // still gets a cell with the look of the style.
      const Node* cell = column < cells.size() ? cells[column] : nullptr;
      const TablePlace place = FindPlace(cell, row, column);
      for (uint32_t i = column; i <= place.last_column; ++i) m_covered_until[i] = place.last_row + 1;
      auto& built = into.Add<Layout::TableCell>();
      built.SetSpans(place.last_column - column + 1, place.last_row - row + 1);
      BuildCell(cell, place, into.height, built);
    }
  }

  // Cuts the spans so that a cell stays within the grid and off its neighbours. Spans that are
  // missing, zero or negative count as 1.
  TablePlace FindPlace(const Node* cell, uint32_t row, uint32_t column) const {
    const auto get = [cell](auto span) {
      return static_cast<uint32_t>(std::max(cell ? cell->Get(span).value_or(1) : 1, 1));
    };
    // In a grid of four columns, a cell in column 2 with a gridSpan of 5 gets min(5, 4 - 2) = 2
    // columns.
    const uint32_t columns = std::min(get(a::TableCell::gridSpan), CountColumns() - column),
                   rows = std::min(get(a::TableCell::rowSpan), CountRows() - row);
    // Stops before a column that a cell from a row above still reaches into; otherwise two cells
    // would claim the same place.
    uint32_t last = column;
    while (last + 1 < column + columns && m_covered_until[last + 1] <= row) ++last;
    return {row, column, row + rows - 1, last};
  }

  // The steps depend on each other: the look of the style comes first so that SetProperties can
  // override it, and the padding and alignment set there are what AddRoom and SpreadFill use and
  // partly move into the inner box.
  void BuildCell(const Node* cell, const TablePlace& place, Unit height, Layout::TableCell& into) {
    const CellLook& look = m_look.Get(place);
    into.background = look.background;
    into.border = look.border;
    const Node* properties = cell ? cell->Child(a::el::tcPr) : nullptr;
    SetProperties(properties, into);
    const Node* text = cell ? cell->Child(a::el::txBody) : nullptr;
    if (!text) return;
    // What the style says of texts goes in as the usual format of the text body, together with the
    // bases that the object brings.
    OOXML::UsualText usual{.format = look.text, .bases = m_object.text_bases};
    if (properties && properties->Get(a::TableCellProperties::anchorCtr).value_or(false)) {
      usual.alignment = tok::ctr;
      into.down = Layout::Alignment::middle;
    }
    const Layout::Vec size = GetSize(place, height);
    Layout::Box& room = AddRoom(properties, size, into);
    BuildTextBody(*text, *m_object.part, usual, m_host, room);
    // Only a box that lies directly in the cell takes such a fill. With turned text, the cell
    // keeps the plain colour that SetProperties gave it.
    if (properties && room.Parent() == &into) SpreadFill(*properties, size, into, room);
  }

  void SetProperties(const Node* properties, Layout::TableCell& into) const {
    using Cell = a::TableCellProperties;
    // A tenth of an inch at the sides and half of that above and below, for margins that the cell
    // does not state.
    constexpr XML::Emu kAcross = 91440, kDown = 45720;
    const auto get = [properties](auto margin, XML::Emu otherwise) {
      return std::max(ToUnits(properties ? properties->Get(margin).value_or(otherwise) : otherwise), 0);
    };
    into.padding = {
        {get(Cell::marL, kAcross), get(Cell::marT, kDown), get(Cell::marR, kAcross), get(Cell::marB, kDown)}};
    if (!properties) return;
    const auto anchor = properties->Get(Cell::anchor);
    into.down = anchor == tok::ctr ? Layout::Alignment::middle
                : anchor == tok::b ? Layout::Alignment::end
                                   : Layout::Alignment::begin;
    // Whatever the kind of fill, the cell gets a single colour here; SpreadFill may draw the full
    // one over it later.
    if (const auto fill = OOXML::FindFill(*properties, m_object.part)) into.background = GetPlainColor(*fill, m_colors);
    constexpr std::pair<XML::Name, Direction> kSides[] = {{a::el::lnL, Direction::left},
                                                          {a::el::lnT, Direction::up},
                                                          {a::el::lnR, Direction::right},
                                                          {a::el::lnB, Direction::down}};
    for (const auto& [name, side] : kSides)
      if (const Node* line = properties->Child(name))
        SetLine(OOXML::ReadOutline(*line, m_object.part), into.border.Own()[side]);
  }

  // Lines without a colour keep that of the table's style.
  void SetLine(const OOXML::FlowOutline& line, Layout::Border& border) const {
    // A line with a fill replaces that of the style completely, its width included. One with a
    // width alone makes the style's line thicker or thinner, but only if that line can be seen,
    // that is, if its alpha is not zero.
    if (line.fill)
      border = MakeBorder(line, m_colors);
    else if (line.width && border.color >> 24)
      border.thickness = ToUnits(*line.width);
  }

  // Gradients, patterns and pictures lie below the text, in a box as large as the cell.
  void SpreadFill(const Node& properties, Layout::Vec size, Layout::TableCell& cell, Layout::Box& box) const {
    OOXML::DrawingObject area;
    area.look.fill = OOXML::FindFill(properties, m_object.part);
    const auto& fill = area.look.fill;
    // No fill and plain colours need no shape: the background of the cell does for them.
    if (!fill || std::holds_alternative<OOXML::FlowNoFill>(*fill) ||
        std::holds_alternative<OOXML::FlowSolidFill>(*fill))
      return;
    const OOXML::ShapeLook look = MakeLook(area, {&*fill, m_colors}, size);
    const auto outline = FindForm(area).GetOutline({Layout::ToPoints(size.x), Layout::ToPoints(size.y)});
    // The shapes are captured by value, as the box draws them long after this method has returned.
    box.draw_shapes = [shapes = Draw(outline, look.shape)](Layout::Vec) { return shapes; };
    box.height = size.y;
    // The padding moves from the cell to the box, so that the box covers the whole cell and the
    // text still keeps its distance. The alignment moves along, because the box is now as high as
    // the cell and the text has to be placed within it.
    box.padding = std::exchange(cell.padding, {});
    box.down = std::exchange(cell.down, Layout::Alignment::begin);
  }

  // The size comes from the stated widths and heights, before any text has made a row higher.
  // `height` is that of the first row: with 300 there and two more spanned rows of 200 each, the
  // result is 700 high.
  Layout::Vec GetSize(const TablePlace& place, Unit height) const {
    Unit width = 0;
    for (uint32_t i = place.column; i <= place.last_column; ++i) width += m_columns[i];
    for (uint32_t i = place.row + 1; i <= place.last_row; ++i)
      height += std::max(ToUnits(m_rows[i]->Get(a::TableRow::h).value_or(0)), 0);
    return {width, height};
  }

  // A box in the cell, or a turned one
  static Layout::Box& AddRoom(const Node* properties, Layout::Vec whole, Layout::TableCell& cell) {
    const auto direction = properties ? properties->Get(a::TableCellProperties::vert) : std::nullopt;
    if (direction != tok::vert && direction != tok::vert270) return cell.Add<Layout::Box>();
    // A turned box needs its size in advance: what the margins leave of the cell, and at least one
    // unit each way.
    const Layout::Vec size{std::max(whole.x - cell.padding[Direction::left] - cell.padding[Direction::right], 1),
                           std::max(whole.y - cell.padding[Direction::up] - cell.padding[Direction::down], 1)};
    Layout::Box& box = OOXML::AddTurnedBox(cell, size, direction == tok::vert ? OOXML::Turn::down : OOXML::Turn::up);
    // The alignment has to work along the turned text, so the box takes it over and the cell goes
    // back to the beginning.
    box.down = std::exchange(cell.down, Layout::Alignment::begin);
    return box;
  }

  const OOXML::DrawingObject& m_object;
  const OOXML::iDrawingHost& m_host;
  const OOXML::ColorContext m_colors;
  // Members are constructed in this order, and it matters: m_columns reads m_rows, and m_look and
  // m_covered_until need the counts of both.
  const std::vector<const Node*> m_rows;
  const std::vector<Unit> m_columns;
  SlideTableLook m_look;
  std::vector<uint32_t> m_covered_until;  // the row behind the last cell, column by column
};

}  // namespace

void BuildSlideTable(const OOXML::DrawingObject& table, const SlideTableStyles& styles, const OOXML::iDrawingHost& host,
                     Layout::Canvas& into) {
  auto& figure = into.Add<Layout::Figure>();
  figure.size = into.size;
  auto& box = figure.Add<Layout::Box>();
  box.excess = Layout::Excess::is_seen;
  TableBuilder(table, styles, host, into.size.x).Build(box);
}

}  // namespace qox::Slides
