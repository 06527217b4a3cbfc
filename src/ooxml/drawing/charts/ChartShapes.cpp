/*
 * Draws the shapes that a chart keeps in a related part of its own. The link in the chart space
 * leads to that part, and each relative anchor in it gives two corners as shares of the canvas.
 * DrawChartShapes turns these into an area and draws what the anchor holds there, unless a turned
 * shape brings its own place. A chart without such a link or part adds nothing.
 */
#include "ooxml/drawing/charts/ChartShapes.h"

#include "base/values/Point.h"
#include "io/schema/office/c.h"
#include "io/schema/office/cdr.h"
#include "ooxml/drawing/objects/CanvasBuilder.h"
#include "ooxml/values/Lengths.h"

namespace qox::OOXML {

namespace {

namespace c = XML::c;
namespace cdr = XML::cdr;
using XML::Node;

// A corner as parts of the chart's width and height
Point ReadCorner(const Node* corner) {
  Point place;
  const auto read = [corner](XML::Name name, double& share) {
    const Node* text = Descend(corner, name);
    if (text) text->Text().ParseDouble(&share);
  };
  read(cdr::el::x, place.x);
  read(cdr::el::y, place.y);
  return place;
}

}  // namespace

void DrawChartShapes(const Node& chart_space, const opc::Part& chart, const iDrawingHost& host, Layout::Canvas& into) {
  const Node* link = chart_space.Child(c::el::userShapes);
  opc::Part* part = link ? chart.Related(link->Get(c::RelId::r_id).value_or(StringRef())) : nullptr;
  const Node* shapes = part ? part->Content().Root().Child(c::el::userShapes) : nullptr;
  if (!shapes) return;
  const auto to_units = [](double share, Layout::Unit whole) {
    return Layout::ToUnits({share * Layout::ToPoints(whole)});
  };
  for (XML::Walk walk(*shapes); const Node* anchor = walk.Next();) {
    if (anchor->GetName() != cdr::el::relSizeAnchor) continue;
    const Point begin = ReadCorner(anchor->Child(cdr::el::from)), size = ReadCorner(anchor->Child(cdr::el::to)) - begin;
    // Corners at 0.25 and 0.75 of the width make an area that begins a quarter of the way across
    // and is half as wide as the canvas.
    const Layout::Area area{to_units(begin.x, into.size.x), to_units(begin.y, into.size.y),
                            to_units(size.x, into.size.x), to_units(size.y, into.size.y)};
    for (XML::Walk content(*anchor); const Node* child = content.Next();) {
      std::optional<DrawingObject> object = ReadDrawingObject(*child, *part);
      // The corners are children of the anchor too; whatever yields no object is passed over.
      if (!object) continue;
      constexpr int32_t kTextSize = 1100;
      object->text_size = kTextSize;
      // The corners are those of what is seen. Turned shapes say themselves where they stand before that.
      const FlowTransformation own = object->look.transformation;
      const bool has_place = own.rotation && own.offset && own.size;
      DrawObject(std::move(*object),
                 has_place ? Layout::Area{ToUnits(own.offset->x), ToUnits(own.offset->y), ToUnits(own.size->x),
                                          ToUnits(own.size->y)}
                           : area,
                 host, into);
    }
  }
}

}  // namespace qox::OOXML
