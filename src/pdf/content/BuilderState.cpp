// Colours of elements.
#include <algorithm>

#include "pdf/content/ElementBuilderImpl.h"

namespace qox::PDF {

void ElementBuilderImpl::SetDefaultColorSpace(DeviceSpace device, const ColorSpace& space) {
  m_device_spaces[size_t(device)] = space;
  m_has_defaults = true;
  GStateImpl& state = State();
  state.SetFillColorSpace(MapToDefault(state.GetFillColorSpace()));
  state.SetStrokeColorSpace(MapToDefault(state.GetStrokeColorSpace()));
}

// The page's default ones also stand behind spaces that are made of others.
ColorSpace ElementBuilderImpl::MapToDefault(ColorSpace space) const {
  if (!m_has_defaults || !space) return space;
  const auto find_default = [this](const ColorSpace& device) -> const ColorSpace* {
    const ColorSpace::Type type = device ? device.GetType() : ColorSpace::e_null;
    if (type > ColorSpace::e_device_cmyk) return nullptr;
    const ColorSpace& found = m_device_spaces[type];
    return found.GetType() == type ? nullptr : &found;
  };
  if (const ColorSpace* found = find_default(space)) return *found;
  switch (space.GetType()) {
    case ColorSpace::e_indexed:
    case ColorSpace::e_pattern:
      if (const ColorSpace* found = find_default(space.GetBaseColorSpace())) space.SetBaseColorSpace(*found);
      break;
    case ColorSpace::e_separation:
    case ColorSpace::e_device_n:
      if (const ColorSpace* found = find_default(space.GetAlternateColorSpace())) space.SetAlternateColorSpace(*found);
      break;
    default:
      break;
  }
  return space;
}

void ElementBuilderImpl::SetColorSpace(bool fill, const ColorSpace& space, std::shared_ptr<SDF::Obj> definition) {
  State().SetColorSpace(fill, MapToDefault(space), std::move(definition));
}

void ElementBuilderImpl::SetDeviceColor(bool fill, DeviceSpace device, const ColorPt& color) {
  GStateImpl& state = State();
  ColorPt clamped = color;
  for (int i = 0; i < 4; ++i) clamped[i] = std::clamp(clamped[i], 0.0, 1.0);
  if (fill) {
    state.SetFillColorSpace(GetDeviceSpace(device));
    state.SetFillColor(clamped);
  } else {
    state.SetStrokeColorSpace(GetDeviceSpace(device));
    state.SetStrokeColor(clamped);
  }
}

}  // namespace qox::PDF
