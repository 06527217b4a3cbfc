// Pixels with spot inks, and overprint. Inks that aren't painted with count as painted with none, unless overprint
// keeps them.
#include "render/pixel/InkMixing.h"
#include "render/pixel/PixelChunk.h"

namespace qox::PDF {

// Null for a plane that isn't of the target's size, such as the page's while a group is painted.
uint8_t* PixFmt::InkPixel(SeparationChannel& channel, size_t pixel) const noexcept {
  const PixelTarget& target = m_state.target;
  // The index counts pixels in rows of the target's width; in a plane of another width it would
  // meet a different pixel.
  const bool fits = channel.HasPlane() && channel.width == target.width && channel.height == target.height;
  return fits ? channel.plane.data() + pixel : nullptr;
}

// Process colours hide the spot inks below.
void PixFmt::KnockOutInks(const Chunk& chunk) {
  if (!m_state.channels) return;
  const size_t first = m_state.target.Index(chunk.x, chunk.y);
  for (const auto& channel : *m_state.channels) {
    uint8_t* const plane = InkPixel(*channel, first);
    if (!plane) continue;
    // The same as laying light equal to alpha, which is no ink, over the plane: 200 stands for
    // light 55, and under alpha 128 that becomes 27 + 128 = 155, stored as 100.
    for (int32_t i = 0; i < chunk.count; ++i) plane[i] = MulByte(plane[i], 255u - chunk.Alpha(i));
  }
}

// All mixing uses the alpha from before, so pixel[n] is written last. A pixel without alpha has
// nothing to mix with and goes to SetInks.
void PixFmt::BlendInks(uint8_t* pixel, size_t index, const uint8_t* color) {
  const int n = m_state.target.components;
  const uint32_t da = pixel[n];
  if (da == 0) return SetInks(pixel, index, color);
  const uint32_t sa = color[m_inks.empty() ? n : m_inks.size()];
  const InkMixer mixer(m_state.blend_mode);
  const auto mix = [&](uint32_t light, uint32_t source) { return mixer(light, da, source, sa); };
  // For inks that the source doesn't name. Their source light is sa, no ink, which in Normal mode
  // would cover what is there. Overprint keeps the light and adds only what the backdrop's missing
  // alpha lets in: with da 255, light 100 stays 100.
  const auto mix_paper = [&](uint32_t light) {
    const bool is_kept = m_is_overprinted && mixer.IsNormal();
    return is_kept ? ToByteClamped(light + Div255((255 - da) * sa)) : mix(light, sa);
  };
  const auto change_plane = [&](SeparationChannel& channel, auto&& change) {
    // A plane byte of 0 was never painted, so its light is taken as da, which means no ink.
    if (uint8_t* const ink = InkPixel(channel, index)) *ink = 255 - change(*ink ? 255u - *ink : da);
  };

  if (m_inks.empty()) {
    OverprintProcess(pixel, color);
  } else {
    std::optional<uint8_t> all;
    // One bit for each process component that an ink has painted; the loop below gives the others
    // mix_paper.
    uint32_t touched = 0;
    for (size_t i = 0; i < m_inks.size(); ++i) {
      const auto [process, channel] = m_inks[i];
      if (!channel) {
        pixel[process] = mix(pixel[process], color[i]);
        touched |= 1u << process;
      } else if (!channel->is_none) {
        change_plane(*channel, [&](uint32_t light) { return mix(light, color[i]); });
        if (channel->is_all) all = color[i];
      }
    }
    for (int i = 0; i < n; ++i)
      if (!(touched >> i & 1)) pixel[i] = mix_paper(pixel[i]);
    // An is_all ink puts its own amount on m_other_channels, where they would otherwise get
    // mix_paper.
    if (all) {
      for (SeparationChannel* channel : m_other_channels)
        change_plane(*channel, [&](uint32_t light) { return mix(light, *all); });
      pixel[n] = UnionByte(sa, da);
      return;
    }
  }
  for (SeparationChannel* channel : m_other_channels) change_plane(*channel, mix_paper);
  pixel[n] = UnionByte(sa, da);
}

// Overprinted colours of a process space replace what lies below, but in mode 1 only where they have ink.
void PixFmt::OverprintProcess(uint8_t* pixel, const uint8_t* color) {
  const int n = m_state.target.components;
  if (m_state.blend_mode > BlendMode::normal) return m_blend->mix_row(pixel, color, 1, n);
  const uint32_t da = pixel[n], sa = color[n];
  for (int i = 0; i < n; ++i) {
    // Light equal to alpha means no ink. With color[i] and sa 128, da 255 and a pixel of 60,
    // keeping gives 60, replacing 128 + 30 = 158. Alpha is left to BlendInks.
    const bool is_kept = m_keeps_uninked && color[i] == sa;
    pixel[i] = ToByteClamped(is_kept ? pixel[i] + Div255((255 - da) * sa) : color[i] + Div255((255 - sa) * pixel[i]));
  }
}

void PixFmt::SetInks(uint8_t* pixel, size_t index, const uint8_t* color) {
  const auto n = static_cast<size_t>(m_state.target.components);
  if (m_inks.empty()) {
    std::memcpy(pixel, color, n + 1);
    return;
  }
  const uint8_t alpha = color[m_inks.size()];
  // Every component starts at light equal to alpha, no ink, which also sets alpha itself.
  std::memset(pixel, alpha, n + 1);
  for (size_t i = 0; i < m_inks.size(); ++i) {
    const auto [process, channel] = m_inks[i];
    const uint8_t light = std::min(color[i], alpha);
    // Light equal to alpha carries no ink, so the plane's byte is left as it is.
    if (!channel)
      pixel[process] = light;
    else if (uint8_t* const ink = channel->is_none || light == alpha ? nullptr : InkPixel(*channel, index))
      *ink = 255 - light;
  }
}

}  // namespace qox::PDF
