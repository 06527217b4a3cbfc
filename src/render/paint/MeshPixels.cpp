#include "render/paint/MeshPixels.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "render/page/Quad.h"

namespace qox::PDF {

MeshPixels::MeshPixels(const PixelBox& area, size_t pixel_size)
    : m_area(area), m_width(area.IsEmpty() ? 0 : int64_t{area.x2} - area.x1 + 1), m_size(pixel_size) {
  if (!area.IsEmpty()) m_bytes.resize(static_cast<size_t>(m_width * (int64_t{area.y2} - area.y1 + 1)) * pixel_size);
}

void MeshPixels::Draw(const Shd::GouraudMesh& mesh, const Common::Matrix2D& to_device, const Resolve& resolve) {
  std::vector<Point> places = mesh.points;
  for (Point& p : places) to_device.Mult(&p.x, &p.y);
  const auto numbers = static_cast<size_t>(mesh.numbers);
  std::vector<uint8_t> colors;
  if (!mesh.has_functions) {
    colors.resize(places.size() * m_size);
    for (size_t i = 0; i < places.size(); ++i) {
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

// A pixel is full when its middle lies inside, or so close that the triangle behind the edge could leave a gap.
void MeshPixels::DrawTriangle(const Corner (&corners)[3], const Resolve& resolve) {
  constexpr double kReach = 0.5, kRamp = 0.35;
  const Point &a = corners[0].place, &b = corners[1].place, &c = corners[2].place;
  const double area = Cross(b - a, c - a);
  if (!(std::abs(area) > 1e-9) || !std::isfinite(area)) return;
  const auto [left, right] = std::minmax({a.x, b.x, c.x});
  const auto [top, bottom] = std::minmax({a.y, b.y, c.y});
  const PixelBox box = m_area.Intersected(
      {ToInt32Saturated(std::ceil(left - 0.5 - kReach)), ToInt32Saturated(std::ceil(top - 0.5 - kReach)),
       ToInt32Saturated(std::floor(right - 0.5 + kReach)), ToInt32Saturated(std::floor(bottom - 0.5 + kReach))});
  if (box.IsEmpty()) return;

  // How much of each corner a place has, and how far the edge opposite the corner is when that is 1
  struct Part {
    double start, step_x, step_y, height;
  } parts[3];
  for (int i = 0; i < 3; ++i) {
    const Point from = corners[(i + 1) % 3].place, way = corners[(i + 2) % 3].place - from;
    parts[i] = {Cross(way, Point{box.x1 + 0.5, box.y1 + 0.5} - from) / area, -way.y / area, way.x / area,
                std::abs(area) / Length(way)};
  }
  for (int32_t y = box.y1; y <= box.y2; ++y) {
    // Where the row can be within reach of the triangle: boxes of slanted, thin ones are nearly empty.
    double first = 0, last = box.x2 - box.x1;
    for (const Part& part : parts) {
      const double at_left = part.start + part.step_y * (y - box.y1) + kReach / part.height;
      if (part.step_x > 0) first = std::max(first, -at_left / part.step_x);
      if (part.step_x < 0) last = std::min(last, -at_left / part.step_x);
    }
    if (first > last) continue;
    const int32_t begin = box.x1 + static_cast<int32_t>(first), end = box.x1 + static_cast<int32_t>(std::ceil(last));
    uint8_t* pixel = const_cast<uint8_t*>(Get(begin, y));
    for (int32_t x = begin; x <= end; ++x, pixel += m_size) {
      double mix[3], inside = 1e9, sum = 0;
      for (int i = 0; i < 3; ++i) {
        const double part = parts[i].start + parts[i].step_x * (x - box.x1) + parts[i].step_y * (y - box.y1);
        inside = std::min(inside, part * parts[i].height);
        sum += mix[i] = std::clamp(part, 0., 1.);
      }
      if (inside <= -kReach) continue;
      const double cover = std::min((inside + kReach) / kRamp, 1.);
      for (double& m : mix) m /= sum;
      uint8_t bytes[64];
      const uint8_t* color = bytes;
      if (corners[0].color) {
        for (size_t k = 0; k < m_size; ++k) {
          bytes[k] = static_cast<uint8_t>(mix[0] * corners[0].color[k] + mix[1] * corners[1].color[k] +
                                          mix[2] * corners[2].color[k] + 0.5);
        }
      } else {
        const double number =
            mix[0] * *corners[0].numbers + mix[1] * *corners[1].numbers + mix[2] * *corners[2].numbers;
        color = resolve(&number);
      }
      if (cover == 1) {
        std::memcpy(pixel, color, m_size);
        continue;
      }
      for (size_t k = 0; k < m_size; ++k)
        pixel[k] = static_cast<uint8_t>(pixel[k] + (color[k] - pixel[k]) * cover + 0.5);
    }
  }
}

}  // namespace qox::PDF
