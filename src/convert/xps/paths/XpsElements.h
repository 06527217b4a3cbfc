// Draws the elements of fixed pages: canvases with what lies in them, paths and glyphs.
#pragma once

#include "convert/xps/paths/XpsRun.h"

namespace qox::XPS {

// One that can't be drawn is left out, with a warning.
void DrawElement(const XML::Node& element, const XpsPlace& place, XpsRun& run);
void DrawElements(const XML::Node& parent, const XpsPlace& place, XpsRun& run);

}  // namespace qox::XPS
