#include "graphics/cms/InkGrid.h"

#include <lcms2.h>

#include <algorithm>
#include <array>
#include <cstring>

namespace qox::CMS {
namespace {

constexpr int kSteps = 17;
constexpr uint32_t kYellowStep = kSteps, kMagentaStep = kYellowStep * kSteps, kCyanStep = kMagentaStep * kSteps;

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

Color Unpack(const void* numbers) {
  using Packed = uint16_t __attribute__((vector_size(8)));
  Packed color;
  std::memcpy(&color, numbers, sizeof color);
  return __builtin_convertvector(color, Color);
}

struct MadeGrid {
  const uint16_t* colors;
  Color operator[](uint32_t place) const noexcept { return Unpack(colors + size_t{3} * place); }
};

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
    const uint32_t a = way(m, kMagentaStep), b = way(y, kYellowStep), c = way(k, 1);
    const uint32_t longer = std::max(a, b), shorter = std::min(a, b), middle = std::min(longer, c);
    const uint32_t sorted[] = {std::max(longer, c), std::max(shorter, middle), std::min(shorter, middle)};
    corners[0] = m.step * kMagentaStep + y.step * kYellowStep + k.step;
    for (int i = 0; i < 3; ++i) {
      corners[i + 1] = corners[i] + (sorted[i] & 0xFFFF);
      ways[i] = sorted[i] >> 16;
    }
  }
  template <class Grid>
  Color Read(const Grid& grid, uint32_t cyan) const {
    const Color first = grid[cyan + corners[0]];
    Color last = first, sum{};
    for (int i = 0; i < 3; ++i) {
      const Color next = grid[cyan + corners[i + 1]];
      sum += (next - last) * ways[i];
      last = next;
    }
    return (first + ((ToFixed(sum) + 0x8000) >> 16)) & 0xFFFF;
  }
};

template <class Grid>
void ConvertPixel(const Grid& grid, const uint8_t* cmyk, uint8_t* rgb) {
  const GridPosition& cyan = kPlaces[cmyk[0]];
  const Path path(kPlaces[cmyk[1]], kPlaces[cmyk[2]], kPlaces[cmyk[3]]);
  const uint32_t less = cyan.step * kCyanStep;
  const Color from = path.Read(grid, less), to = path.Read(grid, less + (cyan.rest ? kCyanStep : 0));
  const Color color = (from + (((to - from) * cyan.rest + 0x8000) >> 16)) & 0xFFFF;
  const Color levels = (color * 65281 + 8388608) >> 24;
  for (int i = 0; i < 3; ++i) rgb[i] = static_cast<uint8_t>(levels[i]);
}

template <class Grid>
void ConvertRow(const Grid& grid, const uint8_t* cmyk, size_t pixels, uint8_t* rgb) {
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

constexpr size_t kColors = size_t{kCyanStep} * kSteps;
constexpr uint64_t kIsThere = uint64_t{1} << 48;

}  // namespace

void ConvertInks(const uint16_t* grid, const uint8_t* cmyk, size_t pixels, uint8_t* rgb) noexcept {
  ConvertRow(MadeGrid{grid}, cmyk, pixels, rgb);
}

class InkGrid::Reader {
public:
  explicit Reader(const InkGrid& grid) noexcept : m_grid(grid) {}
  Color operator[](uint32_t place) const noexcept {
    uint64_t color = m_grid.m_colors[place].load(std::memory_order_relaxed);
    if (!color) color = m_grid.Compute(place);
    return Unpack(&color);
  }

private:
  const InkGrid& m_grid;
};

std::unique_ptr<const InkGrid> InkGrid::Make(const ColorProfile& inks, const ColorProfile& screen, uint32_t intent) {
  if (inks.GetColorSpace() != ColorProfile::e_cmyk || screen.GetColorSpace() != ColorProfile::e_rgb) return nullptr;
  const cmsHTRANSFORM exact =
      cmsCreateTransform(inks.GetHandle(), TYPE_CMYK_16, screen.GetHandle(), TYPE_RGB_16, intent, cmsFLAGS_NOOPTIMIZE);
  return std::unique_ptr<const InkGrid>(exact ? new InkGrid(exact) : nullptr);
}

InkGrid::InkGrid(void* exact) : m_exact(exact), m_colors(new std::atomic<uint64_t>[kColors]()) {
  m_colors[0] = kIsThere | 0xFFFFFFFFFFFF;  // paper without inks is white
}

InkGrid::~InkGrid() { cmsDeleteTransform(m_exact); }

uint64_t InkGrid::Compute(uint32_t place) const noexcept {
  const auto amount = [place](uint32_t step) {
    return static_cast<uint16_t>((place / step % kSteps * 65535 + (kSteps - 1) / 2) / (kSteps - 1));
  };
  const uint16_t cmyk[] = {amount(kCyanStep), amount(kMagentaStep), amount(kYellowStep), amount(1)};
  uint16_t color[4] = {};
  cmsDoTransform(m_exact, cmyk, color, 1);
  uint64_t packed;
  std::memcpy(&packed, color, sizeof packed);
  packed |= kIsThere;
  m_colors[place].store(packed, std::memory_order_relaxed);
  return packed;
}

void InkGrid::Convert(const uint8_t* cmyk, size_t pixels, uint8_t* rgb) const noexcept {
  ConvertRow(Reader(*this), cmyk, pixels, rgb);
}

}  // namespace qox::CMS
