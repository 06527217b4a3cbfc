#include "graphics/vector/PolygonBooleanOp.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <polyclipping/clipper.hpp>

namespace qox::inline Geometry {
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

// Clippers are used again and never destroyed: whoever destroys one needs a variable of its library, which would then
// be loaded with ours (cmake/LateLibraries.cmake), for half a millisecond of every start.
struct IdleClippers {
  std::mutex mutex;
  std::vector<ClipperLib::Clipper*> clippers;

  static IdleClippers& Get() {
    static IdleClippers& idle = *new IdleClippers;
    return idle;
  }
  ClipperLib::Clipper& Take() {
    const std::lock_guard lock(mutex);
    if (clippers.empty()) return *new ClipperLib::Clipper;
    ClipperLib::Clipper* const clipper = clippers.back();
    clippers.pop_back();
    return *clipper;
  }
  // Keeps the clipper for the next call. One that raised an exception may be in the middle of its work, and is not
  // given back.
  void GiveBack(ClipperLib::Clipper& clipper) {
    clipper.Clear();
    const std::lock_guard lock(mutex);
    clippers.push_back(&clipper);
  }
};

void AddPolygons(const Polygons& polygons, ClipperLib::PolyType role, bool are_closed, double scale,
                 ClipperLib::Clipper& clipper) {
  ClipperLib::Path path;
  for (const auto& polygon : polygons) {
    path.clear();
    for (const Point p : polygon) path.emplace_back(std::llround(p.x * scale), std::llround(p.y * scale));
    clipper.AddPath(path, role, are_closed);
  }
}

// A closed line has no ends, but the clipper begins it somewhere. What is left of it on both sides of that place is one
// line, with a corner there. Answers which lines are still closed.
std::vector<bool> JoinLines(const std::vector<ClipperLib::IntPoint>& begins, ClipperLib::Paths& lines) {
  std::vector<bool> are_closed(lines.size());
  std::multimap<std::pair<ClipperLib::cInt, ClipperLib::cInt>, size_t> ends;
  for (size_t i = 0; !begins.empty() && i < lines.size(); ++i) {
    for (const ClipperLib::IntPoint& p : {lines[i].front(), lines[i].back()}) ends.emplace(std::pair(p.X, p.Y), i);
  }
  for (const ClipperLib::IntPoint& begin : begins) {
    const auto [first, last] = ends.equal_range({begin.X, begin.Y});
    if (std::distance(first, last) != 2) continue;  // other lines end there, too
    ClipperLib::Path &a = lines[first->second], &b = lines[std::next(first)->second];
    if (&a == &b) {
      are_closed[first->second] = a.size() > 2;
      continue;
    }
    if (a.empty() || b.empty()) continue;
    if (a.back() != begin) std::reverse(a.begin(), a.end());
    if (b.front() != begin) std::reverse(b.begin(), b.end());
    if (a.back() != begin || b.front() != begin) continue;
    a.insert(a.end(), b.begin() + 1, b.end());
    b.clear();
  }
  return are_closed;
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

  ClipperLib::Clipper& clipper = IdleClippers::Get().Take();
  AddPolygons(subject, ClipperLib::ptSubject, !are_lines, scale, clipper);
  AddPolygons(other, ClipperLib::ptClip, true, scale, clipper);
  const ClipperLib::ClipType type = m_operation == Operation::unite          ? ClipperLib::ctUnion
                                    : m_operation == Operation::intersect    ? ClipperLib::ctIntersection
                                    : m_operation == Operation::exclusive_or ? ClipperLib::ctXor
                                                                             : ClipperLib::ctDifference;
  ClipperLib::PolyTree tree;
  clipper.Execute(type, tree, GetRule(fill), GetRule(other_fill));
  IdleClippers::Get().GiveBack(clipper);
  ClipperLib::Paths result;
  are_lines ? ClipperLib::OpenPathsFromPolyTree(tree, result) : ClipperLib::ClosedPathsFromPolyTree(tree, result);
  std::vector<bool> are_closed(result.size(), true);
  if (are_lines) {
    std::vector<ClipperLib::IntPoint> begins;
    for (const auto& line : subject) {
      if (line.size() > 2 && line.front() == line.back())
        begins.emplace_back(std::llround(line.front().x * scale), std::llround(line.front().y * scale));
    }
    are_closed = JoinLines(begins, result);
  }
  for (size_t i = 0; i < result.size(); ++i) {
    ClipperLib::Path& path = result[i];
    if (are_lines && are_closed[i]) path.pop_back();  // the end is the beginning
    VertexCommand command = VertexCommand::move_to;
    for (const ClipperLib::IntPoint& p : path) {
      m_result.AddVertex(static_cast<double>(p.X) / scale, static_cast<double>(p.Y) / scale, command);
      command = VertexCommand::line_to;
    }
    if (are_closed[i] && !path.empty()) m_result.Close();
  }
}

}  // namespace qox::inline Geometry
