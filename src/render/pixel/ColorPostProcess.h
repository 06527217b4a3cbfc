// Changes the colours of a finished page for special displays: inverted, along a gradient of two colours, or for the
// night.
#pragma once

#include <vector>

#include "base/values/Matrix2D.h"
#include "graphics/pixel/NightModeConverter.h"

namespace qox::PDF {

struct ColorPostProcess {
  enum Mode : uint32_t { e_none, e_invert, e_gradient_map, e_night_mode };

  Mode mode = e_none;
  std::vector<uint32_t> colors = {};                     // BGRA for each luminance; with fewer than 256 it is grey
  double contrast = -1, saturation = -1, flipness = -1;  // of the night mode, see NightModeConverter

  // BGRA; a gradient map, with mixtures for what lies between. White itself becomes a step darker than its colour.
  void SetColors(uint32_t white, uint32_t black);

  void CheckFormat(int bytes_per_pixel) const;  // raises when there is something to do, but not for such pixels
  // The part of the bitmap that lies in the clip of the page and within the corners of the box, if there are any.
  void Apply(const RenderedBitmap& bitmap, const Matrix2D& to_device = {}, const Rect* page_clip = nullptr,
             const Rect* box = nullptr) const;
};

}  // namespace qox::PDF
