/*
 * Turns a shading into colour bytes, one row of pixels at a time. Create chooses a class by the
 * kind of shading and wraps it in ByPixel, whose Read first lets the class prepare the row with
 * BeginRow and then copies what ColorAt returns for each pixel. Axial, radial and mesh shadings
 * share a store of colours by step, so that the shading's functions and the colour conversion
 * don't run again for every pixel. ColorAt returns pointers into buffers of the object, which
 * later calls may overwrite; one object therefore can't serve two threads at once.
 */
#include "render/paint/ShadingColors.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <utility>

#include "base/core/Rounding.h"
#include "graphics/vector/Quad.h"
#include "pdf/colour/GouraudMesh.h"
#include "render/paint/MeshPixels.h"
#include "render/pixel/PixelMath.h"

namespace qox::PDF {
namespace {

// The bounds for the number of steps along a gradient. A length that isn't a number fails the
// comparison in the constructor and gets the fewest steps as well.
constexpr double kFewestSteps = 50, kMostSteps = 0x1FFFFF;

Point Map(const Matrix2D& m, double x, double y) {
  return {m.m_a * x + m.m_c * y + m.m_h, m.m_b * x + m.m_d * y + m.m_v};
}

// Of shadings that give one colour after the other
template <class Colors>
class ByPixel final : public Colors {
public:
  using Colors::Colors;

  // The class behind Colors is known at compile time, so the virtual call is paid once a row and
  // not once a pixel. BeginRow has to come first, as ColorAt relies on what it stored for this
  // row.
  void Read(int32_t x, int32_t y, int32_t count, uint8_t* colors) override {
    const size_t size = this->m_size;
    Colors::BeginRow(x, y, count);
    if (size == 4) {
      // With a constant size the copy can become a single load and store.
      for (int32_t i = 0; i < count; ++i) std::memcpy(colors + i * 4, Colors::ColorAt(x + i, y), 4);
    } else {
      for (int32_t i = 0; i < count; ++i, colors += size) std::memcpy(colors, Colors::ColorAt(x + i, y), size);
    }
  }
};

// Colours given by functions of a place in a rectangle, the domain. Pixels are led back into it by
// the inverse matrix, and those outside get the background.
class FunctionColors : public ShadingColors {
public:
  FunctionColors(const Shading& shading, const Matrix2D& to_device, const PixFmt& pixels,
                 std::vector<uint8_t> background)
      : ShadingColors(shading, pixels, std::move(background)),
        m_to_domain((to_device * shading->GetMatrix()).Inverse()),
        m_domain(shading->GetDomain()) {
    if (m_domain.xmin > m_domain.xmax) std::swap(m_domain.xmin, m_domain.xmax);
    if (m_domain.ymin > m_domain.ymax) std::swap(m_domain.ymin, m_domain.ymax);
    // Spaces with one component get a table of finished colours. Indexed ones can't: their numbers
    // are places in a palette, which clamping to 0..1 and rounding would spoil. An empty m_known
    // later tells ColorAt that there is no table.
    if (m_space.GetComponentNum() != 1 || m_space.GetType() == ColorSpace::e_indexed) return;
    m_known.resize(static_cast<size_t>(kTints) + 1);
    m_tints.resize(m_known.size() * m_size);
  }

protected:
  // The functions get all places of a row at once. Those in the domain follow each other.
  void BeginRow(int32_t x, int32_t y, int32_t count) {
    const Shd::Domain& d = m_domain;
    m_places.resize(2 * static_cast<size_t>(count));
    size_t size = 0;
    for (int32_t i = 0; i < count; ++i) {
      const Point p = Map(m_to_domain, x + i + 0.5, y + 0.5);
      // Written as a negation so that places that aren't numbers are left out too.
      if (!(p.x >= d.xmin && p.x <= d.xmax && p.y >= d.ymin && p.y <= d.ymax)) continue;
      // The map is affine and the domain a rectangle, so a row crosses it in one run and its first
      // pixel is enough to find the others. With pixels 12 to 15 inside, m_first is 12 and m_end
      // 16, and the colour of pixel 14 begins at 2 * m_numbers.
      if (size == 0) m_first = x + i;
      m_places[size++] = p.x;
      m_places[size++] = p.y;
    }
    // The functions must not see the unused rest. Without any place m_end equals m_first, and
    // ColorAt gives the background for the whole row.
    m_places.resize(size);
    m_end = m_first + static_cast<int32_t>(size / 2);
    if (size == 0) return;
    m_numbers = m_shading->GetColors(m_places, m_colors);
    m_color.SetColorantNum(m_numbers);
  }
  const uint8_t* ColorAt(int32_t x, int32_t) {
    if (x < m_first || x >= m_end) return m_background.data();
    std::copy_n(m_colors.begin() + ptrdiff_t{x - m_first} * m_numbers, m_numbers, m_color.Components());
    return m_known.empty() ? Resolve(m_color, m_bytes.data()) : ResolveTint();
  }

  // One component has few colours that can be told apart: each is converted once.
  const uint8_t* ResolveTint() {
    // 0.5 becomes 2047.5 + 0.5, step 2048; 1 becomes step 4095, the last entry of the table.
    const auto step = static_cast<size_t>(std::clamp(m_color[0], 0., 1.) * kTints + 0.5);
    uint8_t* const color = &m_tints[step * m_size];
    if (!std::exchange(m_known[step], uint8_t{1})) {
      // The colour is made from the step and not from the pixel's own number, so that an entry
      // doesn't depend on which pixel asked first.
      m_color[0] = static_cast<double>(step) / kTints;
      Resolve(m_color, color);
    }
    return color;
  }

  static constexpr double kTints = 4095;
  std::vector<uint8_t> m_known, m_tints;
  Matrix2D m_to_domain;
  Shd::Domain m_domain;
  int32_t m_first = 0, m_end = 0;  // of the row's pixels in the domain
  int m_numbers = 0;               // of a colour
  std::vector<double> m_places, m_colors;
  ColorPt m_color;
  SpanColor m_bytes;
};

// Colours along a way are made once for each step that some pixel needs.
class GradientColors : public ShadingColors {
protected:
  GradientColors(const Shading& shading, const PixFmt& pixels, std::vector<uint8_t> background, double steps)
      : GradientColors(shading, pixels, std::move(background), steps, shading->GetParamStart(),
                       shading->GetParamEnd()) {}
  // For ranges that don't come from the shading's own parameters, as with meshes. The steps divide
  // the way from start to end evenly: step 0 is the start, step m_steps the end.
  GradientColors(const Shading& shading, const PixFmt& pixels, std::vector<uint8_t> background, double steps,
                 double start, double end)
      : ShadingColors(shading, pixels, std::move(background)),
        m_steps(static_cast<int32_t>(steps >= kFewestSteps ? std::min(steps, kMostSteps) : kFewestSteps)),
        m_start(start),
        m_range(end - start),
        m_known(kKept, -1),
        m_colors(kKept * m_size) {}

  void BeginRow(int32_t, int32_t, int32_t) {}
  const uint8_t* Step(int32_t step) {
    // Steps that are kKept apart share a place, and the newer one replaces the older: step 5000
    // goes to place 904. The returned pointer holds until another step takes that place. The -1 of
    // a fresh place matches no step, as these begin at 0.
    const size_t place = static_cast<size_t>(step) % kKept;
    uint8_t* const color = &m_colors[place * m_size];
    if (m_known[place] == step) return color;
    m_shading->GetColor(m_start + m_range * step / m_steps, m_color);
    Resolve(m_color, color);
    m_known[place] = step;
    return color;
  }
  // What lies before the start or after the end has the colour of that end if the shading extends
  // there, else the background.
  const uint8_t* Before() { return m_extends_start ? Step(0) : m_background.data(); }
  const uint8_t* After() { return m_extends_end ? Step(m_steps) : m_background.data(); }

  // The two members below read this one while they are initialised, so it has to be declared
  // before them. Other kinds of shading are never asked whether they extend.
  const bool m_is_line = m_shading->GetType() == ShadingKind::Axial || m_shading->GetType() == ShadingKind::Radial;
  const bool m_extends_start = m_is_line && m_shading->IsExtendStart();
  const bool m_extends_end = m_is_line && m_shading->IsExtendEnd();
  const int32_t m_steps;
  const double m_start, m_range;

private:
  static constexpr size_t kKept = 4096;
  ColorPt m_color;
  std::vector<int32_t> m_known;
  std::vector<uint8_t> m_colors;
};

class AxialColors : public GradientColors {
public:
  AxialColors(const Shading& shading, const Matrix2D& to_device, const PixFmt& pixels, std::vector<uint8_t> background)
      : AxialColors(shading, to_device, pixels, std::move(background), shading->GetAxialCoords()) {}

private:
  // Takes about one step for each pixel of the axis on the device: 300.2 pixels make 301 steps,
  // while 10 pixels are raised to the fewest, 50.
  AxialColors(const Shading& shading, const Matrix2D& to_device, const PixFmt& pixels, std::vector<uint8_t> background,
              const Shd::AxialCoords& c)
      : GradientColors(shading, pixels, std::move(background),
                       std::ceil(Length(Map(to_device, c.x1, c.y1) - Map(to_device, c.x0, c.y0)))),
        m_inverse(to_device.Inverse()),
        m_from{c.x0, c.y0},
        m_way{c.x1 - c.x0, c.y1 - c.y0} {
    constexpr double kNoWay = 0.00012357884330202668;  // a sharp edge through the point
    // Without a length the next line would divide by zero.
    if (m_way == Point{}) m_way = {kNoWay, kNoWay};
    // Divided by its squared length, the way gives 0 at the start and 1 at the end in a dot
    // product. A way of (200, 0) becomes (0.005, 0), and a point 50 to the right of the start gets
    // 0.25.
    m_way = m_way * (1 / Dot(m_way, m_way));
  }

protected:
  const uint8_t* ColorAt(double x, double y) {
    const double at = Dot(Map(m_inverse, x + 0.5, y + 0.5) - m_from, m_way);
    if (at < 0) return Before();
    return at > 1 ? After() : Step(static_cast<int32_t>(at * m_steps));
  }

  Matrix2D m_inverse;
  Point m_from, m_way;
};

// Circles between a first and a second one, by numbers from 0 to 1, and before and after these
struct Circles {
  // Circle t has its centre at center + t * way and the radius radius + t * growth; t = 0 is the
  // first circle, t = 1 the second.
  Matrix2D from_device;
  Point center, way;
  double radius, growth;
  double a;  // of the equation for the circles through a point: a t^2 + 2 b t = c
};

// The numbers of the two circles through each pixel of a row; no number for one that isn't there
QOX_VECTORIZED void FindCircles(const Circles& circles, int32_t x, int32_t y, int32_t count, double* later,
                                double* earlier) {
  // A copy of its own can't be changed by writes to later and earlier, which the compiler would
  // otherwise have to allow for in every turn of the loop.
  const Circles s = circles;
  constexpr double kNone = std::numeric_limits<double>::quiet_NaN();
  // Dividing by a negative a would exchange the two solutions; the sign keeps the larger one in
  // later.
  const double sign = s.a > 0 ? 1 : -1;
  for (int32_t i = 0; i < count; ++i) {
    const Point p = Map(s.from_device, x + i, y) - s.center;
    // That p lies on circle t means a t^2 + 2 b t + c = 0. With way 0, radius 10 and growth 20, a
    // is 400; for p = (20, 0), c is -300, b is 200 and the root 400. So later is 0.5, where the
    // radius is 20, and earlier is -1.5, where it would be -20 and ColorOf refuses it.
    const double c = s.radius * s.radius - Dot(p, p), b = Dot(p, s.way) + s.growth * s.radius;
    // Where no circle goes through the point, the root of a negative number is NaN, which ColorOf
    // turns into null.
    const double root = std::sqrt(b * b - s.a * c) * sign;
    later[i] = (root - b) / s.a;
    earlier[i] = (-root - b) / s.a;
  }
  // With a = 0 the equation is linear and the divisions above gave nothing usable, so both rows
  // are written again. Keeping this case apart leaves the first loop without branches.
  if (s.a != 0) return;
  const bool is_one = s.growth == 0 && s.way == Point{};
  for (int32_t i = 0; i < count; ++i) {
    const Point p = Map(s.from_device, x + i, y) - s.center;
    const double c = s.radius * s.radius - Dot(p, p), b = Dot(p, s.way) + s.growth * s.radius;
    // Two equal circles have no way between them: points inside or on the circle count as before
    // the start, those outside as after the end. Otherwise t = -c / (2 b): radius 0, growth 10 and
    // way (10, 0) give p = (5, 0) c = -25, b = 50 and t = 0.25.
    later[i] = is_one ? (c >= 0 ? -1 : 2) : b != 0 ? -c / (2 * b) : c == 0 ? -1 : kNone;
    earlier[i] = kNone;
  }
}

// Each point has the colour of the last circle that goes through it.
class RadialColors : public GradientColors {
public:
  RadialColors(const Shading& shading, const Matrix2D& to_device, const PixFmt& pixels, std::vector<uint8_t> background)
      : RadialColors(shading, to_device, pixels, std::move(background), shading->GetRadialCoords()) {}

private:
  // The steps add the change of the radius, scaled to device pixels by the length of the mapped
  // diagonal (1, 1) over the root of 2, to the distance between the mapped centres.
  RadialColors(const Shading& shading, const Matrix2D& to_device, const PixFmt& pixels, std::vector<uint8_t> background,
               const Shd::RadialCoords& c)
      : GradientColors(shading, pixels, std::move(background),
                       std::abs(c.r1 - c.r0) *
                               std::hypot(to_device.m_a + to_device.m_c, to_device.m_b + to_device.m_d) * 0.707106781 +
                           std::ceil(Length(Map(to_device, c.x1, c.y1) - Map(to_device, c.x0, c.y0)))),
        m_circles{to_device.Inverse(), {c.x0, c.y0}, {c.x1 - c.x0, c.y1 - c.y0}, c.r0, c.r1 - c.r0, 0} {
    m_circles.a = m_circles.growth * m_circles.growth - Dot(m_circles.way, m_circles.way);
  }

protected:
  void BeginRow(int32_t x, int32_t y, int32_t count) {
    m_first_pixel = x;
    m_later.resize(static_cast<size_t>(count));
    m_earlier.resize(static_cast<size_t>(count));
    FindCircles(m_circles, x, y, count, m_later.data(), m_earlier.data());
  }
  const uint8_t* ColorAt(int32_t x, int32_t) {
    const auto i = static_cast<size_t>(x - m_first_pixel);
    const uint8_t* color = ColorOf(m_later[i]);
    // The earlier circle counts if the later one doesn't exist or lies beyond an end that isn't
    // extended.
    if (!color) color = ColorOf(m_earlier[i]);
    return color ? color : m_background.data();
  }

  // Null when there is no such circle
  const uint8_t* ColorOf(double t) {
    if (t >= 0 && t <= 1) return Step(RoundEven(t * m_steps));
    // Circles with a negative radius don't exist. The negation also catches NaN, which has failed
    // the test above.
    if (!(m_circles.radius + t * m_circles.growth >= 0)) return nullptr;
    if (t < 0) return m_extends_start ? Step(0) : nullptr;
    return m_extends_end ? Step(m_steps) : nullptr;
  }

  Circles m_circles;
  int32_t m_first_pixel = 0;
  std::vector<double> m_later, m_earlier;
};

using Meshes = std::vector<Shd::MeshRef>;

// Draws triangles into a band of pixels that m_triangles keeps, then reads the rows from there. A
// row outside the band moves it and draws all meshes again, so rows are best read in order.
class MeshColors : public GradientColors {
public:
  MeshColors(const Shading& shading, const Meshes& meshes, const Matrix2D& to_device, const PixelBox& area,
             const PixFmt& pixels, std::vector<uint8_t> background)
      : MeshColors(shading, meshes, to_device, area, pixels, std::move(background), RangeOf(meshes)) {}

private:
  // Steps 0 to 4095 are just as many as GradientColors keeps, so no step pushes out another.
  static constexpr double kSteps = 4095;

  MeshColors(const Shading& shading, const Meshes& meshes, const Matrix2D& to_device, const PixelBox& area,
             const PixFmt& pixels, std::vector<uint8_t> background, std::pair<double, double> range)
      : GradientColors(shading, pixels, std::move(background), kSteps, range.first, range.second),
        m_meshes(meshes),
        m_to_device(to_device),
        m_area(area.Intersected(AreaOf(meshes, to_device))),
        m_triangles(m_area, m_size, ChooseBandHeight()) {}

  // Large triangles are drawn anew for each band, whose pixels stay in the processor's cache; small ones would need
  // longer than their pixels.
  int32_t ChooseBandHeight() const {
    constexpr double kLarge = 4096;  // pixels
    constexpr int32_t kHeight = 32;
    double triangles = 0;
    for (const Shd::MeshRef& mesh : m_meshes) triangles += static_cast<double>(mesh->triangles.size());
    const Rect area = m_area.ToRect();
    // An area of 1000 x 1000 pixels with 200 triangles is larger than 200 * 4096 = 819200 and gets
    // bands; with 300 triangles the bound is 1228800 and it is drawn at once.
    return (area.x2 - area.x1) * (area.y2 - area.y1) > triangles * kLarge ? kHeight : INT32_MAX;
  }

  void DrawMeshes() {
    const bool is_indexed = m_space.GetType() == ColorSpace::e_indexed;
    // Numbers between the corners of a triangle make sense as colours of the base space, but not
    // as places in a palette.
    const ColorSpace space = is_indexed ? m_space.GetBaseColorSpace() : m_space;
    ColorPt color;
    for (const Shd::MeshRef& mesh : m_meshes) {
      color.SetColorantNum(mesh->numbers);
      m_triangles.Draw(*mesh, m_to_device, [&](const double* numbers) -> const uint8_t* {
        // Meshes with functions carry one parameter, which is looked up by step: in a range from 2
        // to 6, 3 is a quarter of the way and gets step 1024. If all parameters are equal, step 0
        // avoids a division by zero.
        if (mesh->has_functions) return Step(m_range > 0 ? RoundEven((*numbers - m_start) / m_range * m_steps) : 0);
        std::copy_n(numbers, mesh->numbers, color.Components());
        m_pixels.ResolveColor(space, color, 1, m_bytes.data());
        return m_bytes.data();
      });
    }
  }

  // One range for all meshes lets them share the stored steps. Those without functions don't
  // count, and empty ones have no smallest element to read. If none is left, the range is 0 to 0.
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
        // A triangle stays within the box of its corners; the pixel more on each side leaves room
        // for its edges.
        area = area.United(PixelsOf({p.x - 1, p.y - 1, p.x + 1, p.y + 1}));
      }
    }
    return area;
  }

protected:
  void BeginRow(int32_t, int32_t y, int32_t) {
    const PixelBox& band = m_triangles.Band();
    // Both ends of the band and the area belong to them. Rows beyond the area need no drawing.
    if ((y >= band.y1 && y <= band.y2) || y < m_area.y1 || y > m_area.y2) return;
    m_triangles.MoveTo(y);
    DrawMeshes();
  }
  const uint8_t* ColorAt(int32_t x, int32_t y) {
    const uint8_t* const color = m_triangles.Get(x, y);
    if (!color) return m_background.data();
    // The last byte is the alpha and the others are premultiplied, so the background is added with
    // what the alpha leaves: at alpha 191 the rest is 64, and a background byte of 200 adds 50. If
    // the triangle is opaque or the background clear, its colour is returned as it is.
    const uint32_t rest = 255u - color[m_size - 1];
    if (rest == 0 || m_background[m_size - 1] == 0) return color;
    for (size_t k = 0; k < m_size; ++k) m_bytes[k] = static_cast<uint8_t>(color[k] + Div255(m_background[k] * rest));
    return m_bytes.data();
  }

  // The order matters: m_area and m_triangles are initialised from the members before them, also
  // through ChooseBandHeight. The meshes are kept because each new band draws them again.
  const Meshes m_meshes;
  const Matrix2D m_to_device;
  const PixelBox m_area;
  MeshPixels m_triangles;
  SpanColor m_bytes;
};

}  // namespace

// An empty background becomes zeros, which are transparent, so the classes can return its data
// without a test. The pixel format is held by reference and has to outlive this object.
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
      return std::make_unique<ByPixel<FunctionColors>>(shading, to_device, pixels, std::move(background));
    case ShadingKind::Axial:
      return std::make_unique<ByPixel<AxialColors>>(shading, to_device, pixels, std::move(background));
    case ShadingKind::Radial: {
      const Shd::RadialCoords c = shading->GetRadialCoords();
      // Circles that are both mere points cover nothing.
      if (c.r0 == 0 && c.r1 == 0) return nullptr;
      return std::make_unique<ByPixel<RadialColors>>(shading, to_device, pixels, std::move(background));
    }
    case ShadingKind::FreeFormMesh:
    case ShadingKind::LatticeFormMesh:
      return std::make_unique<ByPixel<MeshColors>>(shading, Meshes{shading->GetGouraudMesh()}, to_device, area, pixels,
                                                   std::move(background));
    case ShadingKind::CoonsMesh:
    case ShadingKind::TensorMesh:
      // Patches are first turned into triangle meshes, so that MeshColors serves all four mesh
      // types. The tolerance is in pixels, which is why the matrix is needed here already.
      return std::make_unique<ByPixel<MeshColors>>(
          shading, shading->GetGouraudMeshes(to_device, area.ToRect(), kMeshTolerance, true), to_device, area, pixels,
          std::move(background));
    default:
      return nullptr;
  }
}

}  // namespace qox::PDF
