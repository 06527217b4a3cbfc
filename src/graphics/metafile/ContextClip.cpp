// The clip of a context. Most changes make it smaller: they add a part to a chain. Others need the whole area.
#include "base/core/Exception.h"
#include "graphics/metafile/DeviceContext.h"
#include "graphics/vector/CurveFlattener.h"
#include "graphics/vector/PolygonBooleanOp.h"

namespace qox::Meta {

namespace {

using Operation = PolygonBooleanOp::Operation;
using Fill = PolygonBooleanOp::Fill;

// Parts are freed one inside the destructor of another, so this also bounds how deep that goes.
constexpr size_t kMostParts = 1000;
constexpr double kMostCrossings = 3e7;
// Half the side of the box that stands for everything when a clip is turned inside out.
constexpr double kBeyondPage = 2e4;

PathStorage MakeBox(const Rect& box) {
  PathStorage path;
  path.MoveTo(box.x1, box.y1), path.LineTo(box.x2, box.y1), path.LineTo(box.x2, box.y2), path.LineTo(box.x1, box.y2);
  path.Close();
  return path;
}

// Finds upright rectangles only, whichever corner and direction they begin with. The comparison is
// exact, so a slightly turned one is an ordinary path.
std::optional<Rect> FindBox(const PathStorage& path) {
  const std::span<const PathStorage::Item> items = path.Items();
  if (items.size() != 5 || items[4].command != VertexCommand::close_poly) return {};
  for (size_t i = 1; i < 4; ++i)
    if (items[i].command != VertexCommand::line_to) return {};
  const auto &a = items[0], &b = items[1], &c = items[2], &d = items[3];
  const bool begins_across = a.y == b.y && b.x == c.x && c.y == d.y && d.x == a.x,
             begins_down = a.x == b.x && b.y == c.y && c.x == d.x && d.y == a.y;
  if (!begins_across && !begins_down) return {};
  return Rect(std::min(a.x, c.x), std::min(a.y, c.y), std::max(a.x, c.x), std::max(a.y, c.y));
}

// The path without curves
PathStorage Flatten(const PathStorage& path) {
  PathStorage lines;
  CurveFlattener flattener;
  flattener.SetScale(4);
  std::vector<Point> points;
  Point last;
  const std::span<const PathStorage::Item> items = path.Items();
  for (size_t i = 0; i < items.size(); ++i) {
    if (items[i].command == VertexCommand::cubic_to && i + 2 < items.size()) {
      points.clear();
      flattener.AddCubic(last, {items[i].x, items[i].y}, {items[i + 1].x, items[i + 1].y},
                         {items[i + 2].x, items[i + 2].y}, points);
      for (const Point point : points) lines.LineTo(point.x, point.y);
      // Steps to the end point, the last of the curve's three items, so that the next segment
      // starts from there.
      i += 2;
    } else {
      lines.AddVertex(items[i].x, items[i].y, items[i].command);
    }
    if (IsVertex(items[i].command)) last = {items[i].x, items[i].y};
  }
  return lines;
}

PathStorage Combine(PathStorage a, PathStorage b, Operation operation, bool a_fills_all, bool b_fills_all) {
  const auto get_rule = [](bool fills_all) { return fills_all ? Fill::non_zero : Fill::even_odd; };
  PolygonBooleanOp combined(a, b, operation, get_rule(a_fills_all), get_rule(b_fills_all));
  PathStorage result;
  result.ConcatPath(combined);
  return result;
}

// What all parts have in common, for the even-odd rule
PathStorage GetArea(const ClipPart& inmost) {
  // Uniting the inmost part with nothing turns its fill rule into even-odd, which each
  // intersection below expects of the area so far.
  PathStorage area = Combine(Flatten(inmost.path), {}, Operation::unite, inmost.fills_all, false);
  for (const ClipPart* part = inmost.around.get(); part; part = part->around.get())
    area = Combine(std::move(area), Flatten(part->path), Operation::intersect, false, part->fills_all);
  return area;
}

}  // namespace

void DeviceContext::CountCrossings(size_t points) {
  // Any edge may cross any other, so the work is taken as the square of the points. 1000 points
  // count 1e6, and 30 such operations reach the limit.
  m_crossing_count += double(points) * double(points);
  QOX_REQUIRE(m_crossing_count <= kMostCrossings, "The metafile has too many clips");
}

// Upright rectangles join to one.
void DeviceContext::NarrowClip(PathStorage path, bool path_fills_all) {
  auto part = std::make_shared<ClipPart>();
  part->around = clip;
  part->box = FindBox(path);
  // The common rectangle takes the place of the inmost part instead of lying within it, so the
  // chain doesn't grow: 0 to 10 and 5 to 20 leave 5 to 10.
  if (part->box && clip && clip->box) {
    part->around = clip->around;
    Rect common;
    path = common.IntersectRect(*part->box, *clip->box) ? MakeBox(common) : PathStorage();
    part->box = common;
  }
  const bool has_no_area = part->box && (part->box->x1 == part->box->x2 || part->box->y1 == part->box->y2);
  // Once all is hidden, a further part can't bring anything back. Drawing methods look at this to
  // skip their work.
  part->hides_all = path.IsEmpty() || has_no_area || (clip && clip->hides_all);
  part->path = std::move(path);
  part->fills_all = path_fills_all;
  part->depth = part->around ? part->around->depth + 1 : 1;
  QOX_REQUIRE(part->depth <= kMostParts, "The metafile has too many clips");
  clip = std::move(part);
}

void DeviceContext::CombineClip(PathStorage path, bool path_fills_all, Clip how) {
  if (how == Clip::replace) ResetClip();
  // Asked after the reset above, so a clip that is replaced counts as wide here.
  const bool is_wide = clip == widest_clip;
  if (how == Clip::add && is_wide) return;  // all is seen already
  if (how == Clip::outside || (how == Clip::exclusive && is_wide)) {
    if (path.IsEmpty()) return;
    // By the even-odd rule, a box around the path turns it inside out: a point in a simple outline
    // lies in two and is hidden, one beside it lies in the box alone and is seen. Exclusive-or
    // with everything comes to the same.
    PathStorage all = MakeBox({-kBeyondPage, -kBeyondPage, kBeyondPage, kBeyondPage});
    path.ConcatPath(all);
    return NarrowClip(std::move(path), false);
  }
  if (how == Clip::add || how == Clip::exclusive) {
    path = Flatten(path);
    size_t points = path.Items().size();
    // GetArea goes through the whole chain, so the points of all its parts count, and they do so
    // before the work begins.
    for (const ClipPart* part = clip.get(); part; part = part->around.get()) points += part->path.Items().size();
    CountCrossings(points);
    path = Combine(GetArea(*clip), std::move(path), how == Clip::add ? Operation::unite : Operation::exclusive_or,
                   false, path_fills_all);
    // The result is made for the even-odd rule. It contains the old clip already, and without the
    // reset it would be cut down to that again, losing what was added.
    path_fills_all = false;
    ResetClip();
  }
  NarrowClip(std::move(path), path_fills_all);
}

void DeviceContext::ClipPath(Clip how) {
  // The path is used up, even where the clip stays as it was.
  CombineClip(std::exchange(m_path, {}), fills_all, how);
  m_has_path = false;
}

void DeviceContext::ClipRectangles(std::span<const Rectangle> rectangles, Clip how) {
  // With the even-odd rule, rectangles that overlap would leave a hole where they do.
  CombineClip(MakeRegion(rectangles), true, how);
}

void DeviceContext::MoveClip(Point by) {
  const Matrix2D m = GetMatrix();
  // A distance is moved, not a place, so the shift of the matrix is left out. At a scale of 2, a
  // step of 3 becomes 6.
  const Point move{m.m_a * by.x + m.m_c * by.y, m.m_b * by.x + m.m_d * by.y};
  std::vector<ClipChain> parts;
  // Collected from the inmost part outwards and put back from the end of the list, so the order of
  // the chain stays. The widest clip doesn't move.
  for (ClipChain part = clip; part != widest_clip && part; part = part->around) parts.push_back(part);
  ResetClip();
  for (; !parts.empty(); parts.pop_back()) {
    PathStorage moved;
    for (const PathStorage::Item& item : parts.back()->path.Items())
      moved.AddVertex(item.x + move.x, item.y + move.y, item.command);
    NarrowClip(std::move(moved), parts.back()->fills_all);
  }
}

}  // namespace qox::Meta
