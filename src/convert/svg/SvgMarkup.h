// Values in the markup of SVG pages. Lengths are pixels, one a point of the page.
#pragma once

#include <string>

#include "base/values/Matrix2D.h"
#include "base/values/Rect.h"

namespace qox::SVG {

void AppendTransform(std::string& out, const char* name, const Matrix2D& m);  // nothing for the identity

std::string GetBoxAttributes(const Rect& r);  // x, y, width and height

// The address of a file in the same folder
std::string GetAddress(const std::string& file_name);

}  // namespace qox::SVG
