/*
 * Paints a shape in one colour, blending each row that SweepShape lets through into the pixels.
 */
#include "render/pixel/ShapeFill.h"

#include "render/pixel/ShapeSweep.h"

namespace qox::PDF {

void FillShape(PixFmt& pixels, ScanlineRasterizer& shape, const SpanColor& color, const ShapeClip& clip) {
  SweepShape(shape, clip, [&](const Scanline& row) { pixels.BlendScanline(row, color.data()); });
}

}  // namespace qox::PDF
