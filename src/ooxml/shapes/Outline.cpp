/*
 * Turns a geometry and a size into figures whose points lie in the shape's own place on the page.
 * Evaluate first works out one table of values from the size, the adjustments and the formulas,
 * then lets a tracer walk each path with it. The tracer takes numbers off the path in order as its
 * steps need them, keeps its pen in the units of the path, and sends each place through the scale
 * just before it is stored. Curves of every kind leave as lines or cubic curves, so the figures
 * know only moves, lines, curves and closes.
 */
#include "ooxml/shapes/Outline.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "graphics/vector/BezierArc.h"
#include "ooxml/values/Lengths.h"

namespace qox::OOXML {

namespace {

using Operation = Geometry::Operation;
using Slot = Geometry::Slot;
using Step = Geometry::Step;

constexpr double kPi = std::numbers::pi;
constexpr double kVmlDegree = 65536;
constexpr double kQuarterBend = 0.5522847498;  // how far the control points of a quarter circle lie from its ends

// `degree` says how many units of an angle make one degree. With 65536, an angle of 5898240 is 90
// degrees, so `sine` returns x itself.
double Calculate(Operation operation, double x, double y, double z, double degree) {
  const auto radians = [degree](double angle) { return angle / degree * kPi / 180; };
  switch (operation) {
    case Operation::value:
      return x;
    case Operation::multiply_divide:
      return x * y / z;
    case Operation::add_subtract:
      return x + y - z;
    case Operation::add_divide:
      return (x + y) / z;
    case Operation::pin:
      // The bounds are x and z, the value is y: 0, 60000, 50000 gives 50000. The lower bound is
      // tested first and wins if the bounds are crossed.
      return x > y ? x : y > z ? z : y;
    case Operation::product:
      // Rounds up, while `multiply_divide` keeps the fraction: 7 * 1 / 2 gives 4 here and 3.5
      // there.
      return std::ceil(x * y / z);
    case Operation::middle:
      // The fraction is cut towards 0, so 3 and 4 give 3, and -3 and -4 give -3.
      return std::trunc((x + y) / 2);
    case Operation::absolute:
      return std::abs(x);
    case Operation::least:
      return x < y ? x : y;
    case Operation::greatest:
      return x > y ? x : y;
    case Operation::choose:
      // An x of exactly 0 chooses z.
      return x > 0 ? y : z;
    case Operation::length:
      return std::sqrt(x * x + y * y + z * z);
    case Operation::direction:
      return std::atan2(y, x) * 180 / kPi * degree;
    case Operation::sine:
      return x * std::sin(radians(y));
    case Operation::cosine:
      return x * std::cos(radians(y));
    case Operation::tangent:
      return x * std::tan(radians(y));
    case Operation::cosine_of_direction:
      // The same as x * y divided by the length of (y, z), without a division by 0 when both are
      // 0: 10, 3, 4 gives 6, and the sine below gives 8.
      return x * std::cos(std::atan2(z, y));
    case Operation::sine_of_direction:
      return x * std::sin(std::atan2(z, y));
    case Operation::root:
      return std::sqrt(x);
    case Operation::add_degrees:
      // x is an angle in units, but y and z are whole degrees and must be multiplied first.
      return x + (y - z) * degree;
    case Operation::ellipse:
      // The height of an ellipse with the half axes y and z at the distance x from its centre: 3,
      // 5, 10 gives 10 * 0.8 = 8. Beyond y the root has no real value and the result is NaN.
      return z * std::sqrt(1 - (x / y) * (x / y));
  }
  return 0;
}

// One flat table indexed by slot: the width, the height, the adjustments, then the results of the
// formulas. Slots from kConstant on lead to the constants of the geometry instead, which must
// therefore outlive this object.
class Values {
public:
  Values(const Geometry& geometry, double width, double height, std::span<const double> adjustments)
      : m_geometry(geometry) {
    m_values.reserve(Geometry::kFirstAdjustment + geometry.adjustments.size() + geometry.formulas.size());
    m_values = {width, height};
    // The geometry decides how many adjustments there are. Surplus ones are ignored, since they
    // would push the formulas out of their slots.
    for (size_t i = 0; i < geometry.adjustments.size(); ++i)
      m_values.push_back(i < adjustments.size() ? adjustments[i] : geometry.adjustments[i].value);
    // A formula can read only what is already in the table, so whatever it refers to must stand
    // before it. All three operands are fetched even if the operation uses one, so unused ones
    // need valid slots too.
    for (const auto& [operation, operands] : geometry.formulas)
      m_values.push_back(Calculate(operation, Get(operands[0]), Get(operands[1]), Get(operands[2]), geometry.degree));
  }

  double Get(Slot slot) const {
    return slot >= Geometry::kConstant ? m_geometry.constants[slot - Geometry::kConstant] : m_values[slot];
  }

private:
  const Geometry& m_geometry;
  std::vector<double> m_values;
};

// Leads from a space with its own units to points.
class Scale {
public:
  // A side of 0 means that places are in EMU. Otherwise a space 21600 wide on a shape of 108
  // points has a unit of 0.005, and the place 10800 comes to 54.
  Scale(const Geometry::Space& space, Point size)
      : m_space(space),
        m_size(size),
        m_unit{space.width ? size.x / space.width : 1 / kEmuPerPoint,
               space.height ? size.y / space.height : 1 / kEmuPerPoint} {
    // With a stretch both axes take the smaller unit, so that corners keep their proportions and
    // only the middle grows.
    if (space.stretch.x > 0) m_unit.x = m_unit.y = std::min(m_unit.x, m_unit.y);
  }
  Point operator()(Point p) const {
    // The stretch and the sides are measured from the origin, so it has to be taken off before
    // they are compared.
    p = p - m_space.origin;
    return {GetPlace(p.x, m_space.stretch.x, m_space.width, m_unit.x, m_size.x),
            GetPlace(p.y, m_space.stretch.y, m_space.height, m_unit.y, m_size.y)};
  }

private:
  // What lies behind the stretch keeps its distance from the end.
  static double GetPlace(double place, double stretch, double whole, double unit, double size) {
    if (stretch <= 0 || place < stretch) return place * unit;
    // With a whole of 100, a stretch at 50, a unit of 1 and a size of 300, the place 40 stays at
    // 40 and 60 goes to 260. A place exactly on the stretch keeps its share of the size, here 150.
    return place > stretch ? size - (whole - place) * unit : size * stretch / whole;
  }

  const Geometry::Space m_space;
  const Point m_size;
  Point m_unit;
};

// The angle that the formula of an ellipse takes for the point that is seen in this direction from its centre
double ToParameter(double direction, Point radii) {
  constexpr double kFlattest = 1e-6;  // a flat one still has its quarters, which corners without a radius are made of
  radii = {std::max(radii.x, radii.y * kFlattest), std::max(radii.y, radii.x * kFlattest)};
  // With the radii 2 and 1, a direction of 45 degrees gives about 63.4: the point (2 cos, 1 sin)
  // of that angle has equal coordinates and is seen at 45.
  const double parameter = std::atan2(radii.x * std::sin(direction), radii.y * std::cos(direction));
  // atan2 knows only one turn. Going to the nearest equal angle keeps whole turns, so 450 degrees
  // stays 450 and a sweep of a full turn doesn't shrink to nothing.
  return direction + std::remainder(parameter - direction, 2 * kPi);
}

// Walks one path in its own space. What it adds to the figure is in points.
class PathTracer {
public:
  PathTracer(const Geometry::Path& path, const Values& values, Point size, Outline::Figure& figure)
      : m_path(path), m_values(values), m_scale(path.space, size), m_figure(figure) {}

  void Trace() {
    for (const Step step : m_path.steps) Take(step);
  }

private:
  // Nothing but this order ties numbers to steps. A step that takes more or fewer than the reader
  // stored for it shifts all later ones.
  double Number() { return m_values.Get(m_path.numbers[m_next++]); }
  Point Next() {
    const double x = Number();
    return {x, Number()};
  }

  void Take(Step step);
  void MoveTo(Point place);
  void LineTo(Point place);
  void CurveTo(Point first, Point second, Point place);
  void ArcAround(Point center, Point radii, double start, double sweep);
  void DirectionArc();
  void Sweep(bool has_end_angle);
  void BoxArc(bool is_clockwise, bool begins_part);
  void QuadrantTo(bool begins_across);

  void Add(Outline::Step step, std::initializer_list<Point> places) {
    // A figure has to begin with a move. The nested call adds a move itself, so it doesn't come
    // back here.
    if (m_figure.steps.empty() && step != Outline::Step::move) MoveTo(m_pen);
    m_figure.steps.push_back(step);
    for (const Point place : places) m_figure.points.push_back(m_scale(place));
    // The pen keeps the unscaled place, because relative steps and arcs reckon in the units of the
    // path.
    if (places.size()) m_pen = *(places.end() - 1);
  }

  const Geometry::Path& m_path;
  const Values& m_values;
  const Scale m_scale;
  Outline::Figure& m_figure;
  size_t m_next = 0;
  Point m_pen, m_begin;
};

void PathTracer::MoveTo(Point place) {
  Add(Outline::Step::move, {place});
  m_begin = place;
}
void PathTracer::LineTo(Point place) { Add(Outline::Step::line, {place}); }
void PathTracer::CurveTo(Point first, Point second, Point place) { Add(Outline::Step::curve, {first, second, place}); }

void PathTracer::ArcAround(Point center, Point radii, double start, double sweep) {
  const BezierArc arc(center, radii.x, radii.y, start, sweep);
  const std::span<const Point> points = arc.Points();
  if (points.size() == 2) return LineTo(points[1]);
  // The first point is where the pen already stands, so it is skipped. Each curve then takes three
  // points: seven points make two curves.
  for (size_t i = 1; i + 2 < points.size(); i += 3) CurveTo(points[i], points[i + 1], points[i + 2]);
}

// The pen stands where the ellipse is seen in the first direction.
void PathTracer::DirectionArc() {
  // The height comes first and the width last, as the path states them. All four are read before
  // the return below, so that the next step finds its own numbers.
  const double height = Number(), first = Number(), swing = Number(), width = Number();
  if (swing == 0) return;
  // These angles have 60000 units to a degree whatever the geometry's own `degree` is.
  const auto radians = [](double angle) { return angle / 60000 * kPi / 180; };
  const Point radii{width, height};
  const double start = ToParameter(radians(first), radii), end = ToParameter(radians(first + swing), radii);
  // The centre follows from the pen: with both radii 50 and a first angle of 180 degrees it lies
  // 50 to the right of it.
  const Point center = m_pen - Point{width * std::cos(start), height * std::sin(start)};
  ArcAround(center, radii, start, end - start);
}

// Angles of VML run against the clock.
void PathTracer::Sweep(bool has_end_angle) {
  const Point center = Next(), radii = Next(), angles = Next();
  // The sign is turned because y grows downwards here, where growing angles run with the clock.
  const auto parameter = [&](double angle) { return ToParameter(-angle / kVmlDegree * kPi / 180, radii); };
  const double start = parameter(angles.x), end = parameter(has_end_angle ? angles.y : angles.x + angles.y);
  const Point place = center + Point{radii.x * std::cos(start), radii.y * std::sin(start)};
  // Only the form with an end angle joins on to what is there; the other one begins a new part.
  has_end_angle && !m_figure.steps.empty() ? LineTo(place) : MoveTo(place);
  ArcAround(center, radii, start, end - start);
}

// The ellipse fills the box between two corners. The last two points needn't lie on it, as only
// their directions from the centre count.
void PathTracer::BoxArc(bool is_clockwise, bool begins_part) {
  const Point corner = Next(), opposite = Next(), from = Next(), to = Next();
  const Point center = (corner + opposite) * 0.5;
  const Point radii{std::abs(opposite.x - corner.x) / 2, std::abs(opposite.y - corner.y) / 2};
  const auto parameter = [&](Point towards) {
    return std::atan2((towards.y - center.y) * radii.x, (towards.x - center.x) * radii.y);
  };
  const double start = parameter(from);
  double sweep = parameter(to) - start;
  // From the right (0) to the top (-90 degrees) the way with the clock is 270, against it -90.
  // Equal directions give the whole ellipse.
  if (is_clockwise && sweep <= 0) sweep += 2 * kPi;
  if (!is_clockwise && sweep >= 0) sweep -= 2 * kPi;
  const Point place = center + Point{radii.x * std::cos(start), radii.y * std::sin(start)};
  begins_part || m_figure.steps.empty() ? MoveTo(place) : LineTo(place);
  ArcAround(center, radii, start, sweep);
}

void PathTracer::QuadrantTo(bool begins_across) {
  // From (0, 0) to (100, 100), beginning across, the control points are about (55.2, 0) and (100,
  // 44.8).
  const Point begin = m_pen, end = Next(), way = (end - begin) * kQuarterBend;
  const Point across{way.x, 0}, down{0, way.y};
  begins_across ? CurveTo(begin + across, end - down, end) : CurveTo(begin + down, end - across, end);
}

void PathTracer::Take(Step step) {
  const Point pen = m_pen;
  switch (step) {
    case Step::close:
      if (!m_figure.steps.empty()) m_figure.steps.push_back(Outline::Step::close);
      // What follows a close without a move goes on from the beginning of the closed part.
      m_pen = m_begin;
      break;
    case Step::move:
      return MoveTo(Next());
    case Step::line:
      return LineTo(Next());
    case Step::curve: {
      const Point first = Next(), second = Next();
      return CurveTo(first, second, Next());
    }
    case Step::conic: {
      const Point control = Next(), end = Next();
      // A quadratic curve is the cubic one whose control points lie two thirds of the way to its
      // control: 0, 30, 60 gives 20 and 40.
      return CurveTo(pen + (control - pen) * (2. / 3), end + (control - end) * (2. / 3), end);
    }
    case Step::arc:
      return DirectionArc();
    case Step::move_by:
      return MoveTo(pen + Next());
    case Step::line_by:
      return LineTo(pen + Next());
    case Step::curve_by: {
      // Both control points and the end are relative to the pen before the step, not to one
      // another.
      const Point first = pen + Next(), second = pen + Next();
      return CurveTo(first, second, pen + Next());
    }
    case Step::angles_to:
    case Step::sweep:
      return Sweep(step == Step::angles_to);
    case Step::box_arc_to:
    case Step::box_arc:
    case Step::clockwise_box_arc_to:
    case Step::clockwise_box_arc:
      // The comparison relies on the order of the enumeration: both clockwise steps must be
      // declared after the other two.
      return BoxArc(step >= Step::clockwise_box_arc_to, step == Step::box_arc || step == Step::clockwise_box_arc);
    case Step::quadrant_x:
    case Step::quadrant_y:
      return QuadrantTo(step == Step::quadrant_x);
  }
}

}  // namespace

Outline Evaluate(const Geometry& geometry, Point size, std::span<const double> adjustments) {
  const bool has_own_space = geometry.space.width != 0;
  // Without its own space a geometry is calculated in EMU, and the width alone decides this for
  // both sides.
  const Values values(geometry, has_own_space ? geometry.space.width : size.x * kEmuPerPoint,
                      has_own_space ? geometry.space.height : size.y * kEmuPerPoint, adjustments);
  Outline outline;
  for (const Geometry::Path& path : geometry.paths) {
    // The reference holds only until the next figure is added, which can move them all.
    Outline::Figure& figure = outline.figures.emplace_back();
    figure.is_filled = path.is_filled;
    figure.is_stroked = path.is_stroked;
    figure.is_even_odd = geometry.is_even_odd;
    PathTracer(path, values, size, figure).Trace();
  }
  // Details that aren't filled lie on top.
  std::ranges::stable_partition(outline.figures, &Outline::Figure::is_filled);
  outline.text_end = size;
  if (geometry.text.size() == 4) {
    const auto at = [&](int i) { return values.Get(geometry.text[i]); };
    // The room for text is in the space of the geometry, even where paths have spaces of their
    // own.
    const Scale scale(geometry.space, size);
    outline.text_begin = scale({at(0), at(1)});
    outline.text_end = scale({at(2), at(3)});
  }
  return outline;
}

}  // namespace qox::OOXML
