// The colours of screens: sRGB
#pragma once

#include "graphics/cms/CMS.h"

namespace qox::CMS {

// Prepared so that transforms to it are made quickly
ProfileRef MakeScreenProfile();
// How light a level from 0 to 1 is
double LightOfScreen(double level) noexcept;

// What the levels of grey with a gamma of 2.2 are in sRGB. Most documents need no more, so it is worked out without the
// engine.
const std::array<uint8_t, 256>& GetScreenGrays();

}  // namespace qox::CMS
