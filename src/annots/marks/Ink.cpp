/*
 * Reads, edits and draws strokes that are kept as arrays of numbers in the annotation's
 * dictionary. The getters look the list up anew and take a missing one as empty, while SetPoint
 * creates what it needs. Refreshing turns each stroke into a path, straight or smoothed, and sizes
 * the appearance by the boxes of these paths. Resizing maps each point from the inside of the old
 * rectangle to that of the new one. Erasing is left to EraseInk, which works on the stored list
 * or, for whole strokes, on copies.
 */
#include "annots/marks/Ink.h"

#include "annots/PointArray.h"
#include "annots/marks/InkEraser.h"
#include "annots/shapes/ShapePaint.h"
#include "base/core/Exception.h"
#include "graphics/vector/MidpointCubicSmoother.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr char kInkList[] = "InkList", kSmoothing[] = "__smooth_with_bezier_curve", kHighlighter[] = "InkHighlight";
constexpr char kThickness[] = "Kavello_Pressure_Thickness";

// A single point is a stroke that is hardly longer than its round ends.
std::vector<Point> AppendStroke(const std::vector<Point>& points, bool smooth, ElementBuilderImpl& path) {
  // There must be at least one point, since the first is read unchecked; RefreshInk skips empty
  // strokes.
  if (points.size() == 1) {
    constexpr double kHalf = 0.001;
    path.MoveTo(points[0].x, points[0].y - kHalf);
    path.LineTo(points[0].x, points[0].y + kHalf);
    return points;
  }
  path.MoveTo(points[0].x, points[0].y);
  if (!smooth) {
    for (size_t i = 1; i < points.size(); ++i) path.LineTo(points[i].x, points[i].y);
    return points;
  }
  MidpointCubicSmoother smoother;
  for (const Point point : points) smoother.AddPoint(point);
  const std::vector<Point>& curve = smoother.GetCurve();
  // The path already stands at curve[0]. Each further piece takes three points, two controls and
  // an end, so seven points give two pieces, starting at 1 and 4.
  for (size_t i = 1; i + 2 < curve.size(); i += 3)
    path.CurveTo(curve[i].x, curve[i].y, curve[i + 1].x, curve[i + 1].y, curve[i + 2].x, curve[i + 2].y);
  // The controls are returned as well: a Bézier curve stays within the hull of its control points,
  // so a box around them all holds the curve.
  return curve;
}

}  // namespace

Ink Ink::Create(SDF::Document& doc, const Rect& rect) {
  Ink ink(Annot::Create(doc, e_ink, rect));
  ink.SetColor(ColorPt(1, 0, 0));
  ink.Dict().PutArray(kInkList);
  return ink;
}

uint32_t Ink::GetPathCount() const {
  const Obj* const list = SDF::FindArray(&Dict(), kInkList);
  return list ? static_cast<uint32_t>(list->Size()) : 0;
}

Obj* Ink::FindPath(uint32_t path) const {
  const Obj* const list = SDF::FindArray(&Dict(), kInkList);
  Obj* const numbers = list && path < list->Size() ? list->GetAt(path) : nullptr;
  return numbers && numbers->IsArray() ? numbers : nullptr;
}

uint32_t Ink::GetPointCount(uint32_t path) const {
  const Obj* const numbers = FindPath(path);
  return numbers ? static_cast<uint32_t>(numbers->Size() / 2) : 0;
}

Point Ink::GetPoint(uint32_t path, uint32_t index) const {
  // A path that doesn't exist has no points, so whatever passes this check also has an array to
  // read from.
  if (index >= GetPointCount(path)) return {};
  const Obj& numbers = *FindPath(path);
  return {numbers.GetAt(size_t{index} * 2)->GetNumber(), numbers.GetAt(size_t{index} * 2 + 1)->GetNumber()};
}

std::vector<Point> Ink::GetPath(uint32_t path) const { return ReadPoints(FindPath(path)); }

void Ink::SetPoint(uint32_t path, uint32_t index, Point point) {
  constexpr uint32_t kMost = 1000000;
  // Missing strokes and points are filled in one by one below, so without a limit a stray index
  // could use up the memory.
  QOX_REQUIRE(path <= kMost && index <= kMost, "The index is too large");
  Obj& list = SDF::GetOrCreateArray(Dict(), kInkList);
  while (list.Size() <= path) list.PushBackArray();
  Obj* const numbers = list.GetAt(path)->IsArray() ? list.GetAt(path) : list.InsertArray(path);
  PutPoint(*numbers, index, point);
  // A rectangle without size stands for the point itself.
  IncludeRect({point.x, point.y, point.x, point.y});
}

bool Ink::GetSmoothing() const {
  const Obj* const smoothing = SDF::FindLive(SDF::FindDict(&Dict(), N::MK), kSmoothing);
  // Only a stored false turns smoothing off; a missing entry or one of another type counts as on.
  return !smoothing || !smoothing->IsBool() || smoothing->GetBool();
}
void Ink::SetSmoothing(bool on) { SDF::GetOrCreateDict(Dict(), N::MK).PutBool(kSmoothing, on); }

bool Ink::GetHighlightIntent() const { return SDF::HasName(&Dict(), N::IT, kHighlighter); }
void Ink::SetHighlightIntent(bool on) {
  if (on)
    Dict().PutName(N::IT, kHighlighter);
  else
    Dict().Erase(N::IT);
}

BlendMode Ink::GetBlendMode() const {
  const Obj* const mode = SDF::FindName(SDF::FindDict(&Dict(), N::MK), N::BM);
  return mode ? GetBlendModeFromName(mode->GetName()) : BlendMode::normal;
}
void Ink::SetBlendMode(BlendMode mode) { SDF::GetOrCreateDict(Dict(), N::MK).PutName(N::BM, GetBlendModeName(mode)); }

bool Ink::Erase(Point from, Point to, double width) {
  Obj* const list = SDF::FindArray(&Dict(), kInkList);
  return list && EraseInk(*list, SDF::FindArray(&Dict(), kThickness), from, to, width);
}

bool Ink::ErasePaths(Point from, Point to, double width) {
  SDF::Obj* const list = SDF::FindArray(&Dict(), kInkList);
  SDF::Obj* thickness = SDF::FindArray(&Dict(), kThickness);
  // Thickness belongs to a stroke by its index. With three strokes and two thickness arrays nobody
  // can tell which is which, so they are left alone.
  if (list && thickness && thickness->Size() != list->Size()) thickness = nullptr;
  bool is_changed = false;
  // Goes backwards, because erasing an entry shifts those behind it, and these have been dealt
  // with already.
  for (size_t i = list ? list->Size() : 0; i-- > 0;) {
    SDF::Array alone;  // a copy shows whether the rubber touches it
    alone.PushBack(list->GetAt(i)->GetDirect()->Clone());
    if (!EraseInk(alone, nullptr, from, to, width)) continue;
    list->EraseAt(i);
    if (thickness) thickness->EraseAt(i);
    is_changed = true;
  }
  return is_changed;
}

void RefreshInk(Annot annot, const RefreshOptions& options) {
  const Ink ink(annot);
  // Leaves before an appearance is begun, so an annotation without a list keeps the one it has.
  if (!SDF::FindArray(annot.GetSDFObj(), kInkList)) return;
  AppearanceStream appearance(annot, options);
  ShapePaint paint(ink, appearance);
  GState& state = appearance.builder.Path().State();
  state.SetLineCap(1);
  state.SetLineJoin(1);
  if (ink.GetHighlightIntent() || ink.GetBlendMode() == BlendMode::multiply) state.SetBlendMode(BlendMode::multiply);
  // The number of colour components serves as a yes or no: without any, the strokes aren't drawn
  // in colour.
  const bool smooth = ink.GetSmoothing(), has_color = ink.GetColorCompNum();
  std::vector<Point> corners;
  for (uint32_t i = 0; i < ink.GetPathCount(); ++i) {
    const std::vector<Point> points = ink.GetPath(i);
    if (points.empty()) continue;
    appearance.builder.PathBegin();
    const Rect box = BoxAround(AppendStroke(points, smooth, appearance.builder.Path()));
    // Two opposite corners for each stroke are enough to find the box around all of them later.
    corners.insert(corners.end(), {{box.x1, box.y1}, {box.x2, box.y2}});
    paint.Draw(appearance.builder.PathEnd(), has_color, false);
  }
  Rect box = corners.empty() ? ink.GetRect() : BoxAround(corners);
  // Half of the line's width lies beyond the path on either side, and the box has to hold it.
  if (!corners.empty()) box.Inflate(paint.Border().width / 2, paint.Border().width / 2);
  appearance.Install(box, box);
}

// The points move with the inner side of the border.
void ResizeInk(Annot annot, const Rect& rect) {
  Ink ink(annot);
  BorderStyle border = ink.GetBorderStyle();
  const Rect before = ink.GetRect();
  // A border of 2 in a rectangle 2 wide would leave no room for the points, so the border is given
  // up instead.
  if (rect.x2 - rect.x1 <= border.width || rect.y2 - rect.y1 <= border.width) {
    border.width = 0;
    ink.SetBorderStyle(border);
  }
  const Rect old = InsideOf(before, border.width), inner = InsideOf(rect, border.width);
  // Both inner rectangles are worked out before this, since the old one can't be had once the
  // annotation has its new size.
  ResizeMarkup(annot, rect);
  for (uint32_t path = 0; path < ink.GetPathCount(); ++path) {
    // These are copies, so each point is mapped from its old place even while the array changes.
    const std::vector<Point> points = ink.GetPath(path);
    for (uint32_t i = 0; i < points.size(); ++i) ink.SetPoint(path, i, MovePoint(points[i], old, inner));
  }
}

}  // namespace qox::PDF
