// The rows of a shape as far as a clip mask lets them through, for everything that fills shapes.
#pragma once

#include "graphics/vector/ScanlineBoolean.h"
#include "render/pixel/ShapeFill.h"

namespace qox::PDF {

// Calls paint(row) for each row that has pixels, from top to bottom.
template <class Paint>
void SweepShape(ScanlineRasterizer& shape, const ShapeClip& clip, Paint&& paint) {
  if (!shape.Rewind()) return;
  const auto is_cancelled = [&] { return clip.cancel && clip.cancel->load(std::memory_order_relaxed); };
  Scanline row;
  if (!clip.mask) {
    while (!is_cancelled() && (clip.is_anti_aliased ? shape.Sweep(row) : shape.SweepBinary(row))) paint(row);
    return;
  }
  Scanline mask, common, full;
  while (!is_cancelled() && shape.Sweep(row)) {
    if (row.Y() > clip.mask->Bounds().y2) return;
    if (!clip.mask->GetRow(row.Y(), mask)) continue;
    IntersectScanlines(row, mask, common);
    if (common.IsEmpty()) continue;
    common.SetY(row.Y());
    if (clip.is_anti_aliased) {
      paint(common);
    } else {
      MakeBinary(common, full);
      full.SetY(row.Y());
      paint(full);
    }
  }
}

}  // namespace qox::PDF
