// Cells that are shown as one. A sheet may have 50,000 such ranges, so nobody searches them all for a cell.
#pragma once

#include <vector>

#include "io/schema/Node.h"
#include "ooxml/sheet/cells/CellPlace.h"

namespace qox::Sheets {

class MergedCells {
public:
  explicit MergedCells(const XML::Node* merged);  // x:mergeCells, which may be null

  void Add(const CellRange& range) { m_ranges.push_back(range); }
  void Sort();                                                          // behind the last one that is added
  const std::vector<CellRange>& GetRanges() const { return m_ranges; }  // by their first rows

private:
  std::vector<CellRange> m_ranges;
};

// The ranges that cross a row, one row after the other
class MergedRow {
public:
  explicit MergedRow(const MergedCells& merged) : m_ranges(merged.GetRanges()) {}

  void GoTo(uint32_t row);                                             // never back
  const CellRange* Find(uint32_t column) const;                        // null: the cell stands alone
  const std::vector<CellRange>& GetAll() const { return m_crossing; }  // from the first column to the last

private:
  const std::vector<CellRange>& m_ranges;
  size_t m_next = 0;
  uint32_t m_first_end = UINT32_MAX;  // the first row on which one of them ends
  std::vector<CellRange> m_crossing;
};

}  // namespace qox::Sheets
