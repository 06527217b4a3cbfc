// Colours as CSS has them.
#pragma once

#include <string>

#include "pdf/colour/ColorSpace.h"

namespace qox::PDF {

// "rgb(255,128,0)", or one of the names white, black, red, green (as bright as it gets) and blue where they fit.
std::string ColorToCSSString(const ColorPt& color, const ColorSpace& space, bool use_names);
// The colour belongs to the device space with so many components. The text is never a name.
std::string ColorToCSSStringByComponentCount(const ColorPt& color, int components);

}  // namespace qox::PDF
