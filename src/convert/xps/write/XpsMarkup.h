// The values in the markup of fixed pages. Lengths are 1/96 inch, and y grows downwards.
#pragma once

#include "convert/paint/PathMarkup.h"

namespace qox::XPS {

inline constexpr double kUnitsPerPoint = 96. / 72;
inline constexpr const char* kNoColor = "#00000000";

using PDF::AppendAttribute;
using PDF::AppendNumber;
using PDF::GetColor;
using PDF::GetGeometry;

void AppendRect(std::string& out, const char* name, const Rect& r, int decimals = 3);  // as left, top, width and height
void AppendMatrix(std::string& out, const char* name, const Matrix2D& m);              // nothing for the identity

struct PenOptions {
  double unit = 1;        // of the state's lengths, in those that are written
  double thinnest = 0.5;  // written for lines of width 0
  bool thickens = false;  // and for all that are thinner
};
void AppendPen(std::string& out, const PDF::GState& state, const PenOptions& options);

}  // namespace qox::XPS
