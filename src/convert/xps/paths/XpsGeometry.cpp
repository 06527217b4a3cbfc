/*
 * Turns outlines in markup into paths of lines and cubic curves. ReadGeometry takes a short text
 * or an element: ShortGeometry reads the text, ReadFigure and ReadSegment read the elements, and
 * all of them drive one GeometryPen, which alone writes vertices. The pen keeps its places in the
 * space of the markup and transforms points as it writes them. While everything is filled and
 * stroked there is a single path; the first figure or segment that isn't splits off two more, for
 * fill and for stroke.
 */
#include "convert/xps/paths/XpsGeometry.h"

#include <cctype>
#include <numbers>

#include "convert/xps/package/XpsValues.h"
#include "graphics/vector/BezierArc.h"
#include "io/schema/office/xps.h"

namespace qox::XPS {
namespace {

namespace xps = XML::xps;
using XML::Node;

// A move writes nothing: the move_to goes out with the first segment behind it, so a move that
// nothing follows leaves no trace. m_has_start tells whether that has happened.
class GeometryPen {
public:
  GeometryPen(XpsGeometry& geometry, const Matrix2D& matrix) : m_geometry(geometry), m_matrix(matrix) {}

  Point GetPlace() const noexcept { return m_place; }

  void SetFilled(bool on) {
    m_is_filled = on;
    if (!on) Part();
  }
  void SetStroked(bool on) {
    m_is_stroked = on;
    if (!on) Part();
  }

  void MoveTo(Point p) {
    m_start = m_place = p;
    m_has_start = m_has_control = m_has_gap = false;
  }
  void LineTo(Point p) {
    const Point points[] = {p};
    Add(points, VertexCommand::line_to);
  }
  void CubicTo(Point a, Point b, Point c) {
    const Point points[] = {a, b, c};
    Add(points, VertexCommand::cubic_to);
    m_control = b;
    m_has_control = true;
  }
  // Mirrors the last control point at the pen: with the control at 8,2 and the pen at 10,0 the new
  // one is 12,-2. Behind anything but a cubic curve it is the pen's own place.
  void SmoothTo(Point b, Point c) { CubicTo(m_has_control ? m_place * 2 - m_control : m_place, b, c); }
  // A quadratic curve as a cubic one of the same shape: from 0,0 with a at 3,6 and b at 6,0 the
  // controls are 2,4 and 4,4.
  void ConicTo(Point a, Point b) {
    const Point from = m_place;
    CubicTo((a * 2 + from) * (1 / 3.), (a * 2 + b) * (1 / 3.), b);
    // CubicTo has set it, but a smooth curve must not mirror a control that the markup doesn't
    // have.
    m_has_control = false;
  }
  void ArcTo(double rx, double ry, double degrees, bool is_large, bool is_sweep, Point p) {
    constexpr double kNothing = 1e-9;
    // Without a radius, or with its end at its start, an arc has no ellipse to follow and becomes
    // a line, as does one whose radii BezierArc rejects.
    if (std::abs(rx) < kNothing || std::abs(ry) < kNothing || p == m_place) return LineTo(p);
    const BezierArc arc(m_place, std::abs(rx), std::abs(ry), degrees * std::numbers::pi / 180, is_large, is_sweep, p);
    if (!arc.HasGoodRadii()) return LineTo(p);
    Add(arc.Points().subspan(1), arc.Command());
  }
  void Close() {
    if (!m_has_start) return;
    m_geometry.all.Close();
    if (m_geometry.parts) {
      if (m_is_filled) m_geometry.parts->fill.Close();
      // close_poly would lead the stroke back to its last move_to, behind the gap, so a line to
      // the start takes its place: with 0,0 to 10,0 unstroked and then 10,10, the stroke is a move
      // to 10,0 and lines to 10,10 and 0,0.
      m_has_gap ? AddVertex(m_geometry.parts->stroke, m_start, VertexCommand::line_to)
                : m_geometry.parts->stroke.Close();
    }
    // A segment that follows without a move begins a new figure at the same point.
    MoveTo(m_start);
  }

private:
  // Both copies begin with all that was written so far, since up to here nothing was left out. So
  // the flags must change before the segments they are for are added.
  void Part() {
    if (!m_geometry.parts) m_geometry.parts.emplace(XpsGeometry::Parts{m_geometry.all, m_geometry.all});
  }

  void AddVertex(PathStorage& path, Point p, VertexCommand command) const {
    m_matrix.Mult(&p.x, &p.y);
    path.AddVertex(p.x, p.y, command);
  }

  void AddAll(PathStorage& path, std::span<const Point> points, VertexCommand command) const {
    if (!m_has_start) AddVertex(path, m_start, VertexCommand::move_to);
    for (const Point p : points) AddVertex(path, p, command);
  }

  // The paths share m_has_start for their move_to, so it is set after the last of them. An
  // unstroked segment becomes a move in the stroke, which keeps it in step with the figure.
  void Add(std::span<const Point> points, VertexCommand command) {
    AddAll(m_geometry.all, points, command);
    if (m_geometry.parts) {
      if (m_is_filled) AddAll(m_geometry.parts->fill, points, command);
      if (m_is_stroked) {
        AddAll(m_geometry.parts->stroke, points, command);
      } else {
        AddVertex(m_geometry.parts->stroke, points.back(), VertexCommand::move_to);
        m_has_gap = true;
      }
    }
    m_has_start = true;
    m_has_control = false;
    m_place = points.back();
  }

  XpsGeometry& m_geometry;
  const Matrix2D m_matrix;
  Point m_start{}, m_place{}, m_control{};  // of the figure; of the pen; the last one of a curve
  bool m_has_start = false;                 // it was written
  bool m_has_control = false, m_has_gap = false;
  bool m_is_filled = true, m_is_stroked = true;
};

// Numbers without a letter repeat the last command; behind a move they are lines.
class ShortGeometry {
public:
  ShortGeometry(StringRef text, GeometryPen& pen, bool& is_winding)
      : m_numbers(text), m_pen(pen), m_is_winding(is_winding) {}

  // The command is 0 before the first letter and stays at z behind a close; Draw then drops the
  // numbers one at a time.
  void Read() {
    char command = 0;
    while (!m_numbers.IsAtEnd()) {
      if (const char letter = m_numbers.TakeLetter()) {
        command = letter;
        if (letter == 'z' || letter == 'Z') m_pen.Close();
        continue;
      }
      // Set once for a command, so all points of a curve count from where it starts: at 10,10 the
      // text c 0,5 5,5 5,0 ends at 15,10.
      m_origin = std::islower(static_cast<unsigned char>(command)) ? m_pen.GetPlace() : Point{};
      Draw(static_cast<char>(std::toupper(static_cast<unsigned char>(command))));
      if (command == 'M') command = 'L';
      if (command == 'm') command = 'l';
    }
  }

private:
  double Take() { return m_numbers.NextOr(0); }
  Point TakePoint() {
    const double x = Take();
    return m_origin + Point{x, Take()};
  }

  void Draw(char command) {
    const Point place = m_pen.GetPlace();
    switch (command) {
      case 'F':
        m_is_winding = Take() != 0;
        break;
      case 'M':
        m_pen.MoveTo(TakePoint());
        break;
      case 'L':
        m_pen.LineTo(TakePoint());
        break;
      case 'H':
        m_pen.LineTo({m_origin.x + Take(), place.y});
        break;
      case 'V':
        m_pen.LineTo({place.x, m_origin.y + Take()});
        break;
      case 'C': {
        // Points before the last are taken in statements of their own, as C++ leaves the order of
        // a call's arguments open.
        const Point a = TakePoint(), b = TakePoint();
        m_pen.CubicTo(a, b, TakePoint());
        break;
      }
      case 'S': {
        const Point b = TakePoint();
        m_pen.SmoothTo(b, TakePoint());
        break;
      }
      case 'Q': {
        const Point a = TakePoint();
        m_pen.ConicTo(a, TakePoint());
        break;
      }
      case 'A': {
        const double rx = Take(), ry = Take(), angle = Take();
        const bool is_large = Take() != 0, is_sweep = Take() != 0;
        m_pen.ArcTo(rx, ry, angle, is_large, is_sweep, TakePoint());
        break;
      }
      default:
        Take();  // a number that belongs to nothing
    }
  }

  NumberReader m_numbers;
  GeometryPen& m_pen;
  bool& m_is_winding;
  Point m_origin{};
};

void ReadSegment(const Node& segment, GeometryPen& pen) {
  const XML::Name name = segment.GetName();
  pen.SetStroked(ReadBool(segment.Get(xps::Segment::IsStroked), true));
  if (name == xps::el::ArcSegment) {
    // Without a size the radii are 0, which ArcTo draws as a line.
    const Point size = ReadPoint(segment.Get(xps::Arc::Size)).value_or(Point{});
    const auto end = ReadPoint(segment.Get(xps::Arc::Point));
    QOX_REQUIRE(end, "ArcSegment: Point attribute is not defined");
    return pen.ArcTo(size.x, size.y, ReadNumber(segment.Get(xps::Arc::RotationAngle), 0),
                     ReadBool(segment.Get(xps::Arc::IsLargeArc), false),
                     segment.Get(xps::Arc::SweepDirection) == StringRef("Clockwise"), *end);
  }
  NumberReader numbers(segment.Get(xps::Segment::Points).value_or(StringRef()));
  const auto take = [&] {
    const double x = numbers.NextOr(0);
    return Point{x, numbers.NextOr(0)};
  };
  while (!numbers.IsAtEnd()) {
    if (numbers.TakeLetter()) continue;
    const Point a = take();
    if (name == xps::el::PolyLineSegment) {
      pen.LineTo(a);
      continue;
    }
    const Point b = take();
    name == xps::el::PolyBezierSegment ? pen.CubicTo(a, b, take()) : pen.ConicTo(a, b);
  }
}

void ReadFigure(const Node& figure, GeometryPen& pen) {
  const auto start = ReadPoint(figure.Get(xps::Figure::StartPoint));
  QOX_REQUIRE(start, "PathFigure: StartPoint attribute is not defined");
  // Comes before the segments, as an unfilled figure must not be in the copy that a split makes.
  pen.SetFilled(ReadBool(figure.Get(xps::Figure::IsFilled), true));
  pen.MoveTo(*start);
  for (XML::Walk walk(figure); const Node* segment = walk.Next();) ReadSegment(*segment, pen);
  if (ReadBool(figure.Get(xps::Figure::IsClosed), false)) pen.Close();
}

}  // namespace

XpsGeometry ReadGeometry(const XpsProperty& property) {
  XpsGeometry geometry;
  if (!property.element) {
    GeometryPen pen(geometry, {});
    ShortGeometry(property.text, pen, geometry.is_winding).Read();
    return geometry;
  }
  const Node& element = *property.element;
  QOX_REQUIRE(element.GetName() == xps::el::PathGeometry, "Path: Data is no PathGeometry");
  GeometryPen pen(geometry,
                  GetTransform(element, xps::Geometry::Transform, {xps::el::PathGeometry_Transform}, *property.home));
  ShortGeometry(element.Get(xps::Geometry::Figures).value_or(StringRef()), pen, geometry.is_winding).Read();
  // The attribute can only switch the rule on: without NonZero, what F says in the short text
  // stands.
  if (element.Get(xps::Geometry::FillRule) == StringRef("NonZero")) geometry.is_winding = true;
  for (XML::Walk walk(element); const Node* figure = walk.Next();)
    if (figure->GetName() == xps::el::PathFigure) ReadFigure(*figure, pen);
  return geometry;
}

// Control points count too, so the box holds the whole of a curve but can be larger than it.
Rect GetBounds(const PathStorage& path, const Matrix2D& matrix) {
  std::optional<Rect> bounds;
  for (const PathStorage::Item& item : path.Items()) {
    if (!IsVertex(item.command)) continue;
    double x = item.x, y = item.y;
    matrix.Mult(&x, &y);
    if (!bounds) bounds.emplace(x, y, x, y);
    bounds->AddPoint(x, y);
  }
  return bounds.value_or(Rect());
}

}  // namespace qox::XPS
