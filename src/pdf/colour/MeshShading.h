// Shadings whose stream lists triangles or patches with colours at their corners.
//
// The stream packs numbers, first bit first. Each vertex or patch begins with a byte: a flag that tells what it shares
// with the one before (not in lattices), coordinates, then samples of colour. Decode gives the range of each number:
// x, y, and one pair a sample.
#pragma once

#include <optional>

#include "io/codecs/BitStreamReader.h"
#include "pdf/colour/GouraudMesh.h"
#include "pdf/colour/Shading.h"
#include "pdf/colour/ShadingFunctions.h"

namespace qox::PDF::Shd {

std::unique_ptr<ShadingImpl> MakeTriangleShading(SDF::Obj& object);  // MeshShading.cpp
std::unique_ptr<ShadingImpl> MakePatchShading(SDF::Obj& object);     // PatchShading.cpp

// What all four types have in their dictionaries
class MeshShading : public ShadingImpl {
public:
  explicit MeshShading(SDF::Obj& object);
  ShadingKind GetType() const override { return m_kind; }
  void GetColor(double t, ColorPt& color) const override;

protected:
  // Reads the stream, number by number.
  class Reader {
  public:
    Reader(const MeshShading& shading, bool has_flags);

    bool IsAtEnd() { return m_bits.IsAtEnd(); }
    uint32_t GetFlag();
    Point GetPoint();
    void GetColor(double* numbers);  // as many as a mesh has at each point
    void SkipToByte() { m_bits.SkipToByte(); }

  private:
    struct Range {
      double low, step;
      double operator()(uint32_t sample) const { return low + step * sample; }
    };
    uint32_t Read(int width);

    const MeshShading& m_shading;
    ColorSpace m_indexed;  // empty for other spaces
    std::unique_ptr<Filters::Filter> m_data;
    Filters::BitStreamReader m_bits;
    int m_flag_width = 0, m_point_width, m_color_width;
    Range m_x, m_y;
    std::vector<Range> m_colors;
  };

  int GetNumbers() const noexcept { return m_numbers; }
  bool HasFunctions() const noexcept { return !m_functions.IsEmpty(); }

private:
  ShadingKind m_kind;
  int m_numbers = 1;
  ShadingFunctions m_functions;
};

}  // namespace qox::PDF::Shd
