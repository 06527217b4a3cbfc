#include "graphics/cms/InkGrid.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace qox::CMS {
namespace {

constexpr int kSteps = 17;
constexpr uint32_t kYellowStep = 3 * kSteps, kMagentaStep = kYellowStep * kSteps, kCyanStep = kMagentaStep * kSteps;

// Red, green, blue and what follows them in the grid, each counted modulo 2^32: of the sums only the lower bits matter.
using Color = uint32_t __attribute__((vector_size(16)));

// Where an amount of ink lies: behind a step of the grid, by so many 65536ths of the way to the next one
struct GridPosition {
  uint32_t step, rest;
};

constexpr auto kPlaces = [] {
  std::array<GridPosition, 256> places{};
  for (uint32_t i = 0; i < 256; ++i) {
    const uint32_t at = i * 257 * (kSteps - 1);
    const uint32_t place = at + (at + 0x7FFF) / 0xFFFF;  // 65535ths to 65536ths
    places[i] = {place >> 16, place & 0xFFFF};
  }
  return places;
}();

Color ReadColor(const uint16_t* grid) {
  using Packed = uint16_t __attribute__((vector_size(8)));
  Packed color;
  std::memcpy(&color, grid, sizeof color);
  return __builtin_convertvector(color, Color);
}

// Signed 65535ths to 65536ths: a + (a + 0x7FFF) / 0xFFFF, where the division rounds towards zero.
Color ToFixed(Color a) {
  using Signed = int32_t __attribute__((vector_size(16)));
  const Color sum = a + 0x7FFF;
  const Color sign = reinterpret_cast<Color>(reinterpret_cast<Signed>(sum) >> 31);
  const Color size = (sum ^ sign) - sign;
  const Color quotient = (size + (size >> 16) + 1) >> 16;
  return a + ((quotient ^ sign) - sign);
}

// Of the cube of magenta, yellow and black between eight colours of the grid, the tetrahedron around the place: from
// the first corner along the longest way, then the second one, then the last.
struct Path {
  uint32_t corners[4], ways[3];

  Path(const GridPosition& m, const GridPosition& y, const GridPosition& k) {
    // The length of each way stands above its step in the grid, so that one comparison sorts both.
    const auto way = [](const GridPosition& at, uint32_t step) { return at.rest ? at.rest << 16 | step : 0; };
    const uint32_t a = way(m, kMagentaStep), b = way(y, kYellowStep), c = way(k, 3);
    const uint32_t longer = std::max(a, b), shorter = std::min(a, b), middle = std::min(longer, c);
    const uint32_t sorted[] = {std::max(longer, c), std::max(shorter, middle), std::min(shorter, middle)};
    corners[0] = m.step * kMagentaStep + y.step * kYellowStep + k.step * 3;
    for (int i = 0; i < 3; ++i) {
      corners[i + 1] = corners[i] + (sorted[i] & 0xFFFF);
      ways[i] = sorted[i] >> 16;
    }
  }
  Color Read(const uint16_t* grid) const {
    const Color first = ReadColor(grid + corners[0]);
    Color last = first, sum{};
    for (int i = 0; i < 3; ++i) {
      const Color next = ReadColor(grid + corners[i + 1]);
      sum += (next - last) * ways[i];
      last = next;
    }
    return (first + ((ToFixed(sum) + 0x8000) >> 16)) & 0xFFFF;
  }
};

void ConvertPixel(const uint16_t* grid, const uint8_t* cmyk, uint8_t* rgb) {
  const GridPosition& cyan = kPlaces[cmyk[0]];
  const Path path(kPlaces[cmyk[1]], kPlaces[cmyk[2]], kPlaces[cmyk[3]]);
  const uint16_t* const less = grid + cyan.step * kCyanStep;
  const Color from = path.Read(less), to = path.Read(less + (cyan.rest ? kCyanStep : 0));
  const Color color = (from + (((to - from) * cyan.rest + 0x8000) >> 16)) & 0xFFFF;
  const Color levels = (color * 65281 + 8388608) >> 24;
  for (int i = 0; i < 3; ++i) rgb[i] = static_cast<uint8_t>(levels[i]);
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
