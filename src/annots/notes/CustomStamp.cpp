// Stamps with a text, colours and a shape of their own. The caller describes them in a dictionary:
//
//   /TEXT  /TEXT_BELOW (a smaller line)  /TEXT_COLOR /BORDER_COLOR /FILL_COLOR [r g b]
//   /FILL_COLOR_START /FILL_COLOR_END (together: from left to right)  /FILL_OPACITY /STROKE_OPACITY
//   /POINTING_LEFT /POINTING_RIGHT (that side is the head of an arrow)
#include <optional>

#include "annots/notes/RubberStamp.h"
#include "annots/shapes/ShapePaint.h"
#include "annots/text/AppearanceText.h"
#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr double kMargin = 8;  // around the text; also the radius of the corners
constexpr double kMostWidth = 192;

// Three or four entries will do, but just the first three are read. With another count there is no
// colour, and the caller's default applies.
std::optional<ColorPt> FindColor(const Obj& options, const char* key) {
  const Obj* const color = SDF::FindArray(&options, key);
  if (!color || (color->Size() != 3 && color->Size() != 4)) return std::nullopt;
  return ColorPt(color->GetAt(0)->GetNumber(), color->GetAt(1)->GetNumber(), color->GetAt(2)->GetNumber());
}
double FindNumber(const Obj& options, const char* key, double otherwise) {
  const Obj* const number = SDF::FindNumber(&options, key);
  return number ? number->GetNumber() : otherwise;
}
// A flag that is absent or not a boolean counts as off.
bool IsSet(const Obj& options, const char* key) {
  const Obj* const flag = SDF::FindLive(&options, key);
  return flag && flag->IsBool() && flag->GetBool();
}

// Sizes and places of the lines, and how deep the heads of arrows are.
struct StampLayout {
  double size, size_below;
  double width, height;
  // Zero stands for a side without a head, which CreateOutline rounds instead.
  double left = 0, right = 0;
};

// Tries smaller and smaller sizes until the stamp fits. Both lines shrink by the same factor, so
// their ratio of 3 to 2 holds; a single line goes from 24 to 22.8 and 21.66. The margins stay at 8
// and the heads follow the height. As the text shrinks towards nothing, two lines with two heads
// come down to about 16 + 2 * 0.707 * 24 = 50, well below 192, so the loop ends.
StampLayout Arrange(const Obj& options, const UString& text, const UString& below, const Font& font) {
  const bool has_two = !below.Empty();
  StampLayout layout{has_two ? 14.4 : 24, has_two ? 9.6 : 0, 0, 0};
  for (;; layout.size *= 0.95, layout.size_below *= 0.95) {
    const TextExtent line = MeasureText(text, font, layout.size), second = MeasureText(below, font, layout.size_below);
    layout.height = 2 * kMargin + line.height + (has_two ? kMargin + second.height : 0);
    const double head = layout.height * 0.70710678118;
    layout.left = IsSet(options, "POINTING_LEFT") ? head : 0;
    layout.right = IsSet(options, "POINTING_RIGHT") ? head : 0;
    layout.width = 2 * kMargin + std::max(line.width, second.width) + layout.left + layout.right;
    if (layout.width <= kMostWidth) return layout;
  }
}

// Runs counterclockwise from the lower left. ArcTo takes the box around the whole circle, hence
// kRound, twice the radius, then the first angle and the sweep. At the lower right, the arc from
// 270 to 360 degrees leads from (x2 - 8, y1) to (x2, y1 + 8), so the straight lines have to stop 8
// before each corner.
Element& CreateOutline(const Rect& r, const StampLayout& layout, ElementBuilder& builder) {
  constexpr double kRound = 2 * kMargin;
  const double middle = (r.y1 + r.y2) / 2;
  builder.PathBegin();
  ElementBuilderImpl& path = builder.Path();
  path.MoveTo(r.x1 + (layout.left ? layout.left : kMargin), r.y1);
  if (layout.right) {
    path.LineTo(r.x2 - layout.right, r.y1);
    path.LineTo(r.x2, middle);
    path.LineTo(r.x2 - layout.right, r.y2);
  } else {
    path.LineTo(r.x2 - kMargin, r.y1);
    path.ArcTo(r.x2 - kRound, r.y1, kRound, kRound, 270, 90);
    path.LineTo(r.x2, r.y2 - kMargin);
    path.ArcTo(r.x2 - kRound, r.y2 - kRound, kRound, kRound, 0, 90);
  }
  if (layout.left) {
    path.LineTo(r.x1 + layout.left, r.y2);
    path.LineTo(r.x1, middle);
  } else {
    path.LineTo(r.x1 + kMargin, r.y2);
    path.ArcTo(r.x1, r.y2 - kRound, kRound, kRound, 90, 90);
    path.LineTo(r.x1, r.y1 + kMargin);
    path.ArcTo(r.x1, r.y1, kRound, kRound, 180, 90);
  }
  // With a head on the left, this draws its lower edge, from the tip to the start.
  path.ClosePath();
  return builder.PathEnd();
}

// From the left side of the rectangle to the right one.
PatternColor CreateGradient(SDF::Document& doc, const Rect& rect, const ColorPt& from, const ColorPt& to) {
  Obj& pattern = *doc.CreateIndirectDict();
  pattern.PutName(N::Type, N::Pattern);
  pattern.PutNumber(N::PatternType, 2);
  Obj& shading = *pattern.PutDict(N::Shading);
  shading.PutNumber(N::ShadingType, 2);
  shading.PutName(N::ColorSpace, N::DeviceRGB);
  const auto put = [](Obj& dict, SDF::Key key, std::initializer_list<double> numbers) {
    Obj& array = *dict.PutArray(key);
    for (const double number : numbers) array.PushBackNumber(number);
  };
  // The axis is level, so the colour depends on x alone. The gradient isn't extended past its
  // ends, which is enough as the outline lies inside of the rectangle.
  put(shading, N::Coords, {rect.x1, rect.y1, rect.x2, rect.y1});
  Obj& function = *shading.PutDict(N::Function);
  function.PutNumber(N::FunctionType, 2);
  // An exponent of 1 blends evenly: halfway between 0 and 1 is 0.5.
  function.PutNumber(N::N, 1);
  put(function, N::Domain, {0, 1});
  put(function, N::C0, {from.Get(0), from.Get(1), from.Get(2)});
  put(function, N::C1, {to.Get(0), to.Get(1), to.Get(2)});
  return PatternColor(&pattern);
}

void DrawShape(const Obj& options, const Rect& rect, const StampLayout& layout, AppearanceStream& appearance) {
  GState& state = appearance.builder.Path().State();
  SetStrokeColor(state, FindColor(options, "BORDER_COLOR").value_or(ColorPt(0, 0, 0)), 3);
  const auto from = FindColor(options, "FILL_COLOR_START"), to = FindColor(options, "FILL_COLOR_END");
  // One end alone makes no gradient: FILL_COLOR or its default is used then.
  if (from && to) {
    state.SetFillColorSpace(ColorSpace::CreatePattern());
    state.SetFillColor(CreateGradient(appearance.GetDoc(), rect, *from, *to));
  } else {
    SetFillColor(state, FindColor(options, "FILL_COLOR").value_or(ColorPt(215 / 255., 240 / 255., 200 / 255.)), 3);
  }
  state.SetFillOpacity(FindNumber(options, "FILL_OPACITY", 0.5));
  state.SetStrokeOpacity(FindNumber(options, "STROKE_OPACITY", 1));
  Rect inner = rect;
  // Half of the border's width falls outside of its path, and the inset leaves room for it.
  inner.Inflate(-1, -1);
  Element& outline = CreateOutline(inner, layout, appearance.builder);
  outline.SetPathStroke(true);
  outline.SetPathFill(true);
  appearance.writer.WriteElement(outline);
}

}  // namespace

RubberStamp RubberStamp::CreateCustom(SDF::Document& doc, Rect& rect, const Obj* options) {
  const Obj* const given = SDF::FindLive(options, "TEXT");
  QOX_REQUIRE(given && given->IsString(), " Annot::AddDefaultApp(): argument is a 0 pointer.");
  const UString text = given->GetAsPDFText(), below = SDF::FindText(options, "TEXT_BELOW");
  const Font font = FindTextFont(doc, "Helvetica-BoldOblique", text + below);
  const StampLayout layout = Arrange(*options, text, below, font);
  // Only the lower left corner of the given rectangle counts. The size comes from the layout, and
  // the caller gets the other corner back at the end.
  const Rect place(rect.x1, rect.y1, rect.x1 + layout.width, rect.y1 + layout.height);

  RubberStamp stamp(Annot::Create(doc, e_stamp, place));
  // RefreshRubberStamp keeps the picture of a stamp with an unknown icon, and so the one drawn
  // here.
  stamp.SetIcon(e_unknown);
  AppearanceStream appearance(stamp, {});
  DrawShape(*options, place, layout, appearance);
  GState& state = appearance.builder.Path().State();
  // Letters are filled too, so the fill colour and opacity that DrawShape left in the state have
  // to be replaced.
  SetFillColor(state, FindColor(*options, "TEXT_COLOR").value_or(ColorPt(0.15, 0.5, 0)), 3);
  state.SetFillOpacity(FindNumber(*options, "STROKE_OPACITY", 1));
  // Midway between the heads: with x from 0 to 192 and a left head of 40, this is 116.
  const double x = (place.x1 + layout.left + place.x2 - layout.right) / 2;
  // The smaller line gets the lower 40 percent, its share of the sizes: 9.6 of 14.4 + 9.6.
  const double split = below.Empty() ? place.y1 : place.y1 + 0.4 * layout.height;
  if (!below.Empty()) DrawStampText(below, font, layout.size_below, {x, (place.y1 + split) / 2}, appearance);
  DrawStampText(text, font, layout.size, {x, (split + place.y2) / 2}, appearance);
  appearance.Install(place, place);
  rect.x2 = place.x2;
  rect.y2 = place.y2;
  return stamp;
}

}  // namespace qox::PDF
