#include "layout/elements/charts/ChartColors.h"

#include <span>

namespace qox::Layout {
namespace {

constexpr uint32_t kUsualColors[] = {0xFF5B9BD5, 0xFFED7D31, 0xFFFFC000, 0xFF4472C4,
                                     0xFF70AD47, 0xFF0563C1, 0xFF954F72, 0xFFA5A5A5};

uint32_t Blend(uint32_t color, uint32_t other, double part) {
  uint32_t blended = 0;
  for (int shift = 0; shift < 32; shift += 8) {
    const double channel = (color >> shift & 0xFF) * (1 - part) + (other >> shift & 0xFF) * part;
    blended |= static_cast<uint32_t>(std::nearbyint(channel)) << shift;
  }
  return blended;
}

// Each pass makes the list twice as long: it goes on from one colour further than the last one, and makes all paler.
uint32_t GetColor(std::span<const uint32_t> colors, uint64_t index) {
  const uint64_t count = colors.size();
  if (index < count) return Blend(colors[index], 0xFF000000, 0.15);
  if (index < 2 * count) return colors[index - count] | 0xFF000000;
  uint64_t length = 2 * count, pass = 0;
  while (index >= 2 * length) length *= 2, ++pass;
  return Blend(GetColor(colors, count * pass + index - length), 0xFFFFFFFF, 0.5) | 0xFF000000;
}

}  // namespace

uint32_t GetPointColor(const ChartModel& chart, uint32_t point) {
  return GetColor(chart.colors.empty() ? std::span<const uint32_t>(kUsualColors) : chart.colors, point);
}

}  // namespace qox::Layout
