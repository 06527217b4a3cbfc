/*
 * Puts runs of colours and covers into the pixels of a target. The row functions differ in how far
 * colours and covers step from pixel to pixel, and they meet in Blend, which cuts a run to the
 * clip, notes its extent and picks a way to mix it. Changing the state or the colours clears
 * m_is_ready, and the next drawing call runs Prepare before it relies on the choices made there.
 * Plain states go to direct loops, others pass through chunks that are read and then blended.
 */
#include "render/pixel/PixFmt.h"

#include "render/pixel/PaintedRows.h"
#include "render/pixel/PixelChunk.h"
#include "render/pixel/PixelMath.h"
#include "render/pixel/PlainRows.h"

namespace qox::PDF {

// The clip is widened to the whole target here, so a narrower one has to be set afterwards.
void PixFmt::SetTarget(const PixelTarget& target) {
  PaintState& state = Paint();
  state.target = target;
  state.clip = target.Box();
}

void PixFmt::Reset() {
  ResetColor();
  // Copied first, because assigning a fresh state wipes the target as well.
  const PixelTarget target = m_state.target;
  Paint() = {};
  SetTarget(target);
}

void PixFmt::Prepare() {
  const PaintState& s = m_state;
  const int n = s.target.components;
  m_blend = &GetBlendFunctions(s.blend_mode, n);
  // The plain loops get nothing but pixels, colours and covers, so whatever else could alter the
  // result rules them out. A const_alpha of 127 is still plain when the colours already include
  // it.
  m_is_plain = (n == 1 || n == 3 || n == 4) && m_blend == &GetBlendFunctions(BlendMode::normal, n) && m_inks.empty() &&
               !m_is_overprinted && (!s.channels || s.channels->empty()) && !s.soft_mask && !s.knockout_backdrop &&
               !s.group_shape && !s.group_alpha && !s.alpha_is_shape && (s.const_alpha == 255 || s.colors_have_alpha);
  m_is_ready = true;
}

void PixFmt::BlendHLine(int32_t x, int32_t y, int32_t count, const uint8_t* color, uint8_t cover) {
  Blend(x, y, count, color, 0, &cover, 0);
}

void PixFmt::BlendHLineCovers(int32_t x, int32_t y, int32_t count, const uint8_t* color, const uint8_t* covers) {
  Blend(x, y, count, color, 0, covers, 1);
}

void PixFmt::BlendColorHSpan(int32_t x, int32_t y, int32_t count, const uint8_t* colors, const uint8_t* covers,
                             uint8_t cover) {
  // Without covers the step is 0, so the address of the one cover is read for the whole run.
  Blend(x, y, count, colors, ColorSize(), covers ? covers : &cover, covers ? 1 : 0);
}

void PixFmt::BlendScanline(const Scanline& row, const uint8_t* color) {
  for (const CoverSpan& span : row.Spans())
    Blend(span.x, row.Y(), span.Count(), color, 0, span.covers, span.IsUniform() ? 0 : 1);
}

void PixFmt::BlendStamp(const CoverStamp& shape, int32_t x, int32_t y, const uint8_t* color) {
  const PixelBox& box = shape.Bounds();
  if (box.IsEmpty()) return;
  if (!m_is_ready) Prepare();
  const PixelBox placed{box.x1 + x, box.y1 + y, box.x2 + x, box.y2 + y};
  const PixelTarget& target = m_state.target;
  // The quick way below doesn't clip, so the whole stamp must lie within the clip, with kSpare
  // further pixels of the target's row to its right.
  const bool has_room = placed.x2 + CoverStamp::kSpare < target.x + target.width && m_state.clip.Contains(placed);
  if (m_is_plain && target.components == 3 && has_room) {
    for (int32_t row = placed.y1; row <= placed.y2; ++row) {
      // Boxes include their last pixel, painted parts end after it: hence the 1.
      if (target.painted) target.painted->Add(row, placed.x1, placed.x2 + 1);
      MixStampRow(target.Pixel(placed.x1, row), placed.x2 - placed.x1 + 1, color, shape.Row(row - y));
    }
    return;
  }
  for (int32_t row = placed.y1; row <= placed.y2; ++row)
    BlendHLineCovers(placed.x1, row, placed.x2 - placed.x1 + 1, color, shape.Row(row - y));
}

void PixFmt::Blend(int32_t x, int32_t y, int32_t count, const uint8_t* colors, int color_step, const uint8_t* covers,
                   int cover_step) {
  const PixelBox& clip = m_state.clip;
  if (y < clip.y1 || y > clip.y2 || count <= 0 || x > clip.x2) return;
  // Worked out in 64 bits, as x + count may not fit in 32. With a clip from 10 to 19, x = 7 and
  // count = 20, hidden is 3 and end is 20: 10 pixels remain from x = 10, and colours and covers
  // skip 3 steps.
  const int64_t hidden = std::max<int64_t>(int64_t{clip.x1} - x, 0);
  const int64_t end = std::min<int64_t>(int64_t{x} + count, int64_t{clip.x2} + 1);
  if (x + hidden >= end) return;
  count = static_cast<int32_t>(end - x - hidden);
  x = static_cast<int32_t>(x + hidden);
  colors += hidden * color_step;
  covers += hidden * cover_step;

  if (!m_is_ready) Prepare();
  const PixelTarget& target = m_state.target;
  if (target.painted) target.painted->Add(y, x, x + count);
  if (m_is_plain) {
    uint8_t* const pixels = target.Pixel(x, y);
    if (color_step == 0 && cover_step == 0) return FillPlainRow(pixels, count, target.components, colors, *covers);
    return MixPlainRow(pixels, count, target.components, colors, color_step, covers, cover_step);
  }
  // Reached for such colours because they have inks, which keeps m_is_plain false.
  if (m_is_invisible) return;
  Chunk chunk;
  while (count > 0) {
    chunk.x = x;
    chunk.y = y;
    chunk.count = std::min(count, Chunk::kMost);
    // A chunk for which ReadChunk returns false is skipped, but the run still moves on past it.
    if (ReadChunk(chunk, colors, color_step, covers, cover_step))
      m_state.knockout_backdrop ? BlendKnockout(chunk) : BlendChunk(chunk);
    x += chunk.count;
    count -= chunk.count;
    colors += ptrdiff_t{chunk.count} * color_step;
    covers += ptrdiff_t{chunk.count} * cover_step;
  }
}

}  // namespace qox::PDF
