/*
 * Halves a picture again and again while its rows come in, and keeps the latest rows of each size
 * in a ring. The caller fills NextRow and then calls Commit; a complete pair of rows makes one row
 * of the next level, which may complete a pair there in turn. A new row takes the slot of the
 * oldest, so a view has to be used before the next row is written.
 */
#include "render/image/MipWindow.h"

#include <algorithm>
#include <cstring>

#include "base/core/Exception.h"
#include "render/image/MixRows.h"
#include "render/image/StretchRow.h"

namespace qox::PDF {

namespace {

constexpr uint64_t kMostBytes = 1u << 28;  // of one level's rows

void MeanOfRows(const uint8_t* a, const uint8_t* b, uint8_t* out, size_t size) {
  for (size_t i = 0; i < size; ++i) out[i] = static_cast<uint8_t>((a[i] + b[i] + 1) >> 1);
}

}  // namespace

MipWindow::MipWindow(uint32_t width, uint32_t height, int sample_size, uint32_t fine, uint32_t coarse,
                     uint32_t kept_rows)
    : m_sample_size(sample_size) {
  for (uint32_t level = 0; level <= coarse; ++level) {
    // Levels before the fine one are only there to be halved, which takes two rows. With 64 kept
    // rows, the fine level asks for 64 and a coarser one for 33.
    const uint32_t wanted = level < fine ? 2 : level == fine ? kept_rows : kept_rows / 2 + 1;
    Level l{Halved(width, level), Halved(height, level), 0, 0, 0, {}};
    l.capacity = std::max(2u, std::min(wanted, l.height));
    // Room for one more sample: it doubles the last one when the width is odd.
    l.stride = (size_t{l.width} + 1) * static_cast<size_t>(sample_size);
    const uint64_t size = uint64_t{l.stride} * l.capacity;
    QOX_REQUIRE(size <= kMostBytes, "The rows of the image are too long");
    l.data.resize(size + StretchedColumns::kSpare);
    m_levels.push_back(std::move(l));
  }
  // Level 0 has the longest rows, so this is enough for the pairs of all levels.
  if (coarse) m_pair.resize(m_levels[0].stride);
}

void MipWindow::Finish(uint32_t level) {
  for (; level + 1 < m_levels.size(); ++level) {
    Level& from = m_levels[level];
    const uint32_t row = from.done++;
    uint8_t* const second = from.Slot(row);
    const size_t last = from.width * static_cast<size_t>(m_sample_size);
    std::memcpy(second + last, second + last - m_sample_size, static_cast<size_t>(m_sample_size));
    if (row % 2 == 0 && from.done < from.height) return;  // its pair is still to come
    Level& to = m_levels[level + 1];
    // Of five rows, 0 and 1 make row 0 of the next level, 2 and 3 make row 1, and row 4, which has
    // no partner, is averaged with itself.
    MeanOfRows(from.Slot(row & ~1u), second, m_pair.data(), from.stride);
    MeanOfNeighbours(m_sample_size, m_pair.data(), to.Slot(to.done), to.width);
  }
  ++m_levels[level].done;
}

std::span<const uint8_t> MipWindow::LastRow(uint32_t level) const {
  const Level& l = m_levels[level];
  return {l.data.data() + (l.done - 1) % l.capacity * l.stride, l.stride - static_cast<size_t>(m_sample_size)};
}

ImageSliceLevel MipWindow::View(uint32_t level, int64_t first, int64_t end, std::vector<const uint8_t*>& rows) const {
  const Level& l = m_levels[level];
  // With 100 rows done and room for 64, the rows before 36 are gone. The view may thus start later
  // than asked, and first_row tells where.
  first = std::max<int64_t>({first, 0, int64_t{l.done} - l.capacity});
  end = std::min<int64_t>(end, l.done);
  rows.clear();
  for (int64_t row = first; row < end; ++row)
    rows.push_back(l.data.data() + static_cast<size_t>(row % l.capacity) * l.stride);
  return {level, l.width, l.height, static_cast<uint32_t>(first), rows};
}

}  // namespace qox::PDF
