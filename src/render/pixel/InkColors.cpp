/*
 * Works out the look of spot inks and applies it to pixels. InkColors makes a table of 256 tints
 * for one ink; GetTint turns a byte of a plane into the index for it. InkMerger joins the inks at
 * a pixel into one colour without changing the page, while FoldInks works them into the pixels and
 * drops them from the list.
 */
#include "render/pixel/InkColors.h"

#include "render/pixel/PixelMath.h"

namespace qox::PDF {
namespace {

bool IsNamedLikeProcess(const std::string& name) {
  for (const char* process : {"Cyan", "Magenta", "Yellow", "Black", "Red", "Green", "Blue"})
    if (name == process) return true;
  return false;
}

// Pixels hold premultiplied light, so the ink's amounts are scaled by alpha and taken away, down
// to 0 at the least.
void FoldIntoCMYK(const PixelTarget& target, const SeparationChannel& ink) {
  const InkColors colors(ink, 4, false);
  const uint8_t* plane = ink.plane.data();
  for (int32_t y = 0; y < target.height; ++y) {
    uint8_t* pixel = target.Row(y);
    for (int32_t x = 0; x < target.width; ++x, pixel += 5, ++plane) {
      const uint8_t tint = GetTint(*plane, pixel[4]);
      if (tint == 0) continue;
      const int alpha = pixel[4];
      for (int k = 0; k < 4; ++k)
        pixel[k] = static_cast<uint8_t>(std::max(pixel[k] - MulByte(colors[tint][k], alpha), 0));
    }
  }
}

void FoldIntoRGB(const PixelTarget& target, const SeparationChannel& ink) {
  const InkColors colors(ink, 3, false);
  const uint8_t* plane = ink.plane.data();
  for (int32_t y = 0; y < target.height; ++y) {
    uint8_t* pixel = target.Row(y);
    for (int32_t x = 0; x < target.width; ++x, pixel += 4, ++plane) {
      const uint8_t tint = GetTint(*plane, pixel[3]);
      if (tint == 0) continue;
      // Pixels have blue first and ink colours red first, hence 2 - k.
      for (int k = 0; k < 3; ++k) pixel[k] = MulByte(pixel[k], colors[tint][2 - k]);
    }
  }
}

}  // namespace

// The byte is 255 minus premultiplied light, so the light is divided by alpha again: 191 under
// alpha 128 is a light of 64, which becomes 127 and gives the tint 128. Bytes up to 255 - alpha
// mean no ink, since the light then fills the whole alpha.
uint8_t GetTint(uint8_t ink, uint32_t alpha) noexcept {
  if (ink == 0 || alpha == 0) return 0;
  const uint32_t light = std::min(255u - ink, alpha);
  return static_cast<uint8_t>(255 - light * 255 / alpha);
}

InkColors::InkColors(const SeparationChannel& ink, int components, bool via_cmyk) {
  const auto count = static_cast<size_t>(ink.space.GetComponentNum());
  const auto component = static_cast<size_t>(ink.component);
  std::vector<uint8_t> inks(count);
  inks[component] = 255;
  Color full{};
  if (components == 3 && via_cmyk) {
    std::vector<uint8_t> tints(256 * count), cmyk(256 * 4), rgb(256 * 3);
    // A ramp of this ink alone, with the other components at 0, goes through both conversions, so
    // the tints needn't be evenly spaced.
    for (size_t t = 0; t < 256; ++t) tints[t * count + component] = static_cast<uint8_t>(t);
    ink.space.Convert2CMYK(tints.data(), tints.size(), cmyk.data());
    ColorSpace::CreateDeviceCMYK().Convert2RGB(cmyk.data(), cmyk.size(), rgb.data());
    for (size_t t = 0; t < 256; ++t) m_colors[t] = {rgb[t * 3], rgb[t * 3 + 1], rgb[t * 3 + 2], 255};
    // Whatever the conversions make of it, no ink must leave a colour unchanged when it is
    // multiplied.
    m_colors[0] = {255, 255, 255, 255};
    return;
  }
  components == 3 ? ink.space.Convert2RGB(inks.data(), count, full.data())
                  : ink.space.Convert2CMYK(inks.data(), count, full.data());
  // Here just the full tint was converted and the others lie on a straight line to it. If its red
  // is 55, tint 51 has 255 - 200 * 51 / 255 = 215.
  for (uint32_t t = 0; t < 256; ++t) {
    for (size_t k = 0; k < 4; ++k)
      m_colors[t][k] = components == 3 ? static_cast<uint8_t>(255 - MulByte(255u - full[k], t)) : MulByte(full[k], t);
  }
}

// Keeps pointers into the planes, so these must neither be freed nor resized while the merger is
// in use.
InkMerger::InkMerger(const SeparationChannels& inks, int components, bool via_cmyk) : m_components(components) {
  for (const auto& ink : inks)
    if (!ink->is_none && ink->HasPlane()) m_inks.push_back({ink->plane.data(), InkColors(*ink, components, via_cmyk)});
}

bool InkMerger::GetColor(size_t pixel, uint8_t alpha, InkColors::Color& color) const {
  bool has_any = false;
  for (const Ink& ink : m_inks) {
    const uint8_t tint = GetTint(ink.plane[pixel], alpha);
    if (tint == 0) continue;
    const InkColors::Color& own = ink.colors[tint];
    if (!has_any) {
      color = own;
    } else {
      // Light on screen is multiplied ink by ink; amounts of process colours add up to at most
      // 255.
      for (int k = 0; k < m_components; ++k)
        color[k] = m_components == 3 ? MulByte(color[k], own[k]) : ToByteClamped(color[k] + uint32_t{own[k]});
    }
    has_any = true;
  }
  // Weakens the result by the pixel's alpha, so that a translucent pixel takes less light from
  // what shows through it: a factor of 55 becomes 215 at alpha 51.
  for (int k = 0; has_any && k < m_components; ++k)
    color[k] =
        m_components == 3 ? static_cast<uint8_t>(255 - MulByte(255u - color[k], alpha)) : MulByte(color[k], alpha);
  return has_any;
}

void FoldInks(const PixelTarget& target, SeparationChannels& inks, bool keeps_separations) {
  std::erase_if(inks, [&](const auto& ink) {
    if (ink->is_none) return true;
    if (keeps_separations && target.IsCMYK() && !IsNamedLikeProcess(ink->name)) return false;
    if (ink->HasPlane() && ink->width == target.width && ink->height == target.height)
      target.IsCMYK() ? FoldIntoCMYK(target, *ink) : FoldIntoRGB(target, *ink);
    // An ink without a plane, or with one of another size, is removed without a trace in the
    // pixels.
    return true;
  });
}

}  // namespace qox::PDF
