// Shapes become pixels: the rows of a rasterizer, cut with a clip mask, filled with one colour.
#pragma once

#include <atomic>

#include "graphics/vector/ScanlineRasterizer.h"
#include "graphics/vector/ScanlineStorage.h"
#include "render/pixel/PixFmt.h"

namespace qox::PDF {

struct ShapeClip {
  const ScanlineStorage* mask = nullptr;  // null: only the clip box of the pixels counts
  bool is_anti_aliased = true;            // else each pixel that the shape meets is full
  const std::atomic<bool>* cancel = nullptr;
};

void FillShape(PixFmt& pixels, ScanlineRasterizer& shape, const SpanColor& color, const ShapeClip& clip);

}  // namespace qox::PDF
