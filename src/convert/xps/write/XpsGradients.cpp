#include "convert/xps/write/XpsGradients.h"

#include <algorithm>
#include <cmath>

#include "convert/paint/GradientStops.h"
#include "convert/xps/write/XpsMarkup.h"

namespace qox::XPS {
namespace {

using PDF::GradientStop;

void AppendPoint(std::string& out, const char* name, double x, double y) {
  constexpr int kDecimals = 6;  // the space of the shading may be small
  std::string point;
  AppendNumber(point, x, kDecimals);
  point += ',';
  AppendNumber(point, y, kDecimals);
  AppendAttribute(out, name, point);
}

void AppendStop(std::string& out, const std::string& color, double offset) {
  out += "<GradientStop";
  AppendAttribute(out, "Color", color);
  AppendAttribute(out, "Offset", offset, 6);
  out += "/>";
}

// The stops lie from `first` to 1, and have the opacity, as some viewers ignore that of a brush. Beyond an end that
// isn't extended, nothing shows.
std::string GetStops(const PDF::Shading& shading, double opacity, double first, bool is_reversed) {
  constexpr const char* kNothing = "#00000000";
  std::vector<GradientStop> stops = PDF::GetGradientStops(shading);
  bool is_extended_first = shading->IsExtendStart(), is_extended_last = shading->IsExtendEnd();
  if (is_reversed) {
    std::ranges::reverse(stops);
    for (GradientStop& stop : stops) stop.place = 1 - stop.place;
    std::swap(is_extended_first, is_extended_last);
  }
  std::string markup;
  if (!is_extended_first) AppendStop(markup, kNothing, first);
  for (const GradientStop& stop : stops)
    AppendStop(markup, GetColor(stop.rgb, opacity), first + stop.place * (1 - first));
  if (!is_extended_last) AppendStop(markup, kNothing, 1);
  return markup;
}

std::string Finish(const std::string& kind, std::string brush, const std::string& stops) {
  return "<" + kind + " MappingMode=\"Absolute\"" + std::move(brush) + "><" + kind + ".GradientStops>" + stops + "</" +
         kind + ".GradientStops></" + kind + ">";
}

std::string GetLinear(const PDF::Shading& shading, double opacity, std::string brush) {
  const PDF::Shd::AxialCoords line = shading->GetAxialCoords();
  if (line.x0 == line.x1 && line.y0 == line.y1) return {};
  AppendPoint(brush, "StartPoint", line.x0, line.y0);
  AppendPoint(brush, "EndPoint", line.x1, line.y1);
  return Finish("LinearGradientBrush", std::move(brush), GetStops(shading, opacity, 0, false));
}

// Only when one circle lies within the other. All circles between them grow from one point, which is the origin.
std::string GetRadial(const PDF::Shading& shading, double opacity, std::string brush) {
  PDF::Shd::RadialCoords c = shading->GetRadialCoords();
  const bool is_reversed = c.r0 > c.r1;
  if (is_reversed) c = {c.x1, c.y1, c.r1, c.x0, c.y0, c.r0};
  if (!(c.r0 >= 0 && std::hypot(c.x1 - c.x0, c.y1 - c.y0) + c.r0 < c.r1)) return {};
  const double first = c.r0 / c.r1, grown = first / (1 - first);
  AppendPoint(brush, "Center", c.x1, c.y1);
  AppendPoint(brush, "GradientOrigin", c.x0 + (c.x0 - c.x1) * grown, c.y0 + (c.y0 - c.y1) * grown);
  AppendAttribute(brush, "RadiusX", c.r1, 6);
  AppendAttribute(brush, "RadiusY", c.r1, 6);
  return Finish("RadialGradientBrush", std::move(brush), GetStops(shading, opacity, first, is_reversed));
}

}  // namespace

std::string GetGradientBrush(const PDF::Shading& shading, const Matrix2D& to_page, double opacity) {
  if (shading->HasBBox() || shading->HasBackground() || to_page.m_a * to_page.m_d == to_page.m_b * to_page.m_c)
    return {};
  std::string brush;
  AppendMatrix(brush, "Transform", to_page);
  if (shading->GetType() == PDF::ShadingKind::Axial) return GetLinear(shading, opacity, std::move(brush));
  if (shading->GetType() == PDF::ShadingKind::Radial) return GetRadial(shading, opacity, std::move(brush));
  return {};
}

}  // namespace qox::XPS
