// Colours as annotations have them: an array whose length tells the colour space. One component is gray, three are RGB,
// any other number is CMYK; an empty array is no colour, so transparent.
#pragma once

#include "pdf/colour/ColorSpace.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

inline int CountComponents(const SDF::Obj* array) {  // null, or anything but an array, has none
  return array && array->IsArray() ? static_cast<int>(array->Size()) : 0;
}
ColorPt ReadComponents(const SDF::Obj* array);  // the first four
void WriteComponents(SDF::Obj& owner, SDF::Key key, const ColorPt& color, int count);

ColorSpace GetSpaceOfComponents(int count);
ColorPt ReadAsRGB(const SDF::Obj* array);  // zeros when there is no colour

}  // namespace qox::PDF
