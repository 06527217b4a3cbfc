/*
 * Turns gradient brushes into PDF shadings. BrushGradient reads the stops and the matrix of its
 * own space, and Fill picks one of three results: a plain colour when that space is squeezed flat,
 * a shading pattern when the gradient doesn't repeat, or a form with a shading for each round. A
 * gradient with translucent stops goes through Fill twice, once for its colours and once, in grey,
 * for a mask. Results are kept with the brush's home, so their keys must tell apart all that they
 * depend on.
 */
#include "convert/xps/brushes/GradientPaint.h"

#include "convert/xps/brushes/BrushStops.h"
#include "convert/xps/package/XpsValues.h"
#include "convert/xps/paths/XpsShape.h"
#include "io/schema/office/xps.h"
#include "sdf/doc/Document.h"

namespace qox::XPS {
namespace {

namespace xps = XML::xps;
using SDF::N;

constexpr int kMostRounds = 500;  // more can't be told apart

// A gradient has a space of its own, in which a linear one runs along the x axis from 0 to 1, and a radial one from the
// focus to the circle around 0 with radius 1. Round k of one that repeats lies between k and k + 1 of the axis, or
// between two circles: they grow with k, and the focus has the same place in each.
class BrushGradient {
public:
  BrushGradient(const XpsProperty& brush, const XpsPlace& place, XpsRun& run)
      : m_is_radial(brush.element->GetName() == xps::el::RadialGradientBrush),
        m_stops(ReadStops(*brush.element, brush.home->GetPart(), run)) {
    const StringRef spread = brush.element->Get(xps::LinearBrush::SpreadMethod).value_or(StringRef());
    m_is_mirrored = spread == "Reflect";
    m_repeats = m_is_mirrored || spread == "Repeat";
    const Matrix2D own = m_is_radial ? ReadRadial(*brush.element) : ReadLinear(*brush.element);
    m_matrix = GetBrushMatrix(brush, place) * own;
  }

  bool IsTranslucent() const {
    return std::ranges::any_of(m_stops, [](const BrushStop& stop) { return stop.opacity < 1; });
  }
  void MultiplyOpacity(double factor) {
    for (BrushStop& stop : m_stops) stop.opacity *= factor;
  }

  // Without an area the last colour is everywhere.
  bool HasArea() const noexcept { return std::abs(m_matrix.m_a * m_matrix.m_d - m_matrix.m_b * m_matrix.m_c) > 1e-12; }
  bool Repeats() const noexcept { return m_repeats; }
  const Matrix2D& GetMatrix() const noexcept { return m_matrix; }
  XpsColor GetLastColor(GradientValue value, SDF::Obj* space) const {
    const BrushStop& last = m_stops.back();
    if (value == GradientValue::opacity) return {nullptr, 1, {last.opacity}};
    return {space, 3, {last.color[0], last.color[1], last.color[2]}};
  }

  SDF::Obj& MakePattern(SDF::Document& doc, GradientValue value, SDF::Obj* space) const {
    SDF::Obj& pattern = *doc.CreateIndirectDict();
    pattern.PutName(N::Type, N::Pattern);
    pattern.PutNumber("PatternType", 2);
    pattern.PutMatrix("Matrix", m_matrix);
    SDF::Obj& shading = *doc.CreateIndirectDict();
    FillShading(shading, 0, true, true, MakeStopFunction(doc, m_stops, value, false), space);
    pattern.Put(N::Shading, &shading);
    if (!LeavesPlacesFree()) return pattern;
    SDF::Obj& background = *shading.PutArray("Background");
    if (value == GradientValue::opacity)
      background.PushBackNumber(m_stops.back().opacity);
    else
      for (const double level : m_stops.back().color) background.PushBackNumber(level);
    return pattern;
  }

  // Each round covers the one before, or all within it, so that no gaps show between them.
  SDF::Obj& MakeRounds(const XpsOutput& out, GradientValue value, SDF::Obj* space) const {
    SDF::Document& doc = out.GetDoc();
    // Odd rounds take the second function, which runs backwards when mirrored. The lowest bit of
    // -1 is 1 too, so this holds on both sides of round 0.
    SDF::Obj* const functions[] = {&MakeStopFunction(doc, m_stops, value, false),
                                   &MakeStopFunction(doc, m_stops, value, m_is_mirrored)};
    const auto [first, last] = FindRounds(out.GetArea());
    const auto form = out.MakeInner();
    // A shading's Background has no effect when the shading is painted directly, so a rectangle
    // gives the last colour here. It comes before the matrix, as the area is in the outer space.
    if (LeavesPlacesFree()) {
      form->SetColor(false, GetLastColor(value, space));
      form->Write(GetRectPath(out.GetArea(), out.GetDecimals()) + "f\n");
    }
    std::string place;
    AppendMatrix(place, m_matrix, 6);
    form->Write(place + "cm\n");
    for (int i = first; i <= last; ++i) {
      // Linear rounds go forwards, each extended ahead and then covered by the next; only the
      // first extends back. Radial ones go from the outermost to the innermost, as 2, 1, 0, and
      // only the outermost extends outwards, or a smaller round would cover the larger ones
      // already painted.
      const int round = m_is_radial ? last - (i - first) : i;
      SDF::Obj& shading = *doc.CreateIndirectDict();
      const bool is_outer = m_is_radial ? round == last : true;
      FillShading(shading, round, m_is_radial || round == first, is_outer, *functions[round & 1], space);
      form->Shade(shading);
    }
    return form->FinishForm();
  }

private:
  // Seen from outside, an ellipse doesn't reach them: they have the last colour.
  bool LeavesPlacesFree() const { return m_is_radial && Length(m_focus) >= 1; }

  Matrix2D ReadLinear(const XML::Node& brush) const {
    const auto start = ReadPoint(brush.Get(xps::LinearBrush::StartPoint)),
               end = ReadPoint(brush.Get(xps::LinearBrush::EndPoint));
    QOX_REQUIRE(start, "LinearGradientBrush: start point is not specified");
    QOX_REQUIRE(end, "LinearGradientBrush: end point is not specified");
    const Point along = *end - *start;
    // The second axis is as long as the first and at right angles to it. From (10, 0) to (30, 0)
    // the matrix is 20, 0, 0, 20, 10, 0: 0 on the x axis lands on 10 and 1 on 30. Equal points
    // give a matrix without area.
    return {along.x, along.y, -along.y, along.x, start->x, start->y};
  }

  Matrix2D ReadRadial(const XML::Node& brush) {
    const auto center = ReadPoint(brush.Get(xps::RadialBrush::Center)),
               focus = ReadPoint(brush.Get(xps::RadialBrush::GradientOrigin));
    QOX_REQUIRE(center, "RadialGradientBrush: Center is not specified");
    QOX_REQUIRE(focus, "RadialGradientBrush: GradientOrigin is not specified");
    const double x = std::abs(ReadNumber(brush.Get(xps::RadialBrush::RadiusX), 0)),
                 y = std::abs(ReadNumber(brush.Get(xps::RadialBrush::RadiusY), 0));
    // The focus is counted in radii from the centre: with centre (50, 50), radii 20 and 10 and
    // origin (60, 50) it is (0.5, 0). A radius of zero leaves it at 0, and the matrix then has no
    // area, so Fill takes the last colour.
    if (x > 0 && y > 0) m_focus = {(focus->x - center->x) / x, (focus->y - center->y) / y};
    return {x, 0, 0, y, center->x, center->y};
  }

  void FillShading(SDF::Obj& shading, int round, bool extends_inwards, bool extends_outwards, SDF::Obj& function,
                   SDF::Obj* space) const {
    shading.PutNumber("ShadingType", m_is_radial ? 3 : 2);
    space ? void(shading.Put(N::ColorSpace, space)) : void(shading.PutName(N::ColorSpace, N::DeviceGray));
    SDF::Obj& places = *shading.PutArray(N::Coords);
    // With the focus at (0.5, 0), round 0 leads from the point (0.5, 0) to the circle of radius 1
    // around 0, and round 1 from there to radius 2 around (-0.5, 0).
    for (const int end : {round, round + 1}) {
      places.PushBackNumber(m_is_radial ? m_focus.x * (1 - end) : end);
      places.PushBackNumber(m_is_radial ? m_focus.y * (1 - end) : 0);
      if (m_is_radial) places.PushBackNumber(end);
    }
    SDF::Obj& extend = *shading.PutArray(N::Extend);
    extend.PushBackBool(extends_inwards);
    extend.PushBackBool(extends_outwards);
    shading.Put("Function", &function);
  }

  // Those that the area shows
  std::pair<int, int> FindRounds(const Rect& area) const {
    const Matrix2D back = m_matrix.Inverse();
    double least = 1e9, most = -1e9;
    // The corners are enough for the highest place, with circles as well; the lowest circle may
    // lie inside of the area, so radial rounds begin at 0.
    for (const Point corner : {Point{area.x1, area.y1}, {area.x2, area.y1}, {area.x1, area.y2}, {area.x2, area.y2}}) {
      Point p = corner;
      back.Mult(&p.x, &p.y);
      const double place = m_is_radial ? FindCircle(p) : p.x;
      least = std::min(least, place);
      most = std::max(most, place);
    }
    // Clamped before the cast, as a double out of range has no defined int value. Places from -0.4
    // to 2.3 give the rounds -1 to 2.
    const int first = m_is_radial ? 0 : static_cast<int>(std::floor(std::clamp(least, -1e6, 1e6)));
    const int last = static_cast<int>(std::floor(std::clamp(most, -1e6, 1e6)));
    return {first, std::clamp(last, first, first + kMostRounds)};
  }

  // Which circle goes through the point: |p - focus * (1 - k)| = k
  double FindCircle(Point p) const {
    // Squared, with q = p - focus, this is k * k * (1 - |focus|^2) - 2 * k * Dot(focus, q) - |q|^2
    // = 0, and the root that isn't negative is taken. A focus on the circle or outside would make
    // the divisor zero or less, so it is drawn in to 0.99. For focus (0.5, 0) and p (1, 0), k is
    // 1.
    const Point focus = Length(m_focus) < 0.99 ? m_focus : m_focus * (0.99 / Length(m_focus));
    const Point q = p - focus;
    const double rest = 1 - Dot(focus, focus), along = Dot(focus, q);
    return (along + std::sqrt(along * along + rest * Dot(q, q))) / rest;
  }

  const bool m_is_radial;
  bool m_repeats, m_is_mirrored;
  std::vector<BrushStop> m_stops;
  Point m_focus{};
  Matrix2D m_matrix;
};

void Fill(XpsPaint& paint, const XpsProperty& brush, const BrushGradient& gradient, GradientValue value,
          const XpsPlace& place, XpsRun& run) {
  const bool has_colors = value == GradientValue::color;
  SDF::Obj* const space = has_colors ? &run.colors.GetScreenSpace() : nullptr;
  if (!gradient.HasArea()) {
    paint.color = gradient.GetLastColor(value, space);
    return;
  }
  // Opacity is already multiplied into the stops, so it belongs in the key; colours don't depend
  // on it, and paints of different opacity can share them.
  const std::string key = GetBrushKey(brush, has_colors ? "colors" : "opacity", gradient.GetMatrix(), place) +
                          std::to_string(has_colors ? 1 : place.opacity);
  SDF::Obj& made = brush.home->GetMade().Get(key, [&]() -> SDF::Obj& {
    return gradient.Repeats() ? gradient.MakeRounds(place.out, value, space)
                              : gradient.MakePattern(run.doc, value, space);
  });
  (gradient.Repeats() ? paint.picture : paint.pattern) = &made;
}

}  // namespace

XpsPaint MakeGradientPaint(const XpsProperty& brush, const XpsPlace& place, XpsRun& run) {
  const BrushGradient gradient(brush, place, run);
  XpsPaint paint{.opacity = place.opacity};
  Fill(paint, brush, gradient, GradientValue::color, place, run);
  if (!gradient.IsTranslucent()) return paint;
  paint.mask = MakeGradientMask(brush, place, run);
  // The mask has the place's opacity in it already; counted here again, a stop of 0.5 under an
  // opacity of 0.5 would show at 0.125 instead of 0.25.
  paint.opacity = 1;
  return paint;
}

SDF::Obj* MakeGradientMask(const XpsProperty& brush, const XpsPlace& place, XpsRun& run) {
  BrushGradient gradient(brush, place, run);
  gradient.MultiplyOpacity(place.opacity);
  const std::string key = GetBrushKey(brush, "mask", gradient.GetMatrix(), place) + std::to_string(place.opacity);
  return &brush.home->GetMade().Get(key, [&]() -> SDF::Obj& {
    XpsPaint paint;
    Fill(paint, brush, gradient, GradientValue::opacity, place, run);
    const auto form = place.out.MakeInner();
    PaintShape(*form, GetRectShape(place.out.GetArea(), place.out.GetDecimals()), paint);
    return MakeMaskObject(*form, true);
  });
}

}  // namespace qox::XPS
