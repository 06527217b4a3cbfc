/*
 * Keeps the corners of polylines and polygons as a flat list of numbers and draws both from it.
 * Drawing reads the corners, builds one path, gathers a box from /Rect, the corners and the ink,
 * and installs the appearance with that box at the end, when all is written. With fewer than two
 * corners nothing is drawn or installed, so a new annotation needs another vertex first. Resizing
 * maps the corners from the old rectangle to the new one and leaves the drawing to a later
 * refresh.
 */
#include "annots/shapes/PolyLine.h"

#include "annots/PointArray.h"
#include "annots/shapes/Cloud.h"
#include "annots/shapes/LineEndings.h"
#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr char kVertices[] = "Vertices";
// In the order of IntentType, whose values are the indices of this table.
constexpr const char* kIntents[] = {"PolygonCloud", "PolyLineDimension", "PolygonDimension", "Unknown"};

// Needs at least one point, and leaves the chain open: a polygon closes it afterwards.
Element& CreateChain(const std::vector<Point>& points, ElementBuilder& builder) {
  builder.PathBegin();
  builder.Path().MoveTo(points[0].x, points[0].y);
  for (size_t i = 1; i < points.size(); ++i) builder.Path().LineTo(points[i].x, points[i].y);
  return builder.PathEnd();
}

void JoinInk(Rect& box, const Element& path) {
  if (Rect ink; path.GetBBox(ink)) Join(box, ink);
}

// The annotation's rectangle, grown around its corners.
Rect GetBox(const Annot& annot, const std::vector<Point>& points) {
  const Rect corners = BoxAround(points);
  // Without /Rect there is nothing to grow, so the corners alone give the box.
  if (!SDF::FindArray(annot.GetSDFObj(), N::Rect)) return corners;
  Rect box = annot.GetRect();
  Join(box, corners);
  return box;
}

}  // namespace

PolyLine PolyLine::Create(SDF::Document& doc, const Rect& rect) {
  PolyLine line(Annot::Create(doc, e_polyline, rect).GetSDFObj());
  line.SetVertex(0, {rect.x1, rect.y1});
  line.SetColor(ColorPt(1, 0, 0));
  return line;
}

PolyLine PolyLine::CreatePolygon(SDF::Document& doc, const Rect& rect) {
  PolyLine polygon(Annot::Create(doc, e_polygon, rect).GetSDFObj());
  polygon.SetVertex(0, {(rect.x1 + rect.x2) / 2, (rect.y1 + rect.y2) / 2});
  polygon.SetColor(ColorPt(1, 0, 0));
  return polygon;
}

uint32_t PolyLine::GetVertexCount() const {
  const Obj* const numbers = SDF::FindArray(&Dict(), kVertices);
  // A number without a partner doesn't count: five numbers make two vertices.
  return numbers ? static_cast<uint32_t>(numbers->Size() / 2) : 0;
}

Point PolyLine::GetVertex(uint32_t index) const {
  const Obj* const numbers = SDF::FindArray(&Dict(), kVertices);
  // Widened before it is doubled, so that with a size_t of 64 bits a large index can't wrap around
  // to a small one.
  const size_t place = size_t{index} * 2;
  QOX_REQUIRE(numbers && place + 1 < numbers->Size(), "PolyLine::GetVertex(): vertex index out of bounds.");
  return {numbers->GetAt(place)->GetNumber(), numbers->GetAt(place + 1)->GetNumber()};
}

void PolyLine::SetVertex(uint32_t index, Point point) {
  PutPoint(SDF::GetOrCreateArray(Dict(), kVertices), index, point);
  IncludeRect({point.x, point.y, point.x, point.y});
}

std::vector<Point> PolyLine::GetVertices() const { return ReadPoints(Dict().FindObj(kVertices)); }

PolyLine::IntentType PolyLine::GetIntentName() const {
  const Obj* const intent = Dict().FindObj(N::IT);
  // The last name isn't compared, as "Unknown", a name outside the table and a missing /IT all end
  // in e_unknown_intent.
  for (uint32_t i = 0; intent && i < e_unknown_intent; ++i)
    if (StringRef(intent->GetName()) == kIntents[i]) return IntentType(i);
  return e_unknown_intent;
}
void PolyLine::SetIntentName(IntentType intent) {
  // A value beyond the enum is written as "Unknown" instead of reading past the table.
  Dict().PutName(N::IT, kIntents[std::min<uint32_t>(intent, e_unknown_intent)]);
}

void RefreshPolyLine(Annot annot, const RefreshOptions& options) {
  const PolyLine line(annot.GetSDFObj());
  const std::vector<Point> points = line.GetVertices();
  if (points.size() < 2) return;
  AppearanceStream appearance(annot, options);
  ShapePaint paint(line, appearance);
  Element& chain = CreateChain(points, appearance.builder);
  Rect box = GetBox(line, points);
  // Set before JoinInk() measures the path, although Draw() sets it again.
  chain.SetPathStroke(true);
  JoinInk(box, chain);
  paint.Draw(chain, true, false);
  const size_t last = points.size() - 1;
  // Each ending points away from its neighbour: with [10 10 50 90 90 10] the first one sits at 10
  // 10 and comes from 50 90.
  Join(box, DrawLineEnding(points[1], points[0], line.GetStartStyle(), paint, appearance.builder));
  Join(box, DrawLineEnding(points[last - 1], points[last], line.GetEndStyle(), paint, appearance.builder));
  appearance.Install(box, box);
}

void RefreshPolygon(Annot annot, const RefreshOptions& options) {
  const PolyLine polygon(annot.GetSDFObj());
  const std::vector<Point> points = polygon.GetVertices();
  if (points.size() < 2) return;
  AppearanceStream appearance(annot, options);
  ShapePaint paint(polygon, appearance);
  const bool is_cloudy = polygon.GetBorderEffect() == Markup::e_cloudy;
  if (is_cloudy) {
    // Join 1 is the round one in PDF, so the corners of the cloud get no miters.
    appearance.builder.Path().State().SetLineJoin(1);
    appearance.builder.PathBegin();
    AppendCloud(polygon, points, appearance.builder);
  } else {
    CreateChain(points, appearance.builder);
  }
  appearance.builder.Path().ClosePath();
  Element& outline = appearance.builder.PathEnd();
  Rect box = GetBox(polygon, points);
  outline.SetPathStroke(paint.HasStroke());
  outline.SetPathFill(true);
  JoinInk(box, outline);
  // Writes nothing when there is neither a border nor an interior, but the box is installed all
  // the same.
  paint.Draw(outline);
  appearance.Install(box, box);
}

// The corners move with the inner side of the border.
void ResizePolyLine(Annot annot, const Rect& rect) {
  PolyLine line(annot.GetSDFObj());
  const std::vector<Point> points = line.GetVertices();
  if (points.empty()) return;
  BorderStyle border = line.GetBorderStyle();
  // A border of 12 in a rectangle 10 wide would leave no inner side to map the corners to, so the
  // annotation loses its border.
  if (rect.x2 - rect.x1 <= border.width || rect.y2 - rect.y1 <= border.width) {
    border.width = 0;
    line.SetBorderStyle(border);
  }
  // The old rectangle has to be read before SetRect() replaces it.
  const Rect old = InsideOf(line.GetRect(), border.width), inner = InsideOf(rect, border.width);
  // Comes before the vertices, since SetVertex() also passes its point to IncludeRect().
  line.SetRect(rect);
  for (uint32_t i = 0; i < points.size(); ++i) line.SetVertex(i, MovePoint(points[i], old, inner));
}

}  // namespace qox::PDF
