// Pixels under soft masks and in transparency groups
#include "render/pixel/PixelChunk.h"
#include "render/pixel/PixelMath.h"

namespace qox::PDF {
namespace {

void Scale(uint8_t* color, int size, uint32_t factor) {
  if (factor == 255) return;
  for (int i = 0; i < size; ++i) color[i] = MulByte(color[i], factor);
}

void Unscale(uint8_t* color, int size, uint32_t factor) {
  if (factor == 255 || factor == 0) return;
  for (int i = 0; i < size; ++i) color[i] = ToByteClamped(color[i] * 255u / factor);
}

void CutToAlpha(uint8_t* color, int size, uint32_t cover) {
  uint8_t& alpha = color[size - 1];
  alpha = MulByte(alpha, cover);
  for (int i = 0; i < size - 1; ++i) color[i] = std::min(color[i], alpha);
}

// Beyond its edges a plane goes on as it ends there.
uint8_t GetNearest(const CoveragePlane& plane, int32_t x, int32_t y) {
  if (plane.covers.Width() <= 0 || plane.covers.Height() <= 0) return 0;
  const int64_t row = std::clamp<int64_t>(int64_t{y} - plane.y, 0, plane.covers.Height() - 1);
  const int64_t column = std::clamp<int64_t>(int64_t{x} - plane.x, 0, plane.covers.Width() - 1);
  return plane.covers.Row(row)[column];
}

// Where these modes paint without an ink, it stays.
bool KeepsInks(BlendMode mode) {
  switch (mode) {
    case BlendMode::multiply:
    case BlendMode::overlay:
    case BlendMode::darken:
    case BlendMode::color_dodge:
    case BlendMode::color_burn:
    case BlendMode::soft_light:
      return true;
    default:
      return false;
  }
}

}  // namespace

void ReadMask(const PaintState& state, int32_t x, int32_t y, int32_t count, uint8_t* values) {
  if (!state.soft_mask) {
    std::memset(values, 255, static_cast<size_t>(count));
    return;
  }
  const CoveragePlane& mask = *state.soft_mask;
  const int64_t row = int64_t{y} - mask.y, column = int64_t{x} - mask.x;
  const int64_t begin = std::clamp<int64_t>(-column, 0, count);
  const int64_t end = std::clamp<int64_t>(mask.covers.Width() - column, begin, count);
  std::memset(values, state.outside_mask, static_cast<size_t>(count));
  if (row >= 0 && row < mask.covers.Height() && begin < end)
    std::memcpy(values + begin, mask.covers.Row(row) + column + begin, static_cast<size_t>(end - begin));
}

// False when nothing of it can be seen.
bool PixFmt::ReadChunk(Chunk& chunk, const uint8_t* colors, int color_step, const uint8_t* covers,
                       int cover_step) const {
  const int32_t count = chunk.count;
  uint8_t any = 0;
  for (int32_t i = 0; i < count; ++i) any |= chunk.covers[i] = covers[i * cover_step];
  if (!any) return false;

  ReadMask(m_state, chunk.x, chunk.y, count, chunk.masks);
  chunk.size = ColorSize();
  for (int32_t i = 0; i < count; ++i) {
    uint8_t* const color = chunk.Color(i);
    std::memcpy(color, colors + ptrdiff_t{i} * color_step, static_cast<size_t>(chunk.size));
    if (!m_inks.empty())  // from ink to the light that it leaves
      for (int k = 0; k < chunk.size - 1; ++k) color[k] = static_cast<uint8_t>(255 - color[k]);
  }
  return true;
}

void PixFmt::BlendChunk(Chunk& chunk) {
  const PaintState& s = m_state;
  const uint32_t opacity = s.colors_have_alpha ? 255 : s.const_alpha;
  const size_t first = static_cast<size_t>(chunk.y) * static_cast<size_t>(s.target.width) + chunk.x;
  for (int32_t i = 0; i < chunk.count; ++i) {
    const uint8_t masked = MulByte(chunk.covers[i], chunk.masks[i]);
    if (s.group_shape) {
      const uint8_t shape = s.alpha_is_shape ? MulByte(masked, s.const_alpha) : chunk.covers[i];
      s.group_shape[first + i] = UnionByte(s.group_shape[first + i], shape);
    }
    const uint8_t cover = MulByte(masked, opacity);
    s.clamps_to_alpha ? CutToAlpha(chunk.Color(i), chunk.size, cover) : Scale(chunk.Color(i), chunk.size, cover);
    if (s.group_alpha) s.group_alpha[first + i] = UnionByte(s.group_alpha[first + i], chunk.Alpha(i));
  }

  uint8_t* const pixels = s.target.Pixel(chunk.x, chunk.y);
  if (m_inks.empty() && !m_is_overprinted) {
    m_blend->mix_row(pixels, chunk.colors, chunk.count, s.target.components);
    if (s.blend_mode <= BlendMode::normal && !s.spots_are_merged) KnockOutInks(chunk);
  } else {
    for (int32_t i = 0; i < chunk.count; ++i)
      if (chunk.Alpha(i)) BlendInks(pixels + ptrdiff_t{i} * s.target.PixelSize(), first + i, chunk.Color(i));
  }
  if (s.spot_alpha && !m_is_overprinted && !KeepsInks(s.blend_mode))
    for (int32_t i = 0; i < chunk.count; ++i)
      s.spot_alpha[first + i] = UnionByte(s.spot_alpha[first + i], chunk.Alpha(i));
}

// Each pixel becomes what the colour makes of the backdrop, as far as the shape goes.
void PixFmt::BlendKnockout(Chunk& chunk) {
  const PaintState& s = m_state;
  const int n = s.target.components;
  const size_t first = static_cast<size_t>(chunk.y) * static_cast<size_t>(s.target.width) + chunk.x;
  uint8_t* pixel = s.target.Pixel(chunk.x, chunk.y);
  const uint8_t* backdrop = s.knockout_backdrop + (pixel - s.target.first_row);
  for (int32_t i = 0; i < chunk.count; ++i, pixel += n + 1, backdrop += n + 1) {
    uint8_t* const color = chunk.Color(i);
    uint8_t shape = chunk.covers[i];
    if (shape == 0) continue;
    if (s.knockout_shape_is_alpha || s.knockout_shape) {  // the colours carry it
      const uint8_t carried =
          s.knockout_shape_is_alpha ? color[n] : GetNearest(*s.knockout_shape, chunk.x + i, chunk.y);
      Unscale(color, n + 1, carried);
      shape = s.knockout_shape_is_alpha ? MulByte(carried, shape) : carried;
    }
    if (s.alpha_is_shape) {
      shape = MulByte(MulByte(shape, chunk.masks[i]), s.const_alpha);
      if (s.colors_have_alpha) Unscale(color, n + 1, s.const_alpha);
    } else {
      Scale(color, n + 1, chunk.masks[i]);
      if (!s.colors_have_alpha) Scale(color, n + 1, s.const_alpha);
    }
    if (shape == 0 || (color[n] == 0 && s.const_alpha != 0)) continue;

    for (uint8_t* const plane : {s.group_alpha, s.spot_alpha}) {
      if (!plane) continue;
      uint8_t& alpha = plane[first + i];
      alpha = static_cast<uint8_t>(MulByte(alpha, 255u - shape) + MulByte(color[n], shape));
    }
    if (s.group_shape) s.group_shape[first + i] = UnionByte(s.group_shape[first + i], shape);
    uint8_t mixed[kMaxSpotInks + 1];
    std::memcpy(mixed, backdrop, static_cast<size_t>(n) + 1);
    m_blend->mix_row(mixed, color, 1, n);
    for (int k = n; k >= 0; --k) {
      const uint32_t part = MulByte(pixel[k], 255u - shape) + uint32_t{MulByte(mixed[k], shape)};
      pixel[k] = static_cast<uint8_t>(std::min<uint32_t>(part, k == n ? 255 : pixel[n]));
    }
  }
}

}  // namespace qox::PDF
