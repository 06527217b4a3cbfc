// What an element such as a:lumMod does to the colour it stands in. Between two of them a colour has 8 bits a channel.
#pragma once

#include "io/schema/Node.h"

namespace qox::OOXML {

struct ColorTransform {
  XML::Name name{};
  int32_t value = 0;  // mostly thousandths of a percent; of a hue, 1/60000 degree
};

std::optional<ColorTransform> ReadColorTransform(const XML::Node& element);
uint32_t ApplyColorTransform(uint32_t argb, ColorTransform transform);

struct HslColor {
  int32_t hue = 0;                        // 1/60000 degree
  int32_t saturation = 0, luminance = 0;  // up to 100,000
};
HslColor RgbToHsl(uint32_t rgb);
uint32_t HslToRgb(HslColor color);

// Lightness times `scale` plus `offset`, both from 0 to 1; hue and saturation stay.
uint32_t ChangeLightness(uint32_t argb, double scale, double offset);

// How much light a channel of a screen's colour gives, both from 0 to 255.
const std::array<uint8_t, 256>& GetSrgbToLinearTable();

}  // namespace qox::OOXML
