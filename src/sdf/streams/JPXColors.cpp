/*
 * Decides whether a JPEG 2000 image uses the colour space of its dictionary or that of its data,
 * and counts components accordingly. A stated space has to match the data in number and kind,
 * unless the image has a /Decode.
 */
#include "sdf/streams/JPXColors.h"

namespace qox::SDF {
namespace {

using Filters::JPXDecode;

const Obj* GetDetail(const Obj& space) { return space.IsArray() && space.Size() > 1 ? space.GetAt(1) : nullptr; }
const Obj& GetFamily(const Obj& space) { return space.IsArray() && space.Size() > 0 ? *space.GetAt(0) : space; }

int GetComponentNum(const Obj& space) {
  const Obj& family = GetFamily(space);
  const Obj* const detail = GetDetail(space);
  if (family.IsName(N::DeviceRGB) || family.IsName("CalRGB") || family.IsName(N::Lab)) return 3;
  if (family.IsName(N::DeviceCMYK)) return 4;
  if (detail && family.IsName(N::ICCBased) && detail->IsStream()) {
    const Obj* const number = detail->FindObj(N::N);
    return number ? static_cast<int>(number->GetNumber()) : 1;
  }
  if (detail && family.IsName(N::DeviceN) && detail->IsArray()) return static_cast<int>(detail->Size());
  // Gray, Indexed and Separation spaces end here, as do unknown ones.
  return 1;
}

bool Fits(const Obj& space, const JPXDecode::ImageProperties& data) {
  if (GetComponentNum(space) != static_cast<int>(data.num_components)) return false;
  if (data.color_kind == JPXDecode::e_other) return false;
  // The data don't say what their colours are.
  if (data.color_kind == JPXDecode::e_codestream || data.color_kind == JPXDecode::e_unstated) return true;

  const Obj& family = GetFamily(space);
  if (family.IsName(N::Indexed)) {
    const Obj* const base = GetDetail(space);
    // Indexed samples have one component. Either the data is gray, or its number of colours must
    // match the base: 3 for DeviceRGB.
    return data.color_kind == JPXDecode::e_gray || (data.color_kind == JPXDecode::e_single && base &&
                                                    GetComponentNum(*base) == static_cast<int>(data.num_colors));
  }
  // Device spaces, CalRGB and Lab don't fit here, so data that states its own kind of colour keeps
  // it.
  return family.IsName("CalGray") || family.IsName(N::ICCBased) || family.IsName(N::Separation) ||
         family.IsName(N::DeviceN);
}

}  // namespace

bool UsesStatedColors(const Obj& image, const JPXDecode::ImageProperties& data) {
  const Obj* const space = image.FindObj(N::ColorSpace);
  return space && (image.FindObj(N::Decode) || Fits(*space, data));
}

int GetJPXComponentNum(const Obj& image, const JPXDecode::ImageProperties& data) {
  // UsesStatedColors is true only when there is a /ColorSpace, so the pointer isn't null here.
  return UsesStatedColors(image, data) ? GetComponentNum(*image.FindObj(N::ColorSpace))
                                       : JPXDecode::GetOwnComponentNum(data);
}

}  // namespace qox::SDF
