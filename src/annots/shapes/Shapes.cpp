/*
 * Draws squares, circles and carets, each from its content rectangle. Drawing sets up the paint,
 * writes the paths and gathers a box that holds the ink. The box then becomes the rectangle of the
 * appearance, and the content rectangle is stored again, so that a second drawing starts from the
 * same shape instead of a grown one.
 */
#include "annots/shapes/Shapes.h"

#include "annots/PointArray.h"
#include "annots/shapes/Cloud.h"
#include "annots/shapes/ShapePaint.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

constexpr char kSymbol[] = "Sy";

// Puts the appearance in its place; the content stays where it is on the page.
void Install(AppearanceStream& appearance, Markup markup, const Rect& rect, const Rect& content,
             const RefreshOptions& options) {
  appearance.Install(rect, rect);
  // Comes after the new rectangle is in place, since the content is kept as distances from it.
  // When the drawing goes to a stream of the caller's, the annotation stays as it is.
  if (!options.target) markup.SetContentRect(content);
}

// The sign for a new paragraph, beside the caret and below it.
void DrawParagraphSign(const Rect& caret, ShapePaint& paint, ElementBuilder& builder) {
  // The sign is 15 high, and its top is level with the foot of the caret.
  const double x = caret.x2 + 10, y = caret.y1 - 15;
  ElementBuilderImpl& path = builder.Path();
  path.State().SetLineWidth(1);
  builder.PathBegin();
  path.MoveTo(x - 1, y);
  path.LineTo(x - 1, y + 15);
  path.MoveTo(x, y + 15);
  path.LineTo(x - 4, y + 15);
  path.LineTo(x - 4, y);
  paint.Draw(builder.PathEnd(), true, false);
  builder.PathBegin();
  path.MoveTo(x - 4, y + 15);
  // The left half of a circle 6 wide, from its top down to its foot. It is filled without a border
  // and closes the bowl against the left stem.
  path.ArcTo(x - 7.5, y + 9.5, 6, 6, 90, 180);
  paint.Draw(builder.PathEnd(), false, true);
}

}  // namespace

const char* Caret::GetSymbol() const {
  const SDF::Obj* const symbol = Dict().FindObj(kSymbol);
  return symbol ? symbol->GetName() : "None";
}
void Caret::SetSymbol(StringRef symbol) { Dict().PutName(kSymbol, symbol); }

Markup CreateShape(SDF::Document& doc, Annot::Type type, const Rect& rect) {
  Markup shape(Annot::Create(doc, type, rect));
  shape.SetColor(ColorPt(1, 0, 0));
  return shape;
}

void RefreshSquare(Annot annot, const RefreshOptions& options) {
  const Markup square(annot);
  const Rect content = square.GetContentRect();
  AppearanceStream appearance(annot, options);
  ShapePaint paint(square, appearance);
  Rect box = content;
  if (square.GetBorderEffect() == Markup::e_cloudy) {
    appearance.builder.PathBegin();
    AppendCloud(square, content, appearance.builder);
    appearance.builder.Path().ClosePath();
    appearance.builder.Path().State().SetLineJoin(1);
    Element& cloud = appearance.builder.PathEnd();
    // Lets the box count the border, even if Draw() then leaves it out for want of a colour.
    cloud.SetPathStroke(true);
    if (Rect ink; cloud.GetBBox(ink)) Join(box, ink);
    paint.Draw(cloud);
  } else {
    paint.Draw(CreateBorderRect(InsideOf(content, paint.Border().width), paint.Border(), appearance.builder, options));
  }
  Install(appearance, square, box, content, options);
}

void RefreshCircle(Annot annot, const RefreshOptions& options) {
  const Markup circle(annot);
  const Rect content = circle.GetContentRect();
  AppearanceStream appearance(annot, options);
  ShapePaint paint(circle, appearance);
  const Rect r = InsideOf(content, paint.Border().width);
  paint.Draw(
      appearance.builder.CreateEllipse((r.x1 + r.x2) / 2, (r.y1 + r.y2) / 2, (r.x2 - r.x1) / 2, (r.y2 - r.y1) / 2));
  Rect box = circle.GetRect(), ink = r;
  // The ellipse runs along the middle of its border, so half of the width lies outside.
  ink.Inflate(paint.Border().width / 2, paint.Border().width / 2);
  Join(box, ink);
  Install(appearance, circle, box, content, options);
}

// Two hollow flanks that meet above the middle.
void RefreshCaret(Annot annot, const RefreshOptions& options) {
  const Caret caret(annot);
  Rect r = caret.GetContentRect();
  // A caret without a real area grows by 1.5 on each side, to at least 3 by 3.
  const bool is_tiny = r.x2 - r.x1 < 1 || r.y2 - r.y1 < 1;
  if (is_tiny)
    r.Inflate(1.5, 1.5);
  else if (!SDF::FindArray(annot.GetSDFObj(), SDF::N::RD))
    r.Inflate(-0.5, -0.5);  // the room for the border
  // Twice the height, because each flank is a quarter of an ellipse whose centre is level with the
  // tip.
  const double width = r.x2 - r.x1, height = 2 * (r.y2 - r.y1);
  AppearanceStream appearance(annot, options);
  ShapePaint paint(caret, appearance);
  ElementBuilderImpl& path = appearance.builder.Path();
  // These replace what the constructor of ShapePaint has set, so they must follow it: a caret is
  // filled with its border colour, and its line is thin and without dashes.
  SetFillColor(path.State(), caret.GetColor(), caret.GetColorCompNum());
  SetStrokeColor(path.State(), caret.GetColor(), caret.GetColorCompNum());
  path.State().SetLineWidth(0.5);
  path.State().SetDashPattern({}, 0);
  appearance.builder.PathBegin();
  path.MoveTo(r.x1, r.y1);
  // For a caret from 0 0 to 10 20 this ellipse spans -5 to 5 and 0 to 40, and the arc climbs from
  // 0 0 to 5 20. The next one falls from there to 10 0.
  path.ArcTo(r.x1 - width / 2, r.y1, width, height, -90, 90);
  path.ArcTo(r.x1 + width / 2, r.y1, width, height, 180, 90);
  path.LineTo(r.x1, r.y1);
  path.ClosePath();
  paint.Draw(appearance.builder.PathEnd(), true, true);

  Rect box = r;
  // Gives back the room taken above: 10 to 90 is drawn as 10.5 to 89.5, and the box is 10 to 90
  // again.
  box.Inflate(0.5, 0.5);
  if (StringRef(caret.GetSymbol()) == "P") {
    DrawParagraphSign(r, paint, appearance.builder);
    // The extra 0.5 is half of the sign's line width.
    Join(box, {r.x1, r.y1 - 15.5, r.x2 + 10.5, r.y2});
  }
  Install(appearance, caret, box, r, options);
}

}  // namespace qox::PDF
