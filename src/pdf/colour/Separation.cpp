/*
 * Turns a single tint into gray, RGB or CMYK, through the tint transform unless the ink is All.
 */
#include "pdf/colour/Separation.h"

#include "sdf/objects/Objects.h"

namespace qox::PDF::Color {

Separation::Separation(SDF::Obj& array) : ColorSpaceImpl(array), m_tint(array, 1) {
  const SDF::Obj& name = *array.GetAt(1);
  const StringRef text = name.GetName();
  m_is_all = text == "All";
  m_is_none = text == "None";
  m_channel = GetProcessChannel(name);
  if (m_channel >= 0) m_channel_map[m_channel] = 1;
}

void Separation::SetAlternateColorSpace(const ColorSpace& space) {
  m_tint.SetAlternate(space);
  DropTables();
}

void Separation::Convert(Target to, const double* in, double* out) const {
  // The target's value is also its number of components. A tint of 0.25 gives 0.25 for each CMYK
  // ink, but 0.75 in gray and RGB, where more is lighter.
  if (m_is_all)
    std::fill_n(out, to, to == e_cmyk ? *in : 1 - *in);
  else
    m_tint.Convert(to, in, out);
}

}  // namespace qox::PDF::Color
