// The colours of a shading at each pixel
#pragma once

#include <memory>
#include <vector>

#include "pdf/colour/Shading.h"
#include "render/pixel/PixFmt.h"

namespace qox::PDF {

class ShadingColors {
public:
  // `to_device` leads from the shading's own space. The colour beyond the shading may be empty: nothing is painted
  // there. Null for shadings that show nothing. The pixels have been told the colour space.
  static std::unique_ptr<ShadingColors> Create(const Shading& shading, const Matrix2D& to_device, const PixelBox& area,
                                               const PixFmt& pixels, std::vector<uint8_t> background);
  virtual ~ShadingColors() = default;

  // One colour behind the other
  virtual void Read(int32_t x, int32_t y, int32_t count, uint8_t* colors) = 0;

protected:
  ShadingColors(const Shading& shading, const PixFmt& pixels, std::vector<uint8_t> background);
  const uint8_t* Resolve(const ColorPt& color, uint8_t* out) const {
    m_pixels.ResolveColor(m_space, color, 1, out);
    return out;
  }

  const Shading m_shading;
  const ColorSpace m_space;
  const PixFmt& m_pixels;
  const size_t m_size;
  const std::vector<uint8_t> m_background;
};

}  // namespace qox::PDF
