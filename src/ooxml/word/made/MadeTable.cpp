/*
 * Turns a layout table into a Word table, and sets the spans of cells. AddTable writes the table's
 * properties and a guessed column grid, then walks the rows and their slots. A cell that covers
 * several rows has a slot in each of them, but Word wants a cell element in every such row, so
 * only the first gets the content and the others are marked as continued. The content itself comes
 * from the caller's function, and SetSpans also works on cells that have properties already.
 */
#include "ooxml/word/made/MadeTable.h"

#include <algorithm>
#include <numeric>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/w.h"
#include "layout/elements/PlainText.h"
#include "ooxml/word/made/MadeParts.h"
#include "ooxml/word/made/StatedFormat.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using Layout::ColumnWidth;
using Layout::Direction;
using XML::Node;

constexpr XML::Emu kMostWidth = 6 * 914400;  // of a table

constexpr std::pair<Direction, XML::Name> kSides[] = {{Direction::up, w::el::top},
                                                      {Direction::left, w::el::left},
                                                      {Direction::down, w::el::bottom},
                                                      {Direction::right, w::el::right}};

const Node& GetProperties(XML::Tree& tree, const Node& cell) {
  const Node* properties = cell.Child(w::el::tcPr);
  return properties ? *properties : tree.Insert(cell, w::el::tcPr);
}

// An automatic width is written as 0 with its own type. Otherwise 40 percent become 2000, and 72
// points become 1440 twips.
void SetWidth(XML::Tree& tree, const Node& width, const ColumnWidth& value) {
  const bool is_percent = value.kind == ColumnWidth::percent;
  const double factor = is_percent ? 50 : 20;  // fiftieths of a percent, or twips
  const XML::Token type = value.kind == ColumnWidth::automatic ? tok::auto_ : is_percent ? tok::pct : tok::dxa;
  const auto amount = value.kind == ColumnWidth::automatic ? 0 : std::lround(value.value * factor);
  tree.Set(width, w::TblWidth::w, static_cast<int32_t>(amount));
  tree.Set(width, w::TblWidth::type, type);
}

void SetBorder(XML::Tree& tree, const Node& sides, const Layout::BoxBorder& border) {
  for (const auto& [side, name] : kSides)
    if (border[side].IsVisible()) WriteBorder(tree, tree.Insert(sides, name), border[side]);
  // Sides that can't be seen are left out; if none remains, the element goes too.
  if (!sides.First()) tree.Remove(sides);
}

void SetLook(XML::Tree& tree, const Node& properties, const Layout::TableCell& cell, uint32_t paper) {
  if (cell.width.kind != ColumnWidth::automatic) SetWidth(tree, tree.Insert(properties, w::el::tcW), cell.width);
  if (cell.border) SetBorder(tree, tree.Insert(properties, w::el::tcBorders), *cell.border);
  // The cell's own color wins over the table's, and 0 in both means no shading at all.
  if (const uint32_t color = cell.background ? cell.background : paper) {
    const Node& shading = tree.Insert(properties, w::el::shd);
    tree.Set(shading, w::Shd::val, tok::clear);
    tree.Set(shading, w::Shd::fill, StringRef(WriteColor(color)));
  }
  if (cell.down == Layout::Alignment::middle)
    tree.Set(tree.Insert(properties, w::el::vAlign), w::VerticalJc::val, tok::center);
}

// Word fits columns to their content. For programs that don't, this comes near to it.
std::vector<XML::Emu> GuessWidths(const Layout::Table& table) {
  constexpr XML::Emu kLetter = 100'000, kRoom = 250'000;
  std::vector<XML::Emu> widths(std::max(table.CountColumns(), 1u), kRoom);
  for (uint32_t row = 0; row < table.CountRows(); ++row) {
    for (const Layout::Table::Slot& slot : table.GetSlots(row)) {
      size_t letters = 0;
      // Cells over several columns are left out, as their text says nothing about a single column.
      // The longest paragraph counts, not the sum of them: a size of 10 gives 250,000 + 10 *
      // 100,000 = 1,250,000.
      for (const Layout::Element* block = slot.cell->First(); block && slot.columns == 1; block = block->Next())
        if (const auto* paragraph = Layout::As<Layout::Paragraph>(block))
          letters = std::max(letters, Layout::GetPlainText(*paragraph).size());
      widths[slot.column] = std::max(widths[slot.column], kRoom + kLetter * static_cast<XML::Emu>(letters));
    }
  }
  const XML::Emu all = std::accumulate(widths.begin(), widths.end(), XML::Emu{0});
  // Shrinks all columns by the same factor. Widths of 4,250,000 and 2,250,000 exceed the limit of
  // 5,486,400 and become 3,587,261 and 1,899,138.
  if (all > kMostWidth)
    for (XML::Emu& width : widths) width = static_cast<XML::Emu>(double(width) * kMostWidth / double(all));
  return widths;
}

}  // namespace

void SetSpans(XML::Tree& tree, const Node& cell, const Layout::Table::Slot& slot, bool goes_on) {
  const Node& properties = GetProperties(tree, cell);
  // A cell taken over from elsewhere may bring spans of its own, which would contradict the new
  // ones.
  for (const XML::Name name : {w::el::gridSpan, w::el::vMerge})
    if (const Node* old = properties.Child(name)) tree.Remove(*old);
  if (slot.columns > 1)
    tree.Set(tree.Insert(properties, w::el::gridSpan), w::DecimalNumber::val, static_cast<int32_t>(slot.columns));
  if (slot.cell->GetRowSpan() < 2) return;
  const Node& merge = tree.Insert(properties, w::el::vMerge);
  // A merge element without a value means that the cell continues the one above.
  if (!goes_on) tree.Set(merge, w::VMerge::val, tok::restart);
}

void AddTable(XML::Tree& tree, const Node& parent, const Layout::Table& table, const WriteCell& write) {
  const Node& made = tree.Insert(parent, w::el::tbl);
  const Node& properties = tree.Insert(made, w::el::tblPr);
  SetWidth(tree, tree.Insert(properties, w::el::tblW), table.width);
  SetBorder(tree, tree.Insert(properties, w::el::tblBorders), table.border);
  const Node& grid = tree.Insert(made, w::el::tblGrid);
  for (const XML::Emu width : GuessWidths(table)) tree.Set(tree.Insert(grid, w::el::gridCol), w::TblGridCol::w, width);
  uint32_t number = 0;
  // The number has to keep step with the row, since slots are asked for by number.
  for (const Layout::Element* row = table.First(); row; row = row->Next(), ++number) {
    const Node& line = tree.Insert(made, w::el::tr);
    for (const Layout::Table::Slot& slot : table.GetSlots(number)) {
      const Node& cell = tree.Insert(line, w::el::tc);
      const bool goes_on = slot.first_row != number;
      // Comes before the content, because it creates the cell's properties, and these must stand
      // first in a cell.
      SetSpans(tree, cell, slot, goes_on);
      SetLook(tree, GetProperties(tree, cell), *slot.cell, table.background);
      // The caller's function has to leave a paragraph in the cell, which Word requires; only
      // continued cells get an empty one here.
      if (!goes_on) write(*slot.cell, cell);
      if (goes_on) tree.Insert(cell, w::el::p);
    }
    // Word wants at least one cell in each row, so a row without slots gets an empty one.
    if (!line.First()) tree.Insert(tree.Insert(line, w::el::tc), w::el::p);
  }
}

}  // namespace qox::OOXML
