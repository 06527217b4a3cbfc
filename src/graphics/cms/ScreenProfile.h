#pragma once

#include "graphics/cms/CMS.h"

namespace qox::CMS {

// sRGB, prepared so that transforms to it are made quickly
ProfileRef MakeScreenProfile();

}  // namespace qox::CMS
