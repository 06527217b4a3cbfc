// The pictures of pages that a viewer has drawn, cut into tiles. One thread draws them while others show them; each
// call is short.
//
//   const PixelBox missing = store.FindMissing(image, visible);      // tiles that are not there, or out of date
//   const uint64_t begin = store.Now();
//   ... draws them
//   store.Put(image, missing, pixels, begin);                        // what changed meanwhile stays out of date
//
// Tiles lie on their page, so they stay where it moves. When there are too many, those go that nobody asked for lately.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "base/values/Rect.h"
#include "graphics/vector/PixelBox.h"

namespace qox::View {

// A page at a size. At another one, its tiles only stand in, stretched, for those that aren't there yet.
struct PageImage {
  uint32_t page;  // from 1
  int32_t width, height;
  friend bool operator==(const PageImage&, const PageImage&) = default;
};

// Blue, green, red and alpha; rows from above
struct PixelView {
  uint8_t* data;
  int32_t width, height;
  ptrdiff_t stride;  // in bytes
};

class TileStore {
public:
  static constexpr int32_t kEdge = 256;  // of a tile, in pixels

  void SetCapacity(uint64_t pixels);
  uint64_t GetCapacity() const;
  // Boxes are in pixels of the page. The result is empty, or encloses all tiles that must be drawn. From now on the
  // page has this size.
  PixelBox FindMissing(const PageImage& image, const PixelBox& area);
  bool IsCurrent(const PageImage& image, const PixelBox& area) const;
  uint64_t Now() const;
  // `area` begins and ends with tiles, or with the page. With `is_partial`, the pictures are shown but stay out of
  // date.
  void Put(const PageImage& image, const PixelBox& area, const PixelView& pixels, uint64_t begin,
           bool is_partial = false);
  // Copies what there is into a window in which the page has its corner at (x, y). False when something is missing.
  bool Show(const PageImage& image, int64_t x, int64_t y, const PixelView& window) const;

  void Invalidate(uint32_t page, const Rect& part);  // of the page as it is shown; all of it is {0, 0, 1, 1}
  void InvalidateAll();                              // the old pictures show until there are new ones
  void Clear();
  uint64_t GetLastReset() const;  // when everything went out of date last

  struct PageSummary {
    uint32_t page, num_tiles;
    uint64_t area;  // in pixels
  };
  std::vector<PageSummary> Summarize() const;

private:
  struct Tile {
    std::unique_ptr<uint8_t[]> pixels;
    bool is_current = false;
    uint64_t used = 0;  // when it was wanted last
  };
  using Place = std::pair<int32_t, int32_t>;  // row and column
  struct PageTiles {
    PageImage image{};
    std::map<Place, Tile> tiles = {};
    uint64_t changed = 0;                         // when something on the page changed last
    std::unique_ptr<PageTiles> before = nullptr;  // at another size
  };

  void Resize(PageTiles& page, const PageImage& image);
  static void Stretch(const PageTiles& old, const PageImage& image, const PixelBox& part, int64_t x, int64_t y,
                      const PixelView& window);
  std::unique_ptr<uint8_t[]> GetMemory(uint64_t area);
  void MakeRoom();

  mutable std::mutex m_lock;
  std::map<uint32_t, PageTiles> m_pages;
  std::vector<std::pair<uint64_t, std::unique_ptr<uint8_t[]>>> m_spare;  // of tiles that went, with their area
  uint64_t m_all_changed = 0;
  uint64_t m_time = 1;
  uint64_t m_capacity = uint64_t{2} << 20, m_area = 0;
};

}  // namespace qox::View
