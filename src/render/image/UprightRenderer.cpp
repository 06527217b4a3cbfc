/*
 * Stretches each slice of an unrotated picture to the width of the box and hands it to the sink
 * row by row, cut to the clip if there is one. RenderSlice finds the page's rows that belong to
 * the slice; for each of them GetMixedRow mixes two neighbouring rows of a level, and a coarser
 * level may be mixed in before Paint. The places of the columns and the stretched rows are kept
 * from one slice to the next, as long as the level stays the same.
 */
#include "render/image/UprightRenderer.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "render/image/MixRows.h"
#include "render/image/PixelLine.h"

namespace qox::PDF {

UprightRenderer::UprightRenderer(ImageSink& sink, const Matrix2D& to_picture, int sample_size, const PixelBox& box,
                                 const ScanlineStorage* clip, Sampling sampling)
    : m_sink(sink),
      m_to_picture(to_picture),
      m_sample_size(sample_size),
      m_box(box),
      m_clip(clip),
      m_sampling(sampling),
      m_row_size((static_cast<size_t>(int64_t{box.x2} - box.x1) + 1) * static_cast<size_t>(sample_size)) {}

// The position counts samples of the picture at its own size, so it is halved `level` times.
// Sample centres lie at .5: when smooth, 5.5 at level 1 becomes 2.75, then 2.25, which is sample 2
// with a weight of 64 for sample 3.
UprightRenderer::SamplePosition UprightRenderer::Find(double position, uint32_t level, uint32_t size) const {
  const double last = size - 1.0;
  position = std::ldexp(position, -static_cast<int>(level));
  if (m_sampling == Sampling::nearest) {
    const auto at = static_cast<uint32_t>(std::clamp(std::floor(position), 0., last));
    return {at, 0};
  }
  position = std::clamp(position - 0.5, 0., last);
  auto at = static_cast<uint32_t>(position);
  auto weight = static_cast<uint32_t>((position - at) * 256 + 0.5);
  // A fraction just below 1 rounds up to 256, which is the next sample alone. There is one, as the
  // position was clamped to the last.
  if (weight == 256) ++at, weight = 0;
  return {at, weight};
}

void UprightRenderer::SetLevel(Stretched& stretched, const ImageSliceLevel& level) const {
  if (stretched.level == level.level) return;
  stretched.level = level.level;
  stretched.columns = StretchedColumns(m_sample_size);
  for (int64_t x = m_box.x1; x <= m_box.x2; ++x) {
    const SamplePosition place =
        Find(m_to_picture.m_a * (static_cast<double>(x) + 0.5) + m_to_picture.m_h, level.level, level.width);
    stretched.columns.Add(place.first, place.weight);
  }
  stretched.columns.Finish();
  // Rows stretched with the former columns are void, and -1 matches no index.
  for (auto& row : stretched.rows) row.index = -1, row.samples.resize(m_row_size + StretchedColumns::kSpare);
  stretched.mixed.resize(m_row_size);
}

// The row at `keep` stays as it is.
const uint8_t* UprightRenderer::GetRow(Stretched& stretched, const ImageSliceLevel& level, uint32_t index,
                                       uint32_t keep) const {
  const int64_t last = static_cast<int64_t>(level.rows.size()) - 1;
  // An index outside of the slice gets the nearest row that the slice has.
  const int64_t at = std::clamp<int64_t>(int64_t{index} - level.first_row, 0, last);
  const uint8_t* const in = level.rows[static_cast<size_t>(at)];
  if (stretched.columns.IsCopy()) return in + stretched.columns.FirstByte();
  for (const auto& row : stretched.rows)
    if (row.index == index) return row.samples.data();
  // The caller may still hold a pointer to the row at `keep`, so the other one is overwritten:
  // with 5 and 6 held and 6 to be kept, 7 takes the place of 5.
  auto& row = stretched.rows[stretched.rows[0].index == keep ? 1 : 0];
  row.index = index;
  stretched.columns.Stretch(in, row.samples.data());
  return row.samples.data();
}

const uint8_t* UprightRenderer::GetMixedRow(Stretched& stretched, const ImageSliceLevel& level, double position) const {
  const SamplePosition place = Find(position, level.level, level.height);
  const uint8_t* const first = GetRow(stretched, level, place.first, place.Second());
  if (!place.weight) return first;
  const uint8_t* const second = GetRow(stretched, level, place.Second(), place.first);
  MixRows(second, first, place.weight, stretched.mixed.data(), m_row_size);
  return stretched.mixed.data();
}

void UprightRenderer::RenderSlice(const ImageSlice& slice) {
  const PixelLine line(m_to_picture.m_d, m_to_picture.m_v, m_box.y1, int64_t{m_box.y2} + 1);
  const auto [begin, end] = line.Between(slice.top, slice.bottom);
  if (begin == end) return;

  SetLevel(m_fine, slice.fine);
  const bool is_mixed = !slice.coarse.rows.empty() && m_sampling == Sampling::smooth;
  if (is_mixed) SetLevel(m_coarse, slice.coarse);
  for (int64_t y = begin; y < end; ++y) {
    const uint8_t* samples = GetMixedRow(m_fine, slice.fine, line.At(y));
    if (is_mixed) {
      const uint8_t* const coarse = GetMixedRow(m_coarse, slice.coarse, line.At(y));
      // `coarse` may already be m_coarse.mixed, so this can work in place. `samples` may be a kept
      // row, which must not be written to.
      MixRows(samples, coarse, slice.fine_share, m_coarse.mixed.data(), m_row_size);
      samples = m_coarse.mixed.data();
    }
    Paint(static_cast<int32_t>(y), samples);
  }
}

void UprightRenderer::Paint(int32_t y, const uint8_t* samples) {
  static constexpr uint8_t kFull = 255;
  // A negative length marks a span with one cover for all its pixels: 10 to 19 gives -10.
  if (!m_clip) return m_sink.Paint(y, {m_box.x1, m_box.x1 - m_box.x2 - 1, &kFull}, samples);
  if (!m_clip->GetRow(y, m_clip_row)) return;
  for (const CoverSpan& span : m_clip_row.Spans()) {
    const int32_t first = std::max(span.x, m_box.x1), last = std::min(span.Last(), m_box.x2);
    if (first > last) continue;
    const int32_t count = last - first + 1;
    const CoverSpan inside = span.IsUniform() ? CoverSpan{first, -count, span.covers}
                                              : CoverSpan{first, count, span.covers + (first - span.x)};
    // The samples begin at the left edge of the box, not at that of the span.
    m_sink.Paint(y, inside, samples + static_cast<size_t>(first - m_box.x1) * static_cast<size_t>(m_sample_size));
  }
}

}  // namespace qox::PDF
