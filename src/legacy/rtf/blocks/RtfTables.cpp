/*
 * Turns the flat run of RTF paragraphs, cell ends and row ends into nested table elements. A stack
 * holds one open table for each depth, and asking for the place of a paragraph opens or ends
 * tables until the stack fits. Ended cells wait in their row until its definition comes with the
 * end of the row. Column spans depend on the edges of all rows, so they are written when the table
 * ends.
 */
#include "legacy/rtf/blocks/RtfTables.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "legacy/rtf/format/RtfTableProperties.h"

namespace qox::Legacy {

namespace {

namespace el = XML::w::el;
namespace tok = XML::tok;
using rtf::Cell, rtf::Row;
using XML::Node;

constexpr int kUsualWidth = 1440;   // of cells that nobody defines
constexpr int kFarthest = 1 << 24;  // where an edge may be: sums of these stay numbers

int GetEdge(int place) { return std::clamp(place, -kFarthest, kFarthest); }

// A paragraph with nothing but properties counts as empty too, so a merged cell that holds only
// formatting adds no blank line to its neighbour.
bool IsEmptyParagraph(const Node& block) {
  const Node* first = block.First();
  return block.GetName() == el::p && (!first || (first->GetName() == el::pPr && !first->Next()));
}

}  // namespace

// With nothing open, depth 2 makes a table, row and cell in the story, then the same in that cell,
// and returns the inner cell. What is open already is used again.
const Node& RtfTables::GetPlace(size_t depth) {
  while (m_tables.size() > depth) FinishTable();
  const Node* place = &m_story;
  for (size_t i = 0; i < depth; ++i) {
    if (i == m_tables.size()) m_tables.emplace_back().node = &m_tree.Insert(*place, el::tbl);
    Table& table = m_tables[i];
    if (!table.row) table.row = &m_tree.Insert(*table.node, el::tr);
    if (!table.cell) table.cell = &m_tree.Insert(*table.row, el::tc);
    place = table.cell;
  }
  return *place;
}

// Expects an open cell at this depth, as GetPlace leaves it. Afterwards none is open, so the next
// paragraph begins a new one.
void RtfTables::EndCell(size_t depth) {
  Table& table = m_tables[depth - 1];
  table.cells.push_back(std::exchange(table.cell, nullptr));
}

// A cell that is merged with the left one goes. That one reaches to its edge, and takes what stands in it.
std::vector<RtfTables::Place> RtfTables::PlaceCells(const Table& table, const RtfRow& definition) {
  std::vector<Place> places;
  int right = GetEdge(definition.format.Get(Row::left));
  for (size_t i = 0; i < table.cells.size(); ++i) {
    const bool is_defined = i < definition.cells.size();
    const RtfCellFormat format = is_defined ? definition.cells[i] : RtfCellFormat();
    // Edges rise by at least one, so that no cell has a width of zero or less: 3000 and then 2000
    // become 3000 and 3001.
    right = std::max(GetEdge(is_defined ? format.Get(Cell::right_edge) : right + kUsualWidth), right + 1);
    if (format.Get(Cell::is_merged) && !places.empty()) {
      places.back().right = right;
      for (size_t part = 0; part < e_border_parts; ++part) {
        // The joined cell now ends where this one did, so it takes over whatever this one states
        // of its right border.
        const auto field = static_cast<Cell>(static_cast<size_t>(Cell::right) + part);
        if (format.Has(field)) places.back().format.Set(field, format.Get(field));
      }
      // The blocks have to be copied before the cell is removed with all that is in it.
      for (const Node* block = table.cells[i]->First(); block; block = block->Next())
        if (!IsEmptyParagraph(*block)) m_tree.Copy(*places.back().node, m_tree, *block);
      m_tree.Remove(*table.cells[i]);
    } else {
      places.push_back({table.cells[i], format, right});
    }
  }
  return places;
}

void RtfTables::EndRow(size_t depth, const RtfRow& definition) {
  while (m_tables.size() > depth) FinishTable();
  if (m_tables.size() < depth || !m_tables.back().row) return;
  Table& table = m_tables.back();
  if (table.cell) EndCell(depth);
  // No row has ended yet, so this is the first one, and its definition gives the whole table its
  // look.
  if (table.row_spans.empty()) PutRtfTable(m_tree, *table.node, m_header, definition.format);
  int left = GetEdge(definition.format.Get(Row::left));
  const int first = left;
  table.edges.Add(left);
  std::vector<int> merging;
  for (Place& place : PlaceCells(table, definition)) {
    const XML::Token upper = static_cast<XML::Token>(place.format.Get(Cell::upper));
    // A cell goes on only if one in the row above began or went on with a merge at the same right
    // edge. After merges at 2000 and 4000, 4000 goes on and 3000 doesn't. Edges rise within a row,
    // which keeps the list sorted for the binary search.
    const bool goes_on = upper == tok::continue_ && std::ranges::binary_search(table.merging, place.right);
    if (upper == tok::continue_ && !goes_on) place.format.Unset(Cell::upper);  // there is nothing above
    if (upper == tok::restart || goes_on) merging.push_back(place.right);
    table.cell_spans.push_back(
        {&PutRtfCell(m_tree, *place.node, m_header, place.format, place.right - left), left, place.right});
    left = place.right;
    table.edges.Add(left);
  }
  table.merging = std::move(merging);
  table.row_spans.push_back({&PutRtfRow(m_tree, *table.row, definition.format), first, left});
  table.row = nullptr;
  table.cells.clear();
  if (definition.format.Get(Row::last)) FinishTable();
}

void RtfTables::FinishTable() {
  Table& table = m_tables.back();
  if (table.row) {
    // An empty definition doesn't say that the row is the last, so EndRow leaves the table on the
    // stack, and the second call writes its grid.
    const bool is_row = !table.cells.empty();
    // A row that the file doesn't end has the usual look.
    if (is_row) return EndRow(m_tables.size(), {}), FinishTable();
    MoveOut(table);
  }
  table.edges.Finish();
  if (!table.row_spans.empty()) table.edges.Write(m_tree, *table.node);
  for (const Span& row : table.row_spans) {
    const size_t before = table.edges.CountBefore(row.left), behind = table.edges.CountBehind(row.right);
    if (before) PutNumber(m_tree, *row.properties, el::gridBefore, static_cast<int64_t>(before));
    if (behind) PutNumber(m_tree, *row.properties, el::gridAfter, static_cast<int64_t>(behind));
  }
  // A cell without gridSpan takes one column, so only wider ones need it.
  for (const Span& cell : table.cell_spans)
    if (const size_t columns = table.edges.Count(cell.left, cell.right); columns > 1)
      PutNumber(m_tree, *cell.properties, el::gridSpan, static_cast<int64_t>(columns));
  m_tables.pop_back();
}

// Paragraphs behind the last row may still say that they are in the table. No cell ends there, so they aren't.
void RtfTables::MoveOut(const Table& table) {
  // The blocks go to the cell around this table, or to the story if it is the outermost. A table
  // that never got a row goes as a whole.
  const Node& place = m_tables.size() > 1 ? *m_tables[m_tables.size() - 2].cell : m_story;
  for (const Node* block = table.cell ? table.cell->First() : nullptr; block; block = block->Next())
    m_tree.Copy(place, m_tree, *block);
  m_tree.Remove(table.row_spans.empty() ? *table.node : *table.row);
}

}  // namespace qox::Legacy
