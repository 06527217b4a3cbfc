// Pictures as they lie on a page.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "io/streams/Filter.h"
#include "layout/values/Units.h"

namespace qox::Layout {

// A file with a picture.
struct ImageSource {
  std::string key;  // equal ones mean the same picture, so that it is stored once
  std::function<std::unique_ptr<Filters::Filter>()> open;
  bool is_as_stored = false;  // a photo isn't turned as its camera was held
};

// How colours mix with those below them
enum class Blend : uint8_t {  // drawings that come as bytes have these numbers
  normal = 1,
  multiply,
  screen,
  overlay,
  darken,
  lighten,
  color_dodge,
  color_burn,
  hard_light
};

struct Picture {
  std::shared_ptr<const ImageSource> source = nullptr;
  Area area{};           // of what is seen, before it is turned
  Sides<double> crop{};  // parts of the whole picture that aren't seen; negative: its surroundings are seen, too
  double rotation = 0;   // in degrees, clockwise, about the middle of the area
  bool flips_across = false, flips_down = false;
  double opacity = 1;
  Blend blend = Blend::normal;
  // More of the same follow to the right and below; with a negative number every second one is mirrored. Then the area
  // is that of the first one, but all are turned and flipped as one.
  int32_t tiles_across = 1, tiles_down = 1;
};

}  // namespace qox::Layout
