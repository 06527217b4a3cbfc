// The appearance of a text box: background, border, the line that points at something, and the text.
#include "annots/PointArray.h"
#include "annots/shapes/Cloud.h"
#include "annots/shapes/LineEndings.h"
#include "annots/text/AnnotText.h"
#include "annots/text/DefaultAppearance.h"
#include "annots/text/FreeText.h"
#include "annots/text/MissingLetters.h"
#include "base/core/Exception.h"
#include "base/values/CSSStyle.h"
#include "base/values/JSONValue.h"
#include "pdf/annot/ColorArray.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

// Gathers what the text is drawn with from several entries: font, size, alignment and rotation
// through the getters of the annotation, weight and slant from the CSS style, and the colour last,
// converted to RGB.
AnnotTextStyle GetTextStyle(const FreeText& annot) {
  AnnotTextStyle style{annot.GetFontName(), annot.GetFontSize(), {}, annot.GetQuaddingFormat(), annot.GetRotation()};
  style.opacity = annot.GetOpacity();
  const CSSStyle declared{StringRef(annot.GetDefaultStyle())};
  // The word may stand anywhere in the value, so "bolder" counts as bold as well; a missing
  // declaration counts as no.
  const auto says = [&](const char* name, const char* word) {
    const auto found = declared.declarations.find(name);
    return found != declared.declarations.end() && StringRef(found->second).Find(word) != StringRef::kNotFound;
  };
  const bool is_bold = says("font-weight", "bold"), is_italic = says("font-style", "italic");
  // A hyphen means that the name states its own variant, so it is kept. Otherwise "Helvetica" with
  // both words becomes "Helvetica-BoldItalic", and with the slant alone "Helvetica-Italic".
  if ((is_bold || is_italic) && style.font.find('-') == std::string::npos)
    style.font += std::string("-") + (is_bold ? "Bold" : "") + (is_italic ? "Italic" : "");
  // The operators give spacing, leading and stretch only when /DS is missing or empty; beside a
  // style these three keep their defaults.
  if (SDF::FindText(annot.GetSDFObj(), SDF::N::DS).Empty()) {
    const TextAppearance appearance =
        ReadDefaultAppearance(annot.GetSDFObj()->FindObj(SDF::N::DA), SDF::FindDict(annot.GetSDFObj(), SDF::N::DR));
    style.spacing = appearance.spacing;
    style.leading = appearance.leading;
    style.stretch = appearance.stretch;
  }
  const FreeText::Color color = annot.GetTextColor();
  // The number of components picks the colour space, so a grey or CMYK colour arrives as RGB, too.
  GetSpaceOfComponents(color.count).Convert2RGB(color.components, style.rgb);
  return style;
}

void DrawText(const FreeText& annot, const Rect& box, AppearanceStream& appearance) {
  const AnnotTextStyle style = GetTextStyle(annot);
  const SDF::Obj* const rich = annot.GetSDFObj()->FindObj(SDF::N::RC);
  const std::string xhtml = rich && rich->IsString() ? rich->GetUTF8String() : std::string();
  // Rich text is drawn only when /RC is a string that starts with '<' and no wrapped lines are
  // stored. In all other cases the plain contents are drawn, in the one style of the annotation.
  if (!xhtml.starts_with('<') || !annot.GetCustomData(kWrappedLines).Empty())
    return DrawAnnotText(GetWrappedText(annot, annot.GetContents()), style, box, appearance);
  DrawAnnotText(RichText{xhtml, annot.GetDefaultStyle(), annot.GetContents().ConvertToUtf8()}, style, box, appearance);
}

// Some programs state the colour of the text as that of the background, too, and draw none.
bool HasBackground(const FreeText& annot) {
  if (!annot.GetColorCompNum()) return false;
  // The colours are compared only for plain, non-empty text; with /RC or without contents, a
  // stated background counts as it is.
  if (annot.GetSDFObj()->FindObj(SDF::N::RC) || annot.GetContents().Empty()) return true;
  const ColorPt background = annot.GetColorAsRGB(), text = GetTextStyle(annot).rgb;
  double difference = 0;
  for (int i = 0; i < 3; ++i) difference += std::abs(background[i] - text[i]);
  // The sum runs over the three channels: black text on 0.003 grey gives 0.009, which counts as
  // the same colour, while 0.004 grey gives 0.012 and is drawn.
  return difference > 0.01;
}

// Returns what it covers.
Rect DrawBox(const FreeText& annot, const Rect& content, ShapePaint& paint, AppearanceStream& appearance,
             const RefreshOptions& options) {
  GState& state = appearance.builder.Path().State();
  const FreeText::Color line = annot.GetLineColor();
  SetStrokeColor(state, line.components, line.count);
  if (annot.GetColorCompNum()) SetFillColor(state, annot.GetColor(), annot.GetColorCompNum());
  const bool has_border = paint.Border().width > kLeastWidth, has_background = HasBackground(annot);
  if (annot.GetBorderEffect() != Markup::e_cloudy) {
    Rect inner = content;
    // A stroke lies half on each side of its path, so the path moves in by half the width. With a
    // border of 4 it runs 2 inside the edge, and the ink ends at the edge.
    inner.Inflate(-paint.Border().width / 2, -paint.Border().width / 2);
    paint.Draw(CreateBorderRect(inner, paint.Border(), appearance.builder, options), has_border, has_background);
    return content;
  }
  // Join 1 is the round one, which keeps spikes from growing where the arcs of the cloud meet.
  state.SetLineJoin(1);
  appearance.builder.PathBegin();
  AppendCloud(annot, content, appearance.builder);
  appearance.builder.Path().ClosePath();
  Element& cloud = appearance.builder.PathEnd();
  cloud.SetPathStroke(true);
  // The cloud may reach beyond the content, so its own box is joined to it; when it has none, the
  // content alone is returned.
  Rect box = content, ink;
  if (cloud.GetBBox(ink)) Join(box, ink);
  paint.Draw(cloud, has_border, has_background);
  return box;
}

// From the text over the knee to the start, which has the ending.
Rect DrawCallout(const FreeText& annot, const FreeText::Callout& callout, ShapePaint& paint, ElementBuilder& builder) {
  const double width = paint.Border().width;
  Point tip = callout.start;
  const double length = Length(callout.start - callout.knee);
  // With a wide ending the line stops one width short of the start, so that its stroke doesn't
  // show beyond the tip. From a knee at 0 to a start at 10 with width 2, the tip is at 8. The
  // condition on the length also keeps the division from meeting zero.
  if (IsWide(annot.GetEndingStyle()) && length > 2 * width)
    tip = tip - (callout.start - callout.knee) * (width / length);
  builder.PathBegin();
  builder.Path().MoveTo(callout.end.x, callout.end.y);
  // When knee and end are the same point, the line has a single segment.
  if (!(callout.end == callout.knee)) builder.Path().LineTo(callout.knee.x, callout.knee.y);
  builder.Path().LineTo(tip.x, tip.y);
  Element& line = builder.PathEnd();
  line.SetPathStroke(true);
  // Uses the full start and not the shortened tip, so the box holds the point that the annotation
  // states.
  Rect box = BoxAround({callout.start, callout.knee, callout.end}), ink;
  if (line.GetBBox(ink)) Join(box, ink);
  paint.Draw(line, true, false);
  Join(box, DrawLineEnding(callout.knee, tip, annot.GetEndingStyle(), paint, builder));
  return box;
}

// Typewriters write on the page itself, so their text has a border only when it says so. Its programs don't agree on
// how the intent is spelt.
BorderStyle GetDrawnBorder(const FreeText& annot) {
  const SDF::Obj* const dict = annot.GetSDFObj();
  BorderStyle border = annot.GetBorderStyle();
  const bool is_typewriter =
      annot.GetIntentName() == FreeText::e_type_writer || SDF::HasName(dict, SDF::N::IT, "FreeTextTypewriter");
  // Either /BS or /Border is enough to keep the width; without both, the width that GetBorderStyle
  // gives is overruled.
  if (is_typewriter && !SDF::FindDict(dict, SDF::N::BS) && !SDF::FindArray(dict, SDF::N::Border)) border.width = 0;
  return border;
}

// Whether only the appearance has the text: some programs write it nowhere else.
bool HasTextOnlyInAppearance(const FreeText& annot) {
  const SDF::Obj& dict = *annot.GetSDFObj();
  // A shown size above 0 proves that the appearance has text, as it is 0 for one without.
  return !dict.FindObj(SDF::N::Contents) && !dict.FindObj(SDF::N::RC) && annot.GetShownFontSize() > 0;
}

}  // namespace

// Draws box, callout and text in this order, so the text lies on top, and joins what each shape
// covers into the box of the appearance.
void RefreshFreeText(Annot annot, const RefreshOptions& options) {
  FreeText text(annot.GetSDFObj());
  const Rect content = text.GetContentRect();
  const BorderStyle style = GetDrawnBorder(text);
  const double border = style.width;
  // These returns come before an AppearanceStream exists, so the old appearance stays as it is.
  if (border > content.x2 - content.x1 || border > content.y2 - content.y1 || HasTextOnlyInAppearance(text)) return;
  const bool has_new_text = !options.target && !options.background_only;
  if (has_new_text && AloneShowsText(text, text.GetContents(), text.GetFontName())) return;
  AppearanceStream appearance(annot, options);
  ShapePaint paint(text, style, appearance);
  Rect box = DrawBox(text, content, paint, appearance, options);
  const auto callout = text.GetIntentName() == FreeText::e_callout ? text.GetCalloutLinePoints() : std::nullopt;
  if (callout) Join(box, DrawCallout(text, *callout, paint, appearance.builder));
  if (!options.background_only) {
    Rect inner = content;
    // The margin is twice the border but at most a quarter of either side, so half of each side
    // remains. In a box of 100 by 20, a border of 1 gives 2, and one of 5 gives 5 instead of 10.
    const double room = std::min({2 * border, (content.x2 - content.x1) / 4, (content.y2 - content.y1) / 4});
    inner.Inflate(-room, -room);
    const double bulge = text.GetFontSize() / 6.5 + border;  // as far as a cloud reaches inwards
    // With size 13 and border 1 the bulge is 3, so a height above 7 is needed; then 1.5 is taken
    // off left and right, and 3 off top and bottom.
    if (text.GetBorderEffect() == Markup::e_cloudy && inner.y2 - inner.y1 > 2 * bulge + 1)
      inner.Inflate(-bulge / 2, -bulge);
    DrawText(text, inner, appearance);
  }
  appearance.Install(box, box);
  // When drawing for a target, the entries of the annotation stay untouched.
  if (options.target) return;
  // Install was given the box with cloud and callout, so the content as it was read at the start
  // is stated again afterwards.
  text.SetContentRect(content);
  text.DeleteCustomData(kWrappedLines);  // the next appearance may have another font or size
  text.GetSDFObj()->PutString(SDF::N::DS, text.GetDefaultStyle());
}

}  // namespace qox::PDF
