// How marks over text are drawn.
#include <numbers>

#include "annots/PointArray.h"
#include "annots/marks/TextMarkup.h"
#include "annots/shapes/ShapePaint.h"

namespace qox::PDF {
namespace {

bool Overlap(const Rect& a, const Rect& b) {
  return std::min(a.x2, b.x2) > std::max(a.x1, b.x1) && std::min(a.y2, b.y2) > std::max(a.y1, b.y1);
}

double ShorterSide(const Quad& q) { return std::min(Length(q[3] - q[0]), Length(q[1] - q[0])); }

// The corners are rounded with a quarter of a circle, whose ends are `radius` away from them.
void AppendRounded(const Quad& quad, double radius, ElementBuilderImpl& path) {
  constexpr double kControl = 1 - 0.5522847498;  // of the way from the corner, so that the curve is round
  const auto towards = [&](Point from, Point to, double distance) {
    const double length = Length(to - from);
    return length > 0 ? from + (to - from) * (distance / length) : from;  // two corners may be the same
  };
  for (size_t i = 0; i < quad.size(); ++i) {
    const Point corner = quad[i], before = quad[(i + 3) % 4], after = quad[(i + 1) % 4];
    const Point start = towards(corner, before, radius), end = towards(corner, after, radius);
    const Point c1 = towards(corner, before, radius * kControl), c2 = towards(corner, after, radius * kControl);
    i ? path.LineTo(start.x, start.y) : path.MoveTo(start.x, start.y);
    path.CurveTo(c1.x, c1.y, c2.x, c2.y, end.x, end.y);
  }
  path.ClosePath();
}

// A mark without areas has its rectangle, which grows around the line: that one is kept as it was. Others don't show
// such marks at all.
void KeepArea(TextMarkup mark, const RefreshOptions& options) {
  if (!options.target && !HasQuads(mark) && mark.GetQuadPointCount()) mark.SetQuadPoint(0, mark.GetQuadPoint(0));
}

using AppendLine = void (*)(const Quad& quad, ElementBuilderImpl& path);

// One line for each area.
void RefreshLines(Annot annot, const RefreshOptions& options, AppendLine append) {
  const TextMarkup mark(annot);
  AppearanceStream appearance(annot, options);
  ShapePaint paint(mark, appearance);
  Rect box = mark.GetRect();
  for (const Quad& quad : mark.GetQuadPoints()) {
    if (quad[0] == quad[1]) continue;
    appearance.builder.PathBegin();
    append(quad, appearance.builder.Path());
    Element& line = appearance.builder.PathEnd();
    line.SetPathStroke(true);
    if (Rect ink; line.GetBBox(ink)) Join(box, ink);
    paint.Draw(line, true, false);
  }
  KeepArea(mark, options);
  appearance.Install(box, box);
}

void AppendSegment(Point from, Point to, ElementBuilderImpl& path) {
  path.MoveTo(from.x, from.y);
  path.LineTo(to.x, to.y);
}

void AppendStrikeOut(const Quad& q, ElementBuilderImpl& path) {
  constexpr double kHeight = 0.42857;  // of the line above the foot of the text
  AppendSegment(q[0] + (q[3] - q[0]) * kHeight, q[1] + (q[2] - q[1]) * kHeight, path);
}

// Arcs to both sides of the line in turn, first below it.
void AppendWave(const Quad& q, ElementBuilderImpl& path) {
  constexpr double kMostArcs = 100000;
  const Point line = q[1] - q[0];
  const double length = Length(line), height = Length(q[2] - q[1]), wanted = height > 0 ? height / 5 : 2;
  const double count = std::max(2., std::ceil(length / wanted));
  if (!(count <= kMostArcs)) return AppendSegment(q[0], q[1], path);
  const Point step = line * (1 / count);
  // The control points lie half a step from the ends, at 45 degrees.
  const Point along = step * (std::numbers::sqrt2 / 4), aside{along.y, -along.x};
  path.MoveTo(q[0].x, q[0].y);
  for (int i = 0; i < count; ++i) {
    const Point start = q[0] + step * i, end = q[0] + step * (i + 1), bulge = i % 2 ? aside * -1 : aside;
    const Point c1 = start + along + bulge, c2 = end - along + bulge;
    path.CurveTo(c1.x, c1.y, c2.x, c2.y, end.x, end.y);
  }
}

}  // namespace

// The text shows through. All corners are equally round, by the largest line.
void RefreshHighlight(Annot annot, const RefreshOptions& options) {
  const TextMarkup mark(annot);
  std::vector<Quad> quads = mark.GetQuadPoints();
  std::erase_if(quads, [](const Quad& quad) { return !(ShorterSide(quad) > 0); });
  double size = 0;
  for (const Quad& quad : quads) size = std::max(size, ShorterSide(quad));

  AppearanceStream appearance(annot, options);
  GState& state = appearance.builder.Path().State();
  const int components = mark.GetColorCompNum();
  SetFillColor(state, components ? mark.GetColor() : ColorPt(1, 1, 0), components ? components : 3);
  SetOpacity(mark, state);
  state.SetBlendMode(BlendMode::multiply);
  const Rect rect = mark.GetRect();
  Rect box = quads.empty() ? rect : BoxOf(quads[0]);
  for (const Quad& quad : quads) Join(box, BoxOf(quad));
  const bool is_elsewhere = !Overlap(box, rect);
  if (!is_elsewhere) Join(box, rect);
  appearance.builder.PathBegin();
  for (const Quad& quad : quads) {
    const Quad longer = Lengthen(quad, 0.03 * size);
    AppendRounded(longer, std::min(0.09 * size, ShorterSide(longer) / 2), appearance.builder.Path());
    if (is_elsewhere) Join(box, BoxOf(longer));
  }
  if (!quads.empty()) {
    Element& areas = appearance.builder.PathEnd();
    areas.SetPathFill(true);
    areas.SetPathStroke(false);
    areas.SetWindingFill(true);
    appearance.writer.WriteElement(areas);
  }
  KeepArea(mark, options);
  appearance.Install(box, box);
}

void RefreshUnderline(Annot annot, const RefreshOptions& options) {
  RefreshLines(annot, options, [](const Quad& quad, auto& path) { AppendSegment(quad[0], quad[1], path); });
}
void RefreshSquiggly(Annot annot, const RefreshOptions& options) { RefreshLines(annot, options, AppendWave); }
void RefreshStrikeOut(Annot annot, const RefreshOptions& options) { RefreshLines(annot, options, AppendStrikeOut); }

}  // namespace qox::PDF
