// DeviceGray, DeviceRGB, DeviceCMYK and Pattern. The colour engine converts between the device spaces; without it,
// formulas do.
#pragma once

#include "pdf/colour/ColorSpaceImpl.h"

namespace qox::PDF::Color {

// With one component, the default row conversion could go through a table of 256 bytes; the
// override instead copies, repeats or turns round the bytes itself, or hands the row to the colour
// engine.
class DeviceGray final : public ColorSpaceImpl {
public:
  explicit DeviceGray(SDF::Obj& object) noexcept : ColorSpaceImpl(object) {}
  ColorSpace::Type GetType() const override { return ColorSpace::e_device_gray; }
  int GetComponentNum() const override { return 1; }
  void InitColor(ColorPt& color) const override { color[0] = 0; }
  void Convert(Target to, const double* in, double* out) const override;

protected:
  void DoConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const override;
};

// A single colour is RGB already, so Convert goes straight to FromRGB, while rows skip the detour
// through doubles where bytes can be copied or weighed.
class DeviceRGB final : public ColorSpaceImpl {
public:
  explicit DeviceRGB(SDF::Obj& object) noexcept : ColorSpaceImpl(object) {}
  ColorSpace::Type GetType() const override { return ColorSpace::e_device_rgb; }
  int GetComponentNum() const override { return 3; }
  void InitColor(ColorPt& color) const override { color[0] = color[1] = color[2] = 0; }
  void Convert(Target to, const double* in, double* out) const override { FromRGB(to, in, out); }

protected:
  void DoConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const override;
};

class DeviceCMYK final : public ColorSpaceImpl {
public:
  explicit DeviceCMYK(SDF::Obj& object) noexcept : ColorSpaceImpl(object) {}
  ColorSpace::Type GetType() const override { return ColorSpace::e_device_cmyk; }
  int GetComponentNum() const override { return 4; }
  // Black is full black ink here, where gray and RGB have zeros, which mean no light.
  void InitColor(ColorPt& color) const override { color.Set(0, 0, 0, 1); }
  void Convert(Target to, const double* in, double* out) const override;

protected:
  void DoConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const override;
};

// A pattern has no components of its own, so starting a colour and converting one do nothing;
// Convert leaves its output as it was.
class Pattern final : public ColorSpaceImpl {
public:
  explicit Pattern(SDF::Obj& object);
  ColorSpace::Type GetType() const override { return ColorSpace::e_pattern; }
  int GetComponentNum() const override { return 0; }
  void InitColor(ColorPt&) const override {}
  void Convert(Target, const double*, double*) const override {}
  // The colours of an uncoloured pattern.
  ColorSpace GetBaseColorSpace() const override { return m_base; }
  // The implementation is shared, so other handles to it see the new base too.
  void SetBaseColorSpace(const ColorSpace& space) override { m_base = space; }

private:
  ColorSpace m_base;
};

}  // namespace qox::PDF::Color
