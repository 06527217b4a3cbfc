// Another colour space, with transfer functions applied to the device colours that it gives.
#pragma once

#include <array>

#include "pdf/colour/ColorSpaceImpl.h"

namespace qox::PDF::Color {

class ColorSpaceWithTransfer final : public ColorSpaceImpl {
public:
  // `transfer` is a function, or an array of one or four. The space is shared under `key`.
  ColorSpaceWithTransfer(SDF::Obj& key, std::unique_ptr<ColorSpaceImpl> space, SDF::Obj* transfer);

  ColorSpace::Type GetType() const override { return m_space->GetType(); }
  int GetComponentNum() const override { return m_space->GetComponentNum(); }
  void InitColor(ColorPt& color) const override { m_space->InitColor(color); }
  void InitComponentRanges(std::vector<double>& low, std::vector<double>& range) const override {
    m_space->InitComponentRanges(low, range);
  }
  void Convert(Target to, const double* in, double* out) const override;

  ColorSpace GetAlternateColorSpace() const override { return m_space->GetAlternateColorSpace(); }
  void SetAlternateColorSpace(const ColorSpace& space) override { m_space->SetAlternateColorSpace(space); }
  ColorSpace GetBaseColorSpace() const override { return m_space->GetBaseColorSpace(); }
  void SetBaseColorSpace(const ColorSpace& space) override { m_space->SetBaseColorSpace(space); }
  int GetHighVal() const override { return m_space->GetHighVal(); }
  const uint8_t* GetLookupTable() const override { return m_space->GetLookupTable(); }
  void GetBaseColor(uint8_t index, ColorPt& color) const override { m_space->GetBaseColor(index, color); }
  int GetBaseCompNum() const override { return m_space->GetBaseCompNum(); }
  Function GetTintFunction() const override { return m_space->GetTintFunction(); }
  bool IsAll() const override { return m_space->IsAll(); }
  bool IsNone() const override { return m_space->IsNone(); }
  const int32_t* GetCmykChannelMap() const override { return m_space->GetCmykChannelMap(); }
  const int32_t* GetComponentChannels() const override { return m_space->GetComponentChannels(); }

protected:
  void DoConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const override;

private:
  using Curve = std::array<uint8_t, 256>;
  // Of a component of a device colour. The functions see light: inks are turned round before and after.
  const Curve& GetCurve(Target to, int component) const;

  std::unique_ptr<ColorSpaceImpl> m_space;
  std::vector<Curve> m_curves;      // one, or those of red, green, blue and gray
  std::vector<Curve> m_ink_curves;  // the same for inks
};

}  // namespace qox::PDF::Color
