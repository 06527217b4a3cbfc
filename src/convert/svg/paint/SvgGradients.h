// Axial and radial shadings as gradients.
#pragma once

#include "convert/svg/paint/SvgDefinitions.h"
#include "pdf/colour/Shading.h"

namespace qox::SVG {

// The id of the gradient; empty when the format can't express the shading.
std::string DefineGradient(const PDF::Shading& shading, const Matrix2D& to_page, SvgDefinitions& definitions);

}  // namespace qox::SVG
