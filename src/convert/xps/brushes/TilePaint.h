// Brushes that show a part of an image or of a visual, the viewbox, in a place, the viewport, once or again and again.
#pragma once

#include "convert/xps/brushes/XpsBrush.h"

namespace qox::XPS {

XpsPaint MakeImagePaint(const XpsProperty& brush, const XpsPlace& place, XpsRun& run);
XpsPaint MakeVisualPaint(const XpsProperty& brush, const XpsPlace& place, XpsRun& run);

}  // namespace qox::XPS
