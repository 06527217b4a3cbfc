#include "render/paint/ShadingColors.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "base/core/Rounding.h"
#include "pdf/colour/GouraudMesh.h"
#include "render/page/Quad.h"
#include "render/paint/MeshPixels.h"

namespace qox::PDF {
namespace {

using Common::Matrix2D;

constexpr double kFewestSteps = 50, kMostSteps = 0x1FFFFF;

Point Map(const Matrix2D& m, double x, double y) {
  m.Mult(&x, &y);
  return {x, y};
}

class FunctionColors final : public ShadingColors {
public:
  FunctionColors(const Shading& shading, const Matrix2D& to_device, const PixFmt& pixels,
                 std::vector<uint8_t> background)
      : ShadingColors(shading, pixels, std::move(background)),
        m_to_domain((to_device * shading->GetMatrix()).Inverse()),
        m_domain(shading->GetDomain()) {
    if (m_domain.xmin > m_domain.xmax) std::swap(m_domain.xmin, m_domain.xmax);
    if (m_domain.ymin > m_domain.ymax) std::swap(m_domain.ymin, m_domain.ymax);
  }

private:
  const uint8_t* ColorAt(double x, double y) override {
    const Point p = Map(m_to_domain, x + 0.5, y + 0.5);
    const Shd::Domain& d = m_domain;
    if (!(p.x >= d.xmin && p.x <= d.xmax && p.y >= d.ymin && p.y <= d.ymax)) return m_background.data();
    m_shading->GetColor(p.x, p.y, m_color);
    return Resolve(m_color, m_bytes.data());
  }

  Matrix2D m_to_domain;
  Shd::Domain m_domain;
  ColorPt m_color;
  SpanColor m_bytes;
};

// Colours along a way are made once for each step that some pixel needs.
class GradientColors : public ShadingColors {
protected:
  GradientColors(const Shading& shading, const PixFmt& pixels, std::vector<uint8_t> background, double steps)
      : GradientColors(shading, pixels, std::move(background), steps, shading->GetParamStart(),
                       shading->GetParamEnd()) {}
  GradientColors(const Shading& shading, const PixFmt& pixels, std::vector<uint8_t> background, double steps,
                 double start, double end)
      : ShadingColors(shading, pixels, std::move(background)),
        m_steps(static_cast<int32_t>(steps >= kFewestSteps ? std::min(steps, kMostSteps) : kFewestSteps)),
        m_start(start),
        m_range(end - start),
        m_known(kKept, -1),
        m_colors(kKept * m_size) {}

  const uint8_t* Step(int32_t step) {
    const size_t place = static_cast<size_t>(step) % kKept;
    uint8_t* const color = &m_colors[place * m_size];
    if (m_known[place] == step) return color;
    m_shading->GetColor(m_start + m_range * step / m_steps, m_color);
    Resolve(m_color, color);
    m_known[place] = step;
    return color;
  }
  const uint8_t* Before() { return m_shading->IsExtendStart() ? Step(0) : m_background.data(); }
  const uint8_t* After() { return m_shading->IsExtendEnd() ? Step(m_steps) : m_background.data(); }

  const int32_t m_steps;
  const double m_start, m_range;

private:
  static constexpr size_t kKept = 4096;
  ColorPt m_color;
  std::vector<int32_t> m_known;
  std::vector<uint8_t> m_colors;
};

class AxialColors final : public GradientColors {
public:
  AxialColors(const Shading& shading, const Matrix2D& to_device, const PixFmt& pixels, std::vector<uint8_t> background)
      : AxialColors(shading, to_device, pixels, std::move(background), shading->GetAxialCoords()) {}

private:
  AxialColors(const Shading& shading, const Matrix2D& to_device, const PixFmt& pixels, std::vector<uint8_t> background,
              const Shd::AxialCoords& c)
      : GradientColors(shading, pixels, std::move(background),
                       std::ceil(Length(Map(to_device, c.x1, c.y1) - Map(to_device, c.x0, c.y0)))),
        m_inverse(to_device.Inverse()),
        m_from{c.x0, c.y0},
        m_way{c.x1 - c.x0, c.y1 - c.y0} {
    constexpr double kNoWay = 0.00012357884330202668;  // a sharp edge through the point
    if (m_way == Point{}) m_way = {kNoWay, kNoWay};
    m_way = m_way * (1 / Dot(m_way, m_way));
  }

  const uint8_t* ColorAt(double x, double y) override {
    const double at = Dot(Map(m_inverse, x + 0.5, y + 0.5) - m_from, m_way);
    if (at < 0) return Before();
    return at > 1 ? After() : Step(static_cast<int32_t>(at * m_steps));
  }

  Matrix2D m_inverse;
  Point m_from, m_way;
};

// Each point has the colour of the last circle, between the first and the second one, that goes through it.
class RadialColors final : public GradientColors {
public:
  RadialColors(const Shading& shading, const Matrix2D& to_device, const PixFmt& pixels, std::vector<uint8_t> background)
      : RadialColors(shading, to_device, pixels, std::move(background), shading->GetRadialCoords()) {}

private:
  RadialColors(const Shading& shading, const Matrix2D& to_device, const PixFmt& pixels, std::vector<uint8_t> background,
               const Shd::RadialCoords& c)
      : GradientColors(shading, pixels, std::move(background),
                       std::abs(c.r1 - c.r0) *
                               std::hypot(to_device.m_a + to_device.m_c, to_device.m_b + to_device.m_d) * 0.707106781 +
                           std::ceil(Length(Map(to_device, c.x1, c.y1) - Map(to_device, c.x0, c.y0)))),
        m_inverse(to_device.Inverse()),
        m_center{c.x0, c.y0},
        m_way{c.x1 - c.x0, c.y1 - c.y0},
        m_radius(c.r0),
        m_growth(c.r1 - c.r0),
        m_a(m_growth * m_growth - Dot(m_way, m_way)),
        m_extends_start(shading->IsExtendStart()),
        m_extends_end(shading->IsExtendEnd()) {}

  const uint8_t* ColorAt(double x, double y) override {
    const Point p = Map(m_inverse, x, y) - m_center;
    const double c = m_radius * m_radius - Dot(p, p);
    if (m_growth == 0 && m_way == Point{}) return c >= 0 ? Before() : After();
    const double b = Dot(p, m_way) + m_growth * m_radius;
    if (m_a == 0) {
      if (b == 0) return c == 0 ? Before() : m_background.data();
      const uint8_t* const color = ColorOf(-c / (2 * b));
      return color ? color : m_background.data();
    }
    const double root = std::sqrt(b * b - m_a * c);
    if (!(root >= 0)) return m_background.data();
    const double t1 = (-b - root) / m_a, t2 = (root - b) / m_a;
    const uint8_t* color = ColorOf(std::max(t1, t2));
    if (!color) color = ColorOf(std::min(t1, t2));
    return color ? color : m_background.data();
  }

  // Null when there is no such circle
  const uint8_t* ColorOf(double t) {
    if (t >= 0 && t <= 1) return Step(RoundEven(t * m_steps));
    if (m_radius + t * m_growth < 0) return nullptr;
    if (t < 0) return m_extends_start ? Step(0) : nullptr;
    return m_extends_end ? Step(m_steps) : nullptr;
  }

  Matrix2D m_inverse;
  Point m_center, m_way;
  double m_radius, m_growth, m_a;
  bool m_extends_start, m_extends_end;
};

using Meshes = std::vector<Shd::MeshRef>;

class MeshColors final : public GradientColors {
public:
  MeshColors(const Shading& shading, const Meshes& meshes, const Matrix2D& to_device, const PixelBox& area,
             const PixFmt& pixels, std::vector<uint8_t> background)
      : MeshColors(shading, meshes, to_device, area, pixels, std::move(background), RangeOf(meshes)) {}

private:
  static constexpr double kSteps = 4095;

  MeshColors(const Shading& shading, const Meshes& meshes, const Matrix2D& to_device, const PixelBox& area,
             const PixFmt& pixels, std::vector<uint8_t> background, std::pair<double, double> range)
      : GradientColors(shading, pixels, std::move(background), kSteps, range.first, range.second),
        m_triangles(area.Intersected(AreaOf(meshes, to_device)), m_size) {
    const bool is_indexed = m_space.GetType() == ColorSpace::e_indexed;
    const ColorSpace space = is_indexed ? m_space.GetBaseColorSpace() : m_space;
    ColorPt color;
    for (const Shd::MeshRef& mesh : meshes) {
      color.SetColorantNum(mesh->numbers);
      m_triangles.Draw(*mesh, to_device, [&](const double* numbers) -> const uint8_t* {
        if (mesh->has_functions) return Step(m_range > 0 ? RoundEven((*numbers - m_start) / m_range * m_steps) : 0);
        std::copy_n(numbers, mesh->numbers, color.Components());
        m_pixels.ResolveColor(space, color, 1, m_bytes.data());
        return m_bytes.data();
      });
    }
  }

  static std::pair<double, double> RangeOf(const Meshes& meshes) {
    std::pair<double, double> range{0, 0};
    bool is_first = true;
    for (const Shd::MeshRef& mesh : meshes) {
      if (!mesh->has_functions || mesh->colors.empty()) continue;
      const auto [low, high] = std::minmax_element(mesh->colors.begin(), mesh->colors.end());
      range = is_first ? std::pair(*low, *high) : std::pair(std::min(range.first, *low), std::max(range.second, *high));
      is_first = false;
    }
    return range;
  }

  static PixelBox AreaOf(const Meshes& meshes, const Matrix2D& to_device) {
    PixelBox area;
    for (const Shd::MeshRef& mesh : meshes) {
      for (const Point point : mesh->points) {
        const Point p = Map(to_device, point.x, point.y);
        area = area.United(PixelsOf({p.x - 1, p.y - 1, p.x + 1, p.y + 1}));
      }
    }
    return area;
  }

  const uint8_t* ColorAt(double x, double y) override {
    const uint8_t* const color = m_triangles.Get(static_cast<int32_t>(x), static_cast<int32_t>(y));
    if (!color) return m_background.data();
    const uint32_t rest = 255u - color[m_size - 1];
    if (rest == 0 || m_background[m_size - 1] == 0) return color;
    for (size_t k = 0; k < m_size; ++k) m_bytes[k] = static_cast<uint8_t>(color[k] + Div255(m_background[k] * rest));
    return m_bytes.data();
  }

  MeshPixels m_triangles;
  SpanColor m_bytes;
};

}  // namespace

ShadingColors::ShadingColors(const Shading& shading, const PixFmt& pixels, std::vector<uint8_t> background)
    : m_shading(shading),
      m_space(shading.GetColorSpace()),
      m_pixels(pixels),
      m_size(static_cast<size_t>(pixels.ColorSize())),
      m_background(background.empty() ? std::vector<uint8_t>(m_size) : std::move(background)) {}

std::unique_ptr<ShadingColors> ShadingColors::Create(const Shading& shading, const Matrix2D& to_device,
                                                     const PixelBox& area, const PixFmt& pixels,
                                                     std::vector<uint8_t> background) {
  constexpr double kMeshTolerance = 2;  // pixels
  switch (shading->GetType()) {
    case ShadingKind::FunctionBased:
      return std::make_unique<FunctionColors>(shading, to_device, pixels, std::move(background));
    case ShadingKind::Axial:
      return std::make_unique<AxialColors>(shading, to_device, pixels, std::move(background));
    case ShadingKind::Radial: {
      const Shd::RadialCoords c = shading->GetRadialCoords();
      if (c.r0 == 0 && c.r1 == 0) return nullptr;
      return std::make_unique<RadialColors>(shading, to_device, pixels, std::move(background));
    }
    case ShadingKind::FreeFormMesh:
    case ShadingKind::LatticeFormMesh:
      return std::make_unique<MeshColors>(shading, Meshes{shading->GetGouraudMesh()}, to_device, area, pixels,
                                          std::move(background));
    case ShadingKind::CoonsMesh:
    case ShadingKind::TensorMesh:
      return std::make_unique<MeshColors>(shading,
                                          shading->GetGouraudMeshes(to_device, area.ToRect(), kMeshTolerance, true),
                                          to_device, area, pixels, std::move(background));
    default:
      return nullptr;
  }
}

void ShadingColors::Read(int32_t x, int32_t y, int32_t count, uint8_t* colors) {
  for (int32_t i = 0; i < count; ++i, colors += m_size) std::memcpy(colors, ColorAt(x + i, y), m_size);
}

}  // namespace qox::PDF
