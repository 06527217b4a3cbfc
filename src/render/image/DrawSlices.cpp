#include "render/image/DrawSlices.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "render/image/CachedImage.h"
#include "render/image/MipWindow.h"

namespace qox::PDF {

namespace {

constexpr double kMostMeaned = 8;  // samples that a pixel of the page covers on each side, before they are halved
constexpr uint64_t kSliceBytes = 64 << 10;  // of the fine level: they stay in the processor's cache

// Rows of the picture in each slice: whole rows of the coarse level.
uint64_t SliceHeight(const ImageLayout& layout, const ImageLevels& levels) {
  const uint64_t row = ((uint64_t{layout.width} >> levels.fine) + 1) * static_cast<uint64_t>(layout.sample_size);
  const uint64_t rows = std::max<uint64_t>(kSliceBytes / row, 2) << levels.fine;
  return std::max<uint64_t>(rows >> levels.coarse, 1) << levels.coarse;
}

}  // namespace

SampleSides::SampleSides(const Matrix2D& m) noexcept {
  const double width = std::hypot(m.m_a, m.m_b), height = std::hypot(m.m_c, m.m_d);
  std::tie(shorter, longer) = std::minmax(width, height);
}

ImageLevels ChooseLevels(const ImageLayout& layout, const Matrix2D& to_page, Sampling sampling) {
  const SampleSides sides(to_page);
  if (sides.shorter >= 1) return {};
  const auto last = static_cast<uint32_t>(std::ceil(std::log2(std::max(layout.width, layout.height))));
  const double length = std::max(sides.longer, 1e-9);
  const auto halvings = [](double times) { return static_cast<uint32_t>(std::max(0., std::floor(std::log2(times)))); };

  if (sampling == Sampling::mean) {
    const uint32_t level = std::min(halvings(1 / (kMostMeaned * length)), last);
    const Matrix2D to_picture = to_page.Inverse();
    const double reach = std::hypot(to_picture.m_b, to_picture.m_d) / std::ldexp(1, static_cast<int>(level));
    return {level, level, 255, std::clamp(reach, 1., kLongestReach)};
  }
  // The colour comes from the level whose samples are up to 1.5 times smaller than a pixel, mixed with the next one.
  const double size = 1.5 * length;
  const uint32_t fine = halvings(1 / size);
  if (fine >= last) return {last, last};
  if (size >= 1) return {};
  const double next = std::ldexp(1, -static_cast<int>(fine) - 1);
  return {fine, fine + 1, static_cast<uint8_t>(std::clamp((size - next) / next, 0., 1.) * 255 + 0.5)};
}

void DrawSlices(ImageRows& rows, const ImageLayout& layout, const ImageLevels& levels, ImageSliceRenderer& renderer,
                const std::function<bool()>& is_cancelled) {
  const uint64_t slice_height = std::min<uint64_t>(SliceHeight(layout, levels), layout.height);
  // A colour is mixed from rows around its place, so a slice begins and ends above its own rows: then it only needs
  // rows that are there.
  const double shift = std::ldexp(levels.reach - 0.5, static_cast<int>(levels.coarse));
  const auto needed_above = static_cast<int64_t>(std::ceil(2 * levels.reach)) << (levels.coarse - levels.fine);
  const auto fine_rows = static_cast<uint32_t>(slice_height >> levels.fine) + 1;
  MipWindow window(layout.width, layout.height, layout.sample_size, levels.fine, levels.coarse,
                   fine_rows + static_cast<uint32_t>(needed_above));

  std::vector<const uint8_t*> fine, coarse;
  for (uint64_t begin = 0; begin < layout.height && !rows.HasEnded(); begin += slice_height) {
    const uint64_t end = std::min<uint64_t>(begin + slice_height, layout.height);
    for (uint64_t row = begin; row < end; ++row) {
      if (is_cancelled()) return;
      rows.Next(window.NextRow());
      window.Commit();
    }
    const auto view = [&](uint32_t level, std::vector<const uint8_t*>& view_rows) {
      return window.View(level, static_cast<int64_t>(begin >> level) - needed_above, window.RowsDone(level), view_rows);
    };
    ImageSlice slice;
    slice.fine = view(levels.fine, fine);
    if (levels.coarse != levels.fine) slice.coarse = view(levels.coarse, coarse);
    slice.fine_share = levels.fine_share;
    slice.top = begin ? static_cast<double>(begin) - shift : -INFINITY;
    slice.bottom = end < layout.height ? static_cast<double>(end) - shift : INFINITY;
    renderer.RenderSlice(slice);
  }
}

}  // namespace qox::PDF
