/*
 * Paints slices of a picture through any matrix that can be inverted. RenderSlice maps the slice
 * to the page to find its rows, and cuts the spans of the shape where a row crosses the borders of
 * the slice. PaintPart cuts them to the visible box, lets Sample fetch the colours and hands them
 * to the sink. Row, colour buffers, sums and column weights are members that calls reuse, so two
 * threads can't share a renderer.
 */
#include "render/image/TurnedRenderer.h"

#include <algorithm>
#include <cmath>
#include <type_traits>

#include "base/values/Point.h"
#include "render/image/MixRows.h"
#include "render/image/PixelLine.h"

namespace qox::PDF {

namespace {

// Places in the picture, counted in 1/256 of a sample, and in steps fine enough for a whole row of the page
constexpr int kStepBits = 16;
// One sample is 256 * 65536 = 2^24 steps: a shift by 24 bits gives its number, one by 16 bits a
// place in 1/256.
constexpr double kSteps = 256. * (1 << kStepBits);

// The limit keeps results within 2^36 * 2^24 = 2^60, which int64_t can hold; converting a double
// beyond its range would be undefined.
int64_t ToSteps(double position) {
  constexpr double kFarthest = 1ll << 36;
  return static_cast<int64_t>(std::clamp(position, -kFarthest, kFarthest) * kSteps);
}

struct Walk {
  int64_t x, y, dx, dy;
};

int64_t Clamped(int64_t at, int64_t last) { return at < 0 ? 0 : at > last ? last : at; }

// The shift rounds down below zero too: a place of -0.3 becomes column -1, which is clamped to the
// edge sample 0. Rows are counted from level.first_row, where level.rows begins.
template <int N>
void SampleNearest(const ImageSliceLevel& level, Walk at, uint32_t count, uint8_t* out) {
  const int64_t last_column = int64_t{level.width} - 1, last_row = static_cast<int64_t>(level.rows.size()) - 1;
  for (; count--; at.x += at.dx, at.y += at.dy, out += N) {
    const int64_t column = Clamped(at.x >> (kStepBits + 8), last_column);
    const int64_t row = Clamped((at.y >> (kStepBits + 8)) - level.first_row, last_row);
    const uint8_t* const sample = level.rows[static_cast<size_t>(row)] + column * N;
    for (int c = 0; c < N; ++c) out[c] = sample[c];
  }
}

template <int N>
void SampleSmoothly(const ImageSliceLevel& level, Walk at, uint32_t count, uint8_t* out) {
  const int64_t last_column = int64_t{level.width} - 1, last_row = static_cast<int64_t>(level.rows.size()) - 1;
  constexpr int64_t kHalfSample = 128ll << kStepBits, kRounding = 1ll << (kStepBits - 1);
  // Samples have their centres at halves, so places move back by half a sample before they are
  // split: 3.0 becomes 2.5, which is column 2 with a share of 128/256 for column 3.
  at.x += kRounding - kHalfSample;
  at.y += kRounding - kHalfSample;
  for (; count--; at.x += at.dx, at.y += at.dy, out += N) {
    const int64_t x = at.x >> kStepBits, y = at.y >> kStepBits;
    const int64_t column = x >> 8, row = (y >> 8) - level.first_row;
    const auto right = static_cast<uint32_t>(x & 255), lower = static_cast<uint32_t>(y & 255);
    const int64_t left_byte = Clamped(column, last_column) * N, right_byte = Clamped(column + 1, last_column) * N;
    const uint8_t* const upper_row = level.rows[static_cast<size_t>(Clamped(row, last_row))];
    const uint8_t* const lower_row = level.rows[static_cast<size_t>(Clamped(row + 1, last_row))];
    for (int c = 0; c < N; ++c) {
      const uint32_t above = upper_row[left_byte + c] * (256 - right) + upper_row[right_byte + c] * right;
      const uint32_t below = lower_row[left_byte + c] * (256 - right) + lower_row[right_byte + c] * right;
      out[c] = static_cast<uint8_t>((above * (256 - lower) + below * lower + 32768) >> 16);
    }
  }
}

// The samples within reach, the nearer the heavier
struct Weights {
  int64_t first = 0;
  size_t count = 0;
  float values[2 * static_cast<size_t>(kLongestReach) + 2];

  // A sample weighs the reach less the distance of its centre, scaled to a sum of 1. A centre of 5
  // with a reach of 1 takes samples 4 and 5, half each. At a centre of -10 only sample 0 is left,
  // and the least weight of 0.001 keeps the sum from being zero. The reach must not exceed
  // kLongestReach, which sizes the array, and size must be at least 1.
  void Set(double centre, double reach, uint32_t size) {
    const double last = size - 1.0;
    first = static_cast<int64_t>(std::clamp(std::ceil(centre - reach - 0.5), 0., last));
    const auto end =
        static_cast<int64_t>(std::clamp(std::floor(centre + reach - 0.5), static_cast<double>(first), last));
    count = static_cast<size_t>(end - first + 1);
    float sum = 0;
    for (size_t i = 0; i < count; ++i) {
      const double distance = std::abs(static_cast<double>(first) + static_cast<double>(i) + 0.5 - centre);
      // Beyond the picture only its edge is left, however far.
      sum += values[i] = static_cast<float>(std::max(reach - distance, 1e-3));
    }
    for (size_t i = 0; i < count; ++i) values[i] /= sum;
  }
};

template <int N>
void SampleMean(const ImageSliceLevel& level, Walk at, uint32_t count, uint8_t* out, Point reach) {
  const int64_t last_row = static_cast<int64_t>(level.rows.size()) - 1;
  Weights columns, rows;
  for (; count--; at.x += at.dx, at.y += at.dy, out += N) {
    columns.Set(static_cast<double>(at.x) / kSteps, reach.x, level.width);
    rows.Set(static_cast<double>(at.y) / kSteps, reach.y, level.height);
    float sums[N] = {};
    for (size_t y = 0; y < rows.count; ++y) {
      const int64_t row = Clamped(rows.first + static_cast<int64_t>(y) - level.first_row, last_row);
      const uint8_t* sample = level.rows[static_cast<size_t>(row)] + columns.first * N;
      float row_sums[N] = {};
      for (size_t x = 0; x < columns.count; ++x, sample += N)
        for (int c = 0; c < N; ++c) row_sums[c] += columns.values[x] * sample[c];
      for (int c = 0; c < N; ++c) sums[c] += rows.values[y] * row_sums[c];
    }
    for (int c = 0; c < N; ++c) out[c] = static_cast<uint8_t>(std::min(sums[c] + 0.5f, 255.f));
  }
}

// In upright pictures the rows are added up first, and the columns have their weights already.
template <int N>
void SampleUprightMean(const ImageSliceLevel& level, double centre, double reach, const MeanColumns& columns, size_t x,
                       uint32_t count, std::vector<float>& sums, uint8_t* out) {
  const MeanColumns::Column *const begin = &columns.places[x], *const end = begin + count;
  // Columns run backwards in a mirrored picture, so either end may hold the first sample. If they
  // start at samples 2 to 8 and the last takes 3, samples 2 to 10 are summed. Count must be at
  // least 1 for end[-1].
  const uint32_t first = std::min(begin->first, end[-1].first);
  const uint32_t last = std::max(begin->first + begin->count, end[-1].first + end[-1].count);
  const size_t size = size_t{last - first} * N;
  sums.assign(size, 0);
  Weights rows;
  rows.Set(centre, reach, level.height);
  const int64_t last_row = static_cast<int64_t>(level.rows.size()) - 1;
  for (size_t y = 0; y < rows.count; ++y) {
    const int64_t row = Clamped(rows.first + static_cast<int64_t>(y) - level.first_row, last_row);
    const uint8_t* const samples = level.rows[static_cast<size_t>(row)] + size_t{first} * N;
    float* const to = sums.data();
    for (size_t i = 0; i < size; ++i) to[i] += rows.values[y] * samples[i];
  }
  for (const MeanColumns::Column* column = begin; column < end; ++column, out += N) {
    const float *sample = &sums[size_t{column->first - first} * N], *weight = &columns.weights[column->weights];
    float color[N] = {};
    for (uint32_t i = 0; i < column->count; ++i, sample += N)
      for (int c = 0; c < N; ++c) color[c] += weight[i] * sample[c];
    for (int c = 0; c < N; ++c) out[c] = static_cast<uint8_t>(std::min(color[c] + 0.5f, 255.f));
  }
}

// How far steps of one page pixel lead in one direction of the level. At least 1, so that
// neighbours are still mixed when the picture is enlarged, and at most what Weights has room for.
double GetReach(double x, double y, double size) { return std::clamp(std::hypot(x, y) * size, 1., kLongestReach); }

}  // namespace

TurnedRenderer::TurnedRenderer(ImageSink& sink, const Matrix2D& to_picture, int sample_size,
                               const ScanlineStorage& shape, const PixelBox& visible, Sampling sampling)
    : m_sink(sink),
      m_to_picture(to_picture),
      m_to_page(to_picture.Inverse()),
      m_sample_size(sample_size),
      m_shape(shape),
      m_visible(visible),
      m_sampling(sampling) {}

// The weights are found again by the number of the level alone, so matrix and bounds must stay the
// same while they are kept. Each column of the bounds has an entry, which Sample finds by its
// distance from x1.
void TurnedRenderer::SetColumns(const ImageSliceLevel& level) {
  if (m_columns.level == level.level) return;
  m_columns = {level.level, {}, {}};
  const double size = std::ldexp(1, -static_cast<int>(level.level)), reach = GetReach(m_to_picture.m_a, 0, size);
  Weights weights;
  for (int32_t x = m_shape.Bounds().x1; x <= m_shape.Bounds().x2; ++x) {
    weights.Set((m_to_picture.m_a * (x + 0.5) + m_to_picture.m_h) * size, reach, level.width);
    m_columns.places.push_back(
        {static_cast<uint32_t>(weights.first), static_cast<uint32_t>(weights.count), m_columns.weights.size()});
    m_columns.weights.insert(m_columns.weights.end(), weights.values, weights.values + weights.count);
  }
}

void TurnedRenderer::Sample(const ImageSliceLevel& level, int64_t start, int64_t x, int32_t y, uint32_t count,
                            uint8_t* out) {
  const Matrix2D& m = m_to_picture;
  const double size = std::ldexp(1, -static_cast<int>(level.level));
  const double px = static_cast<double>(start) + 0.5, py = y + 0.5;
  Walk at{ToSteps((m.m_a * px + m.m_c * py + m.m_h) * size), ToSteps((m.m_b * px + m.m_d * py + m.m_v) * size),
          ToSteps(m.m_a * size), ToSteps(m.m_b * size)};
  // Stepping on from start, instead of placing x itself, gives a pixel the same fixed-point place
  // wherever the visible box cuts its span.
  at.x += (x - start) * at.dx;
  at.y += (x - start) * at.dy;
  const auto sample = [&]<int N>(std::integral_constant<int, N>) {
    switch (m_sampling) {
      case Sampling::nearest:
        return SampleNearest<N>(level, at, count, out);
      case Sampling::smooth:
        return SampleSmoothly<N>(level, at, count, out);
      case Sampling::mean:
        if (m.m_b == 0 && m.m_c == 0) {
          SetColumns(level);
          return SampleUprightMean<N>(level, (m.m_d * py + m.m_v) * size, GetReach(0, m.m_d, size), m_columns,
                                      static_cast<size_t>(x - m_shape.Bounds().x1), count, m_sums, out);
        }
        return SampleMean<N>(level, at, count, out, {GetReach(m.m_a, m.m_c, size), GetReach(m.m_b, m.m_d, size)});
    }
  };
  switch (m_sample_size) {
    case 1:
      return sample(std::integral_constant<int, 1>());
    case 2:
      return sample(std::integral_constant<int, 2>());
    case 3:
      return sample(std::integral_constant<int, 3>());
    case 4:
      return sample(std::integral_constant<int, 4>());
    default:
      return sample(std::integral_constant<int, 5>());
  }
}

void TurnedRenderer::RenderSlice(const ImageSlice& slice) {
  const PixelBox& bounds = m_shape.Bounds();
  const double top = std::max(slice.top, 0.);
  const double bottom = std::min(slice.bottom, std::ldexp(slice.fine.height, static_cast<int>(slice.fine.level)));
  // Borders of slices are counted in samples of full size: a width of 50 at level 2 is 200. The
  // corners are enough to bound the page rows, as a linear map has its extremes there.
  const double right = std::ldexp(slice.fine.width, static_cast<int>(slice.fine.level));
  double first = INFINITY, last = -INFINITY;
  for (const double x : {0., right})
    for (const double y : {top, bottom}) {
      const double page_y = m_to_page.m_b * x + m_to_page.m_d * y + m_to_page.m_v;
      first = std::min(first, page_y);
      last = std::max(last, page_y);
    }
  // The centres of pixels at the edges may lie outside the picture.
  const PixelBox rows = bounds.Intersected(m_visible);
  if (rows.IsEmpty()) return;
  // The limits reach one past the rows on either side, so that a slice outside them gives an empty
  // loop: with rows 10 to 20 and a slice from 30 to 40, it would run from 21 to 20.
  const auto first_row = static_cast<int32_t>(std::clamp<double>(first - 2, rows.y1, rows.y2 + 1.));
  const auto last_row = static_cast<int32_t>(std::clamp<double>(last + 2, rows.y1 - 1., rows.y2));

  for (int32_t y = first_row; y <= last_row; ++y) {
    if (!m_shape.GetRow(y, m_row)) continue;
    const PixelLine line(m_to_picture.m_b, m_to_picture.m_d * (y + 0.5) + m_to_picture.m_v, bounds.x1,
                         int64_t{bounds.x2} + 1);
    // Slices with a common border find the same pixel for it, so none there is painted twice or
    // left out. The borders are not cut to the picture here: a negative top takes in centres that
    // lie before its first row.
    const auto [from, to] = line.Between(slice.top, slice.bottom);
    if (from == to) continue;
    for (const CoverSpan& span : m_row.Spans())
      PaintPart(y, span, std::max<int64_t>(span.x, from), std::min<int64_t>(int64_t{span.Last()} + 1, to), slice);
  }
}

void TurnedRenderer::PaintPart(int32_t y, const CoverSpan& span, int64_t begin, int64_t end, const ImageSlice& slice) {
  const int64_t start = begin;
  begin = std::max<int64_t>(begin, m_visible.x1);
  end = std::min<int64_t>(end, int64_t{m_visible.x2} + 1);
  if (begin >= end) return;
  const auto count = static_cast<uint32_t>(end - begin);
  const size_t size = size_t{count} * static_cast<size_t>(m_sample_size);
  if (m_fine.size() < size) m_fine.resize(size), m_coarse.resize(size);
  Sample(slice.fine, start, begin, y, count, m_fine.data());
  // Only smooth sampling blends two levels; the others draw the fine one alone, even when there
  // are coarse rows.
  if (!slice.coarse.rows.empty() && m_sampling == Sampling::smooth) {
    Sample(slice.coarse, start, begin, y, count, m_coarse.data());
    MixRows(m_fine.data(), m_coarse.data(), slice.fine_share, m_fine.data(), size);
  }
  const auto x = static_cast<int32_t>(begin), length = static_cast<int32_t>(count);
  // A uniform span has one cover for all its pixels, marked by a negative length, so its pointer
  // stays. Otherwise the covers move along with the cut: a span from 10 that now begins at 13
  // starts at covers + 3.
  m_sink.Paint(y,
               span.IsUniform() ? CoverSpan{x, -length, span.covers} : CoverSpan{x, length, span.covers + (x - span.x)},
               m_fine.data());
}

}  // namespace qox::PDF
