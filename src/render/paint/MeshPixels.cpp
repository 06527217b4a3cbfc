/*
 * Draws triangles with blended corner colours into a band of pixels. MoveTo has to place and clear
 * the band before Draw, which brings the points to device space and hands each triangle to
 * DrawTriangle. Without functions, the corners are resolved to colours once and their bytes are
 * mixed; with functions, a number is mixed and resolved at each covered pixel. The row loops work
 * on four pixels at a time and share MixCorners, which yields both the weights of the corners and
 * the cover.
 */
#include "render/paint/MeshPixels.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "graphics/vector/Quad.h"
#include "render/pixel/PixelMath.h"
#include "render/pixel/PixelTarget.h"

namespace qox::PDF {

MeshPixels::MeshPixels(const PixelBox& area, size_t pixel_size, int32_t band_height)
    : m_area(area),
      m_band_height(band_height),
      m_width(area.IsEmpty() ? 0 : int64_t{area.x2} - area.x1 + 1),
      m_size(pixel_size) {}

void MeshPixels::MoveTo(int32_t first_row) {
  // The sum is made in floating point, so that a band near the largest int32_t is cut off there
  // instead of overflowing. A first row of 100 and a height of 64 end at row 163.
  m_band = m_area.Intersected({m_area.x1, first_row, m_area.x2, ToInt32Saturated(first_row + (m_band_height - 1.))});
  if (m_band.IsEmpty()) return;
  m_bytes.assign(static_cast<size_t>(m_width * (int64_t{m_band.y2} - m_band.y1 + 1)) * m_size, 0);
}

void MeshPixels::Draw(const Shd::GouraudMesh& mesh, const Matrix2D& to_device, const Resolve& resolve) {
  std::vector<Point> places = mesh.points;
  for (Point& p : places) to_device.Mult(&p.x, &p.y);
  const auto numbers = static_cast<size_t>(mesh.numbers);
  std::vector<uint8_t> colors;
  if (!mesh.has_functions) {
    colors.resize(places.size() * m_size);
    for (size_t i = 0; i < places.size(); ++i) {
      // The result is copied at once, so `resolve` may use the same buffer for each call.
      std::memcpy(&colors[i * m_size], resolve(&mesh.colors[i * numbers]), m_size);
    }
  }
  for (const Shd::GouraudMesh::Triangle& triangle : mesh.triangles) {
    Corner corners[3];
    for (int i = 0; i < 3; ++i) {
      const size_t at = triangle.corners[i];
      corners[i] = {places[at], &mesh.colors[at * numbers], colors.empty() ? nullptr : &colors[at * m_size]};
    }
    DrawTriangle(corners, resolve);
  }
}

namespace {

constexpr double kReach = 0.5, kRamp = 0.35;

// Four pixels of a row at once
using Four = double __attribute__((vector_size(32)));
using FourInts = int32_t __attribute__((vector_size(16)));
constexpr int32_t kFour = 4;

// How much of a corner a place has, and how far the edge opposite the corner is when that is 1
struct Part {
  double start, step_x, step_y, height;
};

struct RowPart {
  double start, step_x, down, height;
};

struct FourPixels {
  Four mix[3], cover;  // a cover of 0 or less: outside
};

// x counts from the left of the triangle's box, where `start` was measured at the middle of the
// pixel.
[[gnu::always_inline]] inline FourPixels MixCorners(const RowPart (&parts)[3], int32_t x) {
  const Four at = Four{0, 1, 2, 3} + x;
  FourPixels pixels;
  Four inside = Four{} + 1e9, sum{};
  for (int i = 0; i < 3; ++i) {
    // A part times the height is the distance from that edge in pixels, negative outside. The
    // smallest of the three decides the cover.
    const Four part = parts[i].start + parts[i].step_x * at + parts[i].down, edge = part * parts[i].height;
    inside = edge < inside ? edge : inside;
    // A pixel just outside has a part below 0, which would lead to colours beyond those of the
    // corners. Parts of 0.6, 0.5 and -0.1 become 0.6, 0.5 and 0, then are divided by 1.1. The sum
    // can't be 0: the parts add up to 1 before, and limiting them never brings the sum below 1.
    const Four above = part < 0. ? Four{} : part;
    sum += pixels.mix[i] = above > 1. ? Four{} + 1. : above;
  }
  for (Four& mix : pixels.mix) mix /= sum;
  // The cover is full down to 0.15 pixels outside the edge and falls to 0 at 0.5 pixels; at -0.325
  // it is 0.175 / 0.35 = 0.5.
  const Four cover = (inside + kReach) / kRamp;
  pixels.cover = cover < 1. ? cover : Four{} + 1.;
  return pixels;
}

[[gnu::always_inline]] inline void MixNumbers(const FourPixels& pixels, double a, double b, double c, Four& mixed) {
  mixed = pixels.mix[0] * a + pixels.mix[1] * b + pixels.mix[2] * c;
}

// A full cover replaces what an earlier triangle left, alpha included; a partial one moves each
// byte towards the new colour, so 0 and 200 at a cover of 0.5 give 100.
void Lay(uint8_t* pixel, const uint8_t* color, double cover, size_t size) {
  if (cover == 1) {
    std::memcpy(pixel, color, size);
  } else if (cover > 0) {
    for (size_t k = 0; k < size; ++k) pixel[k] = static_cast<uint8_t>(pixel[k] + (color[k] - pixel[k]) * cover + 0.5);
  }
}

// Colours of 4 bytes
QOX_VECTORIZED void DrawColors(const RowPart (&parts)[3], const uint8_t* const (&corners)[3], int32_t x, int32_t end,
                               uint8_t* pixel) {
  for (; x < end; x += kFour, pixel += 4 * kFour) {
    const FourPixels pixels = MixCorners(parts, x);
    FourInts colors{};
    for (int k = 0; k < 4; ++k) {
      Four mixed;
      MixNumbers(pixels, corners[0][k], corners[1][k], corners[2][k], mixed);
      // Byte k of each pixel is put in place by the shift, which relies on the low byte coming
      // first in memory.
      colors |= __builtin_convertvector(mixed + 0.5, FourInts) << 8 * k;
    }
    const auto is_partial = pixels.cover != 1.;
    // All 16 bytes may be written only if four pixels are left in the row and each is fully
    // covered; otherwise pixels beyond the end or outside the triangle would be overwritten.
    if (end - x >= kFour && !(is_partial[0] | is_partial[1] | is_partial[2] | is_partial[3])) {
      std::memcpy(pixel, &colors, sizeof colors);
      continue;
    }
    for (int i = 0; i < std::min(end - x, kFour); ++i) {
      const int32_t color = colors[i];
      Lay(pixel + 4 * i, reinterpret_cast<const uint8_t*>(&color), pixels.cover[i], 4);
    }
  }
}

// Numbers that become colours when they are mixed
QOX_VECTORIZED void DrawNumbers(const RowPart (&parts)[3], const double* const (&corners)[3],
                                const MeshPixels::Resolve& resolve, int32_t x, int32_t end, uint8_t* pixel,
                                size_t size) {
  for (; x < end; x += kFour) {
    const FourPixels pixels = MixCorners(parts, x);
    Four numbers;
    MixNumbers(pixels, *corners[0], *corners[1], *corners[2], numbers);
    for (int i = 0; i < std::min(end - x, kFour); ++i, pixel += size) {
      const double number = numbers[i];
      // Resolving is a call for each pixel, so it is left out where nothing would be laid down.
      if (pixels.cover[i] > 0) Lay(pixel, resolve(&number), pixels.cover[i], size);
    }
  }
}

QOX_VECTORIZED void DrawOtherColors(const RowPart (&parts)[3], const uint8_t* const (&corners)[3], int32_t x,
                                    int32_t end, uint8_t* pixel, size_t size) {
  for (; x < end; x += kFour) {
    const FourPixels pixels = MixCorners(parts, x);
    // `size` must not exceed kMaxSpotInks + 1, or the mixed bytes run over the end of a row of
    // this array.
    uint8_t colors[kFour][kMaxSpotInks + 1];
    for (size_t k = 0; k < size; ++k) {
      Four mixed;
      MixNumbers(pixels, corners[0][k], corners[1][k], corners[2][k], mixed);
      for (int i = 0; i < kFour; ++i) colors[i][k] = static_cast<uint8_t>(mixed[i] + 0.5);
    }
    for (int i = 0; i < std::min(end - x, kFour); ++i, pixel += size) Lay(pixel, colors[i], pixels.cover[i], size);
  }
}

}  // namespace

// A pixel is full when its middle lies inside, or so close that the triangle behind the edge could leave a gap.
void MeshPixels::DrawTriangle(const Corner (&corners)[3], const Resolve& resolve) {
  const Point &a = corners[0].place, &b = corners[1].place, &c = corners[2].place;
  const double area = Cross(b - a, c - a);
  // Written with a negation so that a NaN is turned away too. The area is a divisor below, and
  // triangles without one have no parts to mix.
  if (!(std::abs(area) > 1e-9) || !std::isfinite(area)) return;
  const auto [left, right] = std::minmax({a.x, b.x, c.x});
  const auto [top, bottom] = std::minmax({a.y, b.y, c.y});
  // Takes in each pixel whose middle is at most kReach outside: a triangle from x = 10 to 12 gets
  // the columns 9 to 12.
  const PixelBox box = m_area.Intersected(
      {ToInt32Saturated(std::ceil(left - 0.5 - kReach)), ToInt32Saturated(std::ceil(top - 0.5 - kReach)),
       ToInt32Saturated(std::floor(right - 0.5 + kReach)), ToInt32Saturated(std::floor(bottom - 0.5 + kReach))});
  if (box.IsEmpty() || box.Intersected(m_band).IsEmpty()) return;

  Part parts[3];
  for (int i = 0; i < 3; ++i) {
    const Point from = corners[(i + 1) % 3].place, way = corners[(i + 2) % 3].place - from;
    // Dividing by the signed area makes the parts positive inside, whichever way round the corners
    // go. Twice the area over the length of an edge is the height above it.
    parts[i] = {Cross(way, Point{box.x1 + 0.5, box.y1 + 0.5} - from) / area, -way.y / area, way.x / area,
                std::abs(area) / Length(way)};
  }
  for (int32_t y = std::max(box.y1, m_band.y1); y <= std::min(box.y2, m_band.y2); ++y) {
    // Where the row can be within reach of the triangle: boxes of slanted, thin ones are nearly empty.
    double first = 0, last = box.x2 - box.x1;
    for (const Part& part : parts) {
      // Solves for the column where the distance to this edge is -kReach. With -2 at the left and
      // a step of 0.5, the row starts at column 4. An edge along the row sets no limit, and there
      // the cover alone decides.
      const double at_left = part.start + part.step_y * (y - box.y1) + kReach / part.height;
      if (part.step_x > 0) first = std::max(first, -at_left / part.step_x);
      if (part.step_x < 0) last = std::min(last, -at_left / part.step_x);
    }
    if (first > last) continue;
    // Rounded outwards, with `end` one past the last pixel: 6.3 gives 8. As `last` is at most the
    // box's last column, `end` never leaves the box.
    const auto begin = static_cast<int32_t>(first), end = static_cast<int32_t>(std::ceil(last)) + 1;
    RowPart row[3];
    for (int i = 0; i < 3; ++i)
      row[i] = {parts[i].start, parts[i].step_x, parts[i].step_y * (y - box.y1), parts[i].height};
    uint8_t* const pixels = const_cast<uint8_t*>(Get(box.x1 + begin, y));
    const uint8_t* const colors[] = {corners[0].color, corners[1].color, corners[2].color};
    if (!colors[0])
      DrawNumbers(row, {corners[0].numbers, corners[1].numbers, corners[2].numbers}, resolve, begin, end, pixels,
                  m_size);
    else if (m_size == 4)
      DrawColors(row, colors, begin, end, pixels);
    else
      DrawOtherColors(row, colors, begin, end, pixels, m_size);
  }
}

}  // namespace qox::PDF
