// A form as an element shows it: its place, and its transparency group.
#pragma once

#include "base/values/Matrix2D.h"
#include "base/values/Rect.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

class ColorSpace;

class FormXObj {
public:
  explicit FormXObj(SDF::Obj& form) noexcept : m_form(form) {}

  SDF::Obj& GetSDFObj() const noexcept { return m_form; }
  bool GetBBox(Rect& box) const;  // false when the form's is missing or no rectangle
  Matrix2D GetMatrix() const;
  // False when the form is no group. A flag that the group doesn't have stays as it is.
  bool GetTransparencyGroup(bool& isolated, bool& knockout) const;
  ColorSpace GetGroupColorSpace() const;  // DeviceCMYK when the group has none
  // With colour management, 4 for a group in DeviceRGB and 5 for one in DeviceCMYK.
  uint32_t GetBlendingSpaceKind(uint32_t otherwise) const;

private:
  SDF::Obj* FindGroupSpace() const;

  SDF::Obj& m_form;
};

}  // namespace qox::PDF
