// Numbers, colours and outlines as the markup of XPS and SVG has them. y grows downwards.
#pragma once

#include <string>

#include "base/core/StringRef.h"
#include "base/values/Matrix2D.h"
#include "base/values/Rect.h"
#include "graphics/vector/PathCodes.h"
#include "pdf/content/GState.h"

namespace qox::PDF {

// Without zeros at the end
void AppendNumber(std::string& out, double value, int decimals = 3);
void AppendAttribute(std::string& out, const char* name, double value, int decimals = 3);
void AppendAttribute(std::string& out, const char* name, StringRef escaped);

// #RRGGBB, or #AARRGGBB when it is translucent. Black for a colour that can't be read.
std::string GetColor(const GState& state, bool fill, double opacity = 1);
std::string GetColor(const ColorPt& rgb, double opacity = 1);

// "M0,0L10,0Z". A line without length gets one, so that its ends show. With `is_winding`, "F1" stands in front, which
// is how XPS says it.
std::string GetGeometry(PathView path, const Matrix2D& to_page, bool is_winding, int decimals = 3);
std::string GetGeometry(const Rect& r);

}  // namespace qox::PDF
