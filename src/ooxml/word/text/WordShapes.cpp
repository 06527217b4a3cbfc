/*
 * Turns VML shapes into pictures and text boxes of a layout paragraph. BuildShapes hands v:shape,
 * v:rect and v:roundrect to BuildShape, which reads the size from the CSS style and looks for an
 * image. A picture that isn't placed absolutely goes straight into the paragraph. For the rest
 * AddFloat adds a floating box, which takes the picture, if there is one, and then the text box.
 */
#include "ooxml/word/text/WordShapes.h"

#include <algorithm>

#include "base/values/CSSStyle.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/v.h"
#include "io/schema/office/w10.h"
#include "layout/elements/boxes/FloatingBox.h"
#include "layout/elements/insets/Insets.h"
#include "ooxml/word/text/WordPictures.h"

namespace qox::OOXML {

namespace {

namespace tok = XML::tok;
namespace v = XML::v;
namespace w = XML::w;
using Layout::Alignment;
using Layout::Direction;
using Layout::FloatPlace;
using Layout::Unit;
using XML::Node;

// "12pt", "1in": what has no unit counts pixels.
Unit ReadLength(StringRef text) {
  // The unit has to be all that is left after the number. "1in" gives 72 points. "96" has no unit
  // and falls through to the last line, 96 * 0.75 = 72 points, as does a unit that isn't in the
  // table. Text that doesn't begin with a number gives 0.
  double value = 0;
  if (!text.ConsumeDouble(&value)) return 0;
  constexpr std::pair<StringRef, double> kUnits[] = {
      {"pt", 1}, {"in", 72}, {"cm", 72 / 2.54}, {"mm", 72 / 25.4}, {"pc", 12}};
  for (const auto& [unit, points] : kUnits)
    if (text.EqualsIgnoreCase(unit)) return Layout::ToUnits({value * points});
  return Layout::ToUnits({value * 0.75});
}

StringRef Find(const CSSStyle& style, const char* name) {
  const auto found = style.declarations.find(name);
  return found == style.declarations.end() ? StringRef() : StringRef(found->second);
}

// "#4472c4 [3204]" or a name
uint32_t ReadColor(std::optional<StringRef> text, uint32_t otherwise) {
  if (!text) return otherwise;
  // What follows the blank is dropped, so "#4472c4 [3204]" gives 0xFF4472C4 with alpha set to
  // full. What doesn't parse is looked up as a name.
  const StringRef color = text->SplitAtChar(' ').first;
  const CSSColor parsed = ParseCSSColor(color);
  return parsed.valid ? parsed.argb | 0xFF000000 : LookupCSSColorName(color, otherwise);
}

// Reads one direction of a place. Names that are missing or not listed leave the alignment unset
// and the frame at `otherwise`. The offset is read even where there is an alignment.
FloatPlace ReadPlace(const CSSStyle& style, const char* margin, const char* alignment, const char* frame,
                     FloatPlace::From otherwise) {
  FloatPlace place{.from = otherwise};
  place.offset = ReadLength(Find(style, margin));
  const StringRef aligned = Find(style, alignment), from = Find(style, frame);
  if (aligned == "left" || aligned == "top" || aligned == "inside") place.alignment = Alignment::begin;
  if (aligned == "center") place.alignment = Alignment::middle;
  if (aligned == "right" || aligned == "bottom" || aligned == "outside") place.alignment = Alignment::end;
  if (from == "page") place.from = FloatPlace::From::page;
  if (from == "margin") place.from = FloatPlace::From::margins;
  return place;
}

Layout::FloatingBox& AddFloat(const CSSStyle& style, const Node& shape, Layout::Paragraph& into) {
  auto& box = into.Add<Layout::FloatingBox>();
  const Node* wrap = shape.Child(XML::w10::el::wrap);
  const std::optional<XML::Token> kind = wrap ? wrap->Get(XML::w10::Wrap::type) : std::nullopt;
  // An empty `kind` equals no token, so a shape without w10:wrap gets to the last two cases, as
  // does one that says none. There the position decides.
  box.wrap = kind == tok::topAndBottom                          ? Layout::Wrap::above_and_below
             : kind && kind != tok::none                        ? Layout::Wrap::around
             : Find(style, "position") == StringRef("absolute") ? Layout::Wrap::none
                                                                : Layout::Wrap::above_and_below;
  // Only absolute shapes have a place. The others keep the defaults of the box for it and for the
  // distances.
  if (Find(style, "position") != StringRef("absolute")) return box;
  box.across = ReadPlace(style, "margin-left", "mso-position-horizontal", "mso-position-horizontal-relative",
                         FloatPlace::From::column);
  box.down = ReadPlace(style, "margin-top", "mso-position-vertical", "mso-position-vertical-relative",
                       FloatPlace::From::paragraph);
  box.is_behind_text = Find(style, "z-index").StartsWith("-");
  box.distance[Direction::left] = box.distance[Direction::right] = Layout::ToUnits({9});
  return box;
}

void BuildTextBox(WordBuild& build, const Story& story, const Node& shape, Layout::Vec size,
                  Layout::FloatingBox& into) {
  const Node* frame = shape.Child(v::el::textbox);
  const Node* text = frame ? frame->Child(w::el::txbxContent) : nullptr;
  if (!text) return;
  auto& box = into.Add<Layout::Box>();
  box.width = size.x;
  const CSSStyle inside(frame->Get(v::Textbox::style).value_or(StringRef()));
  // A shape that fits its text gets no fixed height, only the width.
  if (Find(inside, "mso-fit-shape-to-text") != StringRef("t")) box.height = size.y;
  if (shape.Get(v::Shape::filled).value_or(true))
    box.background = ReadColor(shape.Get(v::Shape::fillcolor), 0xFFFFFFFF);
  if (shape.Get(v::Shape::stroked).value_or(true)) {
    const auto weight = shape.Get(v::Shape::strokeweight);
    const uint32_t color = ReadColor(shape.Get(v::Shape::strokecolor), 0xFF000000);
    // Without a weight the line is 30 layout units wide, not 30 points.
    for (Layout::Border& side : box.border.of) side = {weight ? ReadLength(*weight) : 30, 0, color};
  }
  // "left, top, right, bottom"; each may be missing
  box.padding = {{288, 144, 288, 144}};
  StringRef insets = frame->Get(v::Textbox::inset).value_or(StringRef());
  // The comma is taken off separately, so an empty entry still uses up its side. "1in,,0" sets
  // left to 72 points and right to 0, while top and bottom keep 144 units. Negative insets become
  // 0.
  for (Unit& side : box.padding.of) {
    const StringRef inset = insets.TakeUntilChar(',').Trim(" ");
    insets.ConsumePrefix(",");
    if (!inset.empty()) side = std::max(ReadLength(inset), 0);
  }
  // This has to follow the choice of the background, which is passed on as the paper below the
  // text.
  BuildBoxText(build, story, *text, {.color = {}, .paper = box.background}, box);
}

void BuildShape(WordBuild& build, const Story& story, const Node& shape, Layout::Paragraph& into) {
  const CSSStyle style(shape.Get(v::Shape::style).value_or(StringRef()));
  const Layout::Vec size{ReadLength(Find(style, "width")), ReadLength(Find(style, "height"))};
  // A missing width or height reads as 0, so such a shape is left out along with its text.
  if (size.x <= 0 || size.y <= 0) return;
  const Node* data = shape.Child(v::el::imagedata);
  const auto source = data ? GetImageSource(story, data->Get(v::ImageData::r_id).value_or(StringRef())) : nullptr;
  if (source && Find(style, "position") != StringRef("absolute")) {
    into.Add<Layout::Image>(source, size);
    return;
  }
  Layout::FloatingBox& box = AddFloat(style, shape, into);
  box.width = size.x;
  if (source) box.Add<Layout::Image>(source, size);
  BuildTextBox(build, story, shape, size, box);
  // The box went into the paragraph before it was known whether anything would fill it. One with
  // neither picture nor text is taken out again.
  if (!box.First()) into.Take(box);
}

}  // namespace

void BuildShapes(WordBuild& build, const Story& story, const Node& node, Layout::Paragraph& into) {
  for (XML::Walk walk(node); const Node* child = walk.Next();) {
    const XML::Name name = child->GetName();
    if (name == v::el::shape || name == v::el::rect || name == v::el::roundrect) BuildShape(build, story, *child, into);
  }
}

}  // namespace qox::OOXML
