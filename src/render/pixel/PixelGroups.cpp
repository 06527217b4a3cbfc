// Pixels under soft masks and in transparency groups
#include "render/pixel/PixelBlock.h"
#include "render/pixel/PixelChunk.h"

namespace qox::PDF {
namespace {

// The last byte is alpha, and it shrinks with the rest, so a premultiplied colour stays one: 200
// under alpha 255, scaled by 128, becomes 100 under 128.
void Scale(uint8_t* color, int size, uint32_t factor) {
  if (factor == 255) return;
  for (int i = 0; i < size; ++i) color[i] = MulByte(color[i], factor);
}

void MultiplyBytes(uint8_t* bytes, const uint8_t* factors, int32_t count) {
  for (int32_t i = 0; i < count; ++i) bytes[i] = MulByte(bytes[i], factors[i]);
}

void UniteBytes(uint8_t* bytes, const uint8_t* others, int32_t count) {
  for (int32_t i = 0; i < count; ++i) bytes[i] = UnionByte(bytes[i], others[i]);
}

// Undoes Scale but rounds down: 100 with factor 128 gives 100 * 255 / 128 = 199. A factor of 0 has
// nothing to divide by and leaves the colour alone; bytes above the factor end at 255.
void Unscale(uint8_t* color, int size, uint32_t factor) {
  if (factor == 255 || factor == 0) return;
  for (int i = 0; i < size; ++i) color[i] = ToByteClamped(color[i] * 255u / factor);
}

// Only alpha is multiplied; a component changes just where it would exceed the new alpha. With
// alpha 255 and cover 128, a component of 200 drops to 128, while one of 50 stays 50.
void CutToAlpha(uint8_t* color, int size, uint32_t cover) {
  uint8_t& alpha = color[size - 1];
  alpha = MulByte(alpha, cover);
  for (int i = 0; i < size - 1; ++i) color[i] = std::min(color[i], alpha);
}

// Beyond its edges a plane goes on as it ends there.
uint8_t GetNearest(const CoveragePlane& plane, int32_t x, int32_t y) {
  // An empty plane has no nearest byte, and the clamps below would get an upper bound under their
  // lower one.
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

// Writes `count` values for the run that begins at x, y: 255 without a mask, the mask's bytes
// where it reaches, and outside_mask elsewhere.
void ReadMask(const PaintState& state, int32_t x, int32_t y, int32_t count, uint8_t* values) {
  if (!state.soft_mask) {
    std::memset(values, 255, static_cast<size_t>(count));
    return;
  }
  const CoveragePlane& mask = *state.soft_mask;
  const int64_t row = int64_t{y} - mask.y, column = int64_t{x} - mask.x;
  // The part of the run that the mask reaches. A mask 10 wide at x 5 and a run of 20 from x 3 give
  // column -2, begin 2 and end 12, so values 2 to 11 come from mask columns 0 to 9.
  const int64_t begin = std::clamp<int64_t>(-column, 0, count);
  const int64_t end = std::clamp<int64_t>(mask.covers.Width() - column, begin, count);
  std::memset(values, state.outside_mask, static_cast<size_t>(count));
  if (row >= 0 && row < mask.covers.Height() && begin < end)
    std::memcpy(values + begin, mask.covers.Row(row) + column + begin, static_cast<size_t>(end - begin));
}

// False when nothing of it can be seen.
bool PixFmt::ReadChunk(Chunk& chunk, const uint8_t* colors, int color_step, const uint8_t* covers,
                       int cover_step) const {
  const auto count = static_cast<size_t>(chunk.count);
  if (cover_step)
    std::memcpy(chunk.covers, covers, count);
  else
    std::memset(chunk.covers, *covers, count);
  // This leaves before masks and colours are filled, so after false they must not be used.
  if (std::all_of(chunk.covers, chunk.covers + count, [](uint8_t cover) { return cover == 0; })) return false;

  ReadMask(m_state, chunk.x, chunk.y, chunk.count, chunk.masks);
  chunk.size = ColorSize();
  const auto size = static_cast<size_t>(chunk.size);
  const size_t bytes = count * size;
  std::memcpy(chunk.colors, colors, color_step ? bytes : size);
  // A single colour is spread by doubling what is already there: 5 pixels of 4 bytes are filled by
  // copies of 4, 8 and then the last 4 bytes.
  for (size_t done = size; !color_step && done < bytes; done *= 2)
    std::memcpy(chunk.colors + done, chunk.colors, std::min(done, bytes - done));
  if (!m_inks.empty()) {  // from ink to the light that it leaves
    // The last byte is alpha and isn't turned round. An amount of 0 becomes 255, full light.
    for (int32_t i = 0; i < chunk.count; ++i)
      for (int k = 0; k < chunk.size - 1; ++k) chunk.Color(i)[k] = static_cast<uint8_t>(255 - chunk.Color(i)[k]);
  }
  return true;
}

// Multiplies the covers with the mask and the opacity, and the colours with them.
void PixFmt::ScaleChunk(Chunk& chunk) const {
  const PaintState& s = m_state;
  if (s.soft_mask) MultiplyBytes(chunk.covers, chunk.masks, chunk.count);
  // With colors_have_alpha set, the opacity is already in the colours and must not be multiplied
  // in twice.
  if (!s.colors_have_alpha && s.const_alpha != 255) {
    for (int32_t i = 0; i < chunk.count; ++i) chunk.covers[i] = MulByte(chunk.covers[i], s.const_alpha);
  }
  if (s.clamps_to_alpha) {
    for (int32_t i = 0; i < chunk.count; ++i) CutToAlpha(chunk.Color(i), chunk.size, chunk.covers[i]);
  } else if (chunk.size == 4) {
    // The last block may run past `count`, so the chunk's covers and colours need room for whole
    // blocks.
    for (int32_t i = 0; i < chunk.count; i += PixelBlock::kPixels) {
      PixelBlock block = PixelBlock::Load(chunk.Color(i));
      block.Scale(chunk.covers + i);
      block.Store(chunk.Color(i));
    }
  } else {
    for (int32_t i = 0; i < chunk.count; ++i) Scale(chunk.Color(i), chunk.size, chunk.covers[i]);
  }
}

// Takes a chunk as ReadChunk leaves it, of at most Chunk::kMost pixels. The group's planes are
// updated first, then the pixels, either as a whole row or one by one through BlendInks.
void PixFmt::BlendChunk(Chunk& chunk) {
  const PaintState& s = m_state;
  const size_t first = s.target.Index(chunk.x, chunk.y);
  // The shape needs the bare covers, so it is taken before ScaleChunk multiplies mask and opacity
  // into them. These two count as shape only with alpha_is_shape.
  if (s.group_shape) {
    uint8_t shape[Chunk::kMost];
    std::memcpy(shape, chunk.covers, sizeof shape);
    if (s.alpha_is_shape) {
      for (int32_t i = 0; i < chunk.count; ++i) shape[i] = MulByte(MulByte(shape[i], chunk.masks[i]), s.const_alpha);
    }
    UniteBytes(s.group_shape + first, shape, chunk.count);
  }
  ScaleChunk(chunk);
  uint8_t alpha[Chunk::kMost];
  // Read after ScaleChunk, so cover, mask and opacity are all in it.
  for (int32_t i = 0; i < chunk.count; ++i) alpha[i] = chunk.Alpha(i);
  if (s.group_alpha) UniteBytes(s.group_alpha + first, alpha, chunk.count);
  if (s.spot_alpha && !m_is_overprinted && !KeepsInks(s.blend_mode))
    UniteBytes(s.spot_alpha + first, alpha, chunk.count);

  uint8_t* const pixels = s.target.Pixel(chunk.x, chunk.y);
  // Without inks of its own or overprint, the source needs only process components, and the row
  // goes through mix_row at once. Spot planes aren't touched by that, so KnockOutInks fades them
  // afterwards.
  if (m_inks.empty() && !m_is_overprinted) {
    m_blend->mix_row(pixels, chunk.colors, chunk.count, s.target.components);
    if (s.blend_mode <= BlendMode::normal && !s.spots_are_merged) KnockOutInks(chunk);
    return;
  }
  for (int32_t i = 0; i < chunk.count; ++i)
    if (alpha[i]) BlendInks(pixels + ptrdiff_t{i} * s.target.PixelSize(), first + i, chunk.Color(i));
}

// Each pixel becomes what the colour makes of the backdrop, as far as the shape goes.
void PixFmt::BlendKnockout(Chunk& chunk) {
  const PaintState& s = m_state;
  const int n = s.target.components;
  const size_t first = s.target.Index(chunk.x, chunk.y);
  uint8_t* pixel = s.target.Pixel(chunk.x, chunk.y);
  // The backdrop is addressed by the pixel's own offset from first_row, so it must have the
  // target's stride and pixel size. With a negative stride the offset is negative too.
  const uint8_t* backdrop = s.knockout_backdrop + (pixel - s.target.first_row);
  for (int32_t i = 0; i < chunk.count; ++i, pixel += n + 1, backdrop += n + 1) {
    uint8_t* const color = chunk.Color(i);
    uint8_t shape = chunk.covers[i];
    if (shape == 0) continue;
    // Shape is taken out of the colour, because it is applied once at the end when old and new are
    // weighed. A colour with alpha 64 that carries shape 64 gets alpha 255 back.
    if (s.knockout_shape_is_alpha || s.knockout_shape) {  // the colours carry it
      const uint8_t carried =
          s.knockout_shape_is_alpha ? color[n] : GetNearest(*s.knockout_shape, chunk.x + i, chunk.y);
      Unscale(color, n + 1, carried);
      shape = s.knockout_shape_is_alpha ? MulByte(carried, shape) : carried;
    }
    // Mask and opacity go either into the shape or into the colour, never both. When they go into
    // the shape, an opacity that the colours already hold is divided out first.
    if (s.alpha_is_shape) {
      shape = MulByte(MulByte(shape, chunk.masks[i]), s.const_alpha);
      if (s.colors_have_alpha) Unscale(color, n + 1, s.const_alpha);
    } else {
      Scale(color, n + 1, chunk.masks[i]);
      if (!s.colors_have_alpha) Scale(color, n + 1, s.const_alpha);
    }
    // At const_alpha 0 a colour without alpha still goes on: its shape replaces what the group
    // painted here before.
    if (shape == 0 || (color[n] == 0 && s.const_alpha != 0)) continue;

    for (uint8_t* const plane : {s.group_alpha, s.spot_alpha}) {
      if (!plane) continue;
      uint8_t& alpha = plane[first + i];
      // Replaced by weight, not united as in BlendChunk: alpha 200, colour alpha 100 and shape 128
      // give 100 + 50 = 150.
      alpha = static_cast<uint8_t>(MulByte(alpha, 255u - shape) + MulByte(color[n], shape));
    }
    if (s.group_shape) s.group_shape[first + i] = UnionByte(s.group_shape[first + i], shape);
    uint8_t mixed[kMaxSpotInks + 1];
    std::memcpy(mixed, backdrop, static_cast<size_t>(n) + 1);
    m_blend->mix_row(mixed, color, 1, n);
    // Alpha is last in the pixel but goes first here, since each component is held to the new
    // pixel[n]. Counting upwards would hold them to the old alpha.
    for (int k = n; k >= 0; --k) {
      const uint32_t part = MulByte(pixel[k], 255u - shape) + uint32_t{MulByte(mixed[k], shape)};
      pixel[k] = static_cast<uint8_t>(std::min<uint32_t>(part, k == n ? 255 : pixel[n]));
    }
  }
}

}  // namespace qox::PDF
