// Shadings as brushes.
#pragma once

#include <string>

#include "base/values/Matrix2D.h"
#include "pdf/colour/Shading.h"

namespace qox::XPS {

// Empty for a shading that the format can't express. `to_page` leads from the shading's own space.
std::string GetGradientBrush(const PDF::Shading& shading, const Matrix2D& to_page, double opacity);

}  // namespace qox::XPS
