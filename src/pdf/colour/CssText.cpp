/*
 * Converts a colour to RGB through its colour space, cuts each component to a byte and writes the
 * bytes as CSS text.
 */
#include "pdf/colour/CssText.h"

#include <algorithm>

#include "base/core/Exception.h"

namespace qox::PDF {

std::string ColorToCSSString(const ColorPt& color, const ColorSpace& space, bool use_names) {
  QOX_REQUIRE_AS("mp_impl", space, "NULL ColorSpace");
  ColorPt rgb;
  space.Convert2RGB(color, rgb);
  // Clamped first, so that components outside 0 to 1 still fit a byte; the fraction is dropped, so
  // 0.5 becomes 127.
  const auto byte = [&rgb](int i) { return static_cast<uint32_t>(std::clamp(rgb[i], 0., 1.) * 255); };
  const uint32_t red = byte(0), green = byte(1), blue = byte(2);
  constexpr struct {
    uint32_t rgb;
    const char* name;
  } kNames[] = {{0xFFFFFF, "white"}, {0xFF0000, "red"}, {0x00FF00, "green"}, {0x0000FF, "blue"}, {0, "black"}};
  // Names need exact bytes: 254,0,0 is written out.
  for (const auto& known : kNames)
    if (use_names && known.rgb == (red << 16 | green << 8 | blue)) return known.name;
  return "rgb(" + std::to_string(red) + "," + std::to_string(green) + "," + std::to_string(blue) + ")";
}

// Counts other than 1 and 4 are taken as DeviceRGB.
std::string ColorToCSSStringByComponentCount(const ColorPt& color, int components) {
  return ColorToCSSString(color,
                          components == 1   ? ColorSpace::CreateDeviceGray()
                          : components == 4 ? ColorSpace::CreateDeviceCMYK()
                                            : ColorSpace::CreateDeviceRGB(),
                          false);
}

}  // namespace qox::PDF
