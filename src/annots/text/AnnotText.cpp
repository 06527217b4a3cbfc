/*
 * Draws the text of an annotation into its appearance, either plain or from XHTML. Both ways work
 * out the upright room first, then open a group whose matrix turns and moves that room onto the
 * page, so the code that sets the lines needs no knowledge of the rotation. Plain text goes
 * through WriteText, rich text is laid out as a flow and then drawn. A box without width or height
 * ends the work before a group is opened, so groups stay balanced.
 */
#include "annots/text/AnnotText.h"

#include "annots/shapes/ShapePaint.h"
#include "annots/text/AppearanceText.h"
#include "base/values/JSONValue.h"
#include "base/values/PackedColor.h"
#include "layout/input/rich/RichContent.h"
#include "pdf/flow/FlowToContent.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

// From an upright box at the origin to the one on the page, turned counter-clockwise.
Matrix2D GetFrame(const Rect& box, int32_t rotation) {
  // The second remainder brings negative angles into range: -90 becomes 270. Angles that are no
  // quarter turns are drawn upright.
  switch ((rotation % 360 + 360) % 360) {
    case 90:
      // The upright origin lands at the lower right corner, and its x axis runs up the page. The
      // far corner of the room comes to (x1, y2).
      return {0, 1, -1, 0, box.x2, box.y1};
    case 180:
      return {-1, 0, 0, -1, box.x2, box.y2};
    case 270:
      return {0, -1, 1, 0, box.x1, box.y2};
    default:
      return {1, 0, 0, 1, box.x1, box.y1};
  }
}

struct Room {  // an upright one
  double width, height;
  double slack;  // other programs make their boxes as wide as the text, so lines may be a little longer than that
};
Room GetRoom(const Rect& box, const AnnotTextStyle& style) {
  // A box with swapped corners counts as empty, not as one of negative size, and the callers then
  // draw nothing.
  const double width = std::max(box.x2 - box.x1, 0.), height = std::max(box.y2 - box.y1, 0.);
  return style.rotation % 180 ? Room{height, width, style.size / 2} : Room{width, height, style.size / 2};
}

}  // namespace

void DrawAnnotText(const UString& text, const AnnotTextStyle& style, const Rect& box, AppearanceStream& appearance) {
  const Room room = GetRoom(box, style);
  if (text.Empty() || !(room.width > 0 && room.height > 0)) return;
  const Font font = FindTextFont(appearance.GetDoc(), style.font, text);
  appearance.BeginGroup(GetFrame(box, style.rotation));
  GState& state = appearance.builder.Path().State();
  SetFillColor(state, style.rgb, 3);
  state.SetFillOpacity(style.opacity);
  appearance.writer.WriteElement(appearance.builder.CreateTextBegin(font, style.size));
  const double left = style.align == 1 ? room.slack / 2 : style.align == 2 ? room.slack : 0;
  // A line that is a little too high is shown all the same.
  const double bottom = std::min(room.height - style.size * kLineHeight, 0.);
  // The slack goes where the alignment leaves it unseen: at size 12 it is 6, so a centred text in
  // a room 100 wide gets -3 to 103. In a room 10 high, bottom is 10 - 14.4 = -4.4, which leaves
  // height for one line.
  const Rect rect(-left, bottom, room.width + room.slack - left, room.height);
  WriteText(text, {rect, font, style.size, style.align}, appearance.builder, appearance.writer);
  appearance.writer.WriteElement(appearance.builder.CreateTextEnd());
  appearance.writer.WriteElement(appearance.builder.CreateGroupEnd());
}

void DrawAnnotText(const RichText& text, const AnnotTextStyle& style, const Rect& box, AppearanceStream& appearance) {
  const Room room = GetRoom(box, style);
  if (!(room.width > 0 && room.height > 0)) return;
  // The opacity travels in the top eight bits of the colour: 0.5 * 255 = 127.5 rounds to 128.
  const auto flow = Layout::ReadRichContent(
      text.xhtml, {.default_style = text.css,
                   .font = style.font,
                   .size = style.size,
                   .color = PackColor(style.rgb) | static_cast<uint32_t>(std::lround(style.opacity * 255)) << 24,
                   .spacing = style.spacing,
                   .leading = style.leading,
                   .stretch = style.stretch,
                   .quadding = style.align,
                   .contents = text.plain,
                   .width = room.width,
                   .height = room.height,
                   .slack = room.slack});
  // In an upright box this lowers the flow by the slack, 6 at size 12.
  appearance.BeginGroup(GetFrame(box, style.rotation) * Matrix2D(1, 0, 0, 1, 0, -room.slack));
  DrawFlowToContent(*flow, appearance.GetDoc(), appearance.writer);
  appearance.writer.WriteElement(appearance.builder.CreateGroupEnd());
}

UString GetWrappedText(const Annot& annot, const UString& text) {
  // Data that parses to something other than an array counts as no lines at all. Otherwise the
  // lines are joined with line feeds, at which WriteText breaks.
  const JSONValue lines = JSONValue::ParseJSON(annot.GetCustomData(kWrappedLines).ConvertToUtf8());
  if (lines.GetType() != JSONValue::eArray) return text;
  std::string wrapped;
  for (uint32_t i = 0; i < lines.ArraySize(); ++i)
    wrapped += (wrapped.empty() ? "" : "\n") + lines.GetAt(i).GetString();
  return UString(StringRef(wrapped));
}

}  // namespace qox::PDF
