/*
 * Turns a shading into a gradient element among the definitions of the page and returns its id.
 * DefineGradient gathers the geometry as attributes, adds the stops and hands the whole to
 * Define(). The ways out with an empty id come before that call, so a shading that is refused
 * leaves the definitions as they were.
 */
#include "convert/svg/paint/SvgGradients.h"

#include "convert/paint/GradientStops.h"
#include "convert/paint/PathMarkup.h"
#include "convert/svg/SvgMarkup.h"

namespace qox::SVG {
namespace {

using PDF::AppendAttribute;

// Where one unit of the shading becomes 600 pixels, a step of 0.01 would be 6 pixels; one of
// 0.000001 is 0.0006.
constexpr int kDecimals = 6;  // the space of the shading may be small

std::string GetStops(const std::vector<PDF::GradientStop>& stops) {
  std::string markup;
  for (const PDF::GradientStop& stop : stops) {
    markup += "<stop";
    AppendAttribute(markup, "offset", stop.place, kDecimals);
    AppendAttribute(markup, "stop-color", PDF::GetColor(stop.rgb));
    if (!stop.shows) AppendAttribute(markup, "stop-opacity", 0);
    markup += "/>";
  }
  return markup;
}

}  // namespace

std::string DefineGradient(const PDF::Shading& shading, const Matrix2D& to_page, SvgDefinitions& definitions) {
  const bool is_axial = shading->GetType() == PDF::ShadingKind::Axial;
  // A gradient has no counterpart for a box or a background, and a matrix without an inverse can't
  // serve as its transform.
  if ((!is_axial && shading->GetType() != PDF::ShadingKind::Radial) || shading->HasBBox() || shading->HasBackground() ||
      to_page.m_a * to_page.m_d == to_page.m_b * to_page.m_c)
    return {};
  std::string markup = " gradientUnits=\"userSpaceOnUse\"";
  // Only a radial shading changes these two: its stops have to fit the circle that
  // GetGradientCircle chose.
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
    const std::optional<PDF::GradientCircle> circle = PDF::GetGradientCircle(shading);
    if (!circle) return {};
    first = circle->first;
    is_reversed = circle->is_reversed;
    AppendAttribute(markup, "cx", circle->x, kDecimals);
    AppendAttribute(markup, "cy", circle->y, kDecimals);
    AppendAttribute(markup, "r", circle->r, kDecimals);
    AppendAttribute(markup, "fx", circle->focus_x, kDecimals);
    AppendAttribute(markup, "fy", circle->focus_y, kDecimals);
  }
  AppendTransform(markup, "gradientTransform", to_page);
  const char* const tag = is_axial ? "linearGradient" : "radialGradient";
  return definitions.Define(
      is_axial ? "AX_SHAD_" : "RAD_SHAD_", tag,
      markup + ">" + GetStops(PDF::GetGradientStops(shading, first, is_reversed)) + "</" + tag + ">");
}

}  // namespace qox::SVG
