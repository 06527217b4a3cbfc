// The handle through which everything else uses a colour space. All handles of one object share one implementation;
// the standard spaces belong to no document.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "base/values/ColorPt.h"
#include "pdf/colour/Function.h"
#include "sdf/doc/SharedResource.h"

namespace qox::Filters {
class Filter;
}

namespace qox::PDF {

namespace Color {
class ColorSpaceImpl;
}

class ColorSpace {
public:
  enum Type : int32_t {
    e_device_gray,
    e_device_rgb,
    e_device_cmyk,
    e_cal_gray,
    e_cal_rgb,
    e_lab,
    e_icc,
    e_indexed,
    e_pattern,
    e_separation,
    e_device_n,
    e_null  // no colour space
  };

  static ColorSpace CreateDeviceGray();
  static ColorSpace CreateDeviceRGB();
  static ColorSpace CreateDeviceCMYK();
  static ColorSpace CreatePattern();
  // Puts an ICC profile into the document.
  static ColorSpace CreateICC(SDF::Document& doc, const void* profile, size_t size);
  static ColorSpace CreateICC(SDF::Document& doc, std::unique_ptr<Filters::Filter> profile);

  ColorSpace() noexcept = default;
  // What is shared for the object, or made from it; null gives an empty handle.
  explicit ColorSpace(SDF::Obj* object);
  // The same, with transfer functions applied to the device colours; shared under `key`.
  ColorSpace(SDF::Obj* object, SDF::Obj* transfer, SDF::Obj* key);

  // These look at an object without making a colour space of it.
  static Type GetType(SDF::Obj* object);
  static int GetComponentNum(Type type, SDF::Obj* object);

  explicit operator bool() const noexcept { return static_cast<bool>(m_ref); }
  SDF::Obj* GetSDFObj() const { return m_ref ? m_ref.get()->GetSDFObj() : nullptr; }

  // The rest raises an error for an empty handle.
  Type GetType() const;
  int GetComponentNum() const;
  void InitColor(ColorPt& color) const;  // the initial colour
  void InitComponentRanges(std::vector<double>& low, std::vector<double>& range) const;

  // One colour. Components are 0 to 1, but for Lab and ICC spaces with a Range, and the index of Indexed ones. Writes
  // 1, 3 or 4 components and leaves their number alone. Both points may be the same.
  void Convert2Gray(const ColorPt& in, ColorPt& out) const;
  void Convert2RGB(const ColorPt& in, ColorPt& out) const;
  void Convert2CMYK(const ColorPt& in, ColorPt& out) const;
  // Rows: whole pixels of one byte a component in, and 3 or 4 bytes a pixel out. `size` counts the bytes of the input.
  // Both buffers may be the same, when it has the room. Convert a row in one call.
  void Convert2RGB(const uint8_t* in, size_t size, uint8_t* out) const;
  void Convert2CMYK(const uint8_t* in, size_t size, uint8_t* out) const;
  void Convert2Gray(const uint8_t* in, uint8_t* out) const;  // one colour; rows: GetImpl().ConvertRow

  ColorSpace GetAlternateColorSpace() const;  // empty when there is none
  ColorSpace GetBaseColorSpace() const;       // the same
  // The same space, but shared with nobody else. The next two change what all handles share.
  ColorSpace Detach() const;
  void SetAlternateColorSpace(const ColorSpace& space);
  void SetBaseColorSpace(const ColorSpace& space);

  // Indexed
  int GetHighVal() const;
  const uint8_t* GetLookupTable() const;  // (highest index + 1) * GetBaseCompNum() bytes, which the space keeps
  void GetBaseColor(uint8_t index, ColorPt& color) const;
  int GetBaseCompNum() const;

  // Separation and DeviceN
  Function GetTintFunction() const;
  bool IsAll() const;
  bool IsNone() const;
  // For cyan, magenta, yellow and black: 0, or the component that is it, counted from 1. Null without any.
  const int32_t* GetCmykChannelMap() const;
  // For each component: 0 to 3 for a process colorant, else -1. Null without any.
  const int32_t* GetChannelCmykMap() const;

  Color::ColorSpaceImpl& GetImpl() const;

private:
  static ColorSpace GetStandard(int which);
  void Convert(int to, const ColorPt& in, ColorPt& out) const;

  SDF::SharedResourceRef m_ref;
};

}  // namespace qox::PDF
