#include "graphics/metafile/DeviceContext.h"

#include <numbers>
#include <numeric>

#include "base/core/Exception.h"
#include "graphics/metafile/DibPicture.h"
#include "graphics/vector/BezierArc.h"

namespace qox::Meta {

namespace {

constexpr double kThinnest = 0.4;  // points
constexpr double kFarthest = 1e6;  // cairo can't count beyond
constexpr size_t kMostSaved = 1000;
constexpr size_t kFewClips = 20, kMostClipWork = 3'000'000;
constexpr double kMostPixels = 1.5e8;
constexpr double kMostDashes = 5e4, kMostDashesOfAll = 2e6;  // of a path, of the drawing
constexpr double kFullTurn = 2 * std::numbers::pi;

}  // namespace

Point DeviceContext::GetScale() const {
  constexpr double kMillimetres[] = {0, 0, 0.1, 0.01, 0.254, 0.0254, 25.4 / 1440};  // of a unit, by the mode
  const Coordinates& c = coordinates;
  if (c.mode >= 2 && c.mode <= 6) return {kMillimetres[c.mode] / m_dot.x, -kMillimetres[c.mode] / m_dot.y};
  if (c.mode != 7 && c.mode != 8) return {1, 1};
  const auto divide = [](double viewport, double window) {
    return window != 0 && viewport != 0 ? viewport / window : 1;
  };
  Point scale{divide(c.viewport_size.x, c.window_size.x), divide(c.viewport_size.y, c.window_size.y)};
  if (c.mode == 7) {  // units are squares
    const double least = std::min(std::abs(scale.x), std::abs(scale.y));
    scale = {std::copysign(least, scale.x), std::copysign(least, scale.y)};
  }
  return scale;
}

Matrix2D DeviceContext::GetMatrix() const {
  const Point scale = GetScale();
  const Coordinates& c = coordinates;
  return m_device *
         Matrix2D(scale.x, 0, 0, scale.y, c.viewport.x - c.window.x * scale.x, c.viewport.y - c.window.y * scale.y) *
         c.world;
}

Point DeviceContext::ToPage(Point place) const {
  GetMatrix().Mult(&place.x, &place.y);
  const auto bound = [](double x) { return x == x ? std::clamp(x, -kFarthest, kFarthest) : 0.0; };
  return {bound(place.x), bound(place.y)};
}

void DeviceContext::Save() {
  if (m_saved.size() >= kMostSaved) return;
  m_saved.push_back(*this);
  cairo_save(m_page);
}

void DeviceContext::Restore(int32_t level) {
  const auto count = static_cast<int64_t>(m_saved.size());
  const int64_t left = level < 0 ? count + level : int64_t{level} - 1;
  if (left < 0 || left >= count) return;
  static_cast<DeviceState&>(*this) = m_saved[static_cast<size_t>(left)];
  for (; static_cast<int64_t>(m_saved.size()) > left; m_saved.pop_back()) cairo_restore(m_page);
}

uint32_t MixColors(uint32_t color, uint32_t other, double share) {
  uint32_t mixed = 0;
  for (int shift = 0; shift < 24; shift += 8) {
    const double one = color >> shift & 0xFF, two = other >> shift & 0xFF;
    mixed |= static_cast<uint32_t>(std::lround(one + (two - one) * share)) << shift;
  }
  return mixed;
}

void DeviceContext::Select(const Tool& tool) {
  if (const Pen* selected = std::get_if<Pen>(&tool)) pen = *selected;
  if (const Brush* selected = std::get_if<Brush>(&tool)) brush = *selected;
  if (const Font* selected = std::get_if<Font>(&tool)) font = *selected;
}

void DeviceContext::SetColor(uint32_t color) const {
  cairo_set_source_rgb(m_page, (color & 0xFF) / 255.0, (color >> 8 & 0xFF) / 255.0, (color >> 16 & 0xFF) / 255.0);
}

void DeviceContext::BeginPath() {
  cairo_new_path(m_page);
  m_has_path = true;
}

void DeviceContext::Begin() const {
  if (!m_has_path) cairo_new_path(m_page);
}

void DeviceContext::Finish(bool fills) {
  if (!m_has_path) PaintPath(fills, true);
}

// cairo keeps a copy of the whole clip with all that is drawn. A small file could fill the memory with them.
void DeviceContext::CountClips() {
  if (clip_count > kFewClips) m_clip_work += clip_count;
  QOX_REQUIRE(m_clip_work <= kMostClipWork, "The metafile has too many clips");
}

void DeviceContext::PaintPath(bool fills, bool draws) {
  CountClips();
  m_has_path = false;
  const bool has_marks = !brush.paper_share || (*brush.paper_share > 0 && *brush.paper_share < 1);
  if (fills && brush.is_seen && (shows_paper || has_marks)) {
    SetColor(GetBrushColor());
    cairo_set_fill_rule(m_page, fills_all ? CAIRO_FILL_RULE_WINDING : CAIRO_FILL_RULE_EVEN_ODD);
    cairo_fill_preserve(m_page);
  }
  if (draws && pen.is_seen) Stroke();
  cairo_new_path(m_page);
}

// cairo makes an outline of each dash, also far beyond the page.
bool DeviceContext::CanDash(double cycle) {
  const std::unique_ptr<cairo_path_t, void (*)(cairo_path_t*)> path(cairo_copy_path(m_page), cairo_path_destroy);
  double length = 0;
  Point last;
  for (int i = 0; i < path->num_data; i += path->data[i].header.length)
    for (int j = 1; j < path->data[i].header.length; ++j) {
      const Point next{path->data[i + j].point.x, path->data[i + j].point.y};
      if (path->data[i].header.type != CAIRO_PATH_MOVE_TO) length += Length(next - last);
      last = next;
    }
  if (length > kMostDashes * cycle || m_dash_count > kMostDashesOfAll) return false;
  m_dash_count += length / cycle;
  return true;
}

void DeviceContext::Stroke() {
  const Matrix2D matrix = GetMatrix();
  const double scale = std::sqrt(std::abs(matrix.m_a * matrix.m_d - matrix.m_b * matrix.m_c));
  const double width = std::clamp(pen.width * scale, kThinnest, 1e4);
  constexpr double kDash = 3, kDot = 1;  // in widths of the line
  const std::vector<double> patterns[] = {
      {}, {kDash, kDot}, {kDot, kDot}, {kDash, kDot, kDot, kDot}, {kDash, kDot, kDot, kDot, kDot, kDot}};
  const uint32_t style = pen.style & 0xF;
  std::vector<double> dashes = style < std::size(patterns) ? patterns[style] : std::vector<double>();
  for (double& dash : dashes) dash *= std::max(width, 1.0);
  if (!dashes.empty() && !CanDash(std::accumulate(dashes.begin(), dashes.end(), 0.0))) dashes.clear();
  SetColor(pen.color);
  cairo_set_line_width(m_page, width);
  cairo_set_dash(m_page, dashes.data(), static_cast<int>(dashes.size()), 0);
  constexpr cairo_line_cap_t kCaps[] = {CAIRO_LINE_CAP_ROUND, CAIRO_LINE_CAP_SQUARE, CAIRO_LINE_CAP_BUTT};
  constexpr cairo_line_join_t kJoins[] = {CAIRO_LINE_JOIN_ROUND, CAIRO_LINE_JOIN_BEVEL, CAIRO_LINE_JOIN_MITER};
  cairo_set_line_cap(m_page, kCaps[std::min(pen.style >> 8 & 0xF, 2u)]);
  cairo_set_line_join(m_page, kJoins[std::min(pen.style >> 12 & 0xF, 2u)]);
  cairo_stroke_preserve(m_page);
}

void DeviceContext::MoveTo(Point to) {
  position = to;
  const Point place = ToPage(to);
  if (m_has_path) cairo_move_to(m_page, place.x, place.y);
}

void DeviceContext::LineTo(Point to) { DrawLines(std::array{position, to}); }

void DeviceContext::DrawLines(std::span<const Point> points) {
  if (points.empty()) return;
  Begin();
  const bool goes_on = m_has_path && cairo_has_current_point(m_page) && points.front() == position;
  for (size_t i = goes_on ? 1 : 0; i < points.size(); ++i) {
    const Point place = ToPage(points[i]);
    i ? cairo_line_to(m_page, place.x, place.y) : cairo_move_to(m_page, place.x, place.y);
  }
  position = points.back();
  Finish(false);
}

void DeviceContext::DrawCurves(std::span<const Point> points) {
  if (points.size() < 4) return;
  Begin();
  const Point begin = ToPage(points.front());
  const bool goes_on = m_has_path && cairo_has_current_point(m_page) && points.front() == position;
  if (!goes_on) cairo_move_to(m_page, begin.x, begin.y);
  for (size_t i = 1; i + 2 < points.size(); i += 3) {
    const Point one = ToPage(points[i]), two = ToPage(points[i + 1]), end = ToPage(points[i + 2]);
    cairo_curve_to(m_page, one.x, one.y, two.x, two.y, end.x, end.y);
  }
  position = points.back();
  Finish(false);
}

void DeviceContext::DrawPolygons(std::span<const std::vector<Point>> polygons) {
  Begin();
  for (const std::vector<Point>& polygon : polygons) {
    for (size_t i = 0; i < polygon.size(); ++i) {
      const Point place = ToPage(polygon[i]);
      i ? cairo_line_to(m_page, place.x, place.y) : cairo_move_to(m_page, place.x, place.y);
    }
    if (!polygon.empty()) cairo_close_path(m_page);
  }
  Finish(true);
}

uint32_t DeviceContext::GetBrushColor() const {
  return brush.paper_share ? MixColors(text_color, paper_color, *brush.paper_share) : brush.color;
}

void DeviceContext::FillRectangle(Point corner, Point size, uint32_t color) {
  const DeviceState kept = *this;
  brush = {true, color}, pen.is_seen = false;
  DrawRectangle(corner, corner + size);
  static_cast<DeviceState&>(*this) = kept;
}

void DeviceContext::DrawRectangle(Point corner, Point other, Point rounding) {
  const Point least{std::min(corner.x, other.x), std::min(corner.y, other.y)},
      most{std::max(corner.x, other.x), std::max(corner.y, other.y)};
  const Point radius{std::min(std::abs(rounding.x), most.x - least.x) / 2,
                     std::min(std::abs(rounding.y), most.y - least.y) / 2};
  if (radius.x == 0 || radius.y == 0) {
    const std::vector<Point> corners{least, {most.x, least.y}, most, {least.x, most.y}};
    return DrawPolygons({&corners, 1});
  }
  Begin();
  const Point first = least + radius, last = most - radius;
  constexpr double kQuarter = std::numbers::pi / 2;
  AddArc({last.x, first.y}, radius, -kQuarter, 0, true);
  AddArc(last, radius, 0, kQuarter, false);
  AddArc({first.x, last.y}, radius, kQuarter, 2 * kQuarter, false);
  AddArc(first, radius, 2 * kQuarter, 3 * kQuarter, false);
  cairo_close_path(m_page);
  Finish(true);
}

// Angles grow from x to y. A line leads to an arc that doesn't begin a figure.
void DeviceContext::AddArc(Point middle, Point radius, double from, double to, bool begins) {
  const BezierArc arc(middle, radius.x, radius.y, from, to - from);
  const std::span<const Point> points = arc.Points();
  const Point begin = ToPage(points[0]);
  begins ? cairo_move_to(m_page, begin.x, begin.y) : cairo_line_to(m_page, begin.x, begin.y);
  for (size_t i = 1; i + 2 < points.size(); i += 3) {
    const Point one = ToPage(points[i]), two = ToPage(points[i + 1]), end = ToPage(points[i + 2]);
    cairo_curve_to(m_page, one.x, one.y, two.x, two.y, end.x, end.y);
  }
}

void DeviceContext::DrawEllipse(Point corner, Point other) {
  Begin();
  AddArc((corner + other) * 0.5, (other - corner) * 0.5, 0, kFullTurn, true);
  cairo_close_path(m_page);
  Finish(true);
}

void DeviceContext::DrawArc(Point corner, Point other, Point towards_begin, Point towards_end, Arc kind) {
  const Point middle = (corner + other) * 0.5;
  const Point radius{std::abs(other.x - corner.x) / 2, std::abs(other.y - corner.y) / 2};
  if (radius.x == 0 || radius.y == 0) return;
  const auto angle_of = [&](Point place) {
    return std::atan2((place.y - middle.y) / radius.y, (place.x - middle.x) / radius.x);
  };
  const double from = angle_of(towards_begin);
  double to = angle_of(towards_end);
  if (runs_clockwise && to <= from) to += kFullTurn;
  if (!runs_clockwise && to >= from) to -= kFullTurn;
  Begin();
  if (kind == Arc::connected) {
    const Point place = ToPage(position);
    if (!cairo_has_current_point(m_page)) cairo_move_to(m_page, place.x, place.y);
    position = middle + Point{radius.x * std::cos(to), radius.y * std::sin(to)};
  }
  AddArc(middle, radius, from, to, kind != Arc::connected);
  if (kind == Arc::pie) {
    const Point place = ToPage(middle);
    cairo_line_to(m_page, place.x, place.y);
  }
  const bool is_closed = kind == Arc::pie || kind == Arc::chord;
  if (is_closed) cairo_close_path(m_page);
  Finish(is_closed);
}

void DeviceContext::ClipPath(Clip how) {
  m_has_path = false;
  if (how == Clip::reset || how == Clip::replace) cairo_reset_clip(m_page), clip_count = 0;
  if (how == Clip::reset) return;
  ++clip_count;
  CountClips();
  cairo_set_fill_rule(m_page, fills_all ? CAIRO_FILL_RULE_WINDING : CAIRO_FILL_RULE_EVEN_ODD);
  cairo_clip(m_page);
}

void DeviceContext::ClipRectangles(std::span<const std::array<Point, 2>> rectangles, Clip how) {
  cairo_new_path(m_page);
  if (how == Clip::replace) cairo_reset_clip(m_page), clip_count = 0;
  const bool is_upright = coordinates.world.m_b == 0 && coordinates.world.m_c == 0;
  if (how == Clip::outside || rectangles.size() > 1 || !is_upright) clip_count += rectangles.size();
  CountClips();
  if (how == Clip::outside) cairo_rectangle(m_page, -1e5, -1e5, 2e5, 2e5);
  for (const auto& [corner, other] : rectangles) {
    const Point places[] = {ToPage(corner), ToPage({other.x, corner.y}), ToPage(other), ToPage({corner.x, other.y})};
    cairo_move_to(m_page, places[0].x, places[0].y);
    for (const Point place : places) cairo_line_to(m_page, place.x, place.y);
    cairo_close_path(m_page);
  }
  cairo_set_fill_rule(m_page, how == Clip::outside ? CAIRO_FILL_RULE_EVEN_ODD : CAIRO_FILL_RULE_WINDING);
  cairo_clip(m_page);
}

void DeviceContext::DrawPicture(cairo_surface_t* picture, Point from, Point from_size, Point corner, Point size,
                                Mix mix) {
  if (!picture || from_size.x == 0 || from_size.y == 0) return;
  const DibPicture part = CutOut(*picture, from, from_size);
  if (part) picture = part.get(), from = {};
  const Matrix2D m = GetMatrix() * Matrix2D(size.x / from_size.x, 0, 0, size.y / from_size.y, corner.x, corner.y) *
                     Matrix2D(1, 0, 0, 1, -from.x, -from.y);
  const double area = std::abs(m.m_a * m.m_d - m.m_b * m.m_c);
  if (!(area >= 1e-12 && std::isfinite(area + m.m_h + m.m_v))) return;
  CountClips();
  // All pictures stay in memory until the page is written, and packed ones can be far larger than the file.
  m_pixel_count += double(cairo_image_surface_get_width(picture)) * cairo_image_surface_get_height(picture);
  QOX_REQUIRE(m_pixel_count <= kMostPixels, "The pictures of the metafile are too large");
  cairo_save(m_page);
  const cairo_matrix_t matrix{m.m_a, m.m_b, m.m_c, m.m_d, m.m_h, m.m_v};
  cairo_transform(m_page, &matrix);
  cairo_new_path(m_page);
  cairo_rectangle(m_page, from.x, from.y, from_size.x, from_size.y);
  cairo_clip(m_page);
  if (mix == Mix::lighten) LetThroughBlack(*picture);
  cairo_set_source_surface(m_page, picture, 0, 0);
  if (mix == Mix::darken) cairo_set_operator(m_page, CAIRO_OPERATOR_MULTIPLY);
  cairo_paint(m_page);
  cairo_restore(m_page);
}

}  // namespace qox::Meta
