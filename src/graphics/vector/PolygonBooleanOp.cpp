#include "graphics/vector/PolygonBooleanOp.h"

#include <algorithm>
#include <polyclipping/clipper.hpp>

namespace qox::PDF {
namespace {

using Polygons = std::vector<std::vector<Point>>;

// Lines end where they began when their path is closed.
Polygons ReadPolygons(VertexSource& source, bool are_lines = false) {
  Polygons polygons;
  source.Rewind();
  Point p;
  for (VertexCommand command; (command = source.Vertex(p.x, p.y)) != VertexCommand::stop;) {
    if (are_lines && command == VertexCommand::close_poly && !polygons.empty())
      polygons.back().push_back(polygons.back().front());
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

void AddPolygons(const Polygons& polygons, ClipperLib::PolyType role, bool are_closed, double scale,
                 ClipperLib::Clipper& clipper) {
  ClipperLib::Path path;
  for (const auto& polygon : polygons) {
    path.clear();
    for (const Point p : polygon) path.emplace_back(std::llround(p.x * scale), std::llround(p.y * scale));
    clipper.AddPath(path, role, are_closed);
  }
}

ClipperLib::PolyFillType GetRule(PolygonBooleanOp::Fill fill) {
  return fill == PolygonBooleanOp::Fill::non_zero ? ClipperLib::pftNonZero : ClipperLib::pftEvenOdd;
}

}  // namespace

void PolygonBooleanOp::Rewind() {
  m_result.Clear();
  m_result.Rewind();
  const bool are_lines = m_fill_of_a == Fill::none;
  Polygons subject = ReadPolygons(m_a, are_lines), other = ReadPolygons(m_b);
  Fill fill = m_fill_of_a, other_fill = m_fill_of_b;
  if (m_operation == Operation::b_minus_a) {
    subject.swap(other);
    std::swap(fill, other_fill);
  }

  // The clipper counts in integers and is quickest below 2^30. With a power of two, whole numbers stay what they are.
  int exponent = 0;
  std::frexp(std::max(FarthestCoordinate(subject), FarthestCoordinate(other)), &exponent);
  const double scale = std::ldexp(1, 29 - exponent);

  ClipperLib::Clipper clipper;
  AddPolygons(subject, ClipperLib::ptSubject, !are_lines, scale, clipper);
  AddPolygons(other, ClipperLib::ptClip, true, scale, clipper);
  const ClipperLib::ClipType type = m_operation == Operation::unite          ? ClipperLib::ctUnion
                                    : m_operation == Operation::intersect    ? ClipperLib::ctIntersection
                                    : m_operation == Operation::exclusive_or ? ClipperLib::ctXor
                                                                             : ClipperLib::ctDifference;
  ClipperLib::PolyTree tree;
  clipper.Execute(type, tree, GetRule(fill), GetRule(other_fill));
  ClipperLib::Paths result;
  are_lines ? ClipperLib::OpenPathsFromPolyTree(tree, result) : ClipperLib::ClosedPathsFromPolyTree(tree, result);
  for (const ClipperLib::Path& path : result) {
    VertexCommand command = VertexCommand::move_to;
    for (const ClipperLib::IntPoint& p : path) {
      m_result.AddVertex(static_cast<double>(p.X) / scale, static_cast<double>(p.Y) / scale, command);
      command = VertexCommand::line_to;
    }
    if (!are_lines) m_result.Close();
  }
}

}  // namespace qox::PDF
