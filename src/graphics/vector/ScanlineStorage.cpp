/*
 * Keeps a shape's rows in three flat arrays linked by index: a row knows its first span, a span
 * its first cover. Where a row's spans end is told by the next row, so rows have to be appended
 * from top to bottom. Reading hands out views into the covers, either by y through a search or one
 * row after another, with m_next as the position.
 */
#include "graphics/vector/ScanlineStorage.h"

#include <numeric>

#include "graphics/vector/CoveragePlane.h"
#include "graphics/vector/ScanlineRasterizer.h"

namespace qox::inline Geometry {

ScanlineStorage::ScanlineStorage(ScanlineRasterizer& shape) {
  if (!shape.Rewind()) return;
  Scanline row;
  while (shape.Sweep(row)) Append(row);
}

ScanlineStorage::ScanlineStorage(const CoveragePlane& shape) {
  Scanline row;
  for (int32_t y = shape.y; shape.GetRow(y, row); ++y) Append(row);
}

void ScanlineStorage::Clear() noexcept {
  m_rows.clear();
  m_spans.clear();
  m_covers.clear();
  m_bounds = {};
  m_next = 0;
}

void ScanlineStorage::Append(const Scanline& row) {
  if (row.IsEmpty()) return;
  m_rows.push_back({row.Y(), m_spans.size()});
  for (const CoverSpan& span : row.Spans()) {
    m_spans.push_back({span.x, span.length, m_covers.size()});
    // A uniform span needs one byte, however long it is. The index of its first cover was taken
    // before this, while the array still ended there.
    m_covers.insert(m_covers.end(), span.covers, span.covers + (span.IsUniform() ? 1 : span.length));
  }
  m_bounds = m_bounds.United({row.Spans().front().x, row.Y(), row.Spans().back().Last(), row.Y()});
}

double ScanlineStorage::Area() const noexcept {
  uint64_t sum = 0;
  for (const Span& span : m_spans) {
    const uint8_t* const covers = &m_covers[span.first_cover];
    // A negative length marks a uniform span: -4 with a cover of 255 adds 1020, which the division
    // below turns into 4 pixels. Widening comes before the change of sign, so that it can't
    // overflow.
    sum += span.length < 0 ? uint64_t{*covers} * static_cast<uint64_t>(-int64_t{span.length})
                           : std::accumulate(covers, covers + span.length, uint64_t{0});
  }
  return static_cast<double>(sum) / 255;
}

ScanlineStorage ScanlineStorage::Moved(int32_t dx, int32_t dy) const {
  ScanlineStorage moved = *this;
  moved.Rewind();
  if (IsEmpty()) return moved;
  for (Row& row : moved.m_rows) row.y += dy;
  for (Span& span : moved.m_spans) span.x += dx;
  moved.m_bounds = {m_bounds.x1 + dx, m_bounds.y1 + dy, m_bounds.x2 + dx, m_bounds.y2 + dy};
  return moved;
}

// With rows at 5, 6 and 9, the guess for y = 6 is 1 and fits; for 9 it is 4, too far, and the
// search finds 2. Below the last row the result is m_rows.size(), which GetRow and Sweep take as
// the end.
size_t ScanlineStorage::FindRow(int32_t y) const noexcept {
  // Shapes without holes from side to side have a row for each y.
  const size_t guess = static_cast<size_t>(std::max<int64_t>(int64_t{y} - m_bounds.y1, 0));
  if (guess < m_rows.size() && m_rows[guess].y == y) return guess;
  const auto is_above = [](const Row& row, int32_t at) { return row.y < at; };
  return static_cast<size_t>(std::lower_bound(m_rows.begin(), m_rows.end(), y, is_above) - m_rows.begin());
}

// The row gets pointers into m_covers, so it must not be used after an Append or Clear.
void ScanlineStorage::ReadRow(size_t index, Scanline& row) const {
  row.Clear();
  row.SetY(m_rows[index].y);
  const size_t end = index + 1 < m_rows.size() ? m_rows[index + 1].first_span : m_spans.size();
  for (size_t i = m_rows[index].first_span; i < end; ++i) {
    row.AddView({m_spans[i].x, m_spans[i].length, &m_covers[m_spans[i].first_cover]});
  }
}

bool ScanlineStorage::GetRow(int32_t y, Scanline& row) const {
  const size_t index = FindRow(y);
  if (index == m_rows.size() || m_rows[index].y != y) return false;
  ReadRow(index, row);
  return true;
}

bool ScanlineStorage::Sweep(Scanline& row) {
  if (m_next == m_rows.size()) return false;
  ReadRow(m_next++, row);
  return true;
}

void ScanlineStorage::SeekRow(int32_t y) noexcept { m_next = std::max(m_next, FindRow(y)); }

}  // namespace qox::inline Geometry
