/*
 * Reads a soft mask from its dictionary on demand. The constructor decides once whether the mask
 * is valid and keeps bare pointers to the dictionary and the group, which therefore have to
 * outlive it. The other methods look their entries up anew at each call.
 */
#include "pdf/content/SoftMask.h"

#include "pdf/colour/ColorSpace.h"
#include "pdf/content/MatrixEntry.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/RectArray.h"

namespace qox::PDF {

using SDF::N;

SoftMask::SoftMask(SDF::Obj* dictionary) {
  SDF::Obj* group = SDF::FindLive(dictionary, N::G);
  // All conditions are tested before the first assignment, so IsValid, which looks only at m_dict,
  // vouches for m_group too.
  if (!SDF::FindName(dictionary, N::S) || !group || !group->IsStream() || !SDF::FindDict(group, N::Group)) return;
  m_dict = dictionary;
  m_group = group;
}

bool SoftMask::IsAlpha() const { return SDF::HasName(m_dict, N::S, N::Alpha); }

ColorSpace SoftMask::GetColorSpace() const {
  return ColorSpace(SDF::FindLive(SDF::FindDict(m_group, N::Group), N::CS));
}

// Without the array, box keeps the value it had.
bool SoftMask::GetBBox(Rect& box) const {
  SDF::Obj* array = SDF::FindArray(m_group, N::BBox);
  if (array) box = SDF::RectArray(array);
  return array;
}

Matrix2D SoftMask::GetMatrix() const { return GetMatrixEntry(m_group); }

SDF::Obj* SoftMask::GetTransferFunct() const { return SDF::FindLive(m_dict, N::TR); }

// A colour that doesn't fit the group's colour space counts as zeros.
bool SoftMask::GetBackdropColor(ColorPt& color) const {
  const SDF::Obj* numbers = SDF::FindArray(m_dict, N::BC);
  if (!numbers) return false;
  const ColorSpace space = GetColorSpace();
  const int count = static_cast<int>(numbers->Size());
  const bool fits = space && space.GetComponentNum() == count;
  color.SetColorantNum(count);
  // The check of i keeps GetAt within the array, should the colour have more colorants than there
  // are numbers.
  for (int i = 0; i < color.GetColorantNum(); ++i) color[i] = fits && i < count ? numbers->GetAt(i)->GetNumber() : 0;
  return true;
}

bool SoftMask::GetMatte(std::vector<double>& matte) const {
  const SDF::Obj* numbers = SDF::FindArray(m_dict, "Matte");
  if (!numbers) return false;
  // The old content goes only once an array is found; on false it stays.
  matte.clear();
  for (size_t i = 0; i < numbers->Size(); ++i) matte.push_back(numbers->GetAt(i)->GetNumber());
  return true;
}

}  // namespace qox::PDF
