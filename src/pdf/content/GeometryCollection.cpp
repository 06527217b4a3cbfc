/*
 * Gathers the corners and straight lines of a page's visible paths on a grid of hundredths of a
 * point, then finds the nearest place to a given point. The constructor lets a Collector walk the
 * content, forms included, removes duplicates, and derives midpoints and crossings from the lines
 * that are left. Each kind gets its own SegmentTree, in which a place is a segment of no length.
 * Both public methods convert their point to the page as it is seen, let Snap() ask the trees, and
 * convert the answer back.
 */
#include "pdf/content/GeometryCollection.h"

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "pdf/content/ElementReaderImpl.h"

namespace qox::PDF {
namespace {

using Segment = SegmentTree::Segment;

struct GridPoint {
  int32_t x, y;
  friend bool operator==(const GridPoint&, const GridPoint&) = default;
};

// Clamping comes before the cast, which is undefined for a double outside int32_t: 3e9 becomes
// 1e9. NaN fails the comparison and ends at the lower bound.
int32_t ToGrid(double hundredths) {
  constexpr double kMost = 1e9;
  return hundredths >= -kMost ? static_cast<int32_t>(std::nearbyint(std::min(hundredths, kMost))) : -1'000'000'000;
}

bool IsVisible(double opacity) { return std::nearbyint(opacity * 255) != 0; }

class Collector {
public:
  std::vector<Segment> corners, lines;

  explicit Collector(const Matrix2D& page_matrix) : m_page_matrix(page_matrix) {}

  void ReadAll(ElementReaderImpl& reader) {
    for (;;) {
      // The try block is inside the loop, so an error drops one element and reading goes on with
      // the next.
      try {
        const Element* element = reader.Next();
        if (!element) return;
        if (element->GetType() == Element::e_path) {
          AddPath(*element);
        } else if (element->GetType() == Element::e_form) {
          // The scope calls End() when it is left, even by an exception, so the outer loop
          // continues behind the form.
          const auto scope = reader.ScopedFormBegin();
          ReadAll(reader);
        }
      } catch (const Common::Exception&) {  // costs what it stands in
      }
    }
  }

private:
  void AddPath(const Element& path) {
    const GState& state = path.GetGState();
    if (!(path.IsFilled() && IsVisible(state.GetFillOpacity())) &&
        !(path.IsStroked() && IsVisible(state.GetStrokeOpacity())))
      return;
    // Map() reads m_matrix, so it has to be set before the first point of the path.
    m_matrix = m_page_matrix * state.GetCTM();
    const double* p = path.GetPathPoints().data();
    size_t left = path.GetPathPoints().size();
    for (const uint8_t code : path.GetPathTypes()) {
      // Counts are in coordinates, not points. A path with too few of them ends here and keeps
      // what was added before.
      const auto count = static_cast<size_t>(GetPointNumbers(code));
      if (left < count) return;
      if (code == e_rect)
        AddRect(p[0], p[1], p[2], p[3]);
      else if (code == e_moveto)
        MoveTo(Map(p[0], p[1]));
      else if (code == e_lineto)
        LineTo(Map(p[0], p[1]));
      else if (code == e_closepath)
        LineTo(m_start);
      else if (count > 0)
        CurveTo(Map(p[count - 2], p[count - 1]));
      p += count;
      left -= count;
    }
  }

  GridPoint Map(double x, double y) const {
    m_matrix.Mult(&x, &y);
    return {ToGrid(x * 100), ToGrid(y * 100)};
  }

  void MoveTo(GridPoint to) {
    m_start = m_pen = to;
    // The corner waits until something is drawn, so a move alone leaves none.
    m_is_new = true;
  }
  void LineTo(GridPoint to) {
    AddStart();
    // This comes after AddStart(), so a line of no length still yields its corner, but no segment.
    // Closing a path that is already back at its start adds nothing.
    if (to == m_pen) return;
    lines.push_back({m_pen.x, m_pen.y, to.x, to.y});
    AddCorner(to);
    m_pen = to;
  }
  void CurveTo(GridPoint to) {
    AddStart();
    AddCorner(to);
    m_pen = to;
  }
  // Each corner is mapped by itself, so the sides stay right under a rotating or skewing matrix.
  void AddRect(double x, double y, double width, double height) {
    MoveTo(Map(x, y));
    LineTo(Map(x + width, y));
    LineTo(Map(x + width, y + height));
    LineTo(Map(x, y + height));
    LineTo(m_start);
  }
  void AddStart() {
    if (std::exchange(m_is_new, false)) AddCorner(m_pen);
  }
  void AddCorner(GridPoint at) {  // unless it lies off the page
    if (at.x >= 0 && at.y >= 0) corners.push_back({at.x, at.y, at.x, at.y});
  }

  Matrix2D m_page_matrix, m_matrix;
  GridPoint m_start{}, m_pen{};
  bool m_is_new = false;  // nothing was drawn from the start yet
};

double GetSquaredLength(const Segment& s) {
  return std::pow(double(s.x2) - s.x1, 2) + std::pow(double(s.y2) - s.y1, 2);
}

// Only a crossing inside both counts.
std::optional<Segment> FindCrossing(const Segment& a, const Segment& b) {
  const double ax = double(a.x2) - a.x1, ay = double(a.y2) - a.y1;
  const double bx = double(b.x2) - b.x1, by = double(b.y2) - b.y1;
  const double ex = double(b.x1) - a.x1, ey = double(b.y1) - a.y1;
  // For a from (0,0) to (10,10) and b from (0,10) to (10,0) this is -200, both fractions are 0.5
  // and the crossing is (5,5). Zero means parallel lines, including those that overlap.
  const double determinant = by * ax - bx * ay;
  if (determinant == 0) return {};
  const double on_b = (ex * ay - ey * ax) / determinant, on_a = (ex * by - ey * bx) / determinant;
  if (!(on_b > 0 && on_b < 1 && on_a > 0 && on_a < 1)) return {};
  const int32_t x = ToGrid(b.x1 + bx * on_b), y = ToGrid(b.y1 + by * on_b);
  return Segment{x, y, x, y};
}

// Hatching and the outlines of small shapes are made of very short lines, which cross longer ones but not each other. A
// fine grid has more crossings than anybody needs, and than there may be memory for.
std::vector<Segment> FindCrossings(const SegmentTree& lines, uint32_t shape_limit) {
  // About 7 hundredths of a point in length.
  constexpr double kShort = 50;  // squared
  constexpr size_t kMost = 1 << 22;
  std::vector<Segment> x_points;
  const std::vector<Segment>& all = lines.GetSegments();
  for (uint32_t i = 0; i < all.size() && x_points.size() < kMost; ++i) {
    if (GetSquaredLength(all[i]) <= kShort) continue;
    lines.ForEachNear(all[i], [&](uint32_t other) {
      // A short line is skipped by the outer loop, so its pair with a long one must be taken here
      // whatever its index. The test also keeps a line from meeting itself.
      if (other <= i && GetSquaredLength(all[other]) > kShort) return true;  // that pair had its turn
      if (const auto crossing = FindCrossing(all[i], all[other])) x_points.push_back(*crossing);
      return x_points.size() < kMost;
    });
    // Up to just under twice the limit passes: with a limit of 100, 199 crossings do and 200 raise
    // the error.
    QOX_REQUIRE(x_points.size() >> 1 < shape_limit, "Shape limit reached. There are too many points.");
  }
  return x_points;
}

std::vector<Segment> FindMidpoints(const std::vector<Segment>& lines) {
  // A length here, 0.4 points, and squared only for the comparison.
  constexpr double kShort = 40;
  std::vector<Segment> midpoints;
  for (const Segment& line : lines) {
    if (GetSquaredLength(line) <= kShort * kShort) continue;
    const int32_t x = ToGrid((double(line.x1) + line.x2) / 2), y = ToGrid((double(line.y1) + line.y2) / 2);
    midpoints.push_back({x, y, x, y});
  }
  return midpoints;
}

}  // namespace

GeometryCollection::GeometryCollection(const Page& page, uint32_t shape_limit)
    : m_page_matrix(page.GetDefaultMatrix(true)) {
  Collector collector(m_page_matrix);
  {
    ElementReaderImpl reader;
    const auto scope = reader.ScopedBegin(page);
    collector.ReadAll(reader);
  }
  std::vector<Segment>&m_lines = collector.lines, &m_points = collector.corners;
  // The trees stay empty then, even if there are lines, and the public methods tell this from
  // m_corners.
  if (m_points.empty()) return;
  // Counted before duplicates are removed. Subtracting avoids a sum that could overflow: with a
  // limit of 10 and 4 lines, 5 corners pass and 6 don't.
  QOX_REQUIRE_AS("m_lines.size() < shape_limit && m_points.size() < shape_limit - m_lines.size()",
                 m_lines.size() < shape_limit && m_points.size() < shape_limit - m_lines.size(),
                 "Shape limit reached. There are too many points and lines.");
  // Many lines are drawn twice, in either direction.
  for (Segment& line : m_lines)
    if (line.x1 > line.x2) line = {line.x2, line.y2, line.x1, line.y1};
  for (std::vector<Segment>* list : {&m_lines, &m_points}) {
    std::sort(list->begin(), list->end());
    list->erase(std::unique(list->begin(), list->end()), list->end());
  }
  m_corners = SegmentTree(std::move(m_points));
  // Has to come before m_lines is moved into m_sides, which in turn must be filled before the
  // crossings are sought.
  m_midpoints = SegmentTree(FindMidpoints(m_lines));
  m_sides = SegmentTree(std::move(m_lines));
  m_crossings = SegmentTree(FindCrossings(m_sides, shape_limit));
}

Point GeometryCollection::Snap(Point point, uint32_t kinds) const {
  const Point query{std::nearbyint(point.x * 100), std::nearbyint(point.y * 100)};
  Point best = point;
  double least = 1e89;
  const auto consider = [&](Kind kind, const SegmentTree& tree) {
    // With 0 the default kinds apply, which leave out e_on_line.
    const auto found = (kinds ? kinds : e_default) & kind ? tree.FindNearest(query) : std::nullopt;
    if (!found) return;
    const Point place{std::nearbyint(found->x) * 0.01, std::nearbyint(found->y) * 0.01};
    const double distance = std::hypot(place.x - point.x, place.y - point.y);
    // On a tie the earlier kind stays, so a corner wins over the line that ends in it. The order
    // of the calls below sets this priority.
    if (distance >= least) return;
    least = distance;
    best = place;
  };
  consider(e_corner, m_corners);
  consider(e_midpoint, m_midpoints);
  consider(e_crossing, m_crossings);
  consider(e_on_line, m_sides);
  return best;
}

Point GeometryCollection::SnapToNearest(Point point, uint32_t kinds) const {
  if (m_corners.IsEmpty()) return point;
  m_page_matrix.Mult(&point.x, &point.y);
  Point snapped = Snap(point, kinds);
  // Snap() works on the page as it is seen, so the result has to go back through the inverse.
  m_page_matrix.Inverse().Mult(&snapped.x, &snapped.y);
  return snapped;
}

Point GeometryCollection::SnapToNearestPixel(Point pixel, double dpi, uint32_t kinds) const {
  // At 144 dpi the scale is 2, so pixel 101 is looked up at 50.5 points. A dpi that isn't positive
  // means one pixel per point.
  const double scale = dpi > 0 ? dpi / 72 : 1;
  const Point snapped =
      m_corners.IsEmpty() ? Point{pixel.x / scale, pixel.y / scale} : Snap({pixel.x / scale, pixel.y / scale}, kinds);
  // The result is in whole pixels, even if nothing was found to snap to.
  return {std::round(snapped.x * scale), std::round(snapped.y * scale)};
}

}  // namespace qox::PDF
