#include "viewer/tiles/RegionOrder.h"

#include <cmath>

#include "viewer/tiles/TileStore.h"

namespace qox::View {

namespace {

constexpr int64_t kEdge = TileStore::kEdge;

struct Margins {
  int64_t x, y;
};

// Around a window, so that it grows by this factor and keeps its shape: the solution n of
// (width + 2 n x_share) (height + 2 n y_share) = width height factor
Margins GetMargins(double width, double height, double factor) {
  if (factor <= 1) return {0, 0};
  const double x_share = std::min(width / height, 1.), y_share = std::min(height / width, 1.);
  const double a = 4 * x_share * y_share, b = 2 * (width * y_share + height * x_share),
               c = width * height * (1 - factor);
  const double n = (std::sqrt(b * b - 4 * a * c) - b) / (2 * a);
  return {std::llrint(n * x_share), std::llrint(n * y_share)};
}

// With a tile more on each side, as a window seldom begins with one
uint64_t CountPixels(int32_t width, int32_t height, double factor) {
  const Margins margins = GetMargins(width, height, factor);
  const auto count = [](int64_t length) { return static_cast<uint64_t>((length + kEdge - 1) / kEdge + 2); };
  return count(width + 2 * margins.x) * count(height + 2 * margins.y) * kEdge * kEdge;
}

// How much larger than the window the drawn part may be: 2 to 9 times, in steps of a half
double GetFactor(int32_t width, int32_t height, uint64_t budget) {
  double factor = 2;
  while (factor < 9 && CountPixels(width, height, factor + 0.5) < budget) factor += 0.5;
  return factor;
}

void AddSurroundings(std::vector<CanvasRegion>& regions, const Viewport& view, double factor) {
  const IntRect v = view.VisiblePixels();
  const bool fits_across = view.Layout().Width() <= v.width;
  if (fits_across && view.Layout().Height() <= v.height) return;
  if (fits_across) {
    const auto step = static_cast<int64_t>(std::min(1.5, factor / 2) * static_cast<double>(v.height));
    for (int64_t i = 0; i < 3; ++i) {
      regions.push_back({view, {v.x, v.y + v.height + i * step, v.width, step}});
      regions.push_back({view, {v.x, v.y - (i + 1) * step, v.width, step}});
    }
    return;
  }
  // A ring: each side goes on around one corner. Then what lies farther below and above.
  const auto [x, y] = GetMargins(static_cast<double>(v.width), static_cast<double>(v.height), factor);
  regions.push_back({view, {v.x, v.y + v.height, v.width + x, y}});
  regions.push_back({view, {v.x - x, v.y - y, v.width + x, y}});
  regions.push_back({view, {v.x - x, v.y, x, v.height + y}});
  regions.push_back({view, {v.x + v.width, v.y - y, x, v.height + y}});
  regions.push_back({view, {v.x - x / 2, v.y + v.height + y, v.width + x, y}});
  regions.push_back({view, {v.x - x / 2, v.y - 2 * y, v.width + x, y}});
}

uint64_t CountTilePixels(const CanvasRegion& region) {
  uint64_t count = 0;
  for (const PlacedPage* page : region.view.Layout().GetPagesIn(region.area)) {
    const auto tiles = [](int64_t first, int64_t size, int64_t from, int64_t length) {
      const int64_t begin = std::max(from - first, int64_t{0}), end = std::min(from + length - first, size);
      return static_cast<uint64_t>((end + kEdge - 1) / kEdge - begin / kEdge);
    };
    count += tiles(page->pixels.x, page->pixels.width, region.area.x, region.area.width) *
             tiles(page->pixels.y, page->pixels.height, region.area.y, region.area.height) * kEdge * kEdge;
  }
  return count;
}

}  // namespace

uint64_t GetTileCapacity(int32_t width, int32_t height, uint64_t budget) {
  width = std::max(width, 512);
  height = std::max(height, 512);
  return std::max(CountPixels(width, height, budget ? GetFactor(width, height, budget) : 1), budget);
}

std::vector<CanvasRegion> GetRegions(const Viewport& view, uint64_t budget) {
  std::vector<CanvasRegion> regions{{view, view.VisiblePixels()}};
  if (budget == 0) return regions;
  const double factor = GetFactor(view.Width(), view.Height(), budget);
  AddSurroundings(regions, view, factor);
  const CanvasLayout& layout = view.Layout();
  if (!IsContinuous(layout.How().mode)) {
    const int64_t page = view.CurrentPage(), step = layout.NumColumns(), last = view.Shape().NumPages();
    for (const int64_t other : {std::min(page + step, last), std::max(page - step, int64_t{1})}) {
      if (layout.GetRow(static_cast<uint32_t>(other)) == layout.GetRow(view.CurrentPage())) continue;
      const Viewport there = view.For(other);
      regions.push_back({there, there.VisiblePixels()});
    }
  }
  // What finds no room would only drive out what is nearer.
  uint64_t room = GetTileCapacity(view.Width(), view.Height(), budget);
  size_t count = 0;
  for (; count < regions.size(); ++count) {
    const uint64_t needed = CountTilePixels(regions[count]);
    if (count > 0 && needed > room) break;
    room -= std::min(room, needed);
  }
  regions.resize(count);
  return regions;
}

}  // namespace qox::View
