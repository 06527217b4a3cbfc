/*
 * Turns rows and cells into a grid that tells which cell covers which columns of a row. It grows
 * on demand: queries go through GetGrid, which adds rows until there are enough, each built from
 * the one above it. The first m_known rows are valid. Changes only lower that number, and the next
 * query drops the outdated rows and builds them anew.
 */
#include "layout/elements/tables/Table.h"

#include <algorithm>

#include "base/core/Exception.h"

namespace qox::Layout {
namespace {

constexpr uint32_t kMostColumns = 16384;

Table* GetTable(const TableRow* row) { return row ? As<Table>(row->Parent()) : nullptr; }

}  // namespace

void TableCell::SetSpans(uint32_t columns, uint32_t rows) {
  QOX_REQUIRE(columns > 0 && columns <= kMostColumns && rows > 0, "The span of the cell is out of range");
  m_columns = columns;
  m_rows = rows;
  TableRow* row = As<TableRow>(Parent());
  if (row) row->ChildrenChanged(this);
}

void TableRow::ChildrenChanged(const Element*) {
  // A row that was never counted has kUnknown as its index, the highest number, which leaves
  // m_known as it is.
  if (Table* table = GetTable(this)) table->ForgetFrom(m_index);
}

void Table::ChildrenChanged(const Element* behind) {
  const uint32_t index = behind ? static_cast<const TableRow*>(behind)->m_index : 0;
  // The row in front stays right, so forgetting starts behind it. If it was never counted, those
  // behind it weren't either.
  if (index != TableRow::kUnknown) ForgetFrom(behind ? index + 1 : 0);
}

const std::deque<Table::GridRow>& Table::GetGrid(uint32_t rows) const {
  // Outdated rows go first, since they may point to elements that are gone.
  m_grid.erase(m_grid.begin() + m_known, m_grid.end());
  Element* next = m_grid.empty() ? First() : m_grid.back().row->Next();
  for (; next && m_grid.size() < rows; next = next->Next()) AddToGrid(*As<TableRow>(next));
  // Set last: if AddToGrid raises an error, the rows added in this call count as unknown and are
  // dropped next time.
  m_known = static_cast<uint32_t>(m_grid.size());
  return m_grid;
}

// Cells from above that reach down to this row stay where they are; its own take the gaps.
void Table::AddToGrid(TableRow& row) const {
  const auto index = static_cast<uint32_t>(m_grid.size());
  // A cell from row 0 with a row span of 3 is still there in row 2, as 3 > 2, but not in row 3.
  std::vector<Slot> above, slots;
  if (index > 0)
    std::ranges::copy_if(m_grid.back().slots, std::back_inserter(above),
                         [&](const Slot& slot) { return slot.cell->GetRowSpan() > index - slot.first_row; });
  uint32_t column = 0;
  auto next = above.begin();
  const auto pass_above = [&] {
    for (; next != above.end() && next->column == column; ++next) {
      slots.push_back(*next);
      column += next->columns;
    }
  };
  for (Element* child = row.First(); child; child = child->Next()) {
    pass_above();
    TableCell& cell = *As<TableCell>(child);
    // A wide cell is cut where one from above begins: with a span of 3 in column 1 and the next
    // one from above in column 2, it gets one column.
    const uint32_t room = next != above.end() ? next->column - column : UINT32_MAX;
    slots.push_back({&cell, column, std::min(cell.GetColumnSpan(), room), index});
    column += slots.back().columns;
  }
  for (; next != above.end(); ++next) {
    slots.push_back(*next);
    column = next->column + next->columns;
  }
  QOX_REQUIRE(column <= kMostColumns, "The table has too many columns");
  row.m_index = index;
  m_grid.push_back({&row, std::max(column, index ? m_grid.back().columns : 0), std::move(slots)});
}

uint32_t Table::CountRows() const { return static_cast<uint32_t>(GetGrid().size()); }
uint32_t Table::CountColumns() const { return GetGrid().empty() ? 0 : m_grid.back().columns; }
TableRow& Table::GetRow(uint32_t row) const { return *GetGrid(row + 1)[row].row; }
const std::vector<Table::Slot>& Table::GetSlots(uint32_t row) const { return GetGrid(row + 1)[row].slots; }

const Table::Slot* Table::FindSlot(uint32_t column, uint32_t row) const {
  if (row >= GetGrid(row + 1).size()) return nullptr;
  const std::vector<Slot>& slots = GetSlots(row);
  // Finds the first slot that begins behind the column; only the one in front of it can cover the
  // column.
  const auto behind = std::ranges::upper_bound(slots, column, {}, &Slot::column);
  if (behind == slots.begin()) return nullptr;
  const Slot& slot = behind[-1];
  return column < slot.column + slot.columns ? &slot : nullptr;
}

const Table::Slot& Table::GetSlot(const TableCell& cell) const {
  const std::vector<Slot>& slots = GetSlots(GetIndex(*As<TableRow>(cell.Parent())));
  return *std::ranges::find(slots, &cell, &Slot::cell);
}

uint32_t Table::GetEndRow(const Slot& slot) const {
  const uint32_t rows = slot.cell->GetRowSpan();
  // Cells of one row skip CountRows, which would build the whole grid.
  return slot.first_row + (rows == 1 ? 1 : std::min(rows, CountRows() - slot.first_row));
}

uint32_t Table::GetIndex(const TableRow& row) const {
  // An index may be left from an earlier grid, so the row found there is compared too. The row
  // must be a child of this table, or the loop finds no end.
  const auto is_known = [&] { return row.m_index < m_known && m_grid[row.m_index].row == &row; };
  while (!is_known()) GetGrid(m_known + 1);
  return row.m_index;
}

}  // namespace qox::Layout
