// Several inks. As a rule the tint transform tells what they look like together; when the space describes its inks one
// by one, their colours are laid over one another instead.
#pragma once

#include <array>

#include "base/core/StringRef.h"
#include "pdf/colour/TintTransform.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF::Color {

class DeviceN final : public ColorSpaceImpl {
public:
  explicit DeviceN(SDF::Obj& array);
  ColorSpace::Type GetType() const override { return ColorSpace::e_device_n; }
  int GetComponentNum() const override { return m_components; }
  void InitColor(ColorPt& color) const override { color[0] = 0; }
  void Convert(Target to, const double* in, double* out) const override;

  ColorSpace GetAlternateColorSpace() const override { return m_tint.GetAlternate(); }
  void SetAlternateColorSpace(const ColorSpace& space) override { m_tint.SetAlternate(space); }
  bool IsNone() const override { return m_is_none; }
  const int32_t* GetCmykChannelMap() const override { return m_has_process ? m_channel_map.data() : nullptr; }
  const int32_t* GetComponentChannels() const override { return m_has_process ? m_channels.data() : nullptr; }

  // A process colour, or one that the space describes as such.
  bool IsKnownColorant(StringRef name) const;

protected:
  void DoConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const override;

private:
  struct Colorant {
    int component;
    ColorSpace space;  // empty: a process colour
    int channel;       // of that
    double solidity;   // how much it hides what is below, 0 to 1
  };
  void ReadColorants(const SDF::Obj& names);
  SDF::Obj* FindAttribute(SDF::Key key) const;  // null when it is no dictionary
  double GetInk(const Colorant& colorant, double tint, Target to, double* ink) const;
  // Of all colorants at all 256 tints of a byte: `to` numbers, and how much shows through.
  using InkTable = std::vector<float>;
  InkTable MakeInkTable(Target to) const;

  int m_components;
  TintTransform m_tint;
  bool m_is_none;
  bool m_has_process = false;
  std::array<int32_t, 4> m_channel_map{};
  std::vector<int32_t> m_channels;
  std::vector<Colorant> m_colorants;  // from the lowest; empty: the tint transform counts
  KeptWithEngine<InkTable> m_inks[e_cmyk + 1];
};

}  // namespace qox::PDF::Color
