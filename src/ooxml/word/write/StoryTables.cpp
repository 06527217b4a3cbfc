// Part of TextStory.h: tables of the source, whose rows may have been repeated, filled or removed.
#include <algorithm>

#include "io/schema/office/w.h"
#include "ooxml/word/made/MadeTable.h"
#include "ooxml/word/write/TextStory.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
using Layout::Element;
using XML::Node;

// Whether the data have merged cells that stand in the row
bool HasOwnSpans(const Layout::Table& table, uint32_t row, const SourceTree& source) {
  // Slots include cells that began in a row above, so rows further down in a merged cell are found
  // as well, not just its first.
  return std::ranges::any_of(table.GetSlots(row), [&](const Layout::Table::Slot& slot) {
    const SourceTree::Place* place = source.Find(*slot.cell);
    const auto spans = source.spans.find(place ? place->first : nullptr);
    // Columns come first in the pair, then rows. A cell that was (1, 1) in the source and now
    // covers three rows has (1, 3), so the row goes to WriteSlots.
    return spans != source.spans.end() &&
           spans->second != std::pair(slot.cell->GetColumnSpan(), slot.cell->GetRowSpan());
  });
}

}  // namespace

void TextStory::WriteTable(const Layout::Table& table, const Node& node, const Node& into) {
  const Node& made = m_copies.Open(into, node);
  const auto copy_strays = [&](const Node& before, const Node* end, const Node& parent) {
    const auto found = m_source.strays.find(&before);
    const Node* stray = found == m_source.strays.end() ? nullptr : found->second;
    for (; stray && stray != end; stray = stray->Next()) m_copies.Copy(parent, *stray);
  };
  OpenWrappers wrappers(m_source, m_copies, made);
  uint32_t number = 0;
  // The number goes up for rows without a place too, since it has to match the table's own count
  // when slots are asked for.
  for (const Element* row = table.First(); row; row = row->Next(), ++number) {
    const SourceTree::Place* place = m_source.Find(*row);
    if (!place) continue;
    const Node& parent = wrappers.Open(*place);
    // Strays go before the row and into the same parent, up to the row itself. A repeated row gets
    // them with each copy.
    copy_strays(*place->first, place->first, parent);
    const Node& line = m_copies.Open(parent, *place->first);
    const Element* cell = Layout::AsNode(row)->First();
    if (HasOwnSpans(table, number, m_source))
      WriteSlots(table, number, line);
    else
      WriteCells(cell, *place->first, line);
  }
  // What follows the last row is filed under the table's node; without an end it is copied up to
  // the last sibling.
  copy_strays(node, nullptr, made);
}

// The cells that are elements stand among others, which go on from the row above.
void TextStory::WriteCells(const Element*& cell, const Node& from, const Node& into) {
  for (const Node* node = from.First(); node; node = node->Next()) {
    if (IsProperties(*node)) continue;
    const SourceTree::Place* place = cell ? m_source.Find(*cell) : nullptr;
    if (IsWrapper(*node)) {
      WriteCells(cell, *node, m_copies.Open(into, *node));
    } else if (place && place->first == node) {
      WriteCell(*cell, *node, m_copies.Open(into, *node));
      cell = cell->Next();
    } else {
      m_copies.Copy(into, *node);
    }
  }
}

void TextStory::WriteCell(const Element& cell, const Node& node, const Node& made) {
  WriteBlocks(*Layout::AsNode(&cell), made);
  EndWithParagraph(made, node);
}

// Of rows whose cells have been merged by the data
void TextStory::WriteSlots(const Layout::Table& table, uint32_t row, const Node& into) {
  XML::Tree& tree = m_copies.GetTree();
  for (const Layout::Table::Slot& slot : table.GetSlots(row)) {
    const SourceTree::Place* place = m_source.Find(*slot.cell);
    if (!place) continue;
    // A cell that starts in row 2 and spans three rows goes on in rows 3 and 4.
    const bool goes_on = slot.first_row != row;
    // Cells go straight into the row here; wrappers that stood around them are not opened.
    const Node& made = m_copies.Open(into, *place->first);
    SetSpans(tree, made, slot, goes_on);
    // The content is written in the first row only, but a cell needs a paragraph in the others as
    // well.
    if (goes_on)
      tree.Insert(made, w::el::p);
    else
      WriteCell(*slot.cell, *place->first, made);
  }
}

}  // namespace qox::OOXML
