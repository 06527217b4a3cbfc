// Colours in DrawingML: a value or a colour of the theme, which may be changed.
#pragma once

#include <optional>

#include "ooxml/drawing/paint/Theme.h"

namespace qox::OOXML {

// Lightness times `scale` plus `offset`, both from 0 to 1; hue and saturation stay.
uint32_t ChangeLightness(uint32_t argb, double scale, double offset);

// Of the colour that is a child of this element, such as a:solidFill or a:fillRef
std::optional<uint32_t> ReadDrawingColor(const XML::Node& parent, const Theme& theme);

}  // namespace qox::OOXML
