/*
 * Turns the fill, outline and style of an object into a shape that can be painted. FindFillOf
 * chooses the fill first, and its result goes into MakeLook together with the size. The colours
 * travel with the fill, and the placeholder in them stands for the colour that a style reference
 * gives to theme entries. MakeLook paints the fill, then the line, then the solid, whose contour
 * is compared with the finished line.
 */
#include "ooxml/drawing/objects/ShapeLook.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "ooxml/drawing/paint/FlowTheme.h"
#include "ooxml/drawing/paint/PatternPicture.h"
#include "ooxml/drawing/pictures/PictureFill.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;
using Layout::Area;
using Layout::Gradient;
using Layout::Shape;

constexpr XML::Emu kUsualLine = 9525;

// Works on a copy, so the placeholder holds for one reference only. The reference's own colour is
// resolved while the old placeholder is still in place.
ColorContext WithPlaceholder(ColorContext colors, const FlowStyleReference& reference) {
  if (reference.color) colors.placeholder = Resolve(*reference.color, colors);
  return colors;
}

std::shared_ptr<const Gradient> MakeGradient(const FlowGradientFillProperties& fill, const ColorContext& colors,
                                             const FlowTransformation& place, Area area) {
  std::vector<Gradient::Stop> stops;
  for (const FlowGradientStop& stop : fill.stops) stops.push_back({stop.position, Resolve(stop.color, colors)});
  // The shape's matrix turns the gradient, too. One that should stay as it is on the page gets an
  // angle that makes up for this beforehand.
  const double angle = fill.turns_with_shape ? fill.angle : place.FindAngleInside(fill.angle);
  return std::make_shared<const Gradient>(Gradient::CreateGradientFromBox(
      angle, area, fill.is_radial ? Gradient::Type::radial : Gradient::Type::linear, std::move(stops)));
}

void FillWith(const FlowPatternFillProperties& pattern, const ColorContext& colors, Area area, Shape& shape) {
  const PatternTile tile = BuildPatternImage(pattern, colors);
  // Without an image of the tile, one colour mixed from the pattern has to do.
  if (!tile.source) {
    shape.fill = GetBlendedColor(pattern, colors);
    return;
  }
  // The tile begins at the corner of the area, and the two extra ones cover what the division
  // leaves over: a width of 100 with tiles of 30 gives 3 + 2 = 5 across.
  shape.picture = std::make_shared<const Layout::Picture>(
      Layout::Picture{.source = tile.source,
                      .area = {area.x, area.y, tile.size.x, tile.size.y},
                      .tiles_across = area.width / tile.size.x + 2,  // a single one would be no pattern
                      .tiles_down = area.height / tile.size.y + 2});
}

void FillWith(const PaintedFill& paint, const FlowTransformation& place, Area area, Shape& shape) {
  if (!paint.fill) return;
  // The plain colour is set first and stays below a gradient, and also where a picture can't be
  // made.
  shape.fill = GetPlainColor(*paint.fill, paint.colors);
  if (const auto* gradient = std::get_if<FlowGradientFillProperties>(paint.fill)) {
    shape.fill_gradient = MakeGradient(*gradient, paint.colors, place, area);
  } else if (const auto* pattern = std::get_if<FlowPatternFillProperties>(paint.fill)) {
    // Cleared because the pattern brings its own colours: either the tile or the blended colour
    // that FillWith sets.
    shape.fill = 0;
    FillWith(*pattern, paint.colors, area, shape);
  } else if (const auto* picture = std::get_if<FlowBlipFillProperties>(paint.fill)) {
    Layout::Picture made = MakePicture(*picture, paint.colors, area);
    if (made.source) shape.picture = std::make_shared<const Layout::Picture>(std::move(made));
  }
}

Arrow GetArrow(const FlowLineEnd& end) {
  constexpr TokenRow<Arrow> kArrows[] = {{tok::triangle, Arrow::triangle},
                                         {tok::stealth, Arrow::stealth},
                                         {tok::diamond, Arrow::diamond},
                                         {tok::oval, Arrow::oval},
                                         {tok::arrow, Arrow::open}};
  return Map(kArrows, end.type, Arrow::none);
}

void SetLine(const FlowOutline& line, const ColorContext& colors, const FlowTransformation& place, Area area,
             ShapeLook& look) {
  // No fill means no line at all, so the width, the dashes and the arrows keep their defaults as
  // well.
  if (!line.fill) return;
  Shape& shape = look.shape;
  shape.stroke = GetPlainColor(*line.fill, colors);
  // A gradient without stops has nothing to show, so only the plain colour is left for it.
  if (const auto* gradient = std::get_if<FlowGradientFillProperties>(&*line.fill); gradient && !gradient->stops.empty())
    shape.stroke_gradient = MakeGradient(*gradient, colors, place, area);
  // A line without a width gets 9525 EMU, which is 0.75 points. A negative width counts as 0.
  shape.width = std::max(ToUnits(line.width.value_or(kUsualLine)), 0);
  shape.cap = line.cap == tok::rnd ? Shape::Cap::round : line.cap == tok::sq ? Shape::Cap::square : Shape::Cap::butt;
  shape.join = line.join == a::el::bevel   ? Shape::Join::bevel
               : line.join == a::el::miter ? Shape::Join::miter
                                           : Shape::Join::round;
  SetDashes(GetDashPattern(line.dash), shape);
  look.begin = GetArrow(line.head);
  look.end = GetArrow(line.tail);
}

// A contour shows where it is wider than the line.
void SetSolid(const FlowShape3D& solid, Shape& shape) {
  // Needs the width that SetLine has left. A contour without a colour widens the line and keeps
  // the line's colour.
  if (const Layout::Unit width = ToUnits(solid.contour); width > shape.width) {
    shape.width = width;
    if (solid.contour_color) shape.stroke = 0xFF000000 | *solid.contour_color;
  }
  if (!shape.picture || solid.opacity == 1) return;
  // The picture is shared and const, so its opacity is changed in a copy that then takes its
  // place.
  Layout::Picture picture = *shape.picture;
  picture.opacity *= solid.opacity;
  shape.picture = std::make_shared<const Layout::Picture>(std::move(picture));
}

// What stands for entries that the theme lacks: the colour of the reference
const FlowFillProperties* FindPlainFill(const FlowStyleReference& reference) {
  // Static because callers keep a pointer to it. Its colour is the placeholder, which
  // WithPlaceholder sets to the colour of the reference.
  static const FlowFillProperties plain = FlowSolidFill{0, tok::phClr, {}};
  constexpr uint32_t kBackgrounds = 1000;  // where their numbers begin, see FlowFormatScheme
  // Both 0 and 1000 leave no remainder and mean no fill, whereas 3 or 1002 get the plain one if
  // the reference has a colour.
  return reference.index % kBackgrounds != 0 && reference.color ? &plain : nullptr;
}

}  // namespace

PaintedFill FindFillOf(const DrawingObject& object, const PaintedFill& group) {
  // A member that takes the fill of its group gets the group's colours with it, since the
  // placeholder in them belongs to that fill.
  if (const auto& own = object.look.fill)
    return std::holds_alternative<FlowGroupFill>(*own) ? group : PaintedFill{&*own, group.colors};
  const auto& reference = object.style.fill;
  if (!reference) return {nullptr, group.colors};
  const FlowFillProperties* fill = group.colors.theme.formats.GetFill(reference->index);
  return {fill ? fill : FindPlainFill(*reference), WithPlaceholder(group.colors, *reference)};
}

ShapeLook MakeLook(const DrawingObject& object, const PaintedFill& fill, Layout::Vec size) {
  const Area area{0, 0, size.x, size.y};
  const FlowTransformation& place = object.look.transformation;
  ShapeLook look;
  FillWith(fill, place, area, look.shape);

  const auto& reference = object.style.line;
  const FlowOutline* given = reference ? fill.colors.theme.formats.GetLine(reference->index) : nullptr;
  // A copy, because the object's own outline is laid over it below and the theme must not change.
  FlowOutline line = given ? *given : FlowOutline();
  if (const FlowFillProperties* plain = reference && !given ? FindPlainFill(*reference) : nullptr) line.fill = *plain;
  if (object.look.outline) LayOver(line, *object.look.outline);
  ColorContext colors = fill.colors;
  // The placeholder still belongs to the fill here. Without this a line whose reference has no
  // colour would take over that of the fill.
  colors.placeholder = {};
  SetLine(line, reference ? WithPlaceholder(colors, *reference) : colors, place, area, look);
  SetSolid(object.look.solid, look.shape);
  return look;
}

}  // namespace qox::OOXML
