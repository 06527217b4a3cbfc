// The picture of a window: the canvas, on it the pages with what is drawn of them, each with a shadow.
#pragma once

#include <array>
#include <map>

#include "graphics/vector/Quad.h"
#include "viewer/layout/Viewport.h"
#include "viewer/picture/ThumbQueue.h"
#include "viewer/tiles/TileStore.h"

namespace qox::View {

using PictureColor = std::array<uint8_t, 4>;  // blue, green, red and alpha, premultiplied
PictureColor Premultiplied(uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha);

struct PictureColors {
  PictureColor canvas, paper;
};

// Inverts red and green in areas of pages, such as selected text.
void MarkAreas(const Viewport& view, const std::map<uint32_t, std::vector<Quad>>& pages, const PixelView& window);

// Until a page is drawn, its thumbnail stands in for it, if there is one. `thumbs` may be null.
void DrawWindow(const Viewport& view, const TileStore& tiles, const ThumbQueue* thumbs, const PictureColors& colors,
                const PixelView& window);

}  // namespace qox::View
