// What is drawn of a canvas, and in which order: what the window shows, then what it may show soon. These are the
// surroundings of the window and, where pages come up one by one, the next and the previous one.
#pragma once

#include <cstdint>
#include <vector>

#include "viewer/layout/Viewport.h"

namespace qox::View {

constexpr uint64_t kTileBudget = 2 << 20;  // pixels that a viewer may keep beside those that show

// How many pixels of tiles a window of this size needs; `budget` is how many there may be at least.
uint64_t GetTileCapacity(int32_t width, int32_t height, uint64_t budget);

struct CanvasRegion {
  Viewport view;  // has the canvas
  IntRect area;   // in its pixels
};
// The first one is what the window shows. All together have room in the store of a window of this size.
std::vector<CanvasRegion> GetRegions(const Viewport& view, uint64_t budget);

}  // namespace qox::View
