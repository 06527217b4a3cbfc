/*
 * Gives out handles to colour space implementations and forwards their calls. A handle made from
 * an object takes the implementation cached for it, or has ColorSpaceImpl::Create build one and
 * attaches that, so later handles of the object find it. The static GetType and GetComponentNum
 * read the object alone and build nothing; Create relies on the former to choose the class. Every
 * call on a handle goes through GetImpl, which refuses an empty one. Single colours are padded to
 * the number of components of the space before they are converted, while rows go straight to
 * ConvertRow.
 */
#include "pdf/colour/ColorSpace.h"

#include <array>

#include "base/core/Exception.h"
#include "graphics/cms/CMS.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/colour/ColorSpaceWithTransfer.h"
#include "pdf/colour/DeviceSpaces.h"
#include "pdf/colour/ICC.h"
#include "pdf/colour/NumberArrays.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

using Color::ColorSpaceImpl;

// Knows full names and short ones, so "G" and "DeviceGray" give the same type. The comparison is
// exact; any other name gives e_null, for which ColorSpaceImpl::Create raises an error.
ColorSpace::Type TypeOfName(StringRef name) {
  struct Entry {
    const char* name;
    ColorSpace::Type type;
  };
  constexpr Entry kNames[] = {
      {"DeviceRGB", ColorSpace::e_device_rgb},
      {"RGB", ColorSpace::e_device_rgb},
      {"DeviceGray", ColorSpace::e_device_gray},
      {"G", ColorSpace::e_device_gray},
      {"DeviceCMYK", ColorSpace::e_device_cmyk},
      {"CMYK", ColorSpace::e_device_cmyk},
      {"ICCBased", ColorSpace::e_icc},
      {"Indexed", ColorSpace::e_indexed},
      {"I", ColorSpace::e_indexed},
      {"CalGray", ColorSpace::e_cal_gray},
      {"CalRGB", ColorSpace::e_cal_rgb},
      {"Lab", ColorSpace::e_lab},
      {"Separation", ColorSpace::e_separation},
      {"DeviceN", ColorSpace::e_device_n},
      {"Pattern", ColorSpace::e_pattern},
  };
  for (const Entry& entry : kNames)
    if (name == entry.name) return entry.type;
  return ColorSpace::e_null;
}

// The components of a colour, and zeros where it has fewer than the space.
class Components {
public:
  // Points into `color` when that has enough components, so `color` has to outlive this object.
  // Otherwise it copies: one component of 0.3 for an RGB space reads as 0.3, 0, 0.
  Components(const ColorPt& color, int count) {
    if (color.GetColorantNum() >= count) {
      m_begin = color.Components();
    } else {
      std::copy_n(color.Components(), color.GetColorantNum(), m_filled);
      m_begin = m_filled;
    }
  }
  operator const double*() const noexcept { return m_begin; }

private:
  // May point to m_filled of this same object, so a copy of the object would still point into the
  // first one.
  const double* m_begin;
  double m_filled[Color::kMostComponents] = {};
};

}  // namespace

ColorSpace ColorSpace::GetStandard(int which) {
  // Never destroyed: other threads may still convert when the process ends. Their names are constants, which any
  // container may have.
  static const auto& spaces = *new std::array<ColorSpace, 4>([] {
    std::array<ColorSpace, 4> made;
    // The order is that of the indices which the four functions below pass to GetStandard.
    const SDF::N names[] = {SDF::N::DeviceGray, SDF::N::DeviceRGB, SDF::N::DeviceCMYK, SDF::N::Pattern};
    for (size_t i = 0; i < made.size(); ++i)
      made[i].m_ref.AttachCached(ColorSpaceImpl::Create(SDF::BuiltInKey(names[i])));
    return made;
  }());
  return spaces[which];
}

ColorSpace ColorSpace::CreateDeviceGray() { return GetStandard(0); }
ColorSpace ColorSpace::CreateDeviceRGB() { return GetStandard(1); }
ColorSpace ColorSpace::CreateDeviceCMYK() { return GetStandard(2); }
ColorSpace ColorSpace::CreatePattern() { return GetStandard(3); }

// Both checks come before the first change to the document, so a refused profile leaves nothing
// behind in it. The result is the array [/ICCBased stream], with N taken from the profile; the
// static GetComponentNum reads it back from there.
ColorSpace ColorSpace::CreateICC(SDF::Document& doc, const void* data, size_t size) {
  const CMS::ProfileRef profile = CMS::CMSBase(CMS::e_lcms).CreateProfile(data, size);
  QOX_REQUIRE(profile, "Bad ICC profile");
  QOX_REQUIRE(Color::ICC::IsSupported(*profile), "PDF does not support this ICC profile");
  SDF::Obj* stream = doc.CreateIndirectStream(data, size, nullptr);
  stream->PutNumber("N", profile->GetComponentNum());
  SDF::Obj* array = doc.CreateIndirectArray();
  array->PushBackName("ICCBased");
  array->PushBack(stream);
  return ColorSpace(array);
}

// The engine takes a profile as one block of memory, so the filter is read to its end first.
ColorSpace ColorSpace::CreateICC(SDF::Document& doc, std::unique_ptr<Filters::Filter> profile) {
  Filters::FilterReader reader(*profile);
  FlexVector<unsigned char, 0> bytes;
  ReadAllBytes(reader, bytes);
  return CreateICC(doc, bytes.data(), bytes.size());
}

// The type check is for the cached case: what is attached to the object may be a shared resource
// of another kind. GetImpl relies on it for its static_cast.
ColorSpace::ColorSpace(SDF::Obj* object) {
  if (!object) return;
  m_ref.FindCached(object);
  if (!m_ref) m_ref.AttachCached(ColorSpaceImpl::Create(*object));
  QOX_REQUIRE(dynamic_cast<ColorSpaceImpl*>(m_ref.get()), "Corrupt CS");
}

// Builds anew from the object and doesn't attach the result, so handles made later still find the
// shared one. A base or alternate space set on the shared implementation isn't carried over.
ColorSpace ColorSpace::Detach() const {
  ColorSpace own;
  own.m_ref.Own(ColorSpaceImpl::Create(*GetImpl().GetSDFObj()));
  return own;
}

// The cache is asked for `key`, not for `object`: a hit returns what was made before, whatever
// `transfer` is now. Each pair of space and transfer functions thus needs a key of its own. The
// wrapped space is built for this wrapper alone and not attached to `object`.
ColorSpace::ColorSpace(SDF::Obj* object, SDF::Obj* transfer, SDF::Obj* key) {
  if (!object) return;
  m_ref.FindCached(key);
  if (!m_ref)
    m_ref.AttachCached(
        std::make_unique<Color::ColorSpaceWithTransfer>(*key, ColorSpaceImpl::Create(*object), transfer));
  QOX_REQUIRE(dynamic_cast<ColorSpaceImpl*>(m_ref.get()), "Corrupt CS");
}

// In an array such as [/Indexed /DeviceRGB 255 ...] the first entry decides. A bare stream counts
// as ICC if it has N, and a dictionary goes by its first value that is a name, under whatever key.
ColorSpace::Type ColorSpace::GetType(SDF::Obj* object) {
  if (!object) return e_null;
  if (object->IsArray() && object->Size() > 0) object = object->GetAt(0);
  if (object->IsStream() && object->FindObj("N")) return e_icc;
  if (object->IsDict()) {
    for (const SDF::DictEntry entry : object->Entries()) {
      if (entry.value->IsName()) return TypeOfName(entry.value->GetName());
    }
  }
  return TypeOfName(object->GetName());
}

// For most types the number follows from the type, and `object` may be null; ICC, DeviceN and
// Pattern have to look into it.
int ColorSpace::GetComponentNum(Type type, SDF::Obj* object) {
  QOX_REQUIRE(object || (type != e_icc && type != e_device_n && type != e_pattern), "NULL ColorSpace");
  switch (type) {
    case e_device_gray:
    case e_cal_gray:
    case e_indexed:
    case e_separation:
      return 1;
    case e_device_rgb:
    case e_cal_rgb:
    case e_lab:
      return 3;
    case e_device_cmyk:
      return 4;
    case e_icc:
      // The profile stream is either the second entry of the array or the object itself.
      return ToInt32((object->IsArray() ? object->GetAt(1) : object)->Get("N").Value()->GetNumber());
    case e_device_n:
      // The second entry lists the colorants, so [/DeviceN [/Cyan /Gold] ...] has 2 components.
      return static_cast<int>(object->GetAt(1)->Size());
    case e_pattern: {
      // A pattern without an underlying space has no components of its own.
      if (!object->IsArray() || object->Size() < 2) return 0;
      const Type base_cs_type = GetType(object->GetAt(1));
      // With this refused, the call below goes just one level deep.
      QOX_REQUIRE_AS("base_cs_type != ColorSpace::e_pattern", base_cs_type != ColorSpace::e_pattern,
                     "Invalid base color space for the Pattern.");
      return GetComponentNum(base_cs_type, object->GetAt(1));
    }
    default:
      return 0;
  }
}

ColorSpaceImpl& ColorSpace::GetImpl() const {
  SDF::SharedResource* mp_impl = m_ref.get();
  QOX_REQUIRE_AS("mp_impl", mp_impl, "NULL ColorSpace");
  return static_cast<ColorSpaceImpl&>(*mp_impl);
}

ColorSpace::Type ColorSpace::GetType() const { return GetImpl().GetType(); }
int ColorSpace::GetComponentNum() const { return GetImpl().GetComponentNum(); }
void ColorSpace::InitColor(ColorPt& color) const { GetImpl().InitColor(color); }
void ColorSpace::InitComponentRanges(std::vector<double>& low, std::vector<double>& range) const {
  GetImpl().InitComponentRanges(low, range);
}

void ColorSpace::Convert(int to, const ColorPt& in, ColorPt& out) const {
  const ColorSpaceImpl& impl = GetImpl();
  // The temporary Components lives until the call returns, and with it the zeros it may point to.
  // The value of `to` is also the number of components written.
  impl.Convert(static_cast<Color::Target>(to), Components(in, impl.GetComponentNum()), out.Components());
}
void ColorSpace::Convert2Gray(const ColorPt& in, ColorPt& out) const { Convert(Color::e_gray, in, out); }
void ColorSpace::Convert2RGB(const ColorPt& in, ColorPt& out) const { Convert(Color::e_rgb, in, out); }
void ColorSpace::Convert2CMYK(const ColorPt& in, ColorPt& out) const { Convert(Color::e_cmyk, in, out); }
void ColorSpace::Convert2Gray(const uint8_t* in, uint8_t* out) const {
  // The size of one pixel, so exactly one colour is converted; a space without components writes
  // nothing.
  GetImpl().ConvertRow(Color::e_gray, in, GetComponentNum(), out);
}
void ColorSpace::Convert2RGB(const uint8_t* in, size_t size, uint8_t* out) const {
  GetImpl().ConvertRow(Color::e_rgb, in, size, out);
}
void ColorSpace::Convert2CMYK(const uint8_t* in, size_t size, uint8_t* out) const {
  GetImpl().ConvertRow(Color::e_cmyk, in, size, out);
}

ColorSpace ColorSpace::GetAlternateColorSpace() const { return GetImpl().GetAlternateColorSpace(); }
ColorSpace ColorSpace::GetBaseColorSpace() const { return GetImpl().GetBaseColorSpace(); }
void ColorSpace::SetAlternateColorSpace(const ColorSpace& space) { GetImpl().SetAlternateColorSpace(space); }
void ColorSpace::SetBaseColorSpace(const ColorSpace& space) { GetImpl().SetBaseColorSpace(space); }
// From here to IsNone, a space whose class doesn't override the function raises an error.
int ColorSpace::GetHighVal() const { return GetImpl().GetHighVal(); }
const uint8_t* ColorSpace::GetLookupTable() const { return GetImpl().GetLookupTable(); }
void ColorSpace::GetBaseColor(uint8_t index, ColorPt& color) const { GetImpl().GetBaseColor(index, color); }
int ColorSpace::GetBaseCompNum() const { return GetImpl().GetBaseCompNum(); }
Function ColorSpace::GetTintFunction() const { return GetImpl().GetTintFunction(); }
bool ColorSpace::IsAll() const { return GetImpl().IsAll(); }
bool ColorSpace::IsNone() const { return GetImpl().IsNone(); }
const int32_t* ColorSpace::GetCmykChannelMap() const { return GetImpl().GetCmykChannelMap(); }
const int32_t* ColorSpace::GetChannelCmykMap() const { return GetImpl().GetComponentChannels(); }

}  // namespace qox::PDF
