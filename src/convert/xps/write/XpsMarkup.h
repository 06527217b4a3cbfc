// The values in the markup of fixed pages. Lengths are 1/96 inch, and y grows downwards.
#pragma once

#include <string>

#include "base/core/StringRef.h"
#include "base/values/Matrix2D.h"
#include "base/values/Rect.h"
#include "graphics/vector/PathCodes.h"
#include "pdf/content/GState.h"

namespace qox::XPS {

inline constexpr double kUnitsPerPoint = 96. / 72;

// Without zeros at the end
void AppendNumber(std::string& out, double value, int decimals = 3);
void AppendAttribute(std::string& out, const char* name, double value, int decimals = 3);
void AppendAttribute(std::string& out, const char* name, StringRef escaped);
void AppendRect(std::string& out, const char* name, const Rect& r);        // as left, top, width and height
void AppendMatrix(std::string& out, const char* name, const Matrix2D& m);  // nothing for the identity

// #RRGGBB, or #AARRGGBB when it is translucent. Black for a colour that can't be read.
std::string GetColor(const PDF::GState& state, bool fill, double opacity);
std::string GetColor(const PDF::ColorPt& rgb, double opacity);

// "F1 M0,0 L10,0 Z". A line without length gets one, so that its ends show.
std::string GetGeometry(PathView path, const Matrix2D& to_page, bool is_winding, int decimals = 3);
std::string GetGeometry(const Rect& r);

struct PenOptions {
  double unit = 1;        // of the state's lengths, in those that are written
  double thinnest = 0.5;  // written for lines of width 0
  bool thickens = false;  // and for all that are thinner
};
void AppendPen(std::string& out, const PDF::GState& state, const PenOptions& options);

}  // namespace qox::XPS
