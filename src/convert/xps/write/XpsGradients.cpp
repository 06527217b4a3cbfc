/*
 * Turns axial and radial shadings into gradient brushes with absolute coordinates.
 * GetGradientBrush() turns away what a brush can't hold and hands the rest to GetLinear() or
 * GetRadial(). Both prefer to move the points onto the page, and write the points unmoved with a
 * Transform only where moving them would change the picture. An empty result means that there is
 * no brush, and the caller must paint the shading in another way.
 */
#include "convert/xps/write/XpsGradients.h"

#include <cmath>

#include "base/values/Point.h"
#include "convert/paint/GradientStops.h"
#include "convert/paint/PagePaint.h"
#include "convert/xps/write/XpsMarkup.h"

namespace qox::XPS {
namespace {

void AppendPoint(std::string& out, const char* name, Point at) {
  constexpr int kDecimals = 6;  // the space of the shading may be small
  std::string point;
  AppendNumber(point, at.x, kDecimals);
  point += ',';
  AppendNumber(point, at.y, kDecimals);
  AppendAttribute(out, name, point);
}

// The stops have the opacity, as some viewers ignore that of a brush.
std::string GetStops(const std::vector<PDF::GradientStop>& stops, double opacity) {
  std::string markup;
  for (const PDF::GradientStop& stop : stops) {
    markup += "<GradientStop";
    // A stop that doesn't show gets the colour with zero alpha, whatever the opacity is.
    AppendAttribute(markup, "Color", stop.shows ? GetColor(stop.rgb, opacity) : kNoColor);
    AppendAttribute(markup, "Offset", stop.place, 6);
    markup += "/>";
  }
  return markup;
}

std::string Finish(const std::string& kind, std::string brush, const std::string& stops) {
  return "<" + kind + " MappingMode=\"Absolute\"" + std::move(brush) + "><" + kind + ".GradientStops>" + stops + "</" +
         kind + ".GradientStops></" + kind + ">";
}

Point Place(const Matrix2D& m, double x, double y) {
  // Mult changes x and y in place, so the copies that came as parameters are what is returned.
  m.Mult(&x, &y);
  return {x, y};
}

// Some viewers take transforms of gradients wrongly, so there is one only where the places alone don't tell the same.
std::string GetLinear(const PDF::Shading& shading, const Matrix2D& to_page, double opacity) {
  const PDF::Shd::AxialCoords line = shading->GetAxialCoords();
  const Point way{line.x1 - line.x0, line.y1 - line.y0};
  // With both ends in one place the gradient has no direction.
  if (way == Point()) return {};
  // Taking the origin away removes the translation, so that only directions are compared. Colours
  // are constant across the way, so the moved points suffice only if `across` is still at a right
  // angle to `along`. With x doubled, the way (1, 0) gives (2, 0) and (0, 1), which is fine; the
  // way (1, 1) gives (2, 1) and (-2, 1), whose product is -3, so the Transform is needed.
  const Point origin = Place(to_page, 0, 0), along = Place(to_page, way.x, way.y) - origin,
              across = Place(to_page, -way.y, way.x) - origin;
  const bool is_placed = std::abs(Dot(along, across)) <= 1e-4 * Length(along) * Length(across);
  const Matrix2D m = is_placed ? to_page : Matrix2D();
  std::string brush;
  if (!is_placed) AppendMatrix(brush, "Transform", to_page);
  AppendPoint(brush, "StartPoint", Place(m, line.x0, line.y0));
  AppendPoint(brush, "EndPoint", Place(m, line.x1, line.y1));
  return Finish("LinearGradientBrush", std::move(brush), GetStops(PDF::GetGradientStops(shading), opacity));
}

std::string GetRadial(const PDF::Shading& shading, const Matrix2D& to_page, double opacity) {
  const std::optional<PDF::GradientCircle> circle = PDF::GetGradientCircle(shading);
  if (!circle) return {};
  const std::optional<double> scale = PDF::GetEvenScale(to_page);
  // A circle stays a circle only under an even scale, which then goes into the radii: a radius of
  // 3 at scale 2 is written as 6. Else the centre and radius stay in the shading's space and the
  // Transform does the rest.
  const Matrix2D m = scale ? to_page : Matrix2D();
  std::string brush;
  if (!scale) AppendMatrix(brush, "Transform", to_page);
  AppendPoint(brush, "Center", Place(m, circle->x, circle->y));
  AppendPoint(brush, "GradientOrigin", Place(m, circle->focus_x, circle->focus_y));
  AppendAttribute(brush, "RadiusX", circle->r * scale.value_or(1), 6);
  AppendAttribute(brush, "RadiusY", circle->r * scale.value_or(1), 6);
  return Finish("RadialGradientBrush", std::move(brush),
                GetStops(PDF::GetGradientStops(shading, circle->first, circle->is_reversed), opacity));
}

}  // namespace

std::string GetGradientBrush(const PDF::Shading& shading, const Matrix2D& to_page, double opacity) {
  // Equal products mean a determinant of 0: the matrix squashes the plane into a line or a point,
  // and there is no area to paint.
  if (shading->HasBBox() || shading->HasBackground() || to_page.m_a * to_page.m_d == to_page.m_b * to_page.m_c)
    return {};
  if (shading->GetType() == PDF::ShadingKind::Axial) return GetLinear(shading, to_page, opacity);
  if (shading->GetType() == PDF::ShadingKind::Radial) return GetRadial(shading, to_page, opacity);
  return {};
}

}  // namespace qox::XPS
