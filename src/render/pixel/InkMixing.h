// How the light that an ink lets through is mixed, for pixels and for the inks of whole groups
#pragma once

#include "render/pixel/BlendModes.h"
#include "render/pixel/PixelMath.h"

namespace qox::PDF {

// These modes would turn paper dark, or know only whole colours: they mix inks as Normal does.
inline bool MixesInksNormally(BlendMode mode) noexcept {
  switch (mode) {
    case BlendMode::multiply:
    case BlendMode::screen:
    case BlendMode::darken:
    case BlendMode::lighten:
    case BlendMode::color_dodge:
    case BlendMode::color_burn:
    case BlendMode::hard_light:
    case BlendMode::overlay:
    case BlendMode::soft_light:
      return false;
    default:
      return true;
  }
}

class InkMixer {
public:
  explicit InkMixer(BlendMode mode) noexcept
      : m_mix(MixesInksNormally(mode) ? nullptr : GetBlendFunctions(mode, 1).mix) {}
  bool IsNormal() const noexcept { return !m_mix; }
  // Both are premultiplied; the result is at most the alpha of both together.
  uint8_t operator()(uint32_t light, uint32_t alpha, uint32_t source, uint32_t source_alpha) const {
    const uint32_t mixed =
        m_mix ? m_mix(light, source, alpha, source_alpha) : source + Div255(light * (255 - source_alpha));
    return static_cast<uint8_t>(std::min<uint32_t>(mixed, UnionByte(alpha, source_alpha)));
  }

private:
  uint8_t (*m_mix)(uint32_t, uint32_t, uint32_t, uint32_t);
};

}  // namespace qox::PDF
