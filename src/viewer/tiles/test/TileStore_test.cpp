/*
 * Checks which tiles a store asks for, keeps and shows, without any document. The tests fill tiles
 * with one byte value; FindMissing tells the store the size of the page before Put hands in
 * pixels.
 */
#include "viewer/tiles/TileStore.h"

#include <gtest/gtest.h>

namespace qox::View {
namespace {

// The page has 3 columns and 2 rows of tiles; the last ones are 88 pixels wide and 44 high. Boxes
// include their last pixel.
constexpr PageImage kPage{1, 600, 300};
constexpr PixelBox kWhole{0, 0, 599, 299};

void Draw(TileStore& tiles, const PageImage& page, const PixelBox& area, uint8_t color, uint64_t begin) {
  const int32_t width = area.x2 - area.x1 + 1, height = area.y2 - area.y1 + 1;
  std::vector<uint8_t> pixels(static_cast<size_t>(width) * static_cast<size_t>(height) * 4, color);
  tiles.Put(page, area, {pixels.data(), width, height, width * 4}, begin);
}

TEST(TileStore, OnlyWhatIsMissingIsDrawn) {
  TileStore tiles;
  EXPECT_EQ(tiles.FindMissing(kPage, {300, 10, 310, 20}), (PixelBox{256, 0, 511, 255}));
  Draw(tiles, kPage, {256, 0, 511, 255}, 1, tiles.Now());
  EXPECT_TRUE(tiles.FindMissing(kPage, {300, 10, 310, 20}).IsEmpty());
  EXPECT_EQ(tiles.FindMissing(kPage, kWhole), kWhole);
  Draw(tiles, kPage, kWhole, 2, tiles.Now());
  EXPECT_TRUE(tiles.IsCurrent(kPage, kWhole));

  std::vector<uint8_t> window(100 * 100 * 4, 9);
  // Page column 599 falls on window column 49, and page row 0 on window row 50. Beyond the page
  // the window keeps its 9.
  EXPECT_TRUE(tiles.Show(kPage, -550, 50, {window.data(), 100, 100, 400}));
  EXPECT_EQ(window[50 * 400 + 49 * 4], 2);  // the last column of the page
  EXPECT_EQ(window[50 * 400 + 50 * 4], 9);
  EXPECT_EQ(window[49 * 400], 9);
}

TEST(TileStore, WhatChangesWhileItIsDrawnStaysOutOfDate) {
  TileStore tiles;
  tiles.FindMissing(kPage, kWhole);
  const uint64_t begin = tiles.Now();
  // Only 60 by 30 pixels change, but after `begin`, so the whole page stays out of date.
  tiles.Invalidate(1, {0, 0, 0.1, 0.1});
  Draw(tiles, kPage, kWhole, 1, begin);
  EXPECT_EQ(tiles.FindMissing(kPage, kWhole), kWhole);
  Draw(tiles, kPage, kWhole, 2, tiles.Now());
  // The part begins at pixel (540, 270), which lies in the last column and row.
  tiles.Invalidate(1, {0.9, 0.9, 1, 1});
  EXPECT_EQ(tiles.FindMissing(kPage, kWhole), (PixelBox{512, 256, 599, 299}));
  tiles.InvalidateAll();
  EXPECT_FALSE(tiles.IsCurrent(kPage, {0, 0, 1, 1}));
}

TEST(TileStore, WhatNobodyAskedForLatelyGoesFirst) {
  TileStore tiles;
  tiles.SetCapacity(2 * 256 * 256);
  const PixelBox tile{0, 0, 255, 255};
  for (uint32_t page = 1; page <= 3; ++page) {
    const PageImage image{page, 256, 256};
    tiles.FindMissing(image, tile);
    Draw(tiles, image, tile, 1, tiles.Now());
    // Asking for page 1 again leaves page 2 as the oldest when the third tile exceeds the room for
    // two.
    if (page == 2) tiles.FindMissing({1, 256, 256}, tile);
  }
  EXPECT_TRUE(tiles.IsCurrent({1, 256, 256}, tile));
  EXPECT_FALSE(tiles.IsCurrent({2, 256, 256}, tile));
  EXPECT_TRUE(tiles.IsCurrent({3, 256, 256}, tile));
}

}  // namespace
}  // namespace qox::View
