/*
 * Tells which annotation lies under a pointer, and which ones a way across the page meets.
 * PageShapes reads the annotations once into plain shapes; FindAt then brings the pointer into
 * page space and scores the shapes with IsInside and DistanceToShape, without reading the
 * annotations again. FindAnnotsAlong keeps nothing: it reads the page at each call and asks the
 * Meets functions. Both take boxes that keep their size or stay upright from Place, as these
 * depend on the current view.
 */
#include "viewer/pointer/AnnotShapes.h"

#include <algorithm>

#include "annots/marks/Ink.h"
#include "annots/marks/TextMarkup.h"
#include "annots/shapes/PolyLine.h"
#include "base/values/PlaneGeometry.h"
#include "pdf/ocg/Context.h"

namespace qox::View {

using PDF::Annot;

namespace {

// Relies on the text marks being neighbors in the enum, from highlight to strike-out.
bool IsTextMark(Annot::Type type) { return type >= Annot::e_highlight && type <= Annot::e_strike_out; }
bool IsOpenLine(Annot::Type type) { return type == Annot::e_line || type == Annot::e_polyline || type == Annot::e_ink; }
bool HasInterior(Annot::Type type) {
  return type == Annot::e_square || type == Annot::e_circle || type == Annot::e_polygon;
}
bool IsShown(const Annot& annot, const PDF::OCG::Context* layers) {
  if (annot.GetFlag(Annot::e_no_view)) return false;
  const SDF::Obj* const layer = layers ? annot.GetOptionalContent() : nullptr;
  // Without layers to ask, or without a layer of its own, an annotation counts as shown.
  return !layer || layers->IsVisible(layer);
}

Rect BoxOfMark(const Quad& quad) {
  // Two opposite corners are enough for an upright quad; which of them is the lower left one
  // doesn't matter, as the box is normalized.
  Rect box(quad[0].x, quad[0].y, quad[2].x, quad[2].y);
  box.Normalize();
  return box;
}

// One path for polygons and polylines, one for each stroke of ink, and none for other types.
std::vector<std::vector<Point>> ReadPaths(const Annot& annot, Annot::Type type) {
  std::vector<std::vector<Point>> paths;
  if (type == Annot::e_polygon || type == Annot::e_polyline) paths.push_back(PDF::PolyLine(annot).GetVertices());
  if (type == Annot::e_ink) {
    const PDF::Ink ink(annot);
    for (uint32_t i = 0; i < ink.GetPathCount(); ++i) paths.push_back(ink.GetPath(i));
  }
  return paths;
}

double DistanceToPath(const std::vector<Point>& path, bool is_closed, Point p) {
  if (path.empty()) return HUGE_VAL;
  // A closed path also has the edge from its last point to its first. A single point is measured
  // as an edge to itself, so that a dot of ink can be hit.
  double least = is_closed || path.size() == 1 ? DistancePointSegment(path.back(), path.front(), p) : HUGE_VAL;
  for (size_t i = 1; i < path.size(); ++i) least = std::min(least, DistancePointSegment(path[i - 1], path[i], p));
  return least;
}

std::array<Point, 4> CornersOf(const Rect& r) { return {{{r.x1, r.y1}, {r.x2, r.y1}, {r.x2, r.y2}, {r.x1, r.y2}}}; }

double DistanceToBox(const Rect& box, Point p) {
  const std::array<Point, 4> corners = CornersOf(box);
  return DistanceToPath({corners.begin(), corners.end()}, true, p);
}

// To the outline; infinite when there is none
double DistanceToShape(const AnnotShape& shape, const Rect& box, Point p) {
  // The box of a line holds its start and end as they are, so this is the right one of the two
  // diagonals.
  if (shape.type == Annot::e_line) return DistancePointSegment({box.x1, box.y1}, {box.x2, box.y2}, p);
  if (shape.type == Annot::e_circle) {
    const Point middle{(box.x1 + box.x2) / 2, (box.y1 + box.y2) / 2};
    constexpr double kTolerance = 1e-8;
    constexpr int kMostSteps = 32;
    return DistancePointEllipse(p.x - middle.x, p.y - middle.y, (box.x2 - box.x1) / 2, (box.y2 - box.y1) / 2,
                                kTolerance, kMostSteps)
        .distance;
  }
  if (shape.type == Annot::e_polyline && (shape.paths.empty() || shape.paths[0].size() < 2)) return HUGE_VAL;
  if (shape.type == Annot::e_polygon || shape.type == Annot::e_polyline || shape.type == Annot::e_ink) {
    double least = HUGE_VAL;
    for (const std::vector<Point>& path : shape.paths)
      least = std::min(least, DistanceToPath(path, shape.type == Annot::e_polygon, p));
    return least;
  }
  return IsTextMark(shape.type) && box.Contains(p.x, p.y) ? 0 : DistanceToBox(box, p);
}

// Lines and unfilled shapes have no inside, so that a pointer within an empty frame reaches what
// lies below it.
bool IsInside(const AnnotShape& shape, const Rect& box, Point p) {
  if (IsOpenLine(shape.type) || (HasInterior(shape.type) && !shape.is_filled)) return false;
  if (shape.type == Annot::e_polygon) return !shape.paths.empty() && PointInPolygon(shape.paths[0], p);
  if (shape.type != Annot::e_circle) return box.Contains(p.x, p.y);
  // Maps the box to -1 to 1 on both axes, where the ellipse is a unit circle: in a box from 0 to
  // 10, 8 becomes (16 - 10) / 10 = 0.6.
  const double x = (2 * p.x - box.x1 - box.x2) / (box.x2 - box.x1), y = (2 * p.y - box.y1 - box.y2) / (box.y2 - box.y1);
  return x * x + y * y <= 1;
}

// Notes keep their size and stay upright, whatever their flags say.
Rect Place(const Viewport& view, uint32_t page, Rect rect, bool keeps_size, bool stays_upright, Point anchor) {
  // The anchor is a share of the box: 0.5 between 10 and 30 is 20. This point is moved to the
  // origin first, so that turning and scaling leave it where it is, and is moved back at the end.
  const Point fixed{rect.x1 + (rect.x2 - rect.x1) * anchor.x, rect.y1 + (rect.y2 - rect.y1) * anchor.y};
  Matrix2D change(1, 0, 0, 1, -fixed.x, -fixed.y);
  if (stays_upright) {
    constexpr Matrix2D kTurns[] = {{}, {0, 1, -1, 0}, {-1, 0, 0, -1}, {0, -1, 1, 0}};
    // The left factor of a product acts last, so the turn follows the move to the origin. Page
    // numbers start at 1, the records at 0.
    change = kTurns[view.Shape().Records()[page - 1].quarter_turns & 3] * change;
  }
  if (keeps_size) {
    const double zoom = view.For(page).Layout().Zoom();
    // Cancels the zoom that the page matrix brings in: at zoom 2 and device scale 1 the box is
    // halved here and doubled there. Below zoom 1, what also stays upright shrinks with the page:
    // at 0.5 the scale is 1 / 0.5 * 0.5 = 1.
    const double scale = view.DeviceScale() / zoom * (zoom < 1 && stays_upright ? zoom : 1);
    change = Matrix2D(scale, 0, 0, scale) * change;
  }
  Rect placed = rect.Transform(Matrix2D(1, 0, 0, 1, fixed.x, fixed.y) * change).Transform(view.GetPageMatrix(page));
  placed.Normalize();
  return placed;
}

// As it is shown, in the space of the page
Rect ShownBox(const Viewport& view, uint32_t page, const AnnotShape& shape) {
  // Returned as it is, not normalized: for a line, the corners are its start and end.
  if (!shape.keeps_size && !shape.stays_upright) return shape.box;
  Rect box = Place(view, page, shape.box, shape.keeps_size, shape.stays_upright, shape.anchor)
                 .Transform(view.GetPageMatrix(page).Inverse());
  box.Normalize();
  return box;
}

Rect Inset(const Rect& r, const Rect& by) { return {r.x1 + by.x1, r.y1 + by.y1, r.x2 - by.x2, r.y2 - by.y2}; }

}  // namespace

PageShapes::PageShapes(const PDF::Page& page, uint32_t number, const Viewport& view, double least_width,
                       const std::atomic<bool>* cancel, const PDF::OCG::Context* layers)
    : m_page(number) {
  // Turns pixels into units of the page at the zoom of this moment: a least width of 3 pixels is
  // 1.5 at zoom 2. The strokes keep that width when the view is zoomed later.
  const double zoom = view.For(number).Layout().Zoom();
  // Backwards, as later annotations lie on top of earlier ones; FindAt relies on this order.
  for (uint32_t i = page.GetNumAnnots(); i-- > 0;) {
    if (cancel && *cancel) {
      // A part of the shapes could pass for the whole page, so none are left.
      m_shapes.clear();
      return;
    }
    const Annot annot(page.GetAnnot(i));
    if (annot.IsValid() && !annot.GetFlag(Annot::e_hidden) && annot.GetType() != Annot::e_popup)
      Add(annot, layers, least_width / zoom);
  }
}

void PageShapes::Add(const Annot& annot, const PDF::OCG::Context* layers, double least_width) {
  const Annot::Type type = annot.GetType();
  const bool is_note = type == Annot::e_text;
  AnnotShape shape{.annot = annot.GetSDFObj(),
                   .type = type,
                   .box = annot.GetRect(),
                   .paths = ReadPaths(annot, type),
                   .half_width = std::max(least_width, annot.GetBorderStyle().width) / 2,
                   .is_filled = HasInterior(type) && PDF::Markup(annot).GetInteriorColorCompNum() != 0,
                   .keeps_size = is_note || annot.GetFlag(Annot::e_no_zoom),
                   .stays_upright = is_note || annot.GetFlag(Annot::e_no_rotate),
                   .anchor = annot.GetAnchorPosition(),
                   .shows = IsShown(annot, layers)};
  if (IsTextMark(type)) {
    shape.half_width = 1;
    // Each quad becomes a shape of its own that points to the same annotation, so the gaps between
    // marked lines aren't hit. A mark without quads gives no shape.
    for (const Quad& quad : PDF::TextMarkup(annot).GetQuadPoints()) {
      shape.box = BoxOfMark(quad);
      m_shapes.push_back(shape);
    }
    return;
  }
  if (type == Annot::e_line) {
    const PDF::Line line(annot);
    const Point start = line.GetStartPoint(), end = line.GetEndPoint();
    shape.box = {start.x, start.y, end.x, end.y};
  } else if (type == Annot::e_square) {
    // The border is taken to lie within the box, so the middle of its stroke is half a width
    // inside.
    const double half = shape.half_width;
    shape.inset = {half, half, half, half};
    const PDF::Markup square(annot);
    if (square.GetBorderEffect() == PDF::Markup::e_cloudy) {
      // The line runs through the middle of the cloud, which is taken to be as wide on the other sides.
      const Rect& box = shape.box;
      const Rect content = square.GetContentRect();
      const double left = (content.x1 - box.x1) / 2, low = (content.y1 - box.y1) / 2;
      shape.inset = {left, low, left, low};
      // Widened by the largest of the four, so that the stroke spans the cloud: with content 10
      // within the box on each side, the line runs 5 inside and reaches 5 further both ways.
      shape.half_width += std::max({left, low, (box.x2 - content.x2) / 2, (box.y2 - content.y2) / 2});
    }
  } else if (!HasInterior(type) && !IsOpenLine(type)) {
    shape.half_width = 1;
  }
  m_shapes.push_back(std::move(shape));
}

// Goes through the shapes from the top and keeps the best score. The result points into m_shapes,
// so it lasts only as long as this object.
const AnnotShape* PageShapes::FindAt(const Viewport& view, Point screen, double distance, bool only_shown) const {
  const Point p = view.ScreenToPage(screen, m_page);
  // Scores are divided by the reach, so it must not be 0, even for a distance of 0.
  const double reach = std::max(distance / view.For(m_page).Layout().Zoom(), 1e-6);
  const auto is_link = [](const AnnotShape& shape) { return shape.type == Annot::e_link; };
  const bool has_links = std::ranges::any_of(m_shapes, is_link);
  const AnnotShape* best = nullptr;
  double best_score = 0;
  for (const AnnotShape& shape : m_shapes) {
    if (only_shown && !shape.shows) continue;
    const Rect whole = ShownBox(view, m_page, shape);
    Rect around = whole;
    // The box of a line may run backwards, and Contains is asked about an upright one. This quick
    // test spares distant shapes the costlier distances.
    around.Normalize();
    around.Inflate(reach, reach);
    if (!around.Contains(p.x, p.y)) continue;
    const Rect box = Inset(whole, shape.inset);
    // 1 on the stroke, and less beside it. What lies on top wins, but links are never covered.
    const double score =
        IsInside(shape, box, p) ? 1 : (shape.half_width + reach - DistanceToShape(shape, box, p)) / reach;
    // With half a width of 1.5 and a reach of 6, a distance of 4.5 scores (1.5 + 6 - 4.5) / 6 =
    // 0.5, and one of 7.5 scores 0 and is out. At equal scores the upper shape stays. A link only
    // has to equal the best, which counts as 1 at most, because the middle of a stroke scores
    // more: 7.5 / 6 = 1.25 here.
    if (score <= 0 || (score <= best_score && !(is_link(shape) && score >= std::min(best_score, 1.)))) continue;
    best = &shape;
    best_score = score;
    // A full hit ends the search, so nothing below can take its place. On a page with links only a
    // link ends it, as one may still follow further down.
    if (score >= 1 && (!has_links || is_link(shape))) break;
  }
  return best;
}

Rect GetScreenRect(const Viewport& view, uint32_t page, const Annot& annot) {
  const bool is_note = annot.GetType() == Annot::e_text;
  return Place(view, page, annot.GetRect(), is_note || annot.GetFlag(Annot::e_no_zoom),
               is_note || annot.GetFlag(Annot::e_no_rotate), annot.GetAnchorPosition());
}

namespace {

// A way on the page
struct Way {
  Point from, to;

  bool Crosses(Point a, Point b) const { return SegmentsIntersect(from, to, a, b); }
  template <class Corners>
  bool CrossesRing(const Corners& corners) const {
    // The remainder leads from the last corner back to the first.
    for (size_t i = 0; i < corners.size(); ++i)
      if (Crosses(corners[i], corners[(i + 1) % corners.size()])) return true;
    return false;
  }
  // Both ends are enough, as a box is convex. Ends on the border don't count.
  bool LiesIn(const Rect& r) const {
    const auto is_in = [&r](Point p) { return p.x > r.x1 && p.x < r.x2 && p.y > r.y1 && p.y < r.y2; };
    return is_in(from) && is_in(to);
  }
  // A way that lies wholly within crosses no side, so that is asked separately.
  bool Meets(const Rect& r) const { return CrossesRing(CornersOf(r)) || LiesIn(r); }
};

bool MeetsLine(const Way& way, Point start, Point end, double width) {
  const Point along = end - start;
  const double length = Length(along);
  // Such a line has no direction, and the division below would fail.
  if (length == 0) return false;
  // Across the line and half its width long: for a line along (3, 4) of width 10 it is (-4, 3) *
  // (10 / 2 / 5), which has length 5.
  const Point side = Point{-along.y, along.x} * (width / 2 / length);
  const std::array<Point, 4> band{start + side, end + side, end - side, start - side};
  return way.CrossesRing(band) || (PointInPolygon(band, way.from) && PointInPolygon(band, way.to));
}

bool MeetsSquare(const Way& way, const Rect& box, double width, bool is_filled) {
  const Rect inner(box.x1 + width, box.y1 + width, box.x2 - width, box.y2 - width);
  // The caller has found that the way meets the box, so one that isn't wholly within the inner box
  // touches the border. If the border is wider than half the box, the inner box is inside out,
  // LiesIn is false and each way counts.
  return way.CrossesRing(CornersOf(inner)) || !way.LiesIn(inner) || is_filled;
}

bool MeetsCircle(const Way& way, const Rect& box, double width, bool is_filled) {
  const Point middle{(box.x1 + box.x2) / 2, (box.y1 + box.y2) / 2}, half{(box.x2 - box.x1) / 2, (box.y2 - box.y1) / 2};
  const Point from = way.from - middle, to = way.to - middle;
  const auto is_in = [&](Point p) { return std::hypot(p.x / half.x, p.y / half.y) < 1; };
  // Crossing either edge of the stroke is a hit, the outer one or the one `width` further in,
  // whose half axes stop at 0 when the stroke is wider than they are.
  return SegmentIntersectsEllipse(from, to, half) ||
         SegmentIntersectsEllipse(from, to, {std::max(half.x - width, 0.), std::max(half.y - width, 0.)}) ||
         (is_filled && is_in(from) && is_in(to));
}

// A step that stays within the painted area doesn't touch it: its edge has to be on the way.
bool MeetsPath(const Way& way, const std::vector<Point>& path, double width, bool is_closed, bool is_filled) {
  if (path.empty()) return false;
  // Without a length there would be no steps, and the share i / count below would be 0 / 0.
  if (way.from == way.to) return is_closed && is_filled && PointInPolygon(path, way.from);
  constexpr double kStep = 0.5, kMostSteps = 1000;  // of a point; the rubber is a point wide
  // A way of 3 gives 6 steps and so 7 points. Beyond a length of 500 the number stays at 1000 and
  // the steps grow instead.
  const int count = static_cast<int>(std::min(std::ceil(Length(way.to - way.from) / kStep), kMostSteps));
  bool has_paint = false, has_none = false;
  for (int i = 0; i <= count && !(has_paint && has_none); ++i) {
    const Point p = way.from + (way.to - way.from) * (static_cast<double>(i) / count);
    const bool is_painted =
        DistanceToPath(path, is_closed, p) <= width / 4 + kStep || (is_filled && PointInPolygon(path, p));
    (is_painted ? has_paint : has_none) = true;
  }
  return has_paint && has_none;
}

bool MeetsInk(const Way& way, const std::vector<std::vector<Point>>& paths, double width) {
  // Finds a short way that ends beside a point of the stroke without crossing it.
  const auto is_near = [&](Point p) { return std::min(Length(p - way.from), Length(p - way.to)) <= width / 2; };
  for (const std::vector<Point>& path : paths)
    for (size_t i = 1; i < path.size(); ++i)
      if (way.Crosses(path[i - 1], path[i]) || is_near(path[i - 1]) || is_near(path[i])) return true;
  return false;
}

bool Meets(const Way& way, const Annot& annot, const Rect& box) {
  const Annot::Type type = annot.GetType();
  const double width = annot.GetBorderStyle().width;
  const bool is_filled = HasInterior(type) && PDF::Markup(annot).GetInteriorColorCompNum() != 0;
  if (IsTextMark(type)) {
    return std::ranges::any_of(PDF::TextMarkup(annot).GetQuadPoints(),
                               [&](const Quad& quad) { return way.Meets(BoxOfMark(quad)); });
  }
  switch (type) {
    case Annot::e_text:
    case Annot::e_free_text:
    case Annot::e_stamp:
    case Annot::e_caret:
      // Their box is all that counts, and the caller has tested it.
      return true;
    case Annot::e_line:
      return MeetsLine(way, PDF::Line(annot).GetStartPoint(), PDF::Line(annot).GetEndPoint(), width);
    case Annot::e_square:
      return MeetsSquare(way, box, width, is_filled);
    case Annot::e_circle:
      return MeetsCircle(way, box, width, is_filled);
    case Annot::e_polygon:
    case Annot::e_polyline:
      return MeetsPath(way, PDF::PolyLine(annot).GetVertices(), width, type == Annot::e_polygon, is_filled);
    case Annot::e_ink:
      return MeetsInk(way, ReadPaths(annot, type), width);
    default:
      return false;
  }
}

}  // namespace

std::vector<SDF::Obj*> FindAnnotsAlong(const PDF::Page& page, const Viewport& view, uint32_t number, Point from,
                                       Point to, const PDF::OCG::Context* layers) {
  const Way way{view.ScreenToPage(from, number), view.ScreenToPage(to, number)};
  const Matrix2D to_page = view.GetPageMatrix(number).Inverse();
  std::vector<SDF::Obj*> found;
  for (uint32_t i = 0; i < page.GetNumAnnots(); ++i) {
    const Annot annot(page.GetAnnot(i));
    if (!annot.IsValid() || annot.GetFlag(Annot::e_hidden) || annot.GetType() == Annot::e_popup ||
        !IsShown(annot, layers)) {
      continue;
    }
    // Goes by way of the screen, so that annotations that keep their size or stay upright are met
    // where they are seen.
    Rect box = GetScreenRect(view, number, annot).Transform(to_page);
    box.Normalize();
    // The box comes first: it is quick, and Meets relies on it for squares and for the types that
    // are hit anywhere. What is found is in the order of the page, the lowest first.
    if (way.Meets(box) && Meets(way, annot, box)) found.push_back(annot.GetSDFObj());
  }
  return found;
}

}  // namespace qox::View
