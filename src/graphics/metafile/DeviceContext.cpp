/*
 * Keeps the drawing state of a metafile and turns its lines, curves and shapes into paths in page
 * coordinates. Shapes get their path from Begin and hand it over with Finish: while a path is
 * being made they add to it, otherwise they are drawn at once. Points go through ToPage on the
 * way, but the position stays a logical place, so it follows later changes of the coordinates.
 * Save and Restore work on the state alone, not on the path.
 */
#include "graphics/metafile/DeviceContext.h"

#include <numbers>

#include "graphics/vector/BezierArc.h"

namespace qox::Meta {

namespace {

constexpr double kFarthest = 1e6;  // more than any page needs
constexpr size_t kMostSaved = 1000;
constexpr double kFullTurn = 2 * std::numbers::pi;

void AddCurve(PathStorage& path, Point one, Point two, Point end) {
  path.CubicTo(one.x, one.y, two.x, two.y, end.x, end.y);
}

}  // namespace

// Modes 2 to 6 have units of fixed size, with y upwards: in mode 2, a dot of 0.25 mm gives 0.4 and
// -0.4. Modes 7 and 8 divide viewport by window, and the others take a unit as a dot.
Point DeviceContext::GetScale() const {
  constexpr double kMillimetres[] = {0, 0, 0.1, 0.01, 0.254, 0.0254, 25.4 / 1440};  // of a unit, by the mode
  const Coordinates& c = coordinates;
  if (c.mode >= 2 && c.mode <= 6) return {kMillimetres[c.mode] / m_dot.x, -kMillimetres[c.mode] / m_dot.y};
  if (c.mode != 7 && c.mode != 8) return {1, 1};
  const auto divide = [](double viewport, double window) {
    // A size of 0 would give a scale that is infinite or flattens everything.
    return window != 0 && viewport != 0 ? viewport / window : 1;
  };
  Point scale{divide(c.viewport_size.x, c.window_size.x), divide(c.viewport_size.y, c.window_size.y)};
  // The smaller scale serves both axes, and each keeps its direction: 2 and -0.5 become 0.5 and
  // -0.5.
  if (c.mode == 7) {  // units are squares
    const double least = std::min(std::abs(scale.x), std::abs(scale.y));
    scale = {std::copysign(least, scale.x), std::copysign(least, scale.y)};
  }
  return scale;
}

// The world works first, the device last. The shift puts the origin of the window on that of the
// viewport: with 100, 10 and a scale of 2 it is -190, and 100 * 2 - 190 = 10.
Matrix2D DeviceContext::GetMatrix() const {
  const Point scale = GetScale();
  const Coordinates& c = coordinates;
  return m_device *
         Matrix2D(scale.x, 0, 0, scale.y, c.viewport.x - c.window.x * scale.x, c.viewport.y - c.window.y * scale.y) *
         c.world;
}

Point DeviceContext::ToPage(Point place) const {
  GetMatrix().Mult(&place.x, &place.y);
  // NaN is unequal to itself and becomes 0; infinite places end at the bound.
  const auto bound = [](double x) { return x == x ? std::clamp(x, -kFarthest, kFarthest) : 0.0; };
  return {bound(place.x), bound(place.y)};
}

void DeviceContext::Save() {
  // Copies the DeviceState part alone; path, palette and faces aren't saved. At the limit, a
  // further save is left out.
  if (m_saved.size() < kMostSaved) m_saved.push_back(*this);
}

void DeviceContext::Restore(int32_t level) {
  const auto count = static_cast<int64_t>(m_saved.size());
  // After three saves, -1 leads to index 2 and 1 to index 0. Level 0 and levels out of range
  // change nothing. 64 bits keep the sum from overflowing.
  const int64_t left = level < 0 ? count + level : int64_t{level} - 1;
  if (left < 0 || left >= count) return;
  static_cast<DeviceState&>(*this) = m_saved[static_cast<size_t>(left)];
  // The restored state is dropped along with those saved after it.
  m_saved.resize(static_cast<size_t>(left));
}

void DeviceContext::Select(const Tool& tool) {
  if (const Pen* selected = std::get_if<Pen>(&tool)) pen = *selected;
  if (const Brush* selected = std::get_if<Brush>(&tool)) brush = *selected;
  if (const Font* selected = std::get_if<Font>(&tool)) font = *selected;
}

void DeviceContext::BeginPath() {
  m_path.Clear();
  m_has_path = true;
}

// True means that the caller has a new path to end. MoveTo comes after BeginPath, or the path
// would miss its beginning.
bool DeviceContext::BeginFigure() {
  if (m_has_path) return false;
  BeginPath();
  MoveTo(position);
  return true;
}

void DeviceContext::DropPath() {
  m_path.Clear();
  m_has_path = false;
}

void DeviceContext::PaintPath(bool fills, bool draws) {
  Draw(m_path, fills, draws);
  DropPath();
}

// m_figure is emptied for each figure, while a path that is being made keeps what it has. So an
// empty path tells the shapes that they must begin with a move.
PathStorage& DeviceContext::Begin() {
  if (m_has_path) return m_path;
  m_figure.Clear();
  return m_figure;
}

void DeviceContext::Finish(bool fills) {
  if (!m_has_path) Draw(m_figure, fills, true);
}

void DeviceContext::MoveTo(Point to) {
  position = to;
  const Point place = ToPage(to);
  if (m_has_path) m_path.MoveTo(place.x, place.y);
}

void DeviceContext::LineTo(Point to) { DrawLines(std::array{position, to}); }

void DeviceContext::DrawLines(std::span<const Point> points) {
  if (points.empty()) return;
  PathStorage& path = Begin();
  // Leaving out a first point that equals the position joins the lines to the figure before. A new
  // move would split them.
  const bool goes_on = !path.IsEmpty() && points.front() == position;
  for (size_t i = goes_on ? 1 : 0; i < points.size(); ++i) {
    const Point place = ToPage(points[i]);
    i ? path.LineTo(place.x, place.y) : path.MoveTo(place.x, place.y);
  }
  position = points.back();
  Finish(false);
}

void DeviceContext::DrawCurves(std::span<const Point> points) {
  if (points.size() < 4) return;
  PathStorage& path = Begin();
  const Point begin = ToPage(points.front());
  if (path.IsEmpty() || points.front() != position) path.MoveTo(begin.x, begin.y);
  // Each curve takes three more points: 7 points make two curves, and one or two left over aren't
  // drawn.
  for (size_t i = 1; i + 2 < points.size(); i += 3)
    AddCurve(path, ToPage(points[i]), ToPage(points[i + 1]), ToPage(points[i + 2]));
  position = points.back();
  Finish(false);
}

void DeviceContext::DrawPolygons(std::span<const std::vector<Point>> polygons) {
  PathStorage& path = Begin();
  for (const std::vector<Point>& polygon : polygons) {
    for (size_t i = 0; i < polygon.size(); ++i) {
      const Point place = ToPage(polygon[i]);
      i ? path.LineTo(place.x, place.y) : path.MoveTo(place.x, place.y);
    }
    // Without this test, an empty polygon would close a figure that was there before.
    if (!polygon.empty()) path.Close();
  }
  Finish(true);
}

void DeviceContext::DrawRectangle(Point corner, Point other, Point rounding) {
  const Point least{std::min(corner.x, other.x), std::min(corner.y, other.y)},
      most{std::max(corner.x, other.x), std::max(corner.y, other.y)};
  // The rounding is the full width and height of the corner ellipse, at most that of the
  // rectangle: 60 on a width of 40 gives a radius of 20.
  const Point radius{std::min(std::abs(rounding.x), most.x - least.x) / 2,
                     std::min(std::abs(rounding.y), most.y - least.y) / 2};
  if (radius.x == 0 || radius.y == 0) {
    const std::vector<Point> corners{least, {most.x, least.y}, most, {least.x, most.y}};
    return DrawPolygons({&corners, 1});
  }
  PathStorage& path = Begin();
  const Point first = least + radius, last = most - radius;
  constexpr double kQuarter = std::numbers::pi / 2;
  // Begins at the top, left of the upper right corner. The other arcs follow clockwise where y
  // points down, and AddArc draws the sides between them.
  AddArc(path, {last.x, first.y}, radius, -kQuarter, 0, true);
  AddArc(path, last, radius, 0, kQuarter, false);
  AddArc(path, {first.x, last.y}, radius, kQuarter, 2 * kQuarter, false);
  AddArc(path, first, radius, 2 * kQuarter, 3 * kQuarter, false);
  path.Close();
  Finish(true);
}

// Angles grow from x to y. A line leads to an arc that doesn't begin a figure.
void DeviceContext::AddArc(PathStorage& path, Point middle, Point radius, double from, double to, bool begins) {
  // The first point is where the arc begins, then three follow for each curve. Mapping these
  // points maps the curve, so turned worlds need nothing special.
  const BezierArc arc(middle, radius.x, radius.y, from, to - from);
  const std::span<const Point> points = arc.Points();
  const Point begin = ToPage(points[0]);
  begins ? path.MoveTo(begin.x, begin.y) : path.LineTo(begin.x, begin.y);
  for (size_t i = 1; i + 2 < points.size(); i += 3)
    AddCurve(path, ToPage(points[i]), ToPage(points[i + 1]), ToPage(points[i + 2]));
}

void DeviceContext::DrawEllipse(Point corner, Point other) {
  PathStorage& path = Begin();
  AddArc(path, (corner + other) * 0.5, (other - corner) * 0.5, 0, kFullTurn, true);
  path.Close();
  Finish(true);
}

void DeviceContext::DrawArc(Point corner, Point other, Point towards_begin, Point towards_end, Arc kind) {
  const Point middle = (corner + other) * 0.5;
  const Point radius{std::abs(other.x - corner.x) / 2, std::abs(other.y - corner.y) / 2};
  if (radius.x == 0 || radius.y == 0) return;
  // Dividing by the radii makes this the angle on a circle that is then stretched: with radii 20
  // and 10, a point 20 right and 10 down gives 45 degrees.
  const auto angle_of = [&](Point place) {
    return std::atan2((place.y - middle.y) / radius.y, (place.x - middle.x) / radius.x);
  };
  const double from = angle_of(towards_begin);
  double to = angle_of(towards_end);
  // Brings the end to the right side of the beginning: clockwise from 90 to 0 degrees runs to 360.
  // Equal angles give a full ellipse.
  if (runs_clockwise && to <= from) to += kFullTurn;
  if (!runs_clockwise && to >= from) to -= kFullTurn;
  PathStorage& path = Begin();
  if (kind == Arc::connected) {
    // Read before the position moves to the end of the arc, since the connecting line starts here.
    const Point place = ToPage(position);
    if (path.IsEmpty()) path.MoveTo(place.x, place.y);
    position = middle + Point{radius.x * std::cos(to), radius.y * std::sin(to)};
  }
  AddArc(path, middle, radius, from, to, kind != Arc::connected);
  if (kind == Arc::pie) {
    const Point place = ToPage(middle);
    path.LineTo(place.x, place.y);
  }
  const bool is_closed = kind == Arc::pie || kind == Arc::chord;
  if (is_closed) path.Close();
  Finish(is_closed);
}

void DeviceContext::DrawAngleArc(Point middle, double radius, double start, double sweep) {
  // The sum isn't finite when either angle isn't, so one test does for both.
  if (!std::isfinite(start + sweep)) return;
  // Start counts against the clock, so 90 becomes -90, towards smaller y. More than a full turn
  // would only cover the circle again, so the sweep is bounded.
  const double from = -start * std::numbers::pi / 180,
               turn = std::clamp(sweep * std::numbers::pi / 180, -kFullTurn, kFullTurn),
               to = from + (runs_clockwise ? turn : -turn);
  PathStorage& path = Begin();
  const Point place = ToPage(position);
  if (path.IsEmpty()) path.MoveTo(place.x, place.y);
  AddArc(path, middle, {radius, radius}, from, to, false);
  position = middle + Point{std::cos(to), std::sin(to)} * radius;
  Finish(false);
}

}  // namespace qox::Meta
