// Colours of elements.
#include <algorithm>

#include "pdf/colour/Shading.h"
#include "pdf/content/ElementBuilderImpl.h"

namespace qox::PDF {

// The device number serves both as index into m_device_spaces and as ColorSpace::Type, so the two
// enumerations must keep the same values for the device spaces.
void ElementBuilderImpl::SetDefaultColorSpace(DeviceSpace device, const ColorSpace& space) {
  m_device_spaces[size_t(device)] = space;
  m_has_defaults = true;
  // The colours that the content begins with mean these spaces, too.
  GStateImpl& state = State();
  const auto type = static_cast<ColorSpace::Type>(device);
  // The colour is copied before the space is replaced and set again behind it, so the components
  // stay the same and just their meaning changes.
  if (const ColorPt color = state.GetFillColor(); state.GetFillColorSpace().GetType() == type) {
    state.SetFillColorSpace(space);
    state.SetFillColor(color);
  }
  if (const ColorPt color = state.GetStrokeColor(); state.GetStrokeColorSpace().GetType() == type) {
    state.SetStrokeColorSpace(space);
    state.SetStrokeColor(color);
  }
}

// The default spaces also stand behind spaces that are made of others. These are shared by the whole document, so that
// the content gets its own.
ColorSpace ElementBuilderImpl::MapToDefault(const ColorSpace& space) const {
  // Without defaults this returns at once, which spares ordinary content the lookups below.
  if (!m_has_defaults || !space) return space;
  const auto find_default = [this](const ColorSpace& device) -> const ColorSpace* {
    const ColorSpace::Type type = device ? device.GetType() : ColorSpace::e_null;
    // Types beyond the device spaces have no place in m_device_spaces and must not be used as an
    // index.
    if (type > ColorSpace::e_device_cmyk) return nullptr;
    const ColorSpace& found = m_device_spaces[type];
    // A slot that still holds the plain device space has no default to offer. With a default for
    // RGB, DeviceRGB gives that space, while DeviceGray gives null and stays as it is.
    return found.GetType() == type ? nullptr : &found;
  };
  if (const ColorSpace* found = find_default(space)) return *found;
  const ColorSpace::Type type = space.GetType();
  if (type == ColorSpace::e_indexed || type == ColorSpace::e_pattern) {
    if (const ColorSpace* found = find_default(space.GetBaseColorSpace())) {
      ColorSpace own = space.Detach();
      own.SetBaseColorSpace(*found);
      return own;
    }
  } else if (type == ColorSpace::e_separation || type == ColorSpace::e_device_n) {
    if (const ColorSpace* found = find_default(space.GetAlternateColorSpace())) {
      ColorSpace own = space.Detach();
      own.SetAlternateColorSpace(*found);
      return own;
    }
  }
  return space;
}

// The pattern comes by value, so the caller's stays untouched. Other kinds of pattern pass through
// unchanged.
PatternColor ElementBuilderImpl::MapToDefault(PatternColor pattern) const {
  if (m_has_defaults && pattern.GetType() == PatternColor::e_shading)
    pattern.SetShadingSpace(MapToDefault(pattern.GetShading()->GetBaseColorSpace()));
  return pattern;
}

void ElementBuilderImpl::SetColorSpace(bool fill, const ColorSpace& space, std::shared_ptr<SDF::Obj> definition) {
  State().SetColorSpace(fill, MapToDefault(space), std::move(definition));
}

void ElementBuilderImpl::SetDeviceColor(bool fill, DeviceSpace device, const ColorPt& color) {
  GStateImpl& state = State();
  ColorPt clamped = color;
  // Four components are clamped whatever the space has, so 1.2 becomes 1 and -0.1 becomes 0.
  for (int i = 0; i < 4; ++i) clamped[i] = std::clamp(clamped[i], 0.0, 1.0);
  if (fill) {
    // The space goes first, as in SetDefaultColorSpace, since the components are read by it.
    state.SetFillColorSpace(GetDeviceSpace(device));
    state.SetFillColor(clamped);
  } else {
    state.SetStrokeColorSpace(GetDeviceSpace(device));
    state.SetStrokeColor(clamped);
  }
}

}  // namespace qox::PDF
