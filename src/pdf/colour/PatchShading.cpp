// Coons and tensor-product patches: surfaces over a square of parameters u and v. Where a patch folds over itself, the
// larger v covers the smaller one, and for equal v the larger u.
//
// A Coons patch is a tensor-product patch whose inner points follow from the outer ones; so there is only one kind.
#include <algorithm>
#include <array>
#include <cmath>
#include <mutex>

#include "base/core/Exception.h"
#include "pdf/colour/MeshShading.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF::Shd {
namespace {

constexpr int kMostSteps = 128;           // along one side of a patch
constexpr double kColorStep = 1 / 128.;   // how far a colour within a cell may be from the one between its corners
constexpr size_t kMostPatches = 500'000;  // a small file can unpack to far more than memory holds
constexpr double kMostCells = 3e6;        // of all patches together: about 200 MB

struct Patch {
  Point points[4][4];          // along u, then v
  std::vector<double> colors;  // at (0, 0), (0, 1), (1, 1), (1, 0)
};

// Points in the order of the stream: around the patch, then the inner ones
using Outline = std::array<Point, 16>;
constexpr int kPlaces[16][2] = {{0, 0}, {0, 1}, {0, 2}, {0, 3}, {1, 3}, {2, 3}, {3, 3}, {3, 2},
                                {3, 1}, {3, 0}, {2, 0}, {1, 0}, {1, 1}, {1, 2}, {2, 2}, {2, 1}};

void AddInnerPoints(Patch& patch) {
  const auto& p = patch.points;
  // The corner next to the inner point, and the others around the patch
  const auto inner = [&p](int i, int j) {
    const int i0 = i == 1 ? 0 : 3, i3 = 3 - i0, j0 = j == 1 ? 0 : 3, j3 = 3 - j0;
    return (p[i0][j0] * -4 + (p[i0][j] + p[i][j0]) * 6 - (p[i0][j3] + p[i3][j0]) * 2 + (p[i3][j] + p[i][j3]) * 3 -
            p[i3][j3]) *
           (1 / 9.);
  };
  const Point a = inner(1, 1), b = inner(1, 2), c = inner(2, 2), d = inner(2, 1);
  patch.points[1][1] = a;
  patch.points[1][2] = b;
  patch.points[2][2] = c;
  patch.points[2][1] = d;
}

std::array<double, 4> Bernstein(double t) {
  const double s = 1 - t;
  return {s * s * s, 3 * t * s * s, 3 * t * t * s, t * t * t};
}

// Steps of equal size after which a cubic curve keeps within the tolerance of its lines, and runs along them evenly
double StepsFor(Point a, Point b, Point c, Point d, double tolerance) {
  const double bend = std::max(Length(a - b * 2 + c), Length(b - c * 2 + d));
  return std::sqrt(0.75 * bend / tolerance);
}

class Mesher {
public:
  Mesher(const Patch& patch, int numbers, bool has_functions, const Matrix2D& to_device, double tolerance)
      : m_patch(patch), m_numbers(numbers), m_has_functions(has_functions) {
    for (int i = 0; i < 4; ++i) {
      for (int j = 0; j < 4; ++j) {
        Point& p = m_device[i][j] = patch.points[i][j];
        to_device.Mult(&p.x, &p.y);
      }
    }
    double across = 1, along = 1, width = 0, height = 0;
    for (int i = 0; i < 4; ++i) {
      const auto& p = m_device;
      across = std::max(across, StepsFor(p[0][i], p[1][i], p[2][i], p[3][i], tolerance / 4));
      along = std::max(along, StepsFor(p[i][0], p[i][1], p[i][2], p[i][3], tolerance / 4));
      width = std::max(width, Length(p[1][i] - p[0][i]) + Length(p[2][i] - p[1][i]) + Length(p[3][i] - p[2][i]));
      height = std::max(height, Length(p[i][1] - p[i][0]) + Length(p[i][2] - p[i][1]) + Length(p[i][3] - p[i][2]));
    }
    const double color = ColorSteps();
    m_columns = Limited(std::max(across, color), width);
    m_rows = Limited(std::max(along, color), height);
  }

  const Point (&Device() const)[4][4] { return m_device; }

  // The order of the cells decides where a patch folds, so they must be small there.
  void ResolveFolds() {
    if (!IsFolded()) return;
    m_columns = std::max(m_columns, kMostSteps / 2);
    m_rows = std::max(m_rows, kMostSteps / 2);
  }

  double Cells() const { return static_cast<double>(m_columns) * m_rows; }
  void Coarsen(double factor) {
    m_columns = std::max(static_cast<int>(m_columns * factor), 1);
    m_rows = std::max(static_cast<int>(m_rows * factor), 1);
  }

  MeshRef Make() const {
    auto mesh = std::make_shared<GouraudMesh>();
    mesh->numbers = m_numbers;
    mesh->has_functions = m_has_functions;
    const auto columns = static_cast<uint32_t>(m_columns);
    for (int row = 0; row <= m_rows; ++row) {
      for (int column = 0; column <= m_columns; ++column) {
        AddPoint(static_cast<double>(column) / m_columns, static_cast<double>(row) / m_rows, *mesh);
        if (row == m_rows || column == m_columns) continue;
        const auto a = static_cast<uint32_t>(row) * (columns + 1) + static_cast<uint32_t>(column);
        const uint32_t above = a + columns + 1;
        mesh->triangles.push_back({{a, a + 1, above + 1}});
        mesh->triangles.push_back({{a, above + 1, above}});
      }
    }
    return mesh;
  }

private:
  // No cell need be smaller than a pixel.
  static int Limited(double steps, double pixels) {
    return static_cast<int>(std::clamp(std::ceil(std::min(steps, pixels)), 1., double{kMostSteps}));
  }

  // Colours change evenly along the sides; what is between them bends.
  double ColorSteps() const {
    double bend = 0;
    const double* const c = m_patch.colors.data();
    const int n = m_numbers;
    for (int k = 0; k < n; ++k) bend = std::max(bend, std::abs(c[k] - c[n + k] + c[2 * n + k] - c[3 * n + k]));
    return std::sqrt(std::min(bend, 4.) / 4 / kColorStep);
  }

  // Whether the surface shows its back somewhere, and its front elsewhere
  bool IsFolded() const {
    constexpr int kSamples = 8;
    bool has_front = false, has_back = false;
    Point below[kSamples + 1];
    for (int row = 0; row <= kSamples; ++row) {
      Point left;
      for (int column = 0; column <= kSamples; ++column) {
        const Point p = Surface(m_device, Bernstein(column / double{kSamples}), Bernstein(row / double{kSamples}));
        if (row && column) {
          const double side = Cross(p - left, p - below[column]);
          if (side > 1e-3) has_front = true;
          if (side < -1e-3) has_back = true;
        }
        below[column] = left = p;
      }
    }
    return has_front && has_back;
  }

  static Point Surface(const Point (&points)[4][4], const std::array<double, 4>& u, const std::array<double, 4>& v) {
    Point sum;
    for (size_t i = 0; i < 4; ++i)
      for (size_t j = 0; j < 4; ++j) sum = sum + points[i][j] * (u[i] * v[j]);
    return sum;
  }

  void AddPoint(double u, double v, GouraudMesh& mesh) const {
    mesh.points.push_back(Surface(m_patch.points, Bernstein(u), Bernstein(v)));
    const double* const c = m_patch.colors.data();
    const int n = m_numbers;
    for (int k = 0; k < n; ++k) {
      mesh.colors.push_back((1 - u) * ((1 - v) * c[k] + v * c[n + k]) +
                            u * (v * c[2 * n + k] + (1 - v) * c[3 * n + k]));
    }
  }

  const Patch& m_patch;
  const int m_numbers;
  const bool m_has_functions;
  Point m_device[4][4];
  int m_columns, m_rows;
};

class PatchShading final : public MeshShading {
public:
  using MeshShading::MeshShading;

  std::vector<MeshRef> GetGouraudMeshes(const Matrix2D& to_device, const Rect& clip, double tolerance,
                                        bool resolve_folds) override {
    {
      const std::lock_guard lock(m_lock);
      if (!m_is_read) m_patches = Read();
      m_is_read = true;
    }
    std::vector<Mesher> shown;
    double cells = 0;
    for (const Patch& patch : m_patches) {
      Mesher mesher(patch, GetNumbers(), HasFunctions(), to_device, tolerance);
      Rect box(mesher.Device()[0][0].x, mesher.Device()[0][0].y, mesher.Device()[0][0].x, mesher.Device()[0][0].y);
      for (const auto& row : mesher.Device())
        for (const Point p : row) box.AddPoint(p.x, p.y);
      // A patch that is thinner than a pixel counts, too.
      const bool shows = box.x1 < clip.x2 + 1 && box.x2 > clip.x1 - 1 && box.y1 < clip.y2 + 1 && box.y2 > clip.y1 - 1;
      if (!shows) continue;
      if (resolve_folds) mesher.ResolveFolds();
      cells += mesher.Cells();
      shown.push_back(mesher);
    }
    std::vector<MeshRef> meshes;
    for (Mesher& mesher : shown) {
      if (cells > kMostCells) mesher.Coarsen(std::sqrt(kMostCells / cells));
      meshes.push_back(mesher.Make());
    }
    return meshes;
  }

private:
  std::vector<Patch> Read() const {
    const bool is_tensor = GetType() == ShadingKind::TensorMesh;
    const size_t point_count = is_tensor ? 16 : 12, numbers = static_cast<size_t>(GetNumbers());
    Reader reader(*this, true);
    std::vector<Patch> patches;
    Outline outline{};
    std::vector<double> colors(4 * numbers);
    while (!reader.IsAtEnd() && patches.size() < kMostPatches) {
      const Outline old = outline;
      const std::vector<double> old_colors = colors;
      size_t next_point = 0, next_color = 0;
      uint32_t flag = 0;
      try {
        flag = reader.GetFlag();
        if (flag >= 1 && flag <= 3) {  // the side that it shares, and the colours at its ends
          for (; next_point < 4; ++next_point) outline[next_point] = old[(flag * 3 + next_point) % 12];
          for (; next_color < 2; ++next_color) {
            std::copy_n(&old_colors[(flag + next_color) % 4 * numbers], numbers, &colors[next_color * numbers]);
          }
        }
        if (flag <= 3) {
          for (; next_point < point_count; ++next_point) outline[next_point] = reader.GetPoint();
          for (; next_color < 4; ++next_color) reader.GetColor(&colors[next_color * numbers]);
        }
      } catch (const Common::Exception&) {
        break;  // the rest of a damaged stream, or what follows its data
      }
      QOX_REQUIRE(flag <= 3, "Invalid edge flag in type %d shading", static_cast<int>(GetType()) + 1);
      reader.SkipToByte();

      Patch& patch = patches.emplace_back();
      for (size_t i = 0; i < point_count; ++i) patch.points[kPlaces[i][0]][kPlaces[i][1]] = outline[i];
      if (!is_tensor) AddInnerPoints(patch);
      patch.colors = colors;
    }
    return patches;
  }

  std::mutex m_lock;
  bool m_is_read = false;
  std::vector<Patch> m_patches;
};

}  // namespace

std::unique_ptr<ShadingImpl> MakePatchShading(SDF::Obj& object) { return std::make_unique<PatchShading>(object); }

}  // namespace qox::PDF::Shd
