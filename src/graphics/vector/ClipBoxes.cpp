/*
 * Collects clip boxes cut to the picture, and cuts scanlines to one such box.
 */
#include "graphics/vector/ClipBoxes.h"

namespace qox::inline Geometry {

void ClipBoxes::Add(int32_t x1, int32_t y1, int32_t x2, int32_t y2) {
  const PixelBox box =
      PixelBox{std::min(x1, x2), std::min(y1, y2), std::max(x1, x2), std::max(y1, y2)}.Intersected(m_picture);
  if (box.IsEmpty()) return;
  m_boxes.push_back(box);
  m_bounds = m_bounds.United(box);
}

bool ClipScanline(const Scanline& row, const PixelBox& box, Scanline& clipped) {
  // It is emptied first, so it must be another object than `row`.
  clipped.Clear();
  clipped.SetY(row.Y());
  if (row.Y() < box.y1 || row.Y() > box.y2) return false;
  for (const CoverSpan& span : row.Spans()) {
    const int32_t first = std::max(span.x, box.x1), last = std::min(span.Last(), box.x2);
    if (first > last) continue;
    const int32_t count = last - first + 1;
    // A uniform span has a negative count and one cover for all its pixels, so only other spans
    // move their pointer by the pixels cut off.
    clipped.AddView(span.IsUniform() ? CoverSpan{first, -count, span.covers}
                                     : CoverSpan{first, count, span.covers + (first - span.x)});
  }
  return !clipped.IsEmpty();
}

}  // namespace qox::inline Geometry
