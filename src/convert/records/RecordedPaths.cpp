/*
 * Gathers the records of a drawing into one waiting path, and keeps the paint that records set
 * between paths. AddStep moves the caller's pen and appends steps, whose points are held relative
 * to m_begin, the place where the path began. SetPaint changes only the stored paint, which Take
 * copies when it hands the path out, so a waiting path has to be taken before new paint is set.
 * Take empties the path but leaves the paint for the next one. ReadClip runs the same steps on an
 * instance of its own to get a bare outline.
 */
#include "convert/records/RecordedPaths.h"

#include <algorithm>
#include <cmath>

#include "graphics/vector/BezierArc.h"

namespace qox::PDF {

using Layout::Shape;
using Layout::Vec;

namespace {

// Holds both coordinates within kMostUnits either way, so that a long run of offsets can't carry
// the pen further and further out.
Vec Move(Vec place, Vec by) {
  const auto add = [](Layout::Unit a, Layout::Unit b) {
    return std::clamp(a + b, -Layout::kMostUnits, Layout::kMostUnits);
  };
  return {add(place.x, by.x), add(place.y, by.y)};
}

Vec Round(Point point) {
  const auto round = [](double value) {
    const double most = Layout::kMostUnits;
    // The clamp comes before lround, whose result is unspecified for values that don't fit;
    // infinities and NaN become 0.
    return std::isfinite(value) ? static_cast<Layout::Unit>(std::lround(std::clamp(value, -most, most))) : 0;
  };
  return {round(point.x), round(point.y)};
}

constexpr uint32_t kMostStops = 1 << 16;

}  // namespace

RecordedPaths::RecordedPaths() {
  m_paint.stroke = 0x77777777;
  m_paint.join = Shape::Join::round;
}

// Must get the pen as it was before the step, since this place becomes the origin of the path.
// While a path waits it does nothing, so every drawing step may call it.
void RecordedPaths::Begin(Vec pen) {
  if (!m_path.steps.empty()) return;
  m_begin = m_part_begin = pen;
  m_has_only_rects = true;
  m_path.MoveTo({});
}

void RecordedPaths::AddStep(const DrawingRecord& record, Vec& pen) {
  const Vec from = pen;
  const auto at = [&](size_t offset) { return Move(from, record.GetOffset(offset)) - m_begin; };
  switch (record.kind) {
    case RecordKind::move:
      pen = Move(pen, record.GetOffset(0));
      // Without a waiting path only the pen moves, and the next drawing step begins there; so
      // moves alone never make a path for Take.
      if (!m_path.steps.empty() && pen != from) {
        m_path.MoveTo(pen - m_begin);
        m_part_begin = pen;
      }
      return;
    case RecordKind::line:
      pen = Move(pen, record.GetOffset(0));
      // A line without length neither begins a path nor adds to one.
      if (pen == from) return;
      Begin(from);
      m_path.LineTo(pen - m_begin);
      break;
    case RecordKind::curve:
      pen = Move(pen, record.GetOffset(16));
      Begin(from);
      m_path.CurveTo(at(0), at(8), at(16));
      break;
    case RecordKind::quadratic: {
      pen = Move(pen, record.GetOffset(8));
      Begin(from);
      const Vec start = from - m_begin, middle = at(0), end = at(8);
      // A cubic curve equals the quadratic one when its controls lie two thirds of the way from
      // each end to the middle: with x of 0, 30 and 60 they are at 20 and 40.
      const auto bend = [&](Vec towards) {
        return Vec{towards.x + (middle.x - towards.x) * 2 / 3, towards.y + (middle.y - towards.y) * 2 / 3};
      };
      m_path.CurveTo(bend(start), bend(end), end);
      break;
    }
    case RecordKind::arc:
      AddArc(record, pen);
      break;
    case RecordKind::rect: {
      const Vec corner = record.GetOffset(0), size = record.GetOffset(8);
      if (size.x == 0 || size.y == 0) return;
      const bool has_only_rects = m_path.steps.empty() || m_has_only_rects;
      Begin(from);
      const Vec place = Move(from, corner) - m_begin;
      m_path.AddRect({place.x, place.y, size.x, size.y});
      // A rectangle leaves the pen where it was, so the path has to return there before a line can
      // go on from it.
      m_path.MoveTo(from - m_begin);
      m_has_only_rects = has_only_rects;
      return;
    }
    default:
      // Closes only when the pen is back where the current part began; otherwise the part stays
      // open.
      if (!m_path.steps.empty() && pen == m_part_begin) m_path.Close();
      return;
  }
  // Lines, curves and arcs come here, while moves, closes and rectangles return earlier and leave
  // the mark as it is.
  m_has_only_rects = false;
}

// The kinds are: large arcs against the clock and with it, then small ones.
void RecordedPaths::AddArc(const DrawingRecord& record, Vec& pen) {
  const Vec radii = record.GetOffset(0), from = pen, end = Move(pen, record.GetOffset(8));
  const auto angle = record.Get<double>(16);
  if (!std::isfinite(angle)) throw BadRecord();
  // Numbers other than 2, 3 and 4 count as 1. For 3 the arc is small and turns back, so BezierArc
  // gets false for both flags.
  const bool is_large = record.number != 3 && record.number != 4, turns_back = record.number != 2 && record.number != 4;
  pen = end;
  Begin(from);
  const auto to_point = [&](Vec place) { return Point{double(place.x - m_begin.x), double(place.y - m_begin.y)}; };
  const BezierArc arc(to_point(from), std::abs(radii.x), std::abs(radii.y), angle, is_large, !turns_back,
                      to_point(end));
  const std::span<const Point> points = arc.Points();
  // An arc with a radius of zero, or with too few points for one curve, becomes a straight line to
  // its end.
  if (radii.x == 0 || radii.y == 0 || points.size() < 4) return m_path.LineTo(end - m_begin);
  // The first point is the start, where the path already stands; then each three make a curve, so
  // 7 points give two. They are relative to m_begin already, through to_point.
  for (size_t i = 1; i + 2 < points.size(); i += 3)
    m_path.CurveTo(Round(points[i]), Round(points[i + 1]), Round(points[i + 2]));
}

// A gradient is kept together with the pen of this moment, because its start is told from there
// and the path may begin elsewhere.
void RecordedPaths::SetPaint(const DrawingRecord& record, Vec pen) {
  if (record.kind == RecordKind::setting) return SetValue(record);
  if (record.kind == RecordKind::dashes) {
    std::vector<Layout::Unit> dashes;
    for (int32_t i = 0; i < record.number; ++i)
      dashes.push_back(std::clamp(record.Get<int32_t>(i * size_t{4}), 0, Layout::kMostUnits));
    // Dashes that are all zero, or none at all, leave an empty list instead of a pattern that
    // never advances.
    const bool has_length = std::ranges::any_of(dashes, [](Layout::Unit dash) { return dash > 0; });
    m_paint.dashes = has_length ? std::move(dashes) : std::vector<Layout::Unit>();
    return;
  }
  (record.kind == RecordKind::fill_gradient ? m_fill : m_stroke) = {ReadGradient(record), pen};
}

void RecordedPaths::SetValue(const DrawingRecord& record) {
  enum Setting { width = 1, stroke, fill, start_cap, end_cap, join = 7, miter_limit, winding_rule, blend_mode };
  const auto value = record.Get<uint32_t>(0);
  switch (record.number) {
    case width:
      m_paint.width = std::clamp(record.Get<int32_t>(0), 0, Layout::kMostUnits);
      break;
    case stroke:
      m_paint.stroke = value;
      // A plain colour replaces the gradient set before it; otherwise Take would still attach that
      // one.
      m_stroke = {};
      break;
    case fill:
      m_paint.fill = value;
      m_fill = {};
      break;
    case start_cap:
    case end_cap:
      // Both ends share one cap, so the record that comes last decides.
      m_paint.cap = value == 1 ? Shape::Cap::round : value == 3 ? Shape::Cap::square : Shape::Cap::butt;
      break;
    case join:
      m_paint.join = value == 1 ? Shape::Join::round : value == 3 ? Shape::Join::bevel : Shape::Join::miter;
      break;
    case miter_limit:
      // A limit below 1, infinite or NaN is passed over, and the earlier one stays.
      if (const auto limit = record.Get<double>(0); limit >= 1 && std::isfinite(limit)) m_paint.miter_limit = limit;
      break;
    case blend_mode:
      m_paint.blend = value >= 1 && value <= 9 ? static_cast<Layout::Blend>(value) : Layout::Blend::normal;
      break;
    default:
      break;
  }
}

// The record tells where the gradient begins and where it leads, its type, the colours of its ends, how many stops lie
// between them, and these.
std::shared_ptr<const Layout::Gradient> RecordedPaths::ReadGradient(const DrawingRecord& record) {
  auto gradient = std::make_shared<Layout::Gradient>();
  gradient->type = record.Get<uint32_t>(16) == 2 ? Layout::Gradient::Type::radial : Layout::Gradient::Type::linear;
  gradient->start = record.GetOffset(0);
  gradient->direction = record.GetOffset(8);
  const auto count = record.Get<uint32_t>(28);
  if (count > kMostStops) throw BadRecord();
  gradient->stops.push_back({0, record.Get<uint32_t>(20)});
  for (uint32_t i = 0; i < count; ++i) {
    // Each stop takes 16 bytes from offset 32 on, with the place first and the colour 8 bytes
    // behind it; the second one lies at 48.
    const size_t stop = 32 + i * size_t{16};
    const auto place = record.Get<double>(stop);
    // Written as a negation so that NaN is refused too, which would break the order that the sort
    // needs.
    if (!(place >= 0 && place <= 1)) throw BadRecord();
    gradient->stops.push_back({place, record.Get<uint32_t>(stop + 8)});
  }
  gradient->stops.push_back({1, record.Get<uint32_t>(24)});
  // Being stable, the sort keeps the first colour ahead of other stops at 0 and the last one
  // behind others at 1.
  std::ranges::stable_sort(gradient->stops, {}, &Layout::Gradient::Stop::place);
  return gradient;
}

std::shared_ptr<const Shape> RecordedPaths::Take(Vec& begin) {
  if (m_path.steps.empty()) return nullptr;
  auto shape = std::make_shared<Shape>(m_paint);
  shape->steps = std::exchange(m_path.steps, {});
  shape->points = std::exchange(m_path.points, {});
  shape->even_odd = !m_has_only_rects;  // or overlapping ones would leave a hole
  if (shape->width == 0) shape->stroke = 0;
  // Moves a copy, as the stored gradient may serve further paths. If it was set with the pen at x
  // 100, starts at 5 and the path began at 40, its start becomes 65.
  const auto place = [&](const Gradient& set) -> std::shared_ptr<const Layout::Gradient> {
    if (!set.gradient) return nullptr;
    auto moved = std::make_shared<Layout::Gradient>(*set.gradient);
    moved->start = Move(moved->start, set.pen - m_begin);
    return moved;
  };
  shape->fill_gradient = place(m_fill);
  shape->stroke_gradient = shape->width > 0 ? place(m_stroke) : nullptr;
  begin = m_begin;
  return shape;
}

Shape ReadClip(StringRef records, Vec pen) {
  RecordedPaths paths;
  const Vec origin = pen;
  while (!records.empty()) {
    const auto record = DrawingRecord::Take(records);
    if (!record || !RecordedPaths::IsPath(record->kind)) throw BadRecord();
    if (record->kind != RecordKind::close) paths.AddStep(*record, pen);
  }
  Vec begin;
  const auto path = paths.Take(begin);
  Shape shape = path ? *path : Shape();
  // Take gives points seen from where the path began, and the caller wants them from the first
  // pen. After a move by 5 the path's own 0 becomes 5.
  for (Vec& point : shape.points) point = point + begin - origin;
  return shape;
}

}  // namespace qox::PDF
