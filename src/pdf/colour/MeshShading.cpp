/*
 * Reads meshes of triangles from the packed stream of a shading into a GouraudMesh. MeshShading
 * settles how many numbers each point carries and whether functions turn them into colours; its
 * Reader decodes flags, points and colours in stream order. TriangleShading drives the Reader on
 * the first call of GetGouraudMesh, joins the points to triangles by flags or by rows, and keeps
 * the mesh for later calls.
 */
#include "pdf/colour/MeshShading.h"

#include <algorithm>
#include <cmath>
#include <mutex>

#include "base/core/Exception.h"
#include "io/streams/Filter.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF::Shd {
namespace {

constexpr size_t kMostSamples = 32;        // of a colour
constexpr size_t kMostPoints = 4'000'000;  // a small file can unpack to far more than memory holds

int GetWidth(SDF::Obj& object, const char* name) {
  const double width = object.Get(name).Value()->GetNumber();
  QOX_REQUIRE(width >= 1 && width <= 32, "BitsPerSample per sample is not valid.");
  return static_cast<int>(width);
}

}  // namespace

MeshShading::MeshShading(SDF::Obj& object) : ShadingImpl(object), m_kind(Shading::GetTypeFromObj(object)) {
  const ColorSpace space = GetBaseColorSpace();
  const bool is_indexed = space.GetType() == ColorSpace::e_indexed;
  // Corners of an Indexed space carry base colours, since blending between two indices would give
  // unrelated entries.
  m_numbers = is_indexed ? space.GetBaseCompNum() : space.GetComponentNum();
  SDF::Obj* const function = object.FindObj("Function");
  if (!function) return;
  QOX_REQUIRE(!is_indexed, "Indexed color space is not allowed if evaluation function is present");
  m_functions = ShadingFunctions(*function);
  // Compared with the number of components of the space, so this must come before m_numbers drops
  // to 1, the one parameter that the functions take.
  QOX_REQUIRE(m_functions.Fit(1) && m_functions.GetOutputCardinality() >= m_numbers,
              "Bad Function entry in Type %d shading", static_cast<int>(m_kind) + 1);
  m_numbers = 1;
}

void MeshShading::GetColor(double t, ColorPt& color) const {
  if (!HasFunctions()) return ShadingImpl::GetColor(t, color);
  m_functions.Eval(&t, color);
}

MeshShading::Reader::Reader(const MeshShading& shading, bool has_flags)
    : m_shading(shading),
      m_data(shading.GetSDFObj()->GetDecodedStream()),
      m_bits(*m_data, 1),
      m_point_width(GetWidth(*shading.GetSDFObj(), "BitsPerCoordinate")),
      m_color_width(GetWidth(*shading.GetSDFObj(), "BitsPerComponent")) {
  SDF::Obj& object = *shading.GetSDFObj();
  if (has_flags) m_flag_width = GetWidth(object, "BitsPerFlag");
  const SDF::Obj& decode = *object.Get("Decode").Value();
  QOX_REQUIRE(decode.IsArray() && decode.Size() >= 6, "Bad Decode array");
  const auto range = [&decode](size_t i, int width) {
    const double low = decode.GetAt(i)->GetNumber(), high = decode.GetAt(i + 1)->GetNumber();
    // The largest sample must give the upper end: 8 bits over 0 to 1 make the step 1/255. exp2
    // also copes with a width of 32, where shifting a 32-bit integer would be undefined.
    return Range{low, (high - low) / (std::exp2(width) - 1)};
  };
  m_x = range(0, m_point_width);
  m_y = range(2, m_point_width);
  // Takes whole pairs only; a single number left at the end of Decode is ignored.
  for (size_t i = 4; i + 1 < decode.Size() && m_colors.size() < kMostSamples; i += 2)
    m_colors.push_back(range(i, m_color_width));
  if (const ColorSpace space = shading.GetBaseColorSpace(); space.GetType() == ColorSpace::e_indexed) m_indexed = space;
  QOX_REQUIRE(!m_indexed || m_colors.size() == 1, "Invalid parameter in type %d shading",
              static_cast<int>(shading.GetType()) + 1);
}

uint32_t MeshShading::Reader::Read(int width) {
  m_bits.SetWidth(width);
  return m_bits.GetSample();
}

uint32_t MeshShading::Reader::GetFlag() { return Read(m_flag_width); }

Point MeshShading::Reader::GetPoint() {
  // Read in a statement of its own, as x comes before y in the stream and each Read moves on.
  const double x = m_x(Read(m_point_width));
  return {x, m_y(Read(m_point_width))};
}

void MeshShading::Reader::GetColor(double* numbers) {
  if (m_indexed) {
    // The cast below needs a value that fits a byte; it cuts off the fraction, so 3.7 picks entry
    // 3.
    const double index = std::clamp(m_colors[0](Read(m_color_width)), 0., 255.);
    ColorPt color;
    color.SetColorantNum(m_shading.GetNumbers());
    m_indexed.GetBaseColor(static_cast<uint8_t>(index), color);
    std::copy_n(color.Components(), m_shading.GetNumbers(), numbers);
    return;
  }
  int next = 0;
  // Samples beyond the needed count are read and dropped; otherwise the next point would begin in
  // the middle of this one. With functions only the first sample counts.
  for (const Range& range : m_colors) {
    const double number = range(Read(m_color_width));
    if (next < m_shading.GetNumbers()) numbers[next++] = number;
  }
}

namespace {

class TriangleShading final : public MeshShading {
public:
  using MeshShading::MeshShading;

  MeshRef GetGouraudMesh() override {
    const std::lock_guard lock(m_lock);
    // If Read raises an error, m_mesh stays null and the next call tries again.
    if (!m_mesh) m_mesh = Read();
    return m_mesh;
  }

private:
  MeshRef Read() const {
    const bool is_lattice = GetType() == ShadingKind::LatticeFormMesh;
    size_t columns = 0;
    if (is_lattice) {
      const double number = GetSDFObj()->Get("VerticesPerRow").Value()->GetNumber();
      // Fewer columns would make no triangles, and AddLattice divides by this number.
      QOX_REQUIRE(number >= 2, "VerticesPerRow must be greater than 2");
      columns = static_cast<size_t>(number);
    }
    auto mesh = std::make_shared<GouraudMesh>();
    mesh->numbers = GetNumbers();
    mesh->has_functions = HasFunctions();
    ReadPoints(*mesh, is_lattice);
    if (is_lattice) AddLattice(*mesh, columns);
    return mesh;
  }

  void ReadPoints(GouraudMesh& mesh, bool is_lattice) const {
    Reader reader(*this, !is_lattice);
    std::vector<double> color(static_cast<size_t>(GetNumbers()));
    int waiting = 0;  // points of a triangle that isn't complete
    // Points enter the mesh only when complete, so colors holds exactly GetNumbers() values for
    // each of them. The limit also keeps every index within 32 bits.
    while (!reader.IsAtEnd() && mesh.points.size() < kMostPoints) {
      uint32_t flag = 0;
      Point point;
      try {
        if (!is_lattice) flag = reader.GetFlag();
        point = reader.GetPoint();
        reader.GetColor(color.data());
      } catch (const Common::Exception&) {
        return;  // the rest of a damaged stream, or what follows its data
      }
      // Each vertex begins at a byte, so the bits that pad the last one are passed over.
      reader.SkipToByte();
      const auto n = static_cast<uint32_t>(mesh.points.size());
      mesh.points.push_back(point);
      mesh.colors.insert(mesh.colors.end(), color.begin(), color.end());
      if (is_lattice) continue;

      // Flags 1 and 2 add one point to the last triangle, but only between triangles: while one is
      // being collected, the flags of its second and third points are ignored. Any other flag, or
      // no triangle to go on from, starts a new one.
      const bool goes_on = waiting == 0 && !mesh.triangles.empty() && (flag == 1 || flag == 2);
      if (goes_on) {
        const auto [a, b, c] = mesh.triangles.back().corners;
        // After triangle (0, 1, 2), point 3 makes (1, 2, 3) with flag 1 and (0, 2, 3) with flag 2.
        mesh.triangles.push_back({{flag == 1 ? b : a, c, n}});
      } else if (++waiting == 3) {
        mesh.triangles.push_back({{n - 2, n - 1, n}});
        waiting = 0;
      }
    }
  }

  static void AddLattice(GouraudMesh& mesh, size_t columns) {
    // Points of an incomplete last row make no triangles: 7 points in 3 columns count as 2 rows.
    const size_t rows = mesh.points.size() / columns;
    // Written as a sum because rows is unsigned and may be 0, where rows - 1 would wrap around.
    for (size_t row = 0; row + 1 < rows; ++row) {
      for (size_t column = 0; column + 1 < columns; ++column) {
        const auto a = static_cast<uint32_t>(row * columns + column), b = static_cast<uint32_t>(a + columns);
        // Splits each cell along the diagonal from a + 1 to b. With 3 columns the first cell gives
        // (0, 1, 3) and (1, 3, 4).
        mesh.triangles.push_back({{a, a + 1, b}});
        mesh.triangles.push_back({{a + 1, b, b + 1}});
      }
    }
  }

  // Held during the whole first read, so that threads asking at the same time wait and then share
  // one mesh.
  std::mutex m_lock;
  MeshRef m_mesh;
};

}  // namespace

std::unique_ptr<ShadingImpl> MakeTriangleShading(SDF::Obj& object) { return std::make_unique<TriangleShading>(object); }

}  // namespace qox::PDF::Shd
