/*
 * Turns the VML shapes below a node into layout elements of a paragraph. BuildVml walks the nodes
 * in order, registers shape types as it meets them and hands each shape to BuildElement. That one
 * makes a rule, a box with text that may grow, or a canvas with a drawing. A shape looks up its
 * type while the walk goes on, so the type has to be registered by then.
 */
#include "ooxml/word/vml/WordVml.h"

#include <algorithm>
#include <cmath>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/v.h"
#include "ooxml/drawing/vml/VmlLook.h"
#include "ooxml/values/Attempt.h"
#include "ooxml/word/vml/VmlCanvas.h"
#include "ooxml/word/vml/VmlPlace.h"
#include "ooxml/word/vml/VmlTextLinks.h"

namespace qox::OOXML {

namespace {

namespace tok = XML::tok;
namespace v = XML::v;
namespace w = XML::w;
using Layout::Unit;
using XML::Node;

// The points have to be in the units of `size`, counted from its corner. With a size of 100 by 50,
// the point (100.05, 0) lies on an edge, but (50, 0) doesn't, as 50 is neither 0 nor 100.
bool IsRectangle(const Outline& outline, Point size) {
  if (outline.figures.size() != 1) return false;
  const auto lies_on = [](double place, double end) { return std::abs(place) < 0.1 || std::abs(place - end) < 0.1; };
  const Outline::Figure& figure = outline.figures[0];
  return figure.points.size() >= 4 && std::ranges::find(figure.steps, Outline::Step::curve) == figure.steps.end() &&
         std::ranges::all_of(figure.points,
                             [&](Point corner) { return lies_on(corner.x, size.x) && lies_on(corner.y, size.y); });
}

// A text box without anything special is a box of the layout. It may grow with its text.
bool BuildTextFrame(WordBuild& build, const Story& story, const Node& shape, const VmlStyle& style, Point size,
                    Layout::ContentNode& into) {
  const Node* frame = shape.Child(v::el::textbox);
  const Node* text = Descend(frame, w::el::txbxContent);
  // Every refusal comes before anything is added to `into`, so the caller can still draw the shape
  // on a canvas after a false.
  if (!text || ReadVmlAngle(style["rotation"]) != 0) return false;
  const VmlStyle inside(frame->Get(v::Textbox::style).value_or(StringRef()));
  if (!inside["layout-flow"].empty()) return false;
  const VmlType* type = build.Part<VmlTypes>().Find(shape.Get(v::Shape::type).value_or(StringRef()));
  const VmlLook look = ReadVmlLook(build, story, shape, type, size);
  // The box below takes only one fill color and a border around its rectangle; what needs more
  // goes to the canvas.
  if (look.shape.fill_gradient || look.shape.picture || !look.shape.dashes.empty() ||
      !IsRectangle(FindVmlOutline(shape, type, look, size), size))
    return false;

  auto& box = into.Add<Layout::Box>();
  box.width = Layout::ToUnits({size.x});
  // The height stays open only for a shape that fits its text and has no link to the text of
  // another box. Otherwise it is fixed, and what doesn't fit is hidden.
  if (inside["mso-fit-shape-to-text"] != "t" || build.Part<VmlTextLinks>().Find(shape).text) {
    box.height = Layout::ToUnits({size.y});
    box.excess = Layout::Excess::is_hidden;
  }
  box.background = look.shape.fill;
  // The look is copied into the function, which outlives this call. It gets the size of the whole
  // box, since that may have grown with the text. The fill is 0 there because the box has its
  // background already.
  if (look.IsStroked())
    box.draw_shapes = [line = look.shape](Layout::Vec whole) {
      auto border = std::make_shared<Layout::Shape>(line);
      border->fill = 0;
      border->AddRect({0, 0, whole.x, whole.y});
      return std::vector<std::shared_ptr<const Layout::Shape>>{std::move(border)};
    };
  BuildVmlText(build, story, shape, *frame, *text, box.background, box);
  return true;
}

// A line across the column, or a part of it, which stands in the text like a letter.
void BuildRule(WordBuild& build, const Story& story, const Node& rule, Point size, Layout::Paragraph& into) {
  const Layout::Section& section = build.flow.GetBody();
  const Unit column = section.columns.Get(0, section.page.GetRoom().x).width;
  // The share comes in thousandths: 500 in a column of 400 gives a length of 200. Without the
  // attribute the rule takes the whole column, and with 0 it has its own width.
  const double share = std::clamp(rule.Get(v::Rect::o_hrpct).value_or(1000) / 1000, 0., 1.);
  const Layout::Vec length{share > 0 ? static_cast<Unit>(std::lround(column * share)) : Layout::ToUnits({size.x}),
                           Layout::ToUnits({size.y})};
  const auto alignment = rule.Get(v::Rect::o_hralign);
  // A rule wider than its column has no spare room and begins at 0. With a column of 400 and a
  // length of 200, the left edge is at 100 for center, at 200 for right and at 0 otherwise.
  const Unit spare = std::max(column - length.x, 0);
  const Unit left = alignment == tok::center ? spare / 2 : alignment == tok::right ? spare : 0;
  auto shape = std::make_shared<Layout::Shape>(ReadVmlLook(build, story, rule, nullptr, size).shape);
  constexpr uint32_t kUsualRule = 0xFFA0A0A0;
  if (!rule.Get(v::Rect::fillcolor)) shape->fill = kUsualRule;
  shape->stroke = 0;
  shape->AddRect({left, 0, length.x, length.y});
  // The canvas includes the room on the left, so the shift needs nothing from the paragraph.
  into.Add<Layout::Canvas>(Layout::Vec{left + length.x, length.y}).Add<Layout::Figure>().shapes = {std::move(shape)};
}

// The room that a turned shape takes on the page. When it lies on its side, width and height have changed places around
// its middle.
VmlFrame FindSeenFrame(const VmlStyle& style, const VmlFrame& frame) {
  // The remainder lies between -90 and 90, so 180 counts as upright and 270 as lying on its side.
  // A frame of 100 by 40 at (0, 0), turned by 90, is seen as 40 by 100 at (30, -30): the middle
  // stays at (50, 20).
  const double angle = std::abs(std::remainder(ReadVmlAngle(style["rotation"]), 180));
  if (angle < 45) return frame;
  const Point size{frame.size.y, frame.size.x};
  return {frame.corner + (frame.size - size) * 0.5, size};
}

void BuildElement(WordBuild& build, const Story& story, const Node& element, Layout::Paragraph& into) {
  const VmlStyle style(element.Get(v::Shape::style).value_or(StringRef()));
  if (style["visibility"] == "hidden") return;
  const Layout::Section& section = build.flow.GetBody();
  VmlFrame frame = ReadVmlFrame(element);
  // Has to come before the rule and the seen frame, as both go by the final size.
  ApplyVmlShares(style, section.page, frame.size);
  const StringRef position = style["position"];
  const bool floats = !position.empty() && position != "static" && position != "relative";
  if (!floats && element.Get(v::Rect::o_hr).value_or(false)) return BuildRule(build, story, element, frame.size, into);

  const VmlFrame seen = FindSeenFrame(style, frame);
  Layout::ContentNode* place = &into;
  if (floats) {
    auto& box = into.Add<Layout::FloatingBox>();
    PlaceVmlFloat(element, style, seen, section.page, box);
    const VmlType* type = build.Part<VmlTypes>().Find(element.Get(v::Shape::type).value_or(StringRef()));
    SetVmlOutline(element, type ? type->node : nullptr, ReadVmlAngle(style["rotation"]), frame, seen, box);
    // If this says no, the floating box stays, and the canvas goes into it.
    if (BuildTextFrame(build, story, element, style, frame.size, box)) return;
    place = &box;
  }
  auto& canvas =
      place->Add<Layout::Canvas>(Layout::Vec{Layout::ToUnits({seen.size.x}), Layout::ToUnits({seen.size.y})});
  canvas.link = element.Get(v::Shape::href).value_or(StringRef()).ToStdString();
  if (element.GetName() == v::el::group) canvas.text = element.Get(v::Group::alt).value_or(StringRef()).ToStdString();
  // The canvas is as large as the seen frame, while the shape is drawn with its own size and
  // turned there. Its corner therefore moves by the difference, (-30, 30) in the example above.
  DrawVml(build, story, element, {frame.corner - seen.corner, frame.size}, canvas);
  // Where nothing was drawn, the paragraph gives back what it got: the floating box with the
  // canvas in it, or the canvas alone.
  if (!canvas.First()) into.Take(floats ? *static_cast<Layout::Element*>(place) : canvas);
}

}  // namespace

// Each shape has an Attempt of its own, so one that is left out doesn't take its neighbours with
// it.
void BuildVml(WordBuild& build, const Story& story, const Node& node, Layout::Paragraph& into) {
  for (XML::Walk walk(node); const Node* child = walk.Next();) {
    if (child->GetName() == v::el::shapetype) build.Part<VmlTypes>().Add(*child);
    if (IsVmlShape(*child))
      Attempt(build.info, into, "A shape is left out", [&] { BuildElement(build, story, *child, into); });
  }
}

}  // namespace qox::OOXML
