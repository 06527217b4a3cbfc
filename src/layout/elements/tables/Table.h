// Tables. Their children are rows, whose children are cells: each stands in the first column that is free in its row,
// and may reach over several columns and rows.
#pragma once

#include <algorithm>
#include <deque>
#include <optional>
#include <vector>

#include "layout/borders/Border.h"
#include "layout/model/LayoutElement.h"
#include "layout/values/Alignment.h"
#include "layout/values/Rare.h"

namespace qox::Layout {

struct ColumnWidth {
  enum Kind : uint8_t { automatic, percent, fixed } kind = automatic;
  double value = 0;  // percent of the table's width, or points
  friend bool operator==(const ColumnWidth&, const ColumnWidth&) = default;
};

class TableCell final : public ContentNode {
public:
  static constexpr Kind kKind = Kind::table_cell;
  TableCell() : ContentNode(kKind) {}

  uint32_t GetColumnSpan() const noexcept { return m_columns; }
  uint32_t GetRowSpan() const noexcept { return m_rows; }  // it ends with the table all the same
  void SetSpans(uint32_t columns, uint32_t rows);          // both from 1

  Rare<BoxBorder> border;
  Rare<Border> falling, rising;  // from corner to corner, seen from the left
  uint32_t background = 0;       // none, while its alpha value is 0
  Sides<Unit> padding;
  Alignment across = Alignment::begin, down = Alignment::begin;
  ColumnWidth width;         // of one that spans several columns; else that of its column counts
  bool keeps_lines = false;  // columns that fit their content leave room for its longest line

private:
  uint32_t m_columns = 1, m_rows = 1;
};

class TableRow final : public ContentNode {
public:
  static constexpr Kind kKind = Kind::table_row;
  TableRow() : ContentNode(kKind) {}

  Unit height = -1;        // at least; below 0: that of the table
  bool is_exact = false;   // no higher than that either: what reaches deeper isn't seen
  bool is_header = false;  // the first rows of a table that are headers come again on each page
  bool keeps_together = false, keeps_with_next = false, begins_page = false;
  std::optional<Alignment> across;  // where it stands by itself; else where the table does
  Unit shift = 0;                   // by which its cells stand behind their columns

private:
  friend class Table;
  friend class TableCell;
  static constexpr uint32_t kUnknown = UINT32_MAX;
  void ChildrenChanged(const Element* behind) override;

  uint32_t m_index = kUnknown;  // as far as its table has counted
};

class Table final : public ContentNode {
public:
  static constexpr Kind kKind = Kind::table;
  Table() : ContentNode(kKind) {}

  // A cell, seen from one of the rows that it stands in.
  struct Slot {
    TableCell* cell;
    uint32_t column, columns;
    uint32_t first_row;
  };

  uint32_t CountRows() const;
  uint32_t CountColumns() const;
  TableRow& GetRow(uint32_t row) const;
  const std::vector<Slot>& GetSlots(uint32_t row) const;      // by their columns, which may leave gaps
  const Slot* FindSlot(uint32_t column, uint32_t row) const;  // null where no cell is
  const Slot& GetSlot(const TableCell& cell) const;           // in its first row
  uint32_t GetEndRow(const Slot& slot) const;                 // behind its last one
  uint32_t GetIndex(const TableRow& row) const;

  std::vector<ColumnWidth> widths;  // there may be fewer than columns
  ColumnWidth width;                // of all of them
  Unit beyond_room = 0;             // where that is a share, it is one of a room so much wider
  Unit default_column_width = 0, default_row_height = 0;
  bool fits_content = false;  // columns get as wide as their content wants
  Unit indent = 0;
  bool right_to_left = false;  // the first column stands on the right; all left sides are right ones then
  Alignment across = Alignment::begin;
  uint32_t background = 0;               // of cells without one of their own
  BoxBorder border;                      // around it, where the cells have none
  Border between_rows, between_columns;  // likewise
  Unit before = 0, after = 0;
  // Between cells, which then have lines of their own, and between them and those around the table
  Unit cell_spacing = 0;

private:
  friend TableRow;
  struct GridRow {
    TableRow* row;
    uint32_t columns;  // up to here
    std::vector<Slot> slots;
  };

  void ChildrenChanged(const Element* behind) override;
  void ForgetFrom(uint32_t row) { m_known = std::min(m_known, row); }
  const std::deque<GridRow>& GetGrid(uint32_t rows = UINT32_MAX) const;  // so many of them at least, if there are
  void AddToGrid(TableRow& row) const;

  // Made as far as it is asked for, from the first row on that has changed. What is known of a row stays where it is.
  mutable std::deque<GridRow> m_grid;
  mutable uint32_t m_known = 0;  // rows of the grid that are right
};

}  // namespace qox::Layout
