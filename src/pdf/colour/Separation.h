// A single ink: a spot colour, a process colour, or all inks at once.
#pragma once

#include <array>

#include "pdf/colour/TintTransform.h"

namespace qox::PDF::Color {

// Keeps what the constructor finds out from the name of the ink, so that later questions need no
// look at the array. Colours start at full tint, and conversion is left to the tint transform
// except for All.
class Separation final : public ColorSpaceImpl {
public:
  explicit Separation(SDF::Obj& array);
  ColorSpace::Type GetType() const override { return ColorSpace::e_separation; }
  int GetComponentNum() const override { return 1; }
  void InitColor(ColorPt& color) const override { color[0] = 1; }
  void Convert(Target to, const double* in, double* out) const override;

  ColorSpace GetAlternateColorSpace() const override { return m_tint.GetAlternate(); }
  void SetAlternateColorSpace(const ColorSpace& space) override;
  Function GetTintFunction() const override { return m_tint.GetFunction(); }
  bool IsAll() const override { return m_is_all; }
  bool IsNone() const override { return m_is_none; }
  // Null unless the ink is a process colour. For channel 2 the map is 0, 0, 1, 0. The pointer
  // leads into this object and is valid no longer than it.
  const int32_t* GetCmykChannelMap() const override { return m_channel < 0 ? nullptr : m_channel_map.data(); }
  const int32_t* GetComponentChannels() const override { return m_channel < 0 ? nullptr : &m_channel; }

private:
  TintTransform m_tint;
  bool m_is_all, m_is_none;
  int32_t m_channel;  // -1: no process colour
  std::array<int32_t, 4> m_channel_map{};
};

}  // namespace qox::PDF::Color
