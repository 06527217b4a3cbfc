#include "graphics/vector/PolygonBooleanOp.h"

#include <algorithm>
#include <polyclipping/clipper.hpp>

namespace qox::PDF {
namespace {

using Polygons = std::vector<std::vector<Point>>;

Polygons ReadPolygons(VertexSource& source) {
  Polygons polygons;
  source.Rewind();
  Point p;
  for (VertexCommand command; (command = source.Vertex(p.x, p.y)) != VertexCommand::stop;) {
    if (!IsVertex(command) || !std::isfinite(p.x) || !std::isfinite(p.y)) continue;
    if (command == VertexCommand::move_to || polygons.empty()) polygons.emplace_back();
    polygons.back().push_back(p);
  }
  return polygons;
}

double FarthestCoordinate(const Polygons& polygons) {
  double farthest = 0;
  for (const auto& polygon : polygons) {
    for (const Point p : polygon) farthest = std::max({farthest, std::abs(p.x), std::abs(p.y)});
  }
  return farthest;
}

void AddPolygons(const Polygons& polygons, ClipperLib::PolyType role, double scale, ClipperLib::Clipper& clipper) {
  ClipperLib::Path path;
  for (const auto& polygon : polygons) {
    path.clear();
    for (const Point p : polygon) path.emplace_back(std::llround(p.x * scale), std::llround(p.y * scale));
    clipper.AddPath(path, role, true);
  }
}

}  // namespace

void PolygonBooleanOp::Rewind() {
  m_result.Clear();
  m_result.Rewind();
  Polygons subject = ReadPolygons(m_a), other = ReadPolygons(m_b);
  if (m_operation == Operation::b_minus_a) subject.swap(other);

  // The clipper counts in integers and is quickest below 2^30. With a power of two, whole numbers stay what they are.
  int exponent = 0;
  std::frexp(std::max(FarthestCoordinate(subject), FarthestCoordinate(other)), &exponent);
  const double scale = std::ldexp(1, 29 - exponent);

  ClipperLib::Clipper clipper;
  AddPolygons(subject, ClipperLib::ptSubject, scale, clipper);
  AddPolygons(other, ClipperLib::ptClip, scale, clipper);
  const ClipperLib::ClipType type = m_operation == Operation::unite          ? ClipperLib::ctUnion
                                    : m_operation == Operation::intersect    ? ClipperLib::ctIntersection
                                    : m_operation == Operation::exclusive_or ? ClipperLib::ctXor
                                                                             : ClipperLib::ctDifference;
  ClipperLib::Paths result;
  clipper.Execute(type, result, ClipperLib::pftEvenOdd, ClipperLib::pftEvenOdd);
  for (const ClipperLib::Path& path : result) {
    VertexCommand command = VertexCommand::move_to;
    for (const ClipperLib::IntPoint& p : path) {
      m_result.AddVertex(static_cast<double>(p.X) / scale, static_cast<double>(p.Y) / scale, command);
      command = VertexCommand::line_to;
    }
    m_result.Close();
  }
}

}  // namespace qox::PDF
