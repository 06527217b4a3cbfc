#include "convert/svg/paint/SvgGradients.h"

#include <algorithm>
#include <cmath>

#include "convert/paint/GradientStops.h"
#include "convert/paint/PathMarkup.h"
#include "convert/svg/SvgMarkup.h"

namespace qox::SVG {
namespace {

using PDF::AppendAttribute;

constexpr int kDecimals = 6;  // the space of the shading may be small

void AppendStop(std::string& out, const PDF::ColorPt& color, double offset, bool shows) {
  out += "<stop";
  AppendAttribute(out, "offset", offset, kDecimals);
  AppendAttribute(out, "stop-color", PDF::GetColor(color));
  if (!shows) AppendAttribute(out, "stop-opacity", 0);
  out += "/>";
}

// The stops lie from `first` to 1. Beyond an end that isn't extended, nothing shows.
std::string GetStops(const PDF::Shading& shading, double first, bool is_reversed) {
  std::vector<PDF::GradientStop> stops = PDF::GetGradientStops(shading);
  bool is_extended_first = shading->IsExtendStart(), is_extended_last = shading->IsExtendEnd();
  if (is_reversed) {
    std::ranges::reverse(stops);
    for (PDF::GradientStop& stop : stops) stop.place = 1 - stop.place;
    std::swap(is_extended_first, is_extended_last);
  }
  std::string markup;
  if (!is_extended_first) AppendStop(markup, stops.front().rgb, first, false);
  for (const PDF::GradientStop& stop : stops) AppendStop(markup, stop.rgb, first + stop.place * (1 - first), true);
  if (!is_extended_last) AppendStop(markup, stops.back().rgb, 1, false);
  return markup;
}

// When one circle lies within the other, all circles between them grow from one point, which is the focus.
bool AppendCircles(std::string& out, PDF::Shd::RadialCoords c, bool is_reversed, double& first) {
  if (is_reversed) c = {c.x1, c.y1, c.r1, c.x0, c.y0, c.r0};
  if (!(c.r0 >= 0 && std::hypot(c.x1 - c.x0, c.y1 - c.y0) + c.r0 < c.r1)) return false;
  first = c.r0 / c.r1;
  const double grown = first / (1 - first);
  AppendAttribute(out, "cx", c.x1, kDecimals);
  AppendAttribute(out, "cy", c.y1, kDecimals);
  AppendAttribute(out, "r", c.r1, kDecimals);
  AppendAttribute(out, "fx", c.x0 + (c.x0 - c.x1) * grown, kDecimals);
  AppendAttribute(out, "fy", c.y0 + (c.y0 - c.y1) * grown, kDecimals);
  return true;
}

}  // namespace

std::string DefineGradient(const PDF::Shading& shading, const Matrix2D& to_page, SvgDefinitions& definitions) {
  const bool is_axial = shading->GetType() == PDF::ShadingKind::Axial;
  if ((!is_axial && shading->GetType() != PDF::ShadingKind::Radial) || shading->HasBBox() || shading->HasBackground() ||
      to_page.m_a * to_page.m_d == to_page.m_b * to_page.m_c)
    return {};
  std::string markup = " gradientUnits=\"userSpaceOnUse\"";
  double first = 0;
  bool is_reversed = false;
  if (is_axial) {
    const PDF::Shd::AxialCoords line = shading->GetAxialCoords();
    if (line.x0 == line.x1 && line.y0 == line.y1) return {};
    AppendAttribute(markup, "x1", line.x0, kDecimals);
    AppendAttribute(markup, "y1", line.y0, kDecimals);
    AppendAttribute(markup, "x2", line.x1, kDecimals);
    AppendAttribute(markup, "y2", line.y1, kDecimals);
  } else {
    const PDF::Shd::RadialCoords circles = shading->GetRadialCoords();
    is_reversed = circles.r0 > circles.r1;
    if (!AppendCircles(markup, circles, is_reversed, first)) return {};
  }
  AppendTransform(markup, "gradientTransform", to_page);
  const char* const tag = is_axial ? "linearGradient" : "radialGradient";
  return definitions.Define(is_axial ? "AX_SHAD_" : "RAD_SHAD_", tag,
                            markup + ">" + GetStops(shading, first, is_reversed) + "</" + tag + ">");
}

}  // namespace qox::SVG
