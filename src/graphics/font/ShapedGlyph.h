// A glyph at its place, as the text shaper makes it and faces draw it.
#pragma once

#include <cstdint>

namespace qox {

struct ShapedGlyph {
  static constexpr uint32_t kNoGlyph = 0xFFFFFFFF;  // the record only stands for a character

  int32_t x = 0;
  int32_t y = 0;
  uint32_t glyph = 0;
  int32_t advance = 0;        // without the letter spacing
  uint32_t character = 0;     // what the record stands for; 0: nothing
  int16_t extra = 0;          // the letter spacing behind the glyph
  uint8_t cluster_bytes = 0;  // of the UTF-8 text that begins here; 0: the cluster of the record before goes on
};

}  // namespace qox
