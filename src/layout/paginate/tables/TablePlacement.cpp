// A cell that reaches over several rows is placed beside the first one, in all the room that is left on the page. Its
// last row gets as high as it needs. Where the page ends before, it goes on at the top of the next one, beside the rows
// that follow there.
#include "layout/paginate/tables/TablePlacement.h"

#include <algorithm>

#include "layout/paginate/core/PaginationRun.h"
#include "layout/paginate/flow/ChildrenPlacement.h"
#include "layout/paginate/tables/ColumnWidths.h"
#include "layout/paginate/tables/TableBorders.h"

namespace qox::Layout {
namespace {

// A cell that has begun, but whose last row isn't complete.
struct OpenCell {
  Table::Slot slot;
  RestPtr rest = nullptr;  // of its content
  bool is_done = false;    // all content is placed
  bool is_whole = false;   // it is, on this page alone
  uint32_t box = 0;        // of the drawing
  Unit bottom = 0;         // of what stands on this page, with what surrounds it
};

struct Progress {
  uint32_t row = 0;        // the next one
  bool has_begun = false;  // has it, on an earlier page
  std::vector<OpenCell> cells;
};

struct TableRest final : Rest {
  std::vector<Unit> columns;  // where they begin, and where the last one ends
  Progress progress;
};

std::shared_ptr<const TableRest> Begin(PaginationRun& run, const Table& table, Unit room) {
  auto start = std::make_shared<TableRest>();
  start->columns.push_back(0);
  for (const Unit width : ChooseColumnWidths(run, table, room))
    start->columns.push_back(std::min(start->columns.back() + width, kMostUnits));
  return start;
}

// While a table tries again, those in its cells don't, or the time would double with every level.
bool MayTryAgain(const PaginationRun& run, const PlacementContext& context) {
  return !context.is_in_table || run.state.expected_note_height == 0;
}

class TablePlacer {
public:
  TablePlacer(PaginationRun& run, const Table& table, const TableRest& start, const PlacementContext& context)
      : m_run(run), m_table(table), m_columns(start.columns), m_context(context), m_next(start.progress) {}

  ResultBox Place() {
    const bool is_first = m_next.row == 0 && !m_next.has_begun;
    m_y = m_context.above + (is_first ? m_table.before : 0) + GetOuterWidth(0, Direction::up) / 2;
    m_run.drawing.Open({GetLeft(), 0});
    const size_t under = m_run.drawing.GetSize();
    m_run.drawing.BeginTag({"Table", m_table.GetSerial()});
    if (!is_first && !m_context.is_in_table) RepeatHeaders();
    for (OpenCell& cell : m_next.cells) PlaceCell(cell);
    const Break ends = PlaceRows();
    m_run.drawing.EndTag();
    CoverOpenCells();
    m_run.drawing.BeginUnder(under);
    DrawTableGround(m_table, m_parts, m_columns, m_run.drawing);
    m_run.drawing.EndUnder();
    m_run.drawing.Close();
    return GetResult(ends);
  }

private:
  struct State {
    PageState page;
    Progress next;
    size_t parts;
    Unit y;
  };
  State Save() const { return {m_run.Save(), m_next, m_parts.size(), m_y}; }
  void TakeBack(const State& state) {
    m_run.TakeBack(state.page);
    m_next = state.next;
    m_parts.resize(state.parts);
    m_y = state.y;
  }

  Unit GetOuterWidth(uint32_t row, Direction side) const {
    if (row >= m_table.CountRows()) return 0;
    if (m_table.cell_spacing > 0) return m_table.border[side].GetWidth();
    Unit width = 0;
    for (const Table::Slot& slot : m_table.GetSlots(row))
      width = std::max(width, GetCellBorder(m_table, slot, side).GetWidth());
    return width;
  }

  Unit GetLeft() const { return GetLeft(m_table.across, m_columns.back()); }
  Unit GetLeft(Alignment across, Unit width) const {
    const Unit room = m_context.width - width;
    if (across == Alignment::middle) return room / 2;
    const Unit start = across == Alignment::end ? room : m_table.indent;
    return m_table.right_to_left ? room - start : start;
  }

  // How far the row stands to the right of its place in the table
  Unit GetShift(uint32_t row) const {
    const std::optional<Alignment> across = m_table.GetRow(row).across;
    const Unit shift = m_table.right_to_left ? -m_table.GetRow(row).shift : m_table.GetRow(row).shift;
    if (!across || m_table.GetSlots(row).empty()) return shift;
    const Table::Slot& last = m_table.GetSlots(row).back();
    const Unit width = m_columns[last.column + last.columns];
    return GetLeft(*across, width) - GetLeft() - (m_table.right_to_left ? m_columns.back() - width : 0);
  }

  bool IsAtTop() const { return m_context.is_empty && !m_has_rows; }

  // They are only there to look at: who reads the text finds them once.
  void RepeatHeaders() {
    uint32_t count = 0;
    while (count < m_table.CountRows() && m_table.GetRow(count).is_header) ++count;
    if (m_next.row < count) return;
    const State before = Save();
    m_next = {};
    const bool is_only_seen = std::exchange(m_run.is_only_seen, true);
    m_run.drawing.BeginTag({});
    while (m_next.row < count && PlaceRow() && !m_next.has_begun) {
    }
    m_run.drawing.EndTag();
    m_run.is_only_seen = is_only_seen;
    if (m_next.row < count || m_y >= m_context.height) return TakeBack(before);
    m_next = before.next;
    m_run.state.content = before.page.content;
  }

  Break PlaceRows() {
    while (m_next.row < m_table.CountRows()) {
      if (m_table.GetRow(m_next.row).begins_page && m_has_rows) return Break::page;
      const bool is_header = m_table.GetRow(m_next.row).is_header;
      if (!PlaceKeptRows()) break;
      // A header on top of a page is not enough for one, unless it fills that.
      m_has_rows |= !is_header || !m_context.is_empty || m_y >= m_context.height;
      if (m_next.has_begun) break;
    }
    return Break::none;
  }

  // A row with those that must stand on the same page, of the last one at least its beginning. When the first of them
  // is at its top, they are placed as if nothing kept them.
  bool PlaceKeptRows() {
    const bool has_begun = m_next.row > 0 && m_table.GetRow(m_next.row - 1).keeps_with_next;
    if (IsAtTop() || has_begun || !m_table.GetRow(m_next.row).keeps_with_next) return PlaceRow();
    const State before = Save();
    for (bool goes_on = true; goes_on && m_next.row < m_table.CountRows();) {
      goes_on = m_table.GetRow(m_next.row).keeps_with_next;
      if (PlaceRow() && (!m_next.has_begun || !goes_on)) continue;
      TakeBack(before);
      return false;
    }
    return true;
  }

  // False when it waits for the next page. When only a part of it fits, it has begun behind this. Where notes of a cell
  // took the room of the text beside it, there is less text.
  bool PlaceRow() {
    m_note_room = 0;
    if (TryRow()) return true;
    if (m_note_room <= m_run.GetNoteRoom() || !MayTryAgain(m_run, m_context)) return false;
    const Unit expected = std::exchange(m_run.state.expected_note_height, m_note_room);
    const bool is_placed = TryRow();
    m_run.state.expected_note_height = expected;
    return is_placed;
  }

  bool TryRow() {
    const TableRow& row = m_table.GetRow(m_next.row);
    const bool may_wait = !IsAtTop() && !m_next.has_begun;
    Unit least = m_next.has_begun ? 0 : row.height < 0 ? m_table.default_row_height : row.height;
    const Unit room = m_context.height - m_run.GetNoteRoom() - m_y;
    if (may_wait && least > room) return false;
    least = std::min(least, std::max(room, 0));  // no page has more
    const State before = Save();
    bool fits = m_next.has_begun || BeginCells();

    Unit bottom = m_y + least;
    bool is_complete = true;
    for (const OpenCell& cell : m_next.cells) {
      if (m_table.GetEndRow(cell.slot) != m_next.row + 1) continue;
      bottom = std::max(bottom, cell.bottom);
      is_complete &= cell.is_done;
    }
    if (may_wait) fits &= bottom <= m_context.height - m_run.GetNoteRoom() && (is_complete || !row.keeps_together);
    if (!fits) {
      m_note_room = m_run.GetNoteRoom();
      TakeBack(before);
      return false;
    }
    m_parts.push_back({m_next.row, m_y, bottom, GetShift(m_next.row)});
    m_next.has_begun = !is_complete;
    if (is_complete) EndCells(bottom);
    m_y = bottom;
    return true;
  }

  bool BeginCells() {
    for (const Table::Slot& slot : m_table.GetSlots(m_next.row)) {
      if (slot.first_row != m_next.row) continue;
      OpenCell& cell = m_next.cells.emplace_back(OpenCell{slot});
      if (!PlaceCell(cell)) return false;
      cell.is_whole = cell.is_done;
    }
    return true;
  }

  struct CellSides {
    Unit left, right;
    Sides<Unit> insets;
  };
  CellSides GetSides(const Table::Slot& slot) const {
    CellSides sides{m_columns[slot.column], m_columns[slot.column + slot.columns], GetCellInsets(m_table, slot)};
    if (m_table.right_to_left) {
      std::swap(sides.insets[Direction::left], sides.insets[Direction::right]);
      sides.left = m_columns.back() - std::exchange(sides.right, m_columns.back() - sides.left);
    }
    const Unit shift = GetShift(slot.first_row);
    return {sides.left + shift, sides.right + shift, sides.insets};
  }

  // False when nothing of its content fits.
  bool PlaceCell(OpenCell& cell) {
    const TableCell& content = *cell.slot.cell;
    const auto [left, right, insets] = GetSides(cell.slot);
    PlacementContext room{.is_empty = IsAtTop(), .is_in_table = true};
    room.width = std::max(right - left - insets[Direction::left] - insets[Direction::right], 0);
    room.height = m_context.height - m_y - insets[Direction::up] - insets[Direction::down];
    Vec place{left + insets[Direction::left], m_y + insets[Direction::up]};
    if (content.across > Alignment::begin) {
      const Unit spare = std::max(room.width - MeasureChildren(m_run, content).natural, 0);
      room.width -= spare;
      place.x += content.across == Alignment::middle ? spare / 2 : spare;
    }
    room.origin = m_context.origin + Vec{GetLeft(), 0} + place;

    const Unit exact = GetExactHeight(cell.slot);
    if (exact > 0) room.height = kEndless, room.is_empty = true;
    const size_t under = m_run.drawing.GetSize();
    const ResultBox placed = PlaceContent(cell, place, room);
    if (exact > 0 && place.y + placed.height > m_y + exact) {
      m_run.drawing.BeginUnder(under);
      m_run.drawing.BeginClip({left, m_y, right - left, exact});
      m_run.drawing.EndUnder();
      m_run.drawing.EndClip();
    }
    if (placed.outcome != Outcome::waits) cell.rest = placed.rest;
    cell.is_done = placed.outcome == Outcome::done;
    const Unit below = std::clamp(room.height - placed.height, 0, std::max(placed.below, 0));
    cell.bottom = place.y + placed.height + below + insets[Direction::down];
    if (exact > 0) cell.bottom = std::min(cell.bottom, m_y + exact);
    return placed.outcome != Outcome::waits;
  }

  ResultBox PlaceContent(OpenCell& cell, Vec place, const PlacementContext& room) {
    const TableRow& row = m_table.GetRow(cell.slot.first_row);
    const TableCell& content = *cell.slot.cell;
    cell.box = m_run.drawing.Open(place);
    m_run.drawing.BeginTag({"TR", row.GetSerial()});
    m_run.drawing.BeginTag({row.is_header ? "TH" : "TD",
                            content.GetSerial(),
                            {},
                            content.GetColumnSpan(),
                            m_table.GetEndRow(cell.slot) - cell.slot.first_row});
    const uint64_t outer_cell = m_run.obstacles.EnterCell(content.GetSerial());
    ResultBox placed = cell.is_done ? ResultBox() : PlaceChildren(m_run, content, cell.rest, room);
    const Unit floats_end = std::min(m_run.obstacles.GetEndInCell() - room.origin.y, room.height);
    if (floats_end > placed.height) {  // they stand beside the space below the text
      placed.below -= floats_end - placed.height;
      placed.height = floats_end;
    }
    m_run.obstacles.EnterCell(outer_cell);
    m_run.drawing.EndTag();
    m_run.drawing.EndTag();
    m_run.drawing.Close();
    return placed;
  }

  // The height of the cell that begins now, when all its rows have an exact one and the page has room for them; else 0.
  Unit GetExactHeight(const Table::Slot& slot) const {
    if (slot.first_row != m_next.row || m_next.has_begun) return 0;
    Unit height = 0;
    for (uint32_t number = slot.first_row; number < m_table.GetEndRow(slot); ++number) {
      const TableRow& row = m_table.GetRow(number);
      if (!row.is_exact || row.height <= 0) return 0;
      height = std::min(height + row.height, kMostUnits);
    }
    return m_y + height <= m_context.height - m_run.GetNoteRoom() ? height : 0;
  }

  // Closes the cells that end with the row in hand. Now that it is known where, their content gets its place.
  void EndCells(Unit bottom) {
    const uint32_t end_row = ++m_next.row;
    std::erase_if(m_next.cells, [&](const OpenCell& cell) {
      if (m_table.GetEndRow(cell.slot) != end_row) return false;
      const Alignment down = cell.slot.cell->down;
      const Unit spare = bottom - cell.bottom;
      if (cell.is_whole && down > Alignment::begin)
        m_run.drawing.MoveBox(cell.box, {0, down == Alignment::middle ? spare / 2 : spare});
      return true;
    });
  }

  // Cells whose last rows wait for the next page may reach deeper than the rows on this one.
  void CoverOpenCells() {
    if (m_parts.empty()) return;
    for (const OpenCell& cell : m_next.cells) m_y = std::max(m_y, cell.bottom);
    m_parts.back().bottom = m_y;
  }

  ResultBox GetResult(Break ends) {
    const bool is_done = m_next.row == m_table.CountRows();
    if (!m_has_rows && !is_done) return {Outcome::waits, ends};
    ResultBox result{.ends = ends, .below = m_context.above};
    if (!m_parts.empty()) {
      result.height = m_y + GetOuterWidth(m_parts.back().row, Direction::down) / 2;
      result.below = 0;
    }
    if (is_done) {
      result.below += m_table.after;
      return result;
    }
    auto rest = std::make_shared<TableRest>();
    rest->columns = m_columns;
    rest->progress = std::move(m_next);
    result.outcome = Outcome::goes_on;
    result.rest = std::move(rest);
    return result;
  }

  PaginationRun& m_run;
  const Table& m_table;
  const std::vector<Unit>& m_columns;
  const PlacementContext& m_context;
  Progress m_next;
  std::vector<RowPart> m_parts;  // on this page
  Unit m_y = 0;                  // where the next one begins
  Unit m_note_room = 0;          // that the row in hand wanted, but didn't get
  bool m_has_rows = false;       // besides repeated headers
};

// Beside what floats, if there is room for all columns and so much height, else below.
PlacementContext FindFreeRoom(const Obstacles& obstacles, Vec needed, const PlacementContext& context) {
  PlacementContext room = context;
  Area top{context.origin.x, context.origin.y + context.above, context.width, needed.y};
  while (top.y < context.origin.y + context.height) {
    for (const LineGap& gap : obstacles.GetGaps(top)) {
      if (gap == LineGap{0, context.width}) return room;
      if (gap.right - gap.left < needed.x) continue;
      room.origin.x += gap.left;
      room.width = gap.right - gap.left;
      return room;
    }
    top.y = obstacles.GetNextEnd(top);
    room.above = top.y - context.origin.y;
  }
  return context;
}

// Text is placed before the notes of the cells beside it. Where they don't leave it all the room that it took, it is
// placed again, with regard to them.
ResultBox PlaceAboveNotes(PaginationRun& run, const Table& table, const TableRest& start,
                          const PlacementContext& context) {
  const int most_tries = MayTryAgain(run, context) ? 4 : 1;  // as there may be other notes each time
  const PageState before = run.Save();
  for (int tries = 1;; ++tries) {
    ResultBox result = TablePlacer(run, table, start, context).Place();
    const bool has_room = run.notes.size() == before.notes || result.height <= context.height - run.state.note_height;
    const Unit expected = run.GetNoteRoom();
    run.state.expected_note_height = before.expected_note_height;
    if (has_room || tries == most_tries) return result;
    run.TakeBack(before);
    run.state.expected_note_height = expected;
  }
}

}  // namespace

ResultBox PlaceTable(PaginationRun& run, const Table& table, const RestPtr& rest, const PlacementContext& context) {
  const auto start = rest ? std::static_pointer_cast<const TableRest>(rest) : Begin(run, table, context.width);
  if (run.obstacles.IsEmpty()) return PlaceAboveNotes(run, table, *start, context);
  const auto place = [&](const PlacementContext& room) {
    const Vec move{room.origin.x - context.origin.x, 0};
    run.drawing.MoveBy(move);
    const ResultBox result = PlaceAboveNotes(run, table, *start, room);
    run.drawing.MoveBy(Vec{} - move);
    return result;
  };
  const Unit width = start->columns.back() + table.indent;
  const PlacementContext room = FindFreeRoom(run.obstacles, {width, 1}, context);
  const PageState before = run.Save();
  const ResultBox result = place(room);
  // Lower rows may meet what stands further down.
  const Unit height = std::max(result.height - room.above, 1);
  const PlacementContext free = FindFreeRoom(run.obstacles, {width, height}, context);
  if (result.outcome == Outcome::waits || (free.origin == room.origin && free.above == room.above)) return result;
  run.TakeBack(before);
  return place(free);
}

}  // namespace qox::Layout
