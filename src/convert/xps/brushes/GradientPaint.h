// Gradients, along a line or out of a point within an ellipse. Beyond their ends they keep the last colour, or begin
// again and again, perhaps mirrored each time.
#pragma once

#include "convert/xps/brushes/XpsBrush.h"

namespace qox::XPS {

XpsPaint MakeGradientPaint(const XpsProperty& brush, const XpsPlace& place, XpsRun& run);
// As light as the gradient is opaque
SDF::Obj* MakeGradientMask(const XpsProperty& brush, const XpsPlace& place, XpsRun& run);

}  // namespace qox::XPS
