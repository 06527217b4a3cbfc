// The boxes of a picture that may be painted; usually it is one, all of it. Where boxes overlap, paint goes on twice.
#pragma once

#include <span>
#include <vector>

#include "graphics/vector/PixelBox.h"
#include "graphics/vector/Scanline.h"

namespace qox::inline Geometry {

class ClipBoxes {
public:
  ClipBoxes(int32_t width, int32_t height) : m_picture{0, 0, width - 1, height - 1} { Reset(); }

  void Reset() {  // to the whole picture
    m_boxes.assign(1, m_picture);
    m_bounds = m_picture;
  }
  void Clear() noexcept {
    m_boxes.clear();
    m_bounds = {};
  }
  void Add(int32_t x1, int32_t y1, int32_t x2, int32_t y2);  // two corners, in any order

  std::span<const PixelBox> Boxes() const noexcept { return m_boxes; }
  const PixelBox& Bounds() const noexcept { return m_bounds; }

private:
  PixelBox m_picture, m_bounds;
  std::vector<PixelBox> m_boxes;
};

// The part of a row that lies in the box, without copies: its covers stay where they were. False when there is none.
bool ClipScanline(const Scanline& row, const PixelBox& box, Scanline& clipped);

}  // namespace qox::inline Geometry
