// Columns have the widths that were given to them. Without any, they share the room. Tables that fit their content
// begin with the longest lines of their cells, and give way where the room is too small: first the columns without a
// width of their own, then those with a fixed one, then the others, none below its longest word as long as that is
// possible.
#include "layout/paginate/tables/ColumnWidths.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "layout/paginate/core/PaginationRun.h"
#include "layout/paginate/flow/ChildrenPlacement.h"
#include "layout/paginate/tables/TableBorders.h"

namespace qox::Layout {
namespace {

int64_t Sum(const std::vector<Unit>& widths) { return std::accumulate(widths.begin(), widths.end(), int64_t{0}); }

// In proportion to the weights, so that the sum is exact.
void Add(std::vector<Unit>& widths, uint32_t first, uint32_t count, int64_t amount, const std::vector<Unit>& weights) {
  int64_t total = 0, seen = 0, given = 0;
  for (uint32_t i = first; i < first + count; ++i) total += weights[i];
  for (uint32_t i = first; i < first + count; ++i) {
    seen += total ? weights[i] : 1;
    const double part = static_cast<double>(seen) / static_cast<double>(total ? total : count);
    const int64_t share = std::llround(static_cast<double>(amount) * part);
    widths[i] += static_cast<Unit>(share - given);
    given = share;
  }
}

class WidthChooser {
public:
  WidthChooser(PaginationRun& run, const Table& table, Unit room)
      : m_run(run), m_table(table), m_count(table.CountColumns()), m_room(room), m_widths(m_count), m_least(m_count) {
    m_wanted = table.width.kind == ColumnWidth::automatic ? 0 : Resolve(table.width, room + table.beyond_room);
  }

  std::vector<Unit> Choose() {
    const Unit reference = m_wanted ? m_wanted : m_room;
    for (uint32_t i = 0; i < m_count; ++i) m_widths[i] = Resolve(GetWish(i), reference) + GetSpacing(i);
    if (m_table.fits_content) {
      const Unit room = FindRoom(Sum(m_widths));
      TakeContent();
      if (Sum(m_widths) < m_wanted) Add(m_widths, 0, m_count, m_wanted - Sum(m_widths), std::vector(m_widths));
      Shrink(m_wanted ? m_wanted : room, m_wanted > room ? kMostUnits : room);
      return std::move(m_widths);
    }
    WidenForCells(reference);
    if (m_run.document.made_for != DocumentKind::sheet) ShareRoom(reference);
    if (m_wanted) Add(m_widths, 0, m_count, m_wanted - Sum(m_widths), std::vector(m_widths));
    return std::move(m_widths);
  }

  ContentWidths Measure() {
    for (uint32_t i = 0; i < m_count; ++i) m_widths[i] = Resolve(GetWish(i), 0);
    TakeContent();
    return {static_cast<Unit>(std::min<int64_t>(Sum(m_least), kMostUnits)),
            static_cast<Unit>(std::min<int64_t>(std::max<int64_t>(Sum(m_widths), m_wanted), kMostUnits))};
  }

private:
  ColumnWidth GetWish(uint32_t column) const {
    return column < m_table.widths.size() ? m_table.widths[column] : ColumnWidth{};
  }
  Unit Resolve(ColumnWidth width, Unit whole) const {
    if (width.kind == ColumnWidth::fixed) return std::max(ToUnits({width.value}), 0);
    if (width.kind == ColumnWidth::percent)
      return std::max(ToUnits({ToPoints(whole) * std::min(width.value, 100.0) / 100}), 0);
    return std::max(m_table.default_column_width, 0);
  }

  // Widths that are given are those of the cells.
  Unit GetSpacing(uint32_t column) const {
    const bool is_given = GetWish(column).kind != ColumnWidth::automatic;
    return is_given ? m_table.cell_spacing * (2 + (column == 0) + (column + 1 == m_count)) / 2 : 0;
  }

  // Tables of word processors may be wider than their room by the margins of their cells, so that their text isn't.
  Unit FindRoom(int64_t given) const {
    const Unit room = std::max(m_room - std::max(m_table.indent, 0), 0);
    if (given <= room || m_table.GetSlots(0).empty()) return room;
    const Table::Slot &first = m_table.GetSlots(0).front(), &last = m_table.GetSlots(0).back();
    const Unit margins = first.cell->padding[Direction::left] + last.cell->padding[Direction::right];
    return given <= room + margins ? static_cast<Unit>(given) : room;
  }

  void WidenForCells(Unit reference) {
    for (uint32_t row = 0; row < m_table.CountRows(); ++row)
      for (const Table::Slot& slot : m_table.GetSlots(row))
        if (slot.columns > 1 && slot.first_row == row && slot.cell->width.kind != ColumnWidth::automatic)
          Widen(m_widths, slot, Resolve(slot.cell->width, reference));
  }

  // Among columns that nobody gave a width.
  void ShareRoom(Unit reference) {
    std::vector<Unit> without(m_count);
    for (uint32_t i = 0; i < m_count; ++i) without[i] = m_widths[i] == 0;
    const int64_t rest = reference - Sum(m_widths);
    if (rest > 0 && Sum(without)) Add(m_widths, 0, m_count, rest, without);
  }

  void TakeContent() {
    std::vector<std::pair<Table::Slot, ContentWidths>> wide;
    for (uint32_t row = 0; row < m_table.CountRows(); ++row) {
      for (const Table::Slot& slot : m_table.GetSlots(row)) {
        if (slot.first_row != row) continue;
        const ContentWidths content = MeasureCell(slot);
        if (slot.columns > 1) {
          wide.push_back({slot, content});
          continue;
        }
        const ColumnWidth wish = GetWish(slot.column);
        const bool is_given = wish.kind != ColumnWidth::automatic;
        Unit &width = m_widths[slot.column], &least = m_least[slot.column];
        least = std::max(least, content.narrowest);
        if (slot.cell->keeps_lines)
          least = std::max(least, wish.kind == ColumnWidth::fixed ? Resolve(wish, 0) : content.natural);
        width = std::max({width, least, is_given ? 0 : content.natural});
      }
    }
    for (const auto& [slot, content] : wide) {
      WidenLeast(slot, content.narrowest);
      Widen(m_widths, slot, content.natural);
    }
    for (uint32_t i = 0; i < m_count; ++i) m_widths[i] = std::max(m_widths[i], m_least[i]);
  }

  ContentWidths MeasureCell(const Table::Slot& slot) {
    ContentWidths content = MeasureChildren(m_run, *slot.cell);
    const Sides<Unit> insets = GetCellInsets(m_table, slot);
    const Unit both = insets[Direction::left] + insets[Direction::right];
    return {content.narrowest + both, content.natural + both};
  }

  // Columns that are wide enough give what they have before any gets wider.
  void WidenLeast(const Table::Slot& slot, Unit needed) {
    std::vector<Unit> spare(m_count);
    for (uint32_t i = slot.column; i < slot.column + slot.columns; ++i)
      spare[i] = std::max(m_widths[i] - m_least[i], 0);
    const auto first = m_least.begin() + slot.column;
    const int64_t missing = needed - std::accumulate(first, first + slot.columns, int64_t{0});
    if (missing > 0) Add(m_least, slot.column, slot.columns, std::min(missing, Sum(spare)), spare);
    Widen(m_least, slot, needed);
  }

  void Widen(std::vector<Unit>& widths, const Table::Slot& slot, Unit needed) {
    const auto first = widths.begin() + slot.column;
    const int64_t missing = needed - std::accumulate(first, first + slot.columns, int64_t{0});
    if (missing > 0) Add(widths, slot.column, slot.columns, missing, std::vector(widths));
  }

  // Words are only cut where the table has `most` and needs more.
  void Shrink(Unit wanted, Unit most) {
    for (const ColumnWidth::Kind kind : {ColumnWidth::automatic, ColumnWidth::fixed, ColumnWidth::percent}) {
      std::vector<Unit> spare(m_count);
      for (uint32_t i = 0; i < m_count; ++i)
        if (GetWish(i).kind == kind) spare[i] = m_widths[i] - m_least[i];
      const int64_t excess = std::min(Sum(m_widths) - wanted, Sum(spare));
      if (excess > 0) Add(m_widths, 0, m_count, -excess, spare);
    }
    const int64_t excess = Sum(m_widths) - most;
    if (excess > 0) Add(m_widths, 0, m_count, -excess, std::vector(m_widths));
  }

  PaginationRun& m_run;
  const Table& m_table;
  const uint32_t m_count;
  const Unit m_room;
  Unit m_wanted = 0;  // for the whole table; 0: what its columns need
  std::vector<Unit> m_widths, m_least;
};

}  // namespace

std::vector<Unit> ChooseColumnWidths(PaginationRun& run, const Table& table, Unit room) {
  return WidthChooser(run, table, room).Choose();
}

// Beside the text, lines that neighbours share lie in the padding; above and below it they need room of their own.
// With space between the cells each has all of its lines for itself.
Sides<Unit> GetCellInsets(const Table& table, const Table::Slot& slot) {
  Sides<Unit> insets = slot.cell->padding;
  const Sides<Unit> spacing = GetCellSpacing(table, slot);
  for (const Direction side : {Direction::left, Direction::up, Direction::right, Direction::down}) {
    const Unit line = GetCellBorder(table, slot, side).GetWidth();
    const bool is_beside = side == Direction::left || side == Direction::right;
    if (table.cell_spacing > 0)
      insets[side] += line;
    else
      insets[side] = is_beside ? std::max(insets[side], line / 2) : insets[side] + line / 2;
    insets[side] += spacing[side];
  }
  return insets;
}

ContentWidths MeasureTable(PaginationRun& run, const Table& table) { return WidthChooser(run, table, 0).Measure(); }

}  // namespace qox::Layout
