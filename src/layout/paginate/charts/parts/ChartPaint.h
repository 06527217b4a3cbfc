// Fills, lines and markers of charts, as shapes.
#pragma once

#include <span>

#include "base/values/Point.h"
#include "layout/drawing/Drawing.h"
#include "layout/elements/charts/ChartModel.h"

namespace qox::Layout {

inline Vec ToPlace(Point point) {
  const auto round = [](double length) {
    return static_cast<Unit>(std::nearbyint(std::clamp<double>(length, -kMostUnits, kMostUnits)));
  };
  return {round(point.x), round(point.y)};
}

// To a shape whose path is there already: gradients reach over all of it.
void SetFill(Shape& shape, const ChartFill& fill);
void SetLine(Shape& shape, const ChartLine& line);
void AddShape(Drawing& drawing, Shape shape);  // unless nothing of it would be seen

void DrawLine(Drawing& drawing, Point from, Point to, const ChartLine& line);
void DrawMarkers(Drawing& drawing, const ChartMarker& marker, std::span<const Point> middles);  // as one shape
inline void DrawMarker(Drawing& drawing, const ChartMarker& marker, Point middle) {
  DrawMarkers(drawing, marker, {&middle, 1});
}

}  // namespace qox::Layout
