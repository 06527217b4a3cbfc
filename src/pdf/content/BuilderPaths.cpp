// Paths of elements.
#include <cmath>
#include <numbers>

#include "base/core/Exception.h"
#include "graphics/vector/BezierArc.h"
#include "pdf/content/ElementBuilderImpl.h"

namespace qox::PDF {
// Codes and coordinates lie in two parallel lists, and a code implies how many numbers it owns:
// two for a move or line, six for a curve, four for a rectangle, none for a close.
void ElementBuilderImpl::Append(PathCode code, std::initializer_list<double> points) {
  constexpr size_t kMostPoints = 1 << 24;
  if (m_points.size() > kMostPoints) {
    // Both lists are emptied before the failure, so they stay in step and the next path does not
    // start with the remains of this one.
    m_codes.clear();
    m_points.clear();
    QOX_FAIL("Path is too long");
  }
  m_codes.push_back(code);
  m_points.insert(m_points.end(), points);
}

void ElementBuilderImpl::StartPath() {
  // A line or curve that begins a path without a move starts where the last path ended. The move
  // is written out, so that the points make sense by themselves.
  if (m_type != e_path && (m_codes.empty() || m_points.empty())) Append(e_moveto, {m_path_end.x, m_path_end.y});
  m_type = e_path;
}

void ElementBuilderImpl::MoveTo(double x, double y) {
  m_type = e_path;
  Append(e_moveto, {x, y});
  m_path_start = m_path_end = {x, y};
}

void ElementBuilderImpl::LineTo(double x, double y) {
  StartPath();
  Append(e_lineto, {x, y});
  m_path_end = {x, y};
}

void ElementBuilderImpl::CurveTo(double x1, double y1, double x2, double y2, double x3, double y3) {
  StartPath();
  Append(e_cubicto, {x1, y1, x2, y2, x3, y3});
  m_path_end = {x3, y3};
}

void ElementBuilderImpl::Rect(double x, double y, double width, double height) {
  m_type = e_path;
  Append(e_rect, {x, y, width, height});
  // A rectangle leaves the current point at its first corner, where a following line would begin.
  m_path_start = m_path_end = {x, y};
}

void ElementBuilderImpl::ClosePath() {
  if (!m_codes.empty()) m_type = e_path;
  // Closing takes the current point back to the start of the subpath, even when no code is added
  // because the path is closed already.
  m_path_end = m_path_start;
  if (!m_codes.empty() && m_codes.back() != e_closepath) Append(e_closepath, {});
}

void ElementBuilderImpl::Clip(bool winding) {
  // This just marks the path. The clip belongs to the element that PaintPath or EndPath completes
  // next.
  m_clip = true;
  m_clip_winding = winding;
}

void ElementBuilderImpl::PaintPath(bool fill, bool stroke, bool winding) {
  m_fill = fill;
  m_stroke = stroke;
  m_winding_fill = winding;
  Complete(e_path);
}

void ElementBuilderImpl::EndPath() {
  m_fill = m_stroke = false;
  // Inside a text object the element keeps its type instead of turning into a path.
  Complete(m_in_text ? m_type : e_path);
}

void ElementBuilderImpl::AppendArc(const BezierArc& arc, bool moves) {
  const std::span<const Point> p = arc.Points();
  moves ? MoveTo(p[0].x, p[0].y) : LineTo(p[0].x, p[0].y);
  if (arc.Command() == VertexCommand::line_to) return;
  // The first point is the start, and each three after it make one curve: 4 points give one curve,
  // 7 give two.
  for (size_t i = 1; i + 2 < p.size(); i += 3) CurveTo(p[i].x, p[i].y, p[i + 1].x, p[i + 1].y, p[i + 2].x, p[i + 2].y);
}

void ElementBuilderImpl::ArcTo(double x, double y, double width, double height, double start, double extent) {
  constexpr double kDegree = std::numbers::pi / 180;
  // An arc of almost no extent adds nothing, not even the line to its start.
  if (std::abs(extent * kDegree) < 1e-10) return;
  const Point center{x + width / 2, y + height / 2};
  AppendArc(BezierArc(center, width / 2, height / 2, start * kDegree, extent * kDegree), false);
}

void ElementBuilderImpl::Ellipse(double center_x, double center_y, double radius_x, double radius_y) {
  AppendArc(BezierArc({center_x, center_y}, radius_x, radius_y, 0, 2 * std::numbers::pi), true);
  ClosePath();
}

// Without an ellipse there is only a line, and without a distance nothing: round caps would show a line there as a dot.
void ElementBuilderImpl::ArcTo(double radius_x, double radius_y, double rotation, bool large_arc, bool sweep, double x,
                               double y) {
  const Point from = m_path_end;
  if (from.x == x && from.y == y) return;
  if (radius_x == 0 || radius_y == 0) return LineTo(x, y);
  AppendArc(BezierArc(from, radius_x, radius_y, rotation, large_arc, sweep, {x, y}), false);
}

// The span looks into the builder's own list, so it holds until the path changes.
std::span<const uint8_t> ElementBuilderImpl::GetPathTypes() const {
  return m_codes.empty() ? std::span<const uint8_t>() : m_codes;
}

std::span<const double> ElementBuilderImpl::GetPathPoints() const {
  return m_points.empty() ? std::span<const double>() : m_points;
}

bool ElementBuilderImpl::IsClippingPath() const {
  // Modes 4 to 7 repeat 0 to 3 and add the text to the clip.
  if (m_type == e_text) return State().GetTextRenderMode() >= 4 && State().GetTextRenderMode() <= 7;
  return m_type == e_path && m_clip;
}

bool ElementBuilderImpl::IsStroked() const {
  // The low two bits tell the painting: 0 fills, 1 strokes, 2 does both, 3 neither. Mode 6 has 2
  // there, so it fills, strokes and clips.
  if (m_type == e_text) return (State().GetTextRenderMode() & 3) == 1 || (State().GetTextRenderMode() & 3) == 2;
  return m_type == e_path && m_stroke;
}

bool ElementBuilderImpl::IsFilled() const {
  if (m_type == e_text) return (State().GetTextRenderMode() & 3) == 0 || (State().GetTextRenderMode() & 3) == 2;
  return m_type == e_path && m_fill;
}

}  // namespace qox::PDF
