// The pattern that is selected as a colour: a view of its dictionary or stream.
#pragma once

#include "base/values/Matrix2D.h"
#include "pdf/colour/ColorSpace.h"
#include "sdf/objects/Objects.h"
#include "sdf/objects/RectArray.h"

namespace qox::PDF {

class Shading;

class PatternColor {
public:
  enum Type : uint32_t { e_uncolored_tiling_pattern, e_colored_tiling_pattern, e_shading, e_null };

  PatternColor() noexcept = default;
  // `level` is that of the content whose resources have the pattern, which is where its matrix leads to; -1: unknown.
  explicit PatternColor(SDF::Obj* pattern, int32_t level = -1);

  static Type GetTypeFromObj(const SDF::Obj* pattern);

  Type GetType() const noexcept { return m_type; }
  bool IsValid() const noexcept { return m_pattern; }
  SDF::Obj* GetSDFObj() const noexcept { return m_pattern; }
  Matrix2D GetMatrix() const;
  int32_t GetLevel() const noexcept { return m_level; }

  Shading GetShading() const;                                                 // an error for a tiling pattern
  void SetShadingSpace(const ColorSpace& space) { m_shading_space = space; }  // see Shading::SetColorSpace

  // Errors for other patterns than tiling ones.
  int GetTilingType() const;  // 2 for faster tiling, else 0
  SDF::RectArray GetBBox() const;
  double GetXStep() const;
  double GetYStep() const;

private:
  const SDF::Obj& Tiling(const char* operation) const;

  SDF::Obj* m_pattern = nullptr;
  Type m_type = e_null;
  int32_t m_level = -1;
  ColorSpace m_shading_space;
};

}  // namespace qox::PDF
