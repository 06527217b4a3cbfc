/*
 * Draws stamps from the name of their icon and changes their opacity. A stamp that stays is drawn
 * upright first, then wrapped by Fade in a form that shows it less opaque if needed, and turned
 * last. SetOpacity looks for that wrapper and wraps the inner form afresh, so that opacities don't
 * multiply. Stamps with pictures of their own are not redrawn but merely turned.
 */
#include "annots/notes/RubberStamp.h"

#include <cstring>
#include <numbers>

#include "annots/shapes/ShapePaint.h"
#include "annots/text/AppearanceText.h"
#include "base/text/EnumNames.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/content/ElementReader.h"
#include "pdf/content/FormXObj.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

struct StampColors {
  ColorPt text, background;
};

StampColors GetColors(RubberStamp::IconType icon) {
  switch (icon) {
    case RubberStamp::e_approved:
    case RubberStamp::e_for_comment:
    case RubberStamp::e_for_public_release:
    case RubberStamp::e_unknown:
      return {ColorPt(0.15, 0.5, 0), ColorPt(215 / 255., 240 / 255., 200 / 255.)};
    case RubberStamp::e_experimental:
    case RubberStamp::e_sold:
    case RubberStamp::e_departmental:
      return {ColorPt(0, 0, 1), ColorPt(179 / 255., 217 / 255., 1)};
    default:
      return {ColorPt(1, 0, 0), ColorPt(1, 150 / 255., 180 / 255.)};
  }
}

// Some programs write "SBApproved-ENU-0" for "Approved".
std::string GetPlainName(const char* name) {
  // The tests run from left to right, so the 0 at the end of a shorter name stops them before
  // anything behind it is read.
  const bool has_mark = name[0] == 'S' && name[1] == 'B' && name[2] >= 'A' && name[2] <= 'Z';
  return has_mark ? std::string(name + 2, std::strcspn(name + 2, "-")) : name;
}

// "NotApproved" is stamped as "NOT APPROVED".
UString GetStampText(const char* name) {
  std::string text;
  for (const char* at = name; *at; ++at) {
    const bool is_capital = *at >= 'A' && *at <= 'Z', is_small = *at >= 'a' && *at <= 'z';
    // Capitals in a row are split as well: "ABC" becomes "A B C".
    if (is_capital && at != name) text += ' ';
    text += static_cast<char>(is_small ? *at - 'a' + 'A' : *at);
  }
  return UString(StringRef(text));
}

// An appearance that only shows another one, less opaque, has that one; null for others.
Obj* FindFadedAppearance(Obj& appearance, double opacity) {
  // Recognises what Fade makes: a single form, neither moved nor scaled, at the expected opacity.
  // With a second element it is a picture in its own right.
  ElementReader reader;
  reader.Begin(appearance, nullptr);
  const Element* element = reader.Next();
  if (!element || element->GetType() != Element::e_form || !element->GetCTM().IsIdentity() ||
      std::abs(element->GetGState().GetFillOpacity() - opacity) >= 0.01)
    return nullptr;
  Obj* const faded = element->GetXObject();
  return reader.Next() ? nullptr : faded;
}

// Opacities inside of a form replace the one that it is shown with, unless it is a group.
void MakeGroup(Obj& form) {
  if (!SDF::FindDict(&form, N::Group)) form.PutDict(N::Group)->PutName(N::S, N::Transparency);
}

// An appearance that shows another one, less opaque.
Obj& Fade(Annot annot, Obj& shown, double opacity, const Rect& box, const Matrix2D& matrix = {}) {
  MakeGroup(shown);
  AppearanceStream appearance(annot, {});
  Element& element = appearance.builder.CreateForm(shown);
  element.GetGState().SetFillOpacity(opacity);
  element.GetGState().SetStrokeOpacity(opacity);
  appearance.writer.WriteElement(element);
  return appearance.End(box, matrix);
}

// Lies between -180 and 180, so a turn by 270 comes out as -90. Comparisons have to disregard full
// circles.
double GetTurn(Obj& appearance) {
  const Matrix2D matrix = FormXObj(appearance).GetMatrix();
  return std::atan2(matrix.m_b, matrix.m_a) * 180 / std::numbers::pi;
}

}  // namespace

RubberStamp RubberStamp::Create(SDF::Document& doc, const Rect& rect) {
  RubberStamp stamp(Annot::Create(doc, e_stamp, rect));
  stamp.SetIcon(e_draft);
  return stamp;
}

RubberStamp::IconType RubberStamp::GetIcon() const { return IconType(kRubberStampIcons.GetType(GetIconName())); }
const char* RubberStamp::GetIconName() const {
  const Obj* const name = Dict().FindObj(N::Name);
  return name ? name->GetName() : "Draft";
}
void RubberStamp::SetIcon(IconType icon) { SetIcon(kRubberStampIcons.GetName(static_cast<int32_t>(icon))); }
void RubberStamp::SetIcon(StringRef name) { Dict().PutName(N::Name, name); }

void RubberStamp::SetOpacity(double opacity) {
  Obj* const old = GetAppearance();
  const Obj* const known = Dict().FindObj(N::CA);
  if (!old || (known && std::abs(known->GetNumber() - opacity) < 0.01)) return;
  // The wrapper is recognised by the old opacity in /CA, so the new one must be set after this.
  // Going from 0.5 to 0.8 then shows the inner form at 0.8, while wrapping the wrapper would give
  // 0.4.
  Obj* const faded = known ? FindFadedAppearance(*old, known->GetNumber()) : nullptr;
  FormXObj form(*old);
  Rect box;
  if (!form.GetBBox(box)) box = GetRect();
  // The form that is shown turns itself already, unless it was the appearance that did.
  const Matrix2D turn = form.GetMatrix();
  // The inner form comes without the matrix of its old wrapper, so the new one takes that over,
  // with the same box. Any other appearance brings its own matrix along: repeating it would make a
  // half turn of a quarter, so only the box is transformed.
  SetAppearance(faded ? Fade(*this, *faded, opacity, box, turn) : Fade(*this, *old, opacity, box.Transform(turn)));
  SetStrokeOpacity(opacity);
}

void DrawStampText(const UString& text, const Font& font, double size, Point middle, AppearanceStream& appearance) {
  constexpr double kCapitals = 0.72;  // their height
  const UString drawn = ToDrawnOrder(text);
  const double width = MeasureText(drawn, font, size).width;
  appearance.writer.WriteElement(appearance.builder.CreateTextBegin(font, size));
  Element& line = appearance.builder.CreateTextRunFromUString(drawn, font);
  // Centred by the height of capitals, without regard to letters that reach below the line: at
  // size 20 the baseline lies 7.2 under the middle.
  line.SetTextMatrix({1, 0, 0, 1, middle.x - width / 2, middle.y - kCapitals / 2 * size});
  appearance.writer.WriteElement(line);
  appearance.writer.WriteElement(appearance.builder.CreateTextEnd());
}

void RefreshRubberStamp(Annot annot, const RefreshOptions& options) {
  const RubberStamp stamp(annot);
  const double degrees = stamp.GetRotationInternal();
  // GetIcon can't reveal that /Name is missing, since GetIconName answers "Draft" then. This is
  // why the dictionary itself is asked below.
  Obj* const old = stamp.GetAppearance();
  // Stamps without a name have pictures of their own in most files.
  if (old && (stamp.GetIcon() == RubberStamp::e_unknown || !SDF::FindName(annot.GetSDFObj(), N::Name))) {
    // Full circles don't count: 270 wanted and -90 found differ by 360, which leaves 0, and the
    // picture stays as it is.
    if (const double turn = degrees - GetTurn(*old); !options.target && std::abs(std::remainder(turn, 360)) > 0.01)
      RotateAppearance(annot, turn);
    return;
  }
  const std::string name = GetPlainName(stamp.GetIconName());
  const UString text = GetStampText(name.c_str());
  Rect box = GetUprightRect(annot);
  // The box grows upwards and to the right, to a height of at least 15 and a width of 5 for each
  // character, which is 25 for "DRAFT".
  box.y2 = std::max(box.y2, box.y1 + 15);
  box.x2 = std::max(box.x2, box.x1 + 5 * text.GetLength());
  const double width = box.x2 - box.x1, height = box.y2 - box.y1;

  AppearanceStream appearance(annot, options);
  const StampColors colors = GetColors(RubberStamp::IconType(kRubberStampIcons.GetType(name)));
  GState& state = appearance.builder.Path().State();
  SetStrokeColor(state, ColorPt(0, 0, 0), 3);
  SetFillColor(state, colors.background, 3);
  // A stamp that stays is drawn opaque and shown less so, as SetOpacity does it.
  const double opacity = options.target ? stamp.GetStrokeOpacity() : 1;
  state.SetStrokeOpacity(opacity);
  state.SetFillOpacity(std::min(opacity, 0.5));
  Element& outline =
      CreateBorderRect(box, {.hr = height / 10, .vr = height / 10}, appearance.builder, {.round_corners = true});
  outline.SetPathStroke(true);
  outline.SetPathFill(true);
  appearance.writer.WriteElement(outline);

  const Font font = FindTextFont(appearance.GetDoc(), "Helvetica-BoldOblique", text);
  // The size at which the text takes 90 percent of the width. If it is 4 wide at size 1, a width
  // of 100 gives 22.5, which a height of 20 then limits to 15. The 0.01 keeps an empty text from
  // dividing by 0.
  const double room = 0.9 * width / std::max(MeasureText(text, font, 1).width, 0.01);
  SetFillColor(state, colors.text, 3);
  state.SetFillOpacity(opacity);
  DrawStampText(text, font, std::min(room, 0.75 * height), {box.x1 + width / 2, box.y1 + height / 2}, appearance);
  Obj& made = appearance.Install(box, box);
  if (!options.target && stamp.GetStrokeOpacity() < 1)
    annot.SetAppearance(Fade(annot, made, stamp.GetStrokeOpacity(), box));
  // Comes last, so that it turns the appearance that is in place by now, be it the wrapper or the
  // drawing itself.
  if (degrees != 0 && !options.target) RotateAppearance(annot, degrees);
}

}  // namespace qox::PDF
