/*
 * Draws an annotation's text into its appearance stream, inside a group whose matrix turns the box
 * by quarters. DrawAnnotText finds a font, sets the colour and writes the text in the upright
 * frame that GetFrame maps onto the page. GetWrappedText joins the lines stored with an
 * annotation, so that their breaks are kept, and falls back to the given text when no list is
 * stored.
 */
#include "forms/annots/text/AnnotText.h"

#include "base/values/WorkerVar.h"
#include "forms/annots/shapes/ShapePaint.h"
#include "forms/annots/text/AppearanceText.h"

namespace qox::PDF {
namespace {

using Common::Matrix2D;

// From an upright box at the origin to the one on the page, turned counter-clockwise.
Matrix2D GetFrame(const Rect& box, int32_t rotation) {
  // The remainder is made positive first, so -90 becomes 270. Angles between the quarters count as
  // unturned.
  switch ((rotation % 360 + 360) % 360) {
    case 90:
      return {0, 1, -1, 0, box.x2, box.y1};
    case 180:
      return {-1, 0, 0, -1, box.x2, box.y2};
    case 270:
      return {0, -1, 1, 0, box.x1, box.y2};
    default:
      return {1, 0, 0, 1, box.x1, box.y1};
  }
}

}  // namespace

void DrawAnnotText(const UString& text, const AnnotTextStyle& style, const Rect& box, AppearanceStream& look) {
  if (text.Empty() || !(box.x2 > box.x1) || !(box.y2 > box.y1)) return;
  const Font font = FindTextFont(look.GetDoc(), style.font, text);
  double width = box.x2 - box.x1, height = box.y2 - box.y1;
  if (style.rotation % 180) std::swap(width, height);
  look.BeginGroup(GetFrame(box, style.rotation));
  SetFillColor(look.builder.Path().State(), style.rgb, 3);
  look.writer.WriteElement(look.builder.CreateTextBegin(font, style.size));
  // A line that is a little too high is shown all the same.
  const double room = std::max(height, style.size * kLineHeight);
  // With size 12 and height 10 the room is 14.4, and the box runs from -4.4 to 10: the top stays
  // in place and the excess goes below.
  WriteText(text, {{0, height - room, width, height}, font, style.size, style.align}, look.builder, look.writer);
  look.writer.WriteElement(look.builder.CreateTextEnd());
  look.writer.WriteElement(look.builder.CreateGroupEnd());
}

UString GetWrappedText(const Annot& annot, const UString& text) {
  const WorkerVar lines = WorkerVar::ParseJSON(annot.GetCustomData(kWrappedLines).ConvertToUtf8());
  if (lines.GetType() != WorkerVar::eArray) return text;
  std::string wrapped;
  for (uint32_t i = 0; i < lines.ArraySize(); ++i)
    wrapped += (wrapped.empty() ? "" : "\n") + lines.GetAt(i).GetString();
  return UString(StringRef(wrapped));
}

}  // namespace qox::PDF
