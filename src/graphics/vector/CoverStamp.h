// A small shape, such as a glyph, as a picture of its covers: made once, and painted in many places.
#pragma once

#include <memory>

#include "graphics/vector/PixelBox.h"

namespace qox::inline Geometry {

class ScanlineRasterizer;

class CoverStamp {
public:
  // Each row is followed by this many pixels without cover, so that it can be read in whole steps.
  static constexpr int32_t kSpare = 3;

  CoverStamp() = default;  // of nothing
  explicit CoverStamp(ScanlineRasterizer& shape);

  const PixelBox& Bounds() const noexcept { return m_bounds; }  // of the pixels that aren't empty
  const uint8_t* Row(int32_t y) const noexcept {                // from the left of the bounds on
    return m_first + static_cast<size_t>(y - m_bounds.y1) * m_stride;
  }

private:
  void CutEmptyEdges();

  PixelBox m_bounds;
  size_t m_stride = 0;
  std::unique_ptr<uint8_t[]> m_covers;
  const uint8_t* m_first = nullptr;
};

}  // namespace qox::inline Geometry
