// What a theme consists of: a:themeElements, or a:themeOverride, which states only what is to change.
#pragma once

#include "ooxml/drawing/paint/FlowTheme.h"

namespace qox::OOXML {

// a:clrMap and its kin: what its names stand for, where it says so
ColorMap ReadColorMap(const XML::Node& map, const ColorMap& otherwise);

void ReadThemeElements(const XML::Node& elements, const opc::Part* part, FlowTheme& into);

}  // namespace qox::OOXML
