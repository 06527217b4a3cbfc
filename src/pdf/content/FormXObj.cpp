/*
 * Looks up a form's box, matrix and transparency group in its dictionary anew at each call. An
 * object holds only a reference to the form, which must outlive it. Both questions about the
 * group's colours go through FindGroupSpace, and differ in what they answer when there is no
 * space.
 */
#include "pdf/content/FormXObj.h"

#include "graphics/cms/ColorManagement.h"
#include "pdf/colour/ColorSpace.h"
#include "pdf/content/MatrixEntry.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/RectArray.h"

namespace qox::PDF {

using SDF::N;

bool FormXObj::GetBBox(Rect& box) const {
  SDF::Obj* array = SDF::FindArray(&m_form, N::BBox);
  // The caller's box is overwritten even when the result is false.
  box = SDF::RectArray(array);
  return array && array->Size() == 4;
}

Matrix2D FormXObj::GetMatrix() const { return GetMatrixEntry(&m_form); }

bool FormXObj::GetTransparencyGroup(bool& isolated, bool& knockout) const {
  const SDF::Obj* group = SDF::FindDict(&m_form, N::Group);
  if (!SDF::HasName(group, N::S, N::Transparency)) return false;
  if (const SDF::Obj* flag = SDF::FindLive(group, N::I); flag && flag->IsBool()) isolated = flag->GetBool();
  if (const SDF::Obj* flag = SDF::FindLive(group, N::K); flag && flag->IsBool()) knockout = flag->GetBool();
  return true;
}

SDF::Obj* FormXObj::FindGroupSpace() const { return SDF::FindLive(SDF::FindDict(&m_form, N::Group), N::CS); }

ColorSpace FormXObj::GetGroupColorSpace() const {
  SDF::Obj* space = FindGroupSpace();
  return space ? ColorSpace(space) : ColorSpace::CreateDeviceCMYK();
}

uint32_t FormXObj::GetBlendingSpaceKind(uint32_t otherwise) const {
  SDF::Obj* space = FindGroupSpace();
  if (!space || !Lumosa::GetColorManagementSystem()) return otherwise;
  const ColorSpace::Type type = ColorSpace::GetType(space);
  const bool is_device = type == ColorSpace::e_device_rgb || type == ColorSpace::e_device_cmyk;
  // The sum needs the two types to be numbered 1 and 2, in this order, to give the 4 and 5 that
  // callers expect.
  return is_device ? static_cast<uint32_t>(type) + 3 : otherwise;
}

}  // namespace qox::PDF
