// Chains of lines, and polygons: /Vertices [x1 y1 x2 y2 ...].
#pragma once

#include "annots/shapes/Line.h"

namespace qox::PDF {

class PolyLine : public EndedLine {
public:
  enum IntentType : uint32_t { e_polygon_cloud, e_polyline_dimension, e_polygon_dimension, e_unknown_intent };

  using EndedLine::EndedLine;
  static PolyLine Create(SDF::Document& doc, const Rect& rect);         // begins at its first corner
  static PolyLine CreatePolygon(SDF::Document& doc, const Rect& rect);  // has one vertex, in the middle

  uint32_t GetVertexCount() const;
  Point GetVertex(uint32_t index) const;
  void SetVertex(uint32_t index, Point point);
  std::vector<Point> GetVertices() const;
  IntentType GetIntentName() const;
  void SetIntentName(IntentType intent);
};

void RefreshPolyLine(Annot annot, const RefreshOptions& options);
void RefreshPolygon(Annot annot, const RefreshOptions& options);
void ResizePolyLine(Annot annot, const Rect& rect);

}  // namespace qox::PDF
