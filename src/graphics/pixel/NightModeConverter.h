// Turns a rendered page into one for the night: light becomes dark, colours stay recognisable.
#pragma once

#include <cstdint>

#include "graphics/pixel/PixArray.h"

namespace qox::PDF {

// A bitmap as its renderer describes it.
struct RenderedBitmap {
  unsigned char* data;
  int32_t width, height;
  uint32_t stride;
  uint32_t num_components, bits_per_component;
};

class NightModeConverter {
public:
  // Each from 0 to 1: how much contrast, how much of the colours stays, how far light and dark change places. A
  // negative one stands for the usual values of all. Only bitmaps in 8-bit BGRA are converted, others are an error.
  NightModeConverter(const RenderedBitmap& source, const DeviceRect& region, double contrast, double saturation,
                     double inversion);

  void Convert() const noexcept;  // the region, once

private:
  PixArray<uint32_t> m_region;
  double m_contrast, m_saturation, m_inversion;
};

}  // namespace qox::PDF
