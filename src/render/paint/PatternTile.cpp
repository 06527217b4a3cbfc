#include "render/paint/PatternTile.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace qox::PDF {

PatternTile::PatternTile(const Key& key, int32_t width, int32_t height) : key(key) {
  target.width = width;
  target.height = height;
  target.components = key.components;
  target.stride = ptrdiff_t{width} * target.PixelSize();
  m_bytes.resize(static_cast<size_t>(target.stride) * static_cast<size_t>(height));
  target.first_row = m_bytes.data();
}

void PatternTile::Read(int32_t x, int32_t y, int32_t count, uint8_t* colors) const {
  const size_t size = static_cast<size_t>(target.PixelSize());
  if (!step_x) {
    std::memcpy(colors, target.Pixel(x - key.area.x1, y - key.area.y1), static_cast<size_t>(count) * size);
    return;
  }
  double u = x + 0.5, v = y + 0.5;
  from_device.Mult(&u, &v);
  const auto wrap = [](double at, double step) { return at - std::floor(at / step) * step; };
  u = wrap(u, step_x);
  v = wrap(v, step_y);
  const bool is_upright = from_device.m_b == 0 && from_device.m_c == 0;
  for (int32_t i = 0; i < count; ++i, colors += size) {
    is_upright ? ReadNearest(u, v, colors) : ReadMixed(u, v, colors);
    u = wrap(u + from_device.m_a, step_x);
    v = wrap(v + from_device.m_b, step_y);
  }
}

void PatternTile::ReadNearest(double u, double v, uint8_t* color) const {
  const auto column = static_cast<int32_t>(u + kMargin), row = static_cast<int32_t>(v + kMargin);
  std::memcpy(color, target.Pixel(column, row), static_cast<size_t>(target.PixelSize()));
}

void PatternTile::ReadMixed(double u, double v, uint8_t* color) const {
  const double left = u + kMargin - 0.5, top = v + kMargin - 0.5;
  const auto column = static_cast<int32_t>(left), row = static_cast<int32_t>(top);
  const auto right_part = static_cast<uint32_t>((left - column) * 256),
             low_part = static_cast<uint32_t>((top - row) * 256);
  const uint8_t* const a = target.Pixel(column, row);
  const uint8_t* const b = a + target.stride;
  const int size = target.PixelSize();
  for (int k = 0; k < size; ++k) {
    const uint32_t high = a[k] * (256 - right_part) + a[k + size] * right_part;
    const uint32_t low = b[k] * (256 - right_part) + b[k + size] * right_part;
    color[k] = static_cast<uint8_t>((high * (256 - low_part) + low * low_part + (1 << 15)) >> 16);
  }
}

}  // namespace qox::PDF
