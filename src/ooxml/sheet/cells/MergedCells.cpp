/*
 * Keeps the merged ranges of a sheet in the order of their first rows and tells which one covers a
 * cell. A MergedRow walks down that list once and holds just the ranges that reach its row, so
 * Find needn't search the rest. Find answers for the row of the last GoTo.
 */
#include "ooxml/sheet/cells/MergedCells.h"

#include "io/schema/office/x.h"

namespace qox::Sheets {

MergedCells::MergedCells(const XML::Node* merged) {
  for (const XML::Node* cell = merged ? merged->First() : nullptr; cell; cell = cell->Next())
    if (const auto range = ParseRange(cell->Get(XML::x::MergeCell::ref).value_or(StringRef())))
      if (range->first != range->last) Add(*range);
  Sort();
  std::vector<CellRange> sound;  // those of damaged files may lie in each other, by the thousand
  for (const CellRange& range : m_ranges)
    if (sound.empty() || !sound.back().Has(range.first)) sound.push_back(range);
  m_ranges = std::move(sound);
}

void MergedCells::Sort() {
  std::ranges::stable_sort(m_ranges, {}, [](const CellRange& range) { return range.first.row; });
}

void MergedRow::GoTo(uint32_t row) {
  // No range has ended as long as the row isn't past m_first_end: with ends on rows 5 and 9,
  // nothing is erased before row 6.
  if (row > m_first_end) {
    std::erase_if(m_crossing, [row](const CellRange& range) { return range.last.row < row; });
    m_first_end = UINT32_MAX;
    for (const CellRange& range : m_crossing) m_first_end = std::min(m_first_end, range.last.row);
  }
  const size_t count = m_crossing.size();
  for (; m_next < m_ranges.size() && m_ranges[m_next].first.row <= row; ++m_next) {
    if (m_ranges[m_next].last.row < row) continue;
    m_crossing.push_back(m_ranges[m_next]);
    m_first_end = std::min(m_first_end, m_ranges[m_next].last.row);
  }
  // Erasing keeps the order by columns that Find needs; only new ranges can break it.
  if (m_crossing.size() > count)
    std::ranges::stable_sort(m_crossing, {}, [](const CellRange& range) { return range.first.column; });
}

const CellRange* MergedRow::Find(uint32_t column) const {
  const auto behind =
      std::ranges::upper_bound(m_crossing, column, {}, [](const CellRange& range) { return range.first.column; });
  return behind != m_crossing.begin() && std::prev(behind)->last.column >= column ? &*std::prev(behind) : nullptr;
}

}  // namespace qox::Sheets
