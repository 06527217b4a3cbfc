// The pixels of a group, a mask or a pattern, which are painted on others later.
#pragma once

#include "render/pixel/PixelTarget.h"

namespace qox::PDF {

// `area` is all of it, and `visible` what is there of that, both on the pixels below. The memory is still missing.
inline PixelTarget MakeInnerTarget(const PixelBox& area, const PixelBox& visible, int components) {
  PixelTarget target;
  target.picture = {0, 0, area.x2 - area.x1, area.y2 - area.y1};
  if (!visible.IsEmpty()) {
    target.x = visible.x1 - area.x1;
    target.y = visible.y1 - area.y1;
    target.width = visible.x2 - visible.x1 + 1;
    target.height = visible.y2 - visible.y1 + 1;
  }
  target.components = components;
  target.stride = ptrdiff_t{target.width} * target.PixelSize();
  return target;
}

}  // namespace qox::PDF
