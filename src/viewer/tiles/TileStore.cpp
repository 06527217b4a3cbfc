/*
 * Keeps pictures of pages as tiles with four bytes a pixel, and beside the present size of a page
 * the tiles of an older one to stretch. FindMissing comes first, as it makes a page known in its
 * size; Put then copies a drawn area in, and Show copies tiles to a window. m_time counts uses and
 * changes: it tells which tiles MakeRoom drops first, and whether a picture was begun before a
 * change. Resize, GetMemory and MakeRoom expect their caller to hold m_lock.
 */
#include "viewer/tiles/TileStore.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

namespace qox::View {

namespace {

constexpr int32_t kEdge = TileStore::kEdge;
constexpr size_t kMostSpare = 16;

PixelBox Whole(const PageImage& image) { return {0, 0, image.width - 1, image.height - 1}; }

// Cut off at the right and bottom edge of the image. Were kEdge 256, an image 600 wide would have
// a third column from 512 to 599, 88 pixels wide.
PixelBox TileBox(const PageImage& image, int32_t row, int32_t column) {
  return PixelBox{column * kEdge, row * kEdge, column * kEdge + kEdge - 1, row * kEdge + kEdge - 1}.Intersected(
      Whole(image));
}

// Calls `use(row, column)` for the tiles that the area touches.
template <class Use>
void ForTiles(const PageImage& image, const PixelBox& area, Use use) {
  const PixelBox part = area.Intersected(Whole(image));
  if (part.IsEmpty()) return;
  for (int32_t row = part.y1 / kEdge; row <= part.y2 / kEdge; ++row)
    for (int32_t column = part.x1 / kEdge; column <= part.x2 / kEdge; ++column) use(row, column);
}

uint64_t AreaOf(const PixelBox& box) {
  return static_cast<uint64_t>(box.x2 - box.x1 + 1) * static_cast<uint64_t>(box.y2 - box.y1 + 1);
}

}  // namespace

void TileStore::SetCapacity(uint64_t pixels) {
  const std::lock_guard lock(m_lock);
  m_capacity = pixels;
  MakeRoom();
}

uint64_t TileStore::GetCapacity() const {
  const std::lock_guard lock(m_lock);
  return m_capacity;
}

uint64_t TileStore::Now() const {
  const std::lock_guard lock(m_lock);
  return m_time;
}

void TileStore::Resize(PageTiles& page, const PageImage& image) {
  // Tiles of an older size do not count towards the capacity. Their areas follow from the old
  // image, so this comes before it is replaced.
  for (const auto& [place, tile] : page.tiles) m_area -= AreaOf(TileBox(page.image, place.first, place.second));
  // Without tiles in the last size, those of an earlier one are kept: after two quick changes of
  // zoom there is still something to stretch.
  if (!page.tiles.empty()) {
    page.before = std::make_unique<PageTiles>();
    page.before->image = page.image;
    page.before->tiles = std::exchange(page.tiles, {});
  }
  page.image = image;
}

// Quick, as it is seen for a moment only
void TileStore::Stretch(const PageTiles& old, const PageImage& image, const PixelBox& part, int64_t x, int64_t y,
                        const PixelView& window) {
  for (int32_t line = part.y1; line <= part.y2; ++line) {
    const auto from_y = static_cast<int32_t>(int64_t{line} * old.image.height / image.height);
    auto tile = old.tiles.end();
    int32_t known = -1;  // whose column this is
    for (int32_t column = part.x1; column <= part.x2; ++column) {
      // Takes the nearest old pixel: from an old width of 300 to a new one of 600, column 401
      // shows 401 * 300 / 600 = 200. The product is made in 64 bits, as it may not fit in 32.
      const auto from_x = static_cast<int32_t>(int64_t{column} * old.image.width / image.width);
      if (from_x / kEdge != std::exchange(known, from_x / kEdge)) tile = old.tiles.find({from_y / kEdge, known});
      if (tile == old.tiles.end()) continue;
      // The last column of tiles can be narrower, and its rows then lie closer together in memory.
      const int32_t width = std::min(kEdge, old.image.width - known * kEdge);
      std::memcpy(window.data + (line + y) * window.stride + (column + x) * 4,
                  &tile->second.pixels[(static_cast<size_t>(from_y % kEdge) * static_cast<size_t>(width) +
                                        static_cast<size_t>(from_x % kEdge)) *
                                       4],
                  4);
    }
  }
}

PixelBox TileStore::FindMissing(const PageImage& image, const PixelBox& area) {
  const std::lock_guard lock(m_lock);
  PageTiles& page = m_pages[image.page];
  if (page.image != image) Resize(page, image);
  ++m_time;
  PixelBox missing;
  ForTiles(image, area, [&](int32_t row, int32_t column) {
    const auto tile = page.tiles.find({row, column});
    if (tile != page.tiles.end()) tile->second.used = m_time;
    if (tile == page.tiles.end() || !tile->second.is_current) missing = missing.United(TileBox(image, row, column));
  });
  if (missing.IsEmpty()) page.before.reset();
  return missing;
}

bool TileStore::IsCurrent(const PageImage& image, const PixelBox& area) const {
  const std::lock_guard lock(m_lock);
  const auto page = m_pages.find(image.page);
  if (page == m_pages.end() || page->second.image != image) return false;
  bool is_current = true;
  ForTiles(image, area, [&](int32_t row, int32_t column) {
    const auto tile = page->second.tiles.find({row, column});
    is_current &= tile != page->second.tiles.end() && tile->second.is_current;
  });
  return is_current;
}

void TileStore::Put(const PageImage& image, const PixelBox& area, const PixelView& pixels, uint64_t begin,
                    bool is_partial) {
  const std::lock_guard lock(m_lock);
  const auto found = m_pages.find(image.page);
  // The page was resized, dropped or cleared while it was drawn.
  if (found == m_pages.end() || found->second.image != image) return;
  // With begin = 7 and a change at 8 the tiles are stored and can be shown, but FindMissing
  // reports them again.
  const bool is_current = !is_partial && found->second.changed <= begin && m_all_changed <= begin;
  ++m_time;
  ForTiles(image, area, [&](int32_t row, int32_t column) {
    // Whole tiles are copied, so the area must be made up of whole ones, as the result of
    // FindMissing is; otherwise this would read outside the buffer.
    const PixelBox box = TileBox(image, row, column);
    Tile& tile = found->second.tiles[{row, column}];
    // A half drawn page must not replace a finished tile.
    if (is_partial && tile.is_current) return;
    if (!tile.pixels) {
      tile.pixels = GetMemory(AreaOf(box));
      m_area += AreaOf(box);
    }
    const size_t row_size = static_cast<size_t>(box.x2 - box.x1 + 1) * 4;
    for (int32_t y = box.y1; y <= box.y2; ++y)
      std::memcpy(&tile.pixels[static_cast<size_t>(y - box.y1) * row_size],
                  pixels.data + (y - area.y1) * pixels.stride + ptrdiff_t{box.x1 - area.x1} * 4, row_size);
    tile.is_current = is_current;
    tile.used = m_time;
  });
  MakeRoom();
}

// The area is in pixels and has to match exactly. The memory holds old or undefined bytes, which
// Put overwrites completely.
std::unique_ptr<uint8_t[]> TileStore::GetMemory(uint64_t area) {
  const auto spare = std::ranges::find(m_spare, area, &std::pair<uint64_t, std::unique_ptr<uint8_t[]>>::first);
  if (spare == m_spare.end()) return std::make_unique_for_overwrite<uint8_t[]>(area * 4);
  std::unique_ptr<uint8_t[]> pixels = std::move(spare->second);
  m_spare.erase(spare);
  return pixels;
}

void TileStore::MakeRoom() {
  while (m_area > m_capacity) {
    PageTiles* oldest_page = nullptr;
    std::map<Place, Tile>::iterator oldest;
    for (auto& [number, page] : m_pages) {
      for (auto tile = page.tiles.begin(); tile != page.tiles.end(); ++tile) {
        if (oldest_page && tile->second.used >= oldest->second.used) continue;
        oldest_page = &page;
        oldest = tile;
      }
    }
    if (!oldest_page || oldest->second.used == m_time) return;  // all belong to what was drawn last
    const uint64_t area = AreaOf(TileBox(oldest_page->image, oldest->first.first, oldest->first.second));
    m_area -= area;
    // Spare memory does not count towards the capacity, so its blocks are limited in number, and
    // the oldest is freed.
    if (m_spare.size() == kMostSpare) m_spare.erase(m_spare.begin());
    m_spare.emplace_back(area, std::move(oldest->second.pixels));
    oldest_page->tiles.erase(oldest);
    // The tiles of the older size go with the page. Put therefore calls this last, when it needs
    // its reference to the page no more.
    if (oldest_page->tiles.empty()) m_pages.erase(oldest_page->image.page);
  }
}

bool TileStore::Show(const PageImage& image, int64_t x, int64_t y, const PixelView& window) const {
  const std::lock_guard lock(m_lock);
  // The lower bound is -1 and not 0: with the image at x = 900 in a window 800 wide, the right end
  // is 799 - 900 = -101, becomes -1, and the box is empty instead of holding column 0.
  const auto to_box = [](int64_t position) {
    return static_cast<int32_t>(std::clamp<int64_t>(position, -1, INT32_MAX));
  };
  const PixelBox visible =
      PixelBox{to_box(-x), to_box(-y), to_box(window.width - 1 - x), to_box(window.height - 1 - y)}.Intersected(
          Whole(image));
  const auto page = m_pages.find(image.page);
  if (page == m_pages.end()) return visible.IsEmpty();
  bool is_complete = true;
  ForTiles(image, visible, [&](int32_t row, int32_t column) {
    const PixelBox box = TileBox(image, row, column), part = box.Intersected(visible);
    // Tiles that are out of date are shown as they are and count as complete here; IsCurrent tells
    // them apart.
    if (page->second.image != image || !page->second.tiles.contains({row, column})) {
      is_complete = false;
      const PageTiles* const old = page->second.image == image ? page->second.before.get() : &page->second;
      if (old) Stretch(*old, image, part, x, y, window);
      return;
    }
    const Tile& tile = page->second.tiles.at({row, column});
    const size_t row_size = static_cast<size_t>(box.x2 - box.x1 + 1) * 4;
    for (int32_t line = part.y1; line <= part.y2; ++line)
      std::memcpy(
          window.data + (line + y) * window.stride + (part.x1 + x) * 4,
          &tile.pixels[static_cast<size_t>(line - box.y1) * row_size + static_cast<size_t>(part.x1 - box.x1) * 4],
          static_cast<size_t>(part.x2 - part.x1 + 1) * 4);
  });
  return is_complete;
}

void TileStore::Invalidate(uint32_t number, const Rect& part) {
  const std::lock_guard lock(m_lock);
  const auto found = m_pages.find(number);
  if (found == m_pages.end()) return;
  PageTiles& page = found->second;
  // Holds for the whole page: a picture of it that is being drawn now will be out of date, even if
  // it does not touch the part.
  page.changed = ++m_time;
  // The part is given in shares of the page: 0.5 of 600 is pixel 300, and 1 gives 599, the last
  // one.
  const auto pixel = [](double share, int32_t size) {
    return static_cast<int32_t>(std::clamp(std::floor(share * size), 0., size - 1.));
  };
  // Smooth edges reach a pixel further.
  const PixelBox area{pixel(part.x1, page.image.width) - 1, pixel(part.y1, page.image.height) - 1,
                      pixel(part.x2, page.image.width) + 1, pixel(part.y2, page.image.height) + 1};
  ForTiles(page.image, area, [&](int32_t row, int32_t column) {
    if (const auto tile = page.tiles.find({row, column}); tile != page.tiles.end()) tile->second.is_current = false;
  });
}

void TileStore::InvalidateAll() {
  const std::lock_guard lock(m_lock);
  // This one time also covers pages that become known later. The tiles stay, to be shown until
  // they are replaced.
  m_all_changed = ++m_time;
  for (auto& [number, page] : m_pages)
    for (auto& [place, tile] : page.tiles) tile.is_current = false;
}

void TileStore::Clear() {
  const std::lock_guard lock(m_lock);
  // A picture begun before this cannot count as current, even when FindMissing has made its page
  // known again.
  m_all_changed = ++m_time;
  m_pages.clear();
  m_spare.clear();
  m_area = 0;
}

uint64_t TileStore::GetLastReset() const {
  const std::lock_guard lock(m_lock);
  return m_all_changed;
}

std::vector<TileStore::PageSummary> TileStore::Summarize() const {
  const std::lock_guard lock(m_lock);
  std::vector<PageSummary> pages;
  for (const auto& [number, page] : m_pages) {
    PageSummary summary{number, static_cast<uint32_t>(page.tiles.size()), 0};
    for (const auto& [place, tile] : page.tiles) summary.area += AreaOf(TileBox(page.image, place.first, place.second));
    // Leaves out pages that have nothing but an older size to stretch.
    if (summary.area) pages.push_back(summary);
  }
  return pages;
}

}  // namespace qox::View
