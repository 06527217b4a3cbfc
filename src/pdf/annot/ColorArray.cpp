/*
 * Reads and writes the colour arrays of annotations and converts them to RGB. ReadAsRGB picks the
 * space by the array's length and converts what ReadComponents returns. WriteComponents makes the
 * array exactly as long as `count`, because later readers take the space from that length.
 */
#include "pdf/annot/ColorArray.h"

#include "base/core/Exception.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

ColorPt ReadComponents(const SDF::Obj* array) {
  ColorPt color;
  for (int i = 0, count = std::min(CountComponents(array), 4); i < count; ++i)
    color[i] = array->GetAt(static_cast<size_t>(i))->GetNumber();
  return color;
}

void WriteComponents(SDF::Obj& owner, SDF::Key key, const ColorPt& color, int count) {
  QOX_REQUIRE(count <= color.GetColorantNum(), "The colour has fewer components");
  SDF::Obj& array = SDF::GetOrCreateArray(owner, key);
  // A negative count is taken as zero and leaves an empty array, which means no colour.
  const size_t size = static_cast<size_t>(std::max(count, 0));
  while (array.Size() > size) array.EraseAt(array.Size() - 1);
  while (array.Size() < size) array.PushBackNumber(0);
  for (size_t i = 0; i < size; ++i) array.Replace(i, new SDF::Number(color[static_cast<int>(i)]));
}

ColorSpace GetSpaceOfComponents(int count) {
  return count == 1   ? ColorSpace::CreateDeviceGray()
         : count == 3 ? ColorSpace::CreateDeviceRGB()
                      : ColorSpace::CreateDeviceCMYK();
}

ColorPt ReadAsRGB(const SDF::Obj* array) {
  ColorPt rgb;
  if (const int count = CountComponents(array)) GetSpaceOfComponents(count).Convert2RGB(ReadComponents(array), rgb);
  return rgb;
}

}  // namespace qox::PDF
