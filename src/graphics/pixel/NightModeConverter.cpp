/*
 * Recolours part of a 32-bit bitmap in place. The constructor refuses other layouts, clips the
 * region and settles the three factors. Convert turns these into two tables and maps each pixel
 * through them, leaving its alpha alone. Nothing is copied, so the bitmap's memory must last until
 * Convert has run.
 */
#include "graphics/pixel/NightModeConverter.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "graphics/pixel/Color32.h"

namespace qox::PDF {

using Common::LerpByte;

NightModeConverter::NightModeConverter(const RenderedBitmap& source, const DeviceRect& region, double contrast,
                                       double saturation, double inversion) {
  // Rows are read as 32-bit words. A stride of 0 passes too and means packed rows.
  QOX_REQUIRE_AS("source.Stride() % 4 == 0", !(source.stride % 4),
                 "This only works on stride alignments divisible by 4");
  QOX_REQUIRE_AS("source.GetNumComponents() == 4 && source.GetBitsPerComponent() == Common::BIT_DEPTH_8",
                 source.num_components == 4 && source.bits_per_component == 8, "This only works on 8 bit BGRA images");
  m_region = PixArray<uint32_t>(source.data, source.width, source.height, source.stride)
                 .GetView(region.x, region.y, region.width, region.height);
  // One negative factor discards the other two as well: (-1, 0, 0) gives 0.65, 0.65 and 1.
  const bool is_usual = contrast < 0 || saturation < 0 || inversion < 0;
  m_contrast = is_usual ? 0.65 : std::min(contrast, 1.);
  m_saturation = is_usual ? 0.65 : std::min(saturation, 1.);
  m_inversion = is_usual ? 1 : std::min(inversion, 1.);
}

void NightModeConverter::Convert() const noexcept {
  // What depends on one number of a pixel is computed for all its values.
  const uint8_t dark = LerpByte(0, 255, m_inversion), light = LerpByte(255, 0, m_inversion);
  uint8_t grays[256];  // by luminance
  double kept[256];    // how much of a colour stays, by its distance from gray
  for (int i = 0; i < 256; ++i) {
    // White ends at `light` whatever the contrast, which only moves the dark end: at contrast 0.65
    // and inversion 1, black goes 0.35 of the way from 255 to 0 and becomes 166.
    grays[i] = LerpByte(dark, light, i / 255. * m_contrast + (1 - m_contrast));
    kept[i] = i / 255. * m_saturation;
  }
  const auto convert = [&](uint32_t pixel) {
    const uint8_t b = pixel, g = pixel >> 8, r = pixel >> 16;
    // The weights add up to 1, so the index stays within 0 to 255.
    const double gray = grays[RoundEven(0.587 * g + 0.299 * r + 0.114 * b)];
    const double keep = kept[std::max({r, g, b}) - std::min({r, g, b})];
    return (pixel & 0xFF000000) | LerpByte(gray, r, keep) << 16 | LerpByte(gray, g, keep) << 8 |
           LerpByte(gray, b, keep);
  };
  // The pair must match before the first comparison, so it starts with white and what white
  // becomes.
  uint32_t from = 0xFFFFFFFF, to = convert(from);  // pages have long runs of one colour
  for (int32_t y = 0; y < m_region.Height(); ++y) {
    uint32_t* row = m_region.Row(y);
    for (int32_t x = 0; x < m_region.Width(); ++x) {
      if (row[x] != from) to = convert(from = row[x]);
      row[x] = to;
    }
  }
}

}  // namespace qox::PDF
