// The soft mask of a graphics state: a view of its dictionary.
//
//   << /S /Alpha or /Luminosity  /G transparency group  /BC backdrop colour  /TR transfer function >>
#pragma once

#include <vector>

#include "base/values/ColorPt.h"
#include "base/values/Matrix2D.h"
#include "base/values/Rect.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

class ColorSpace;

class SoftMask {
public:
  SoftMask() noexcept = default;
  explicit SoftMask(SDF::Obj* dictionary);  // one without a group makes an invalid mask

  bool IsValid() const noexcept { return m_dict; }
  SDF::Obj* GetSDFObj() const noexcept { return m_dict; }

  // Of a valid mask
  SDF::Obj* GetGroup() const noexcept { return m_group; }  // the form that draws it
  bool IsAlpha() const;                                    // else it is one of luminosity
  ColorSpace GetColorSpace() const;                        // of the group; empty when it has none
  bool GetBBox(Rect& box) const;
  Matrix2D GetMatrix() const;
  SDF::Obj* GetTransferFunct() const;
  bool GetBackdropColor(ColorPt& color) const;
  bool GetMatte(std::vector<double>& matte) const;

private:
  SDF::Obj* m_dict = nullptr;
  SDF::Obj* m_group = nullptr;
};

}  // namespace qox::PDF
