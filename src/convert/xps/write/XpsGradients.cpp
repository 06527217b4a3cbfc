#include "convert/xps/write/XpsGradients.h"

#include "convert/paint/GradientStops.h"
#include "convert/xps/write/XpsMarkup.h"

namespace qox::XPS {
namespace {

void AppendPoint(std::string& out, const char* name, double x, double y) {
  constexpr int kDecimals = 6;  // the space of the shading may be small
  std::string point;
  AppendNumber(point, x, kDecimals);
  point += ',';
  AppendNumber(point, y, kDecimals);
  AppendAttribute(out, name, point);
}

// The stops have the opacity, as some viewers ignore that of a brush.
std::string GetStops(const std::vector<PDF::GradientStop>& stops, double opacity) {
  std::string markup;
  for (const PDF::GradientStop& stop : stops) {
    markup += "<GradientStop";
    AppendAttribute(markup, "Color", stop.shows ? GetColor(stop.rgb, opacity) : "#00000000");
    AppendAttribute(markup, "Offset", stop.place, 6);
    markup += "/>";
  }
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
  return Finish("LinearGradientBrush", std::move(brush), GetStops(PDF::GetGradientStops(shading), opacity));
}

std::string GetRadial(const PDF::Shading& shading, double opacity, std::string brush) {
  const std::optional<PDF::GradientCircle> circle = PDF::GetGradientCircle(shading);
  if (!circle) return {};
  AppendPoint(brush, "Center", circle->x, circle->y);
  AppendPoint(brush, "GradientOrigin", circle->focus_x, circle->focus_y);
  AppendAttribute(brush, "RadiusX", circle->r, 6);
  AppendAttribute(brush, "RadiusY", circle->r, 6);
  return Finish("RadialGradientBrush", std::move(brush),
                GetStops(PDF::GetGradientStops(shading, circle->first, circle->is_reversed), opacity));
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
