/*
 * Turns the canvases, paths and glyphs of XPS markup into PDF drawing operators. DrawElement finds
 * the kind in a table and keeps a failure to that element; DrawInArea settles resources, matrix,
 * opacity and clip; DrawContent decides whether a group is needed, and the kind's own function
 * draws. For a canvas that is DrawElements, so the chain begins again for its children. The
 * XpsPlace is copied and changed on the way down, while one XpsRun is shared by all.
 */
#include "convert/xps/paths/XpsElements.h"

#include "convert/paint/PagePaint.h"
#include "convert/xps/package/XpsValues.h"
#include "convert/xps/paths/XpsGeometry.h"
#include "convert/xps/paths/XpsPen.h"
#include "convert/xps/paths/XpsShape.h"
#include "convert/xps/text/GlyphText.h"
#include "io/schema/office/xps.h"

namespace qox::XPS {
namespace {

namespace xps = XML::xps;
using XML::Node;

constexpr int kMostLevels = 400;  // of elements within elements: each takes its part of the thread's stack

double GetScale(const Matrix2D& m) { return std::sqrt(std::abs(m.m_a * m.m_d - m.m_b * m.m_c)); }

void FillPath(const XpsGeometry& geometry, const XpsPaint& paint, const XpsPlace& place) {
  const PathStorage& path = geometry.GetFill();
  if (paint.opacity <= 0 || path.IsEmpty()) return;
  XpsShape shape{geometry.is_winding ? XpsShape::winding : XpsShape::even_odd, {}};
  AppendPath(shape.operators, path, place.matrix, place.out.GetDecimals());
  PaintShape(place.out, shape, paint);
}

void FillOutline(const PathStorage& path, const XpsPen& pen, const XpsPaint& paint, const XpsPlace& place) {
  // The outline is made in the units of the path and placed afterwards. With the winding rule,
  // parts that overlap where a line crosses itself don't cancel out.
  XpsShape shape{XpsShape::winding, {}};
  AppendPath(shape.operators, GetOutline(path, pen, GetScale(place.matrix)), place.matrix, place.out.GetDecimals());
  PaintShape(place.out, shape, paint);
}

// In a space where lines are wider in one direction, the path has its places there.
void StrokeInOwnSpace(const PathStorage& path, const XpsPen& pen, const XpsPaint& paint, const XpsPlace& place) {
  const XpsOutput::Group group(place.out);
  std::string matrix;
  AppendMatrix(matrix, place.matrix, place.out.GetDecimals());
  XpsShape shape{XpsShape::stroke, {}};
  // The matrix may enlarge what is written here and its rounding too; two more decimals make up
  // for a factor of 100.
  AppendPath(shape.operators, path, {}, place.out.GetDecimals() + 2);
  // PDF allows no cm once a path has begun, so matrix and pen come first. The pen is written at
  // scale 1 because the matrix widens it.
  shape.operators = matrix + "cm\n" + GetOperators(pen, 1) + shape.operators;
  PaintShape(place.out, shape, paint);
}

void StrokePath(const Node& element, const PathStorage& path, const XpsPaint& paint, const XpsPlace& place) {
  if (paint.opacity <= 0 || path.IsEmpty()) return;
  const XpsPen pen = ReadPen(element, path);
  if (!pen.IsVisible()) return;
  if (pen.NeedsOutline() || paint.picture) return FillOutline(path, pen, paint, place);
  const std::optional<double> scale = PDF::GetEvenScale(place.matrix);
  if (!scale) return StrokeInOwnSpace(path, pen, paint, place);
  // The points below are already in the space of the output, so the pen has to be scaled to match.
  place.out.SetPen(GetOperators(pen, *scale));
  XpsShape shape{XpsShape::stroke, {}};
  AppendPath(shape.operators, path, place.matrix, place.out.GetDecimals());
  PaintShape(place.out, shape, paint);
}

void DrawPath(const Node& path, const XpsPlace& place, XpsRun& run) {
  const XpsProperty data = GetProperty(path, xps::Path::Data, {xps::el::Path_Data}, *place.resources);
  if (!data) return;
  const XpsGeometry geometry = ReadGeometry(data);
  if (geometry.all.IsEmpty()) return;
  // Comes before the search for paint, so that a path without fill or stroke still gives its link
  // an area.
  if (place.out.IsOnPage() && run.navigation.IsInArea()) run.navigation.Cover(GetBounds(geometry.all, place.matrix));
  if (const auto fill = GetProperty(path, xps::Path::Fill, {xps::el::Path_Fill}, *place.resources))
    FillPath(geometry, MakePaint(fill, place, run), place);
  if (const auto stroke = GetProperty(path, xps::Path::Stroke, {xps::el::Path_Stroke}, *place.resources))
    StrokePath(path, geometry.GetStroke(), MakePaint(stroke, place, run), place);
}

void DrawGlyphs(const Node& glyphs, const XpsPlace& place, XpsRun& run) {
  const GlyphText text = MakeGlyphText(glyphs, place, run);
  if (text.shape.operators.empty()) return;
  if (place.out.IsOnPage() && run.navigation.IsInArea()) run.navigation.Cover(text.bounds);
  const auto fill = GetProperty(glyphs, xps::Glyphs::Fill, {xps::el::Glyphs_Fill}, *place.resources);
  PaintShape(place.out, text.shape, MakePaint(fill, place, run));
}

// Attributes such as Clip are called alike in all three elements, so the functions below read them
// by the names of Canvas. The property elements differ, as in Path.Clip, and need a column each.
struct ElementKind {
  XML::Name name, transform, clip, mask;
  void (*draw)(const Node&, const XpsPlace&, XpsRun&);
};
constexpr ElementKind kKinds[] = {
    {xps::el::Canvas, xps::el::Canvas_RenderTransform, xps::el::Canvas_Clip, xps::el::Canvas_OpacityMask, DrawElements},
    {xps::el::Path, xps::el::Path_RenderTransform, xps::el::Path_Clip, xps::el::Path_OpacityMask, DrawPath},
    {xps::el::Glyphs, xps::el::Glyphs_RenderTransform, xps::el::Glyphs_Clip, xps::el::Glyphs_OpacityMask, DrawGlyphs}};

// What is translucent as a whole, while its parts cover each other
bool HasSeveralParts(const Node& element) {
  // A canvas counts as several parts without a look at its children, and glyphs as one. In a path
  // with both fill and stroke, the inner half of the stroke lies on the fill, which would show
  // through.
  if (element.GetName() != xps::el::Path) return element.GetName() == xps::el::Canvas;
  return (element.Get(xps::Path::Fill) || element.Child(xps::el::Path_Fill)) &&
         (element.Get(xps::Path::Stroke) || element.Child(xps::el::Path_Stroke));
}

// True lets GetClip leave the clip out. False costs at most a needless clip, so paths longer than
// a move, four lines and a close get it unexamined.
bool CoversArea(const PathStorage& path, const Matrix2D& matrix, const Rect& area) {
  constexpr double kFreedom = 0.01;
  if (path.Items().size() > 6) return false;
  const Rect box = GetBounds(path, matrix);
  if (box.x1 > area.x1 + kFreedom || box.y1 > area.y1 + kFreedom || box.x2 < area.x2 - kFreedom ||
      box.y2 < area.y2 - kFreedom)
    return false;
  int corners = 0;
  for (const PathStorage::Item& item : path.Items()) {
    if (!IsVertex(item.command)) continue;
    double x = item.x, y = item.y;
    matrix.Mult(&x, &y);
    const bool is_corner = (x == box.x1 || x == box.x2) && (y == box.y1 || y == box.y2);
    // A curve may end at a corner and still cut into the area on its way.
    if (!is_corner || item.command == VertexCommand::cubic_to) return false;
    ++corners;
  }
  return corners >= 4;
}

// The path to clip to; empty when that would change nothing.
std::string GetClip(const Node& element, const ElementKind& kind, const XpsPlace& place) {
  const XpsProperty property = GetProperty(element, xps::Canvas::Clip, {kind.clip}, *place.resources);
  if (!property) return {};
  const XpsGeometry geometry = ReadGeometry(property);
  if (geometry.all.IsEmpty() || CoversArea(geometry.all, place.matrix, place.out.GetArea())) return {};
  std::string clip;
  AppendPath(clip, geometry.GetFill(), place.matrix, place.out.GetDecimals());
  // The n ends the path without painting it; W* clips by the even-odd rule.
  return clip + (geometry.is_winding ? "W n\n" : "W* n\n");
}

// Drawn as a whole, then shown through the mask. Where there is one, the opacity gets a group of its own in it: some
// readers count it twice when both are set together.
[[gnu::noinline]] void DrawAsGroup(const Node& element, const ElementKind& kind, const XpsPlace& place,
                                   const XpsMask& mask, XpsRun& run) {
  XpsOutput& out = place.out;
  auto form = out.MakeInner();
  // Starts again at opacity 1, since the finished form gets the opacity below and would otherwise
  // have it twice.
  kind.draw(element, {*form, place.matrix, place.resources, 1, place.level}, run);
  // Adds what the form has counted to the output around it, so that nested forms sum up.
  out.AddWeight(form->GetWeight());
  const double opacity = place.opacity * mask.opacity;
  if (mask.mask && opacity < 1) {
    auto whole = out.MakeInner();
    whole->SetOpacity(opacity);
    whole->Draw(form->FinishForm(), {});
    form = std::move(whole);
  }
  const XpsOutput::Group group(out);
  mask.mask ? out.SetMask(*mask.mask) : out.SetOpacity(opacity);
  out.Draw(form->FinishForm(), {});
}

void DrawContent(const Node& element, const ElementKind& kind, const XpsPlace& place, XpsRun& run) {
  const XpsMask mask =
      MakeMask(GetProperty(element, xps::Canvas::OpacityMask, {kind.mask}, *place.resources), place, run);
  const double opacity = place.opacity * mask.opacity;
  // A single part takes the opacity in its own paint, which saves the group.
  if (mask.mask || (opacity < 1 && HasSeveralParts(element))) return DrawAsGroup(element, kind, place, mask, run);
  XpsPlace inner = place;
  inner.opacity = opacity;
  kind.draw(element, inner, run);
}

void DrawInArea(const Node& element, const ElementKind& kind, const XpsPlace& around, XpsRun& run) {
  QOX_REQUIRE(around.level < kMostLevels, "Elements nest too deep");
  if (!around.out.IsOnPage()) around.out.AddWeight(1);
  const XpsNavigation::Area area(run.navigation, element, around.out.IsOnPage());
  XpsPlace place = around;
  ++place.level;
  std::optional<XpsResources> own;  // also for what the canvas itself names
  if (const Node* const property = element.Child(xps::el::Canvas_Resources)) {
    // The resources have to outlive the drawing below, because the place points to them; hence the
    // variable outside this block.
    own.emplace(around.resources->GetPart(), around.resources);
    own->ReadProperty(*property, run.package);
    place.resources = &*own;
  }
  // The element's own transform applies first, then those around it. The clip is read later and
  // lies in the new space: under 2,0,0,1, one 100 wide covers 200.
  place.matrix = place.matrix * GetTransform(element, xps::Canvas::RenderTransform, {kind.transform}, *place.resources);
  place.opacity *= std::clamp(ReadNumber(element.Get(xps::Canvas::Opacity), 1), 0., 1.);
  const std::string clip = GetClip(element, kind, place);
  if (clip.empty()) return DrawContent(element, kind, place, run);
  // Ends with this function, and the clip with it, so the next element is drawn without it.
  const XpsOutput::Group group(place.out);
  place.out.Write(clip);
  DrawContent(element, kind, place, run);
}

}  // namespace

void DrawElement(const Node& element, const XpsPlace& place, XpsRun& run) {
  // Property elements such as Canvas.Resources come along as children too, and are passed over
  // here like unknown ones.
  const auto* const kind = std::ranges::find(kKinds, element.GetName(), &ElementKind::name);
  if (kind == std::end(kKinds)) return;
  run.info.Check();
  try {
    DrawInArea(element, *kind, place, run);
  } catch (const Common::BadAllocException&) {
    throw;
  } catch (const Common::Exception& error) {
    // Groups and link areas opened within the element are local objects, closed before this point,
    // so the next element starts from the state around it.
    run.info.Warn("An element of a page is missing: " + error.GetMessage());
  }
}

void DrawElements(const Node& parent, const XpsPlace& place, XpsRun& run) {
  for (XML::Walk walk(parent); const Node* element = walk.Next();) DrawElement(*element, place, run);
}

}  // namespace qox::XPS
