/*
 * Keeps a pattern as pixels and hands out its colours for places on the device. With a step, the
 * tile is one cell that repeats: a place is taken back by from_device, wrapped into the cell and
 * read there. Without a step, the tile lies directly over key.area and its pixels are copied.
 * CopyTo fills a whole group this way and brings the inks along, so the tile must be painted
 * before it is read.
 */
#include "render/paint/PatternTile.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "render/pixel/InnerTarget.h"
#include "render/pixel/PaintedRows.h"

namespace qox::PDF {
namespace {

// Rounding down also brings negative places into the cell: with a step of 10, both -3 and 17
// become 7.
double Wrap(double at, double step) { return at - std::floor(at / step) * step; }

}  // namespace

PatternTile::PatternTile(const Key& key, int32_t width, int32_t height) : key(key) {
  target.width = width;
  target.height = height;
  target.components = key.components;
  target.stride = ptrdiff_t{width} * target.PixelSize();
  MakePixels();
}

PatternTile::PatternTile(const Key& key, const PixelBox& visible) : key(key) {
  target = MakeInnerTarget(key.area, visible, key.components);
  MakePixels();
}

void PatternTile::MakePixels() {
  const size_t count = static_cast<size_t>(target.width) * static_cast<size_t>(target.height);
  m_bytes.resize(count * static_cast<size_t>(target.PixelSize()));
  target.first_row = m_bytes.data();
  if (key.keeps_inks) spot_alpha.resize(count);
}

void PatternTile::Read(int32_t x, int32_t y, int32_t count, uint8_t* colors) const {
  const size_t size = static_cast<size_t>(target.PixelSize());
  // Here the pixels asked for must all lie on the tile, as nothing wraps.
  if (!step_x) {
    std::memcpy(colors, target.Pixel(x - key.area.x1, y - key.area.y1), static_cast<size_t>(count) * size);
    return;
  }
  // The middle of the pixel is what gets mapped, not its corner.
  double u = x + 0.5, v = y + 0.5;
  from_device.Mult(&u, &v);
  u = Wrap(u, step_x);
  v = Wrap(v, step_y);
  const bool is_upright = from_device.m_b == 0 && from_device.m_c == 0;
  for (int32_t i = 0; i < count; ++i, colors += size) {
    is_upright ? ReadNearest(u, v, colors) : ReadMixed(u, v, colors);
    // One pixel to the right on the device moves the place by m_a and m_b. Wrapping each time
    // keeps it in the cell for the whole row.
    u = Wrap(u + from_device.m_a, step_x);
    v = Wrap(v + from_device.m_b, step_y);
  }
}

// Fills as many entries as `pixels` has, beginning at x, with indexes into the planes that have
// one entry per pixel.
void PatternTile::FindNearest(int32_t x, int32_t y, std::vector<size_t>& pixels) const {
  for (size_t& pixel : pixels) {
    double u = x++ + 0.5, v = y + 0.5;
    if (step_x) {
      from_device.Mult(&u, &v);
      u = Wrap(u, step_x) + kMargin;
      v = Wrap(v, step_y) + kMargin;
    } else {
      u -= key.area.x1;
      v -= key.area.y1;
    }
    pixel = target.Index(static_cast<int32_t>(u), static_cast<int32_t>(v));
  }
}

// Amounts of ink aren't mixed across edges, as 0 stands for an ink that wasn't painted at all.
void PatternTile::CopyTo(const PaintState& group, int32_t x, int32_t y) const {
  // The group needs its alpha, spot alpha and channels, and the tile its own spot alpha, which
  // exists only if the key keeps inks.
  const PixelTarget& to = group.target;
  const auto width = static_cast<size_t>(to.width);
  for (const auto& ink : inks) {
    auto copy = std::make_unique<SeparationChannel>(*ink);
    // Only the description of the ink is wanted from the copy; its plane gets the size of the
    // group instead.
    copy->plane.clear();
    copy->width = copy->height = 0;
    copy->Resize(to.width, to.height);
    // Further down, channel k of the group is taken for ink k of the tile, so the group's list
    // must be empty at the start.
    group.channels->push_back(std::move(copy));
  }
  std::vector<size_t> nearest(width);
  for (int32_t row = 0; row < to.height; ++row) {
    const size_t first = static_cast<size_t>(row) * width;
    Read(x, y + row, to.width, to.Row(row));
    FindNearest(x, y + row, nearest);
    // Rows that aren't reported here count as unpainted in the group.
    to.painted->Add(to.y + row, to.x, to.x + to.width);
    for (size_t i = 0; i < width; ++i) {
      // Alpha is the last byte of the pixel that Read has just written, so this can't come before
      // it.
      group.group_alpha[first + i] =
          to.Row(row)[i * static_cast<size_t>(to.PixelSize()) + static_cast<size_t>(to.components)];
      group.spot_alpha[first + i] = spot_alpha[nearest[i]];
    }
    for (size_t k = 0; k < inks.size(); ++k) {
      if (!inks[k]->HasPlane()) continue;
      uint8_t* const plane = (*group.channels)[k]->plane.data() + first;
      for (size_t i = 0; i < width; ++i) plane[i] = inks[k]->plane[nearest[i]];
    }
  }
}

void PatternTile::ReadNearest(double u, double v, uint8_t* color) const {
  const auto column = static_cast<int32_t>(u + kMargin), row = static_cast<int32_t>(v + kMargin);
  std::memcpy(color, target.Pixel(column, row), static_cast<size_t>(target.PixelSize()));
}

void PatternTile::ReadMixed(double u, double v, uint8_t* color) const {
  // Half a pixel less, so that the weights run between the middles of pixels: 5.75 becomes 5.25,
  // which takes 3/4 of column 5 and 1/4 of column 6. At the edge of the cell this reaches into the
  // margin.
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
    // The weights add up to 256 in each direction, 65536 together; half of that is added to round.
    color[k] = static_cast<uint8_t>((high * (256 - low_part) + low * low_part + (1 << 15)) >> 16);
  }
}

}  // namespace qox::PDF
