// What check boxes and radio buttons show: a box with a mark.
#include <numbers>

#include "annots/shapes/ShapePaint.h"
#include "annots/text/AppearanceText.h"
#include "forms/fields/FieldTextLayout.h"
#include "forms/widgets/WidgetAppearance.h"
#include "pdf/field/FieldValue.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

// The letters that ZapfDingbats has for them.
enum class Mark : char16_t { check = u'4', circle = u'l', cross = u'8', diamond = u'u', square = u'n', star = u'H' };

// A caption counts when it is exactly one of the six characters. The cast works because kMarks
// repeats the values of Mark, so a new mark has to go into both. Any other caption gives a radio
// button the circle and other fields the check.
Mark GetMark(const Widget& widget) {
  constexpr std::u16string_view kMarks = u"4l8unH";
  const UString caption = widget.GetCaption();
  if (caption.GetLength() == 1 && kMarks.find(caption.Body()[0]) != kMarks.npos) return Mark(caption.Body()[0]);
  return widget.GetField().GetType() == Field::e_radio ? Mark::circle : Mark::check;
}

// Corners of the marks that are filled, as shares of the side of the box; its middle is the origin.
std::span<const Point> GetCorners(Mark mark) {
  static constexpr Point kDiamond[] = {{0, -0.3}, {0.1, -0.1}, {0.3, 0},  {0.1, 0.1},
                                       {0, 0.3},  {-0.1, 0.1}, {-0.3, 0}, {-0.1, -0.1}};
  static constexpr Point kSquare[] = {{-0.25, -0.25}, {0.25, -0.25}, {0.25, 0.25}, {-0.25, 0.25}};
  // The corners stand in drawing order, not around the outline: each line skips one point of the
  // star, so the path crosses itself.
  static constexpr Point kStar[] = {{-0.2, -0.3}, {0, 0.3}, {0.2, -0.3}, {-0.3, 0.1}, {0.3, 0.1}};
  if (mark == Mark::diamond) return kDiamond;
  if (mark == Mark::square) return kSquare;
  // The star is what remains: MakeShape deals with circle and cross itself, and the check is drawn
  // as text.
  return kStar;
}

// Works out the geometry once and draws either state with it. It keeps references to the widget
// and the options, which have to outlive it.
class ToggleAppearance {
public:
  ToggleAppearance(const Widget& widget, const RefreshOptions& options)
      : m_widget(widget), m_options(options), m_rect(widget.GetRect()), m_mark(GetMark(widget)), m_inner(m_rect) {
    // A border line is centred on its path, so the path lies half its width inside the widget.
    // With a 20 by 16 rectangle and a border of 2, the inner box is 18 by 14 and the side is 14.
    const double half_border = widget.GetBorderStyle().width / 2;
    m_inner.Inflate(-half_border, -half_border);
    m_side = std::min(m_inner.x2 - m_inner.x1, m_inner.y2 - m_inner.y1);
  }

  void Draw(bool is_on, AppearanceStream& appearance) const {
    const BorderStyle border = m_widget.GetBorderStyle();
    // Check boxes may have round marks, too, but stay boxes.
    const bool is_round = m_mark == Mark::circle && m_widget.GetField().GetType() == Field::e_radio;
    Element& frame = is_round ? appearance.builder.CreateEllipse(Middle().x, Middle().y, m_side / 2, m_side / 2)
                              : CreateBorderRect(m_inner, border, appearance.builder, m_options);
    if (border.style == BorderStyle::e_dashed)
      appearance.builder.Path().State().SetDashPattern(border.GetDrawnDash(), 0);
    PaintFrame(m_widget, frame, true, true, appearance);
    // The off state is the frame alone. A border can use up a small widget; written this way, the
    // test also stops a side that is not a number.
    if (!is_on || m_options.background_only || !(m_side > 0)) return;
    // The group has its origin at the middle of the box, so the mark turns about its own centre
    // and its coordinates need no offset.
    const Matrix2D turn = Matrix2D::RotationMatrixFromDegrees(-m_widget.GetRotation());
    appearance.BeginGroup(Matrix2D(1, 0, 0, 1, Middle().x, Middle().y) * turn);
    DrawMark(appearance);
    appearance.writer.WriteElement(appearance.builder.CreateGroupEnd());
  }

private:
  Point Middle() const { return {(m_inner.x1 + m_inner.x2) / 2, (m_inner.y1 + m_inner.y2) / 2}; }

  void DrawMark(AppearanceStream& appearance) const {
    GState& state = appearance.builder.Path().State();
    SetFillColor(state, ColorPt(0), 1);
    SetStrokeColor(state, ColorPt(0), 1);
    SetOpacity(m_widget, state);
    // A dashed frame has put its dashes into this same state; the lines of a cross are to be
    // solid.
    state.SetDashPattern({}, 0);
    if (m_mark == Mark::check) return DrawCheck(appearance);
    Element& shape = MakeShape(appearance.builder);
    shape.SetPathFill(m_mark != Mark::cross);
    shape.SetPathStroke(m_mark == Mark::cross);
    // The outline of the star goes round its middle twice. The winding rule fills that part, where
    // the even-odd rule would leave a hole.
    shape.SetWindingFill(true);
    appearance.writer.WriteElement(shape);
  }

  void DrawCheck(AppearanceStream& appearance) const {
    const UString text(static_cast<char16_t>(Mark::check));
    const Font font = FindTextFont(appearance.GetDoc(), "ZaDb", text);
    // For a side of 20 the font size is 17.4 and the text starts at (-7.4, -6), left of the middle
    // and below it.
    appearance.writer.WriteElement(appearance.builder.CreateTextBegin(font, 0.87 * m_side));
    WriteTextLine(text, font, {-0.37 * m_side, -0.3 * m_side}, appearance);
    appearance.writer.WriteElement(appearance.builder.CreateTextEnd());
  }

  Element& MakeShape(ElementBuilder& builder) const {
    const double arm = 0.25 * m_side;
    if (m_mark == Mark::circle) return builder.CreateEllipse(0, 0, arm, arm);
    builder.PathBegin();
    ElementBuilderImpl& path = builder.Path();
    if (m_mark == Mark::cross) {
      path.State().SetLineWidth(m_side / 8);
      path.MoveTo(-arm, -arm);
      path.LineTo(arm, arm);
      path.MoveTo(-arm, arm);
      path.LineTo(arm, -arm);
      return builder.PathEnd();
    }
    const std::span<const Point> corners = GetCorners(m_mark);
    path.MoveTo(corners[0].x * m_side, corners[0].y * m_side);
    for (const Point& corner : corners.subspan(1)) path.LineTo(corner.x * m_side, corner.y * m_side);
    path.ClosePath();
    return builder.PathEnd();
  }

  const Widget& m_widget;
  const RefreshOptions& m_options;
  const Rect m_rect;
  const Mark m_mark;
  Rect m_inner;
  double m_side;
};

}  // namespace

void RefreshToggle(Widget widget, const RefreshOptions& options) {
  const char* const known = FindOnState(widget.GetSDFObj());
  // Copied, so that the name does not depend on the dictionaries that are changed below.
  const std::string on = known ? known : kUsualOnState;
  const ToggleAppearance toggle(widget, options);
  const Rect rect = widget.GetRect();
  const SDF::Obj* const state = SDF::FindName(widget.GetSDFObj(), SDF::N::AS);
  // A state given in the options goes before the one in /AS.
  const bool shows_on = (options.state.empty() && state ? state->GetName() : options.state) == on;
  // A target gets one drawing, of the state that shows; the steps that set appearances by state
  // are skipped.
  if (options.target) {
    AppearanceStream appearance(widget, options);
    toggle.Draw(shows_on, appearance);
    appearance.Install(rect, rect);
    return;
  }
  if (SDF::Obj* const appearances = SDF::FindDict(widget.GetSDFObj(), SDF::N::AP);
      appearances && !SDF::FindDict(appearances, SDF::N::N))
    appearances->Erase(SDF::N::N);  // one look for all states
  for (const bool is_on : {false, true}) {
    if (options.active_only && is_on != shows_on) continue;
    AppearanceStream appearance(widget, options);
    toggle.Draw(is_on, appearance);
    widget.SetAppearance(appearance.End(rect), Annot::e_normal, is_on ? on.c_str() : kOffState);
  }
  ChooseAppearance(*widget.GetSDFObj());
}

}  // namespace qox::PDF
