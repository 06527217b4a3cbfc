// How redactions are drawn: the outlines of their areas, and what will cover these.
#include "annots/PointArray.h"
#include "annots/marks/Redaction.h"
#include "annots/shapes/ShapePaint.h"
#include "annots/text/AnnotText.h"
#include "annots/text/DefaultAppearance.h"
#include "pdf/annot/ColorArray.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr char kOwnForm[] = "__qoxOverlay";  // marks a cover that follows the annotation's text and colours

std::vector<Rect> GetAreas(const Redaction& redaction, double border) {
  // Only the rectangle is drawn in by the border, which keeps its outline inside. Areas of the
  // annotation's own keep their size.
  if (!HasQuads(redaction)) return {InsideOf(redaction.GetRect(), border)};
  std::vector<Rect> areas;
  for (const Quad& quad : ReadQuads(redaction, {})) areas.push_back(BoxOf(quad));
  return areas;
}

Element& CreateBox(const Rect& area, ElementBuilder& builder) {
  return builder.CreateRect(area.x1, area.y1, area.x2 - area.x1, area.y2 - area.y1);
}

// As often as it takes to fill the area.
UString Repeat(UString text, const Rect& area, double size) {
  constexpr double kMostUnits = 100000;
  // A rough count of characters from the area and the square of the font size: 100 by 50 at size
  // 10 wants 8 * 5000 / 100 = 400. Each round doubles the text and adds a space, so three
  // characters become 7, 15 and so on up to 511. The limit holds the text down when the font is
  // tiny.
  const double wanted = std::min(8 * (area.x2 - area.x1) * (area.y2 - area.y1) / (size * size), kMostUnits);
  while (text.GetLength() < wanted) text = text + UString(u" ") + text;
  return text;
}

AnnotTextStyle GetTextStyle(const Redaction& redaction) {
  const TextAppearance appearance = ReadDefaultAppearance(redaction.GetSDFObj()->FindObj(N::DA), nullptr);
  // A size that is missing or not positive becomes 12; Repeat divides by it, so it mustn't be
  // zero.
  AnnotTextStyle style{appearance.font.empty() ? "Helvetica" : appearance.font,
                       appearance.size > 0 ? appearance.size : 12, appearance.line_rgb, redaction.GetQuadForm()};
  style.opacity = redaction.GetOpacity();
  // Other programs give the colour of areas, as for all text.
  const bool is_black = appearance.line_rgb[0] + appearance.line_rgb[1] + appearance.line_rgb[2] == 0;
  // Black as the line colour counts as not given. The other colour then takes its place, converted
  // from the space that fits its number of components.
  if (is_black) GetSpaceOfComponents(appearance.components).Convert2RGB(appearance.color, style.rgb);
  return style;
}

Obj& DrawCover(const Redaction& redaction, const std::vector<Rect>& areas) {
  AppearanceStream appearance(redaction, {});
  ShapePaint paint(redaction, appearance);
  // All areas are filled before any text is drawn, so that no filling covers a text where areas
  // overlap.
  for (const Rect& area : areas) paint.Draw(CreateBox(area, appearance.builder), false, true);
  const UString text = redaction.GetOverlayText();
  const AnnotTextStyle style = GetTextStyle(redaction);
  const bool repeats = redaction.GetUseRepeat();
  for (const Rect& area : areas) {
    if (text.Empty()) break;
    DrawAnnotText(repeats ? Repeat(text, area, style.size) : text, style, area, appearance);
    // A text that doesn't repeat appears in the first area only.
    if (!repeats) break;
  }
  const Rect rect = redaction.GetRect();
  // Moves the corner of the rectangle to the origin: with a corner at (100, 200), what was drawn
  // at (120, 210) lands at (20, 10).
  Obj& form = appearance.End(rect, {1, 0, 0, 1, -rect.x1, -rect.y1});
  // RefreshRedaction knows by this mark that it may draw the cover anew.
  form.PutBool(kOwnForm, true);
  return form;
}

}  // namespace

void RefreshRedaction(Annot annot, const RefreshOptions& options) {
  Redaction redaction(annot);
  AppearanceStream appearance(annot, options);
  ShapePaint paint(redaction, appearance);
  const std::vector<Rect> areas = GetAreas(redaction, paint.Border().width);
  // Starts with the annotation's rectangle and grows with each outline, as areas may reach beyond
  // it.
  Rect box = redaction.GetRect();
  for (const Rect& area : areas) {
    Element& outline = CreateBox(area, appearance.builder);
    outline.SetPathStroke(true);
    if (Rect ink; outline.GetBBox(ink)) Join(box, ink);
    paint.Draw(outline, true, false);
  }
  appearance.Install(box, box);
  // With a target, only the outlines are wanted; the stored cover and the other appearances stay
  // as they are.
  if (options.target) return;
  Obj* cover = redaction.GetAppFormXO();
  // A form without the mark was set from elsewhere and is kept. A marked one is replaced, or it
  // would still show the old text and colours.
  if (!cover || SDF::FindLive(cover, kOwnForm)) {
    cover = &DrawCover(redaction, areas);
    redaction.SetAppFormXO(cover);
  }
  // The same cover serves for pointing and for pressing, so either one shows what will take the
  // place of the content.
  redaction.SetAppearance(*cover, Annot::e_rollover);
  redaction.SetAppearance(*cover, Annot::e_down);
}

}  // namespace qox::PDF
