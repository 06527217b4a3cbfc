#include "graphics/cms/InkGrid.h"

#include <array>
#include <cstring>
#include <utility>

namespace qox::CMS {
namespace {

constexpr int kSteps = 17;

// Where an amount of ink lies: behind a step of the grid, by so many 65536ths of the way to the next one
struct GridPosition {
  int32_t step, rest;
};

constexpr int32_t ToFixed(int32_t a) { return a + (a + 0x7FFF) / 0xFFFF; }  // 65535ths to 65536ths

constexpr auto kPlaces = [] {
  std::array<GridPosition, 256> places{};
  for (int32_t i = 0; i < 256; ++i) {
    const int32_t at = ToFixed(i * 257 * (kSteps - 1));
    places[static_cast<size_t>(i)] = {at >> 16, at & 0xFFFF};
  }
  return places;
}();

// Of the cube of magenta, yellow and black between eight colours of the grid, the tetrahedron around the place: from
// the first corner along the longest way, then the second one, then the last.
struct Path {
  int32_t corners[4], ways[3];

  Path(const GridPosition& m, const GridPosition& y, const GridPosition& k) {
    struct Way {
      int32_t length, step;
    } all[] = {{m.rest, m.rest ? 3 * kSteps * kSteps : 0}, {y.rest, y.rest ? 3 * kSteps : 0}, {k.rest, k.rest ? 3 : 0}};
    if (all[0].length < all[1].length) std::swap(all[0], all[1]);
    if (all[1].length < all[2].length) std::swap(all[1], all[2]);
    if (all[0].length < all[1].length) std::swap(all[0], all[1]);
    corners[0] = 3 * ((m.step * kSteps + y.step) * kSteps + k.step);
    for (int i = 0; i < 3; ++i) {
      corners[i + 1] = corners[i] + all[i].step;
      ways[i] = all[i].length;
    }
  }
  int32_t Read(const uint16_t* grid) const {
    int64_t sum = 0;
    for (int i = 0; i < 3; ++i) sum += int64_t{grid[corners[i + 1]] - grid[corners[i]]} * ways[i];
    const auto rest = static_cast<int32_t>(sum);
    return static_cast<uint16_t>(grid[corners[0]] + ((ToFixed(rest) + 0x8000) >> 16));
  }
};

void ConvertPixel(const uint16_t* grid, const uint8_t* cmyk, uint8_t* rgb) {
  const GridPosition& cyan = kPlaces[cmyk[0]];
  const Path path(kPlaces[cmyk[1]], kPlaces[cmyk[2]], kPlaces[cmyk[3]]);
  constexpr int32_t kCyanStep = 3 * kSteps * kSteps * kSteps;
  const uint16_t* const less = grid + cyan.step * kCyanStep;
  const uint16_t* const more = less + (cyan.rest ? kCyanStep : 0);
  for (int i = 0; i < 3; ++i) {
    const int32_t from = path.Read(less + i), to = path.Read(more + i);
    const auto color = static_cast<uint16_t>(from + ((int64_t{to - from} * cyan.rest + 0x8000) >> 16));
    rgb[i] = static_cast<uint8_t>((color * 65281u + 8388608u) >> 24);
  }
}

}  // namespace

void ConvertInks(const uint16_t* grid, const uint8_t* cmyk, size_t pixels, uint8_t* rgb) noexcept {
  uint8_t last[4] = {}, color[3] = {255, 255, 255};
  ConvertPixel(grid, last, color);
  for (; pixels > 0; --pixels, cmyk += 4, rgb += 3) {
    if (std::memcmp(last, cmyk, 4) != 0) {
      std::memcpy(last, cmyk, 4);
      ConvertPixel(grid, last, color);
    }
    std::memcpy(rgb, color, 3);
  }
}

}  // namespace qox::CMS
