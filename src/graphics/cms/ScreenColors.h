// Colours of cameras and screens become those of sRGB: many at once, for pictures.
#pragma once

#include <array>
#include <memory>

#include "graphics/cms/CMS.h"

namespace qox::CMS {

class ScreenColors {
public:
  // Null when the first profile isn't one of three curves and a matrix. The other one is that of MakeScreenProfile.
  static std::unique_ptr<const ScreenColors> Make(const ColorProfile& from, const ColorProfile& screen);
  void Convert(const uint8_t* in, size_t pixels, uint8_t* out) const noexcept;  // both may be the same

private:
  using Light = int32_t __attribute__((vector_size(16)));  // red, green, blue and nothing
  ScreenColors() = default;

  std::array<std::array<Light, 256>, 3> m_light{};  // what each level of red, green and blue adds
};

}  // namespace qox::CMS
