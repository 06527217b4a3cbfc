// The spot inks of a transparency group meet those of the page or group below.
#pragma once

#include "render/pixel/PixFmt.h"

namespace qox::PDF {

struct GroupInks {
  PixelTarget pixels;    // of the group
  int32_t x, y;          // where its first pixel lies on the target below
  const uint8_t* alpha;  // as PaintState's group_alpha and spot_alpha were left
  const uint8_t* spot_alpha;
  SeparationChannels channels;
  const uint8_t* covers = nullptr;  // how much of each pixel the clip lets through; null: all
};

// Comes just before the pixels of the group are painted, with the same state: blend mode, opacity and soft mask. Inks
// that can't go on become part of the group's pixels.
void MergeGroupInks(PixFmt& below, GroupInks& group);

}  // namespace qox::PDF
