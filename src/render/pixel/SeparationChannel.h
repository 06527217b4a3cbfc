// One ink that is kept apart from the pixels of a page, in a plane of its own.
//
// A byte of the plane is 0 where nothing was painted, else 255 less the light that the ink lets through; this light is
// premultiplied by the alpha of the page's pixel, so that an amount equal to this alpha means: no ink.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "pdf/colour/ColorSpace.h"

namespace qox::PDF {

struct SeparationChannel {
  std::string name;
  ColorSpace space;       // where the ink came from: a Separation or DeviceN space
  int32_t component = 0;  // which component of the space it is
  int32_t process = -1;   // 0 to 3 for cyan, magenta, yellow and black
  bool is_none = false, is_all = false;
  int32_t width = 0, height = 0;
  std::vector<uint8_t> plane;  // rows without gaps; none for a process ink on a page that has it in its pixels

  bool HasPlane() const noexcept { return !plane.empty(); }
  // What lies in both sizes stays.
  void Resize(int32_t new_width, int32_t new_height);
};

using SeparationChannels = std::vector<std::unique_ptr<SeparationChannel>>;

}  // namespace qox::PDF
