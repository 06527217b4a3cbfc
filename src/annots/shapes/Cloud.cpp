/*
 * Lays arcs along the edges of a closed polygon to give it a cloudy border. Edges are first
 * divided into equal steps, then arcs run from the middle of one step to the middle of the next,
 * across the corners too. The sign of the polygon's area sets the way in which the arcs bend, so
 * corners may run in either direction.
 */
#include "annots/shapes/Cloud.h"

#include <cmath>

#include "annots/shapes/ShapePaint.h"

namespace qox::PDF {
namespace {

constexpr double kBulge = 6.5;  // the length of one at an intensity of 1
constexpr double kMostBulges = 100000;

struct Edge {
  Point from, step;  // from one bulge to the next
  double length;     // of a step
  int bulges;
  bool turns_outwards;  // from the edge before
};

// Twice the area, negative for corners that run clockwise.
double GetArea(const std::vector<Point>& corners) {
  double area = 0;
  for (size_t i = 1; i < corners.size(); ++i) area += Cross(corners[i - 1], corners[i]);
  return area;
}

std::vector<Edge> Divide(const std::vector<Point>& corners, double bulge) {
  std::vector<Edge> edges;
  const double direction = GetArea(corners) < 0 ? -1 : 1;
  // The list is closed, so the edge before the first one starts at the last corner but one.
  Point before = corners.front() - corners[corners.size() - 2];
  for (size_t i = 1; i < corners.size(); ++i) {
    const Point way = corners[i] - corners[i - 1];
    const double length = Length(way);
    if (!(length > kLeastWidth)) continue;
    // Rounding down stretches the steps to fill the edge: for a bulge of 13, an edge of 50 gets 3
    // steps of 16.67. An edge of 8 still gets one step, of 8.
    const int bulges = std::max(1, static_cast<int>(length / bulge));
    edges.push_back({corners[i - 1], way * (1. / bulges), length / bulges, bulges, Cross(before, way) * direction > 0});
    before = way;
  }
  return edges;
}

void AppendPolygon(const std::vector<Point>& corners, ElementBuilderImpl& path) {
  path.MoveTo(corners[0].x, corners[0].y);
  for (size_t i = 1; i < corners.size(); ++i) path.LineTo(corners[i].x, corners[i].y);
}

}  // namespace

// A bulge begins and ends in the middle of a step, so that one lies around each corner.
void AppendCloud(const Markup& markup, std::vector<Point> corners, ElementBuilder& builder) {
  if (corners.size() < 2) return;
  if (Length(corners.back() - corners.front()) > kLeastWidth) corners.push_back(corners.front());
  ElementBuilderImpl& path = builder.Path();
  const double intensity = markup.HasBorderEffectIntensity() ? markup.GetBorderEffectIntensity() : 2;
  double around = 0;
  for (size_t i = 1; i < corners.size(); ++i) around += Length(corners[i] - corners[i - 1]);
  // The negated comparisons also catch NaN. At an intensity of 2 the way around must stay below
  // 1,300,000 units, which bounds the number of arcs.
  if (!(intensity >= 0.2) || !(around < intensity * kBulge * kMostBulges)) return AppendPolygon(corners, path);

  const std::vector<Edge> edges = Divide(corners, kBulge * intensity);
  if (edges.empty()) return;
  const bool sweep = GetArea(corners) >= 0;
  const auto bulge_to = [&](Point end, double radius, bool is_large) {
    path.ArcTo(radius, radius, 0, is_large, sweep, end.x, end.y);
  };
  const Point start = edges[0].from + edges[0].step * 0.5;
  path.MoveTo(start.x, start.y);
  for (size_t i = 0; i < edges.size(); ++i) {
    const Edge& edge = edges[i];
    Point at = edge.from + edge.step * 0.5;
    // The radius is half the mean of the two steps: 10 and 14 give 6. An outward corner needs the
    // large arc to pass around it, an inward one the small arc.
    if (i) bulge_to(at, (edge.length + edges[i - 1].length) / 4, edge.turns_outwards);
    // There is one half circle fewer than there are steps, as the half steps at both ends belong
    // to the corner arcs.
    for (int bulge = 1; bulge < edge.bulges; ++bulge) bulge_to(at = at + edge.step, edge.length / 2, false);
  }
  bulge_to(start, (edges[0].length + edges.back().length) / 4, edges[0].turns_outwards);
}

void AppendCloud(const Markup& markup, const Rect& r, ElementBuilder& builder) {
  AppendCloud(markup, {{r.x1, r.y1}, {r.x2, r.y1}, {r.x2, r.y2}, {r.x1, r.y2}}, builder);
}

}  // namespace qox::PDF
