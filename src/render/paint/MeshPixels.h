// The triangles of a shading, drawn on pixels of their own: where they meet, no seam shows, whatever is done with them
// afterwards. Pixels have the bytes of the colours in use, alpha at the end.
#pragma once

#include <functional>
#include <vector>

#include "base/values/Matrix2D.h"
#include "graphics/vector/PixelBox.h"
#include "pdf/colour/GouraudMesh.h"

namespace qox::PDF {

class MeshPixels {
public:
  // Has memory for the rows of a band only, which moves over the area.
  MeshPixels(const PixelBox& area, size_t pixel_size, int32_t band_height);

  const PixelBox& Band() const noexcept { return m_band; }
  void MoveTo(int32_t first_row);  // all is to be drawn again

  // Makes a pixel of the numbers that a mesh has at each point.
  using Resolve = std::function<const uint8_t*(const double* numbers)>;
  void Draw(const Shd::GouraudMesh& mesh, const Matrix2D& to_device, const Resolve& resolve);

  // Null beside the band
  const uint8_t* Get(int32_t x, int32_t y) const noexcept {
    const int64_t column = int64_t{x} - m_band.x1, row = int64_t{y} - m_band.y1;
    if (column < 0 || row < 0 || column >= m_width || y > m_band.y2) return nullptr;
    return &m_bytes[static_cast<size_t>(row * m_width + column) * m_size];
  }

private:
  struct Corner {
    Point place;
    const double* numbers;  // with functions: one, which is mixed
    const uint8_t* color;   // without: the bytes are mixed
  };
  void DrawTriangle(const Corner (&corners)[3], const Resolve& resolve);

  PixelBox m_area, m_band;
  int32_t m_band_height;
  int64_t m_width;
  size_t m_size;
  std::vector<uint8_t> m_bytes;
};

}  // namespace qox::PDF
