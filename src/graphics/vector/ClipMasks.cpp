/*
 * Keeps a stack of masks: each Add intersects its shape with the top one, if there is any, and
 * Push stores the result.
 */
#include "graphics/vector/ClipMasks.h"

#include "graphics/vector/ScanlineBoolean.h"
#include "graphics/vector/ScanlineRasterizer.h"

namespace qox::PDF {

void ClipMasks::Push(ScanlineStorage mask, bool replaces_top) {
  // The new mask has already been cut with this one, so dropping it doesn't widen the clip.
  if (replaces_top && !m_masks.empty()) m_masks.pop_back();
  m_masks.push_back(std::make_shared<const ScanlineStorage>(std::move(mask)));
}

void ClipMasks::Add(ScanlineRasterizer& shape, bool replaces_top) {
  Push(IsEmpty() ? ScanlineStorage(shape) : Intersect(shape, Top()), replaces_top);
}

void ClipMasks::Add(ScanlineStorage shape, bool replaces_top) {
  Push(IsEmpty() ? std::move(shape) : Intersect(shape, Top()), replaces_top);
}

void ClipMasks::Add(const CoveragePlane& shape, bool replaces_top) {
  Push(IsEmpty() ? ScanlineStorage(shape) : Intersect(shape, Top()), replaces_top);
}

}  // namespace qox::PDF
