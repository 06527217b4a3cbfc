// How colours of inks that a device may lack are shown: a function turns their tints into a colour of another space.
#pragma once

#include "pdf/colour/ColorSpaceImpl.h"

namespace qox::PDF::Color {

class TintTransform {
public:
  // Of [/Separation name alternate function] or [/DeviceN names alternate function ...].
  TintTransform(const SDF::Obj& array, int tints);

  void Convert(Target to, const double* tints, double* out) const;
  // Rows go through rows of the alternate space, unless bytes are too coarse for its colours.
  bool CanConvertRows() const noexcept { return m_is_unit_range; }
  // Both buffers may be the same when the row gets no longer.
  void ConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const;

  const Function& GetFunction() const noexcept { return m_function; }
  const ColorSpace& GetAlternate() const noexcept { return m_alternate; }
  void SetAlternate(const ColorSpace& space);

private:
  ColorSpace m_alternate;
  Function m_function;
  int m_tints;
  bool m_is_unit_range = false;  // the alternate space has components from 0 to 1
};

// 0 to 3 for Cyan, Magenta, Yellow and Black, else -1.
int GetProcessChannel(const SDF::Obj& name);

}  // namespace qox::PDF::Color
