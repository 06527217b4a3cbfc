/*
 * Measures a widget's box and draws its background and border. UprightBox gives the size as seen
 * when the widget is read upright, and the drawing uses those coordinates from the origin on.
 * DrawFieldFrame paints from back to front: background, border line, then the shades of raised or
 * sunken styles. It ends with a clip that holds for what is written next, so the field's content
 * has to follow the frame. GetFrameWidth tells other code how much room the border takes.
 */
#include "forms/fields/WidgetFrame.h"

#include "annots/shapes/ShapePaint.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

constexpr double kLight = 1, kShadow = 0.75293, kDark = 0.50195;  // grays of borders that look raised or sunken
constexpr double kDashes[] = {3};

bool HasShades(const BorderStyle& border) {
  return border.style == BorderStyle::e_beveled || border.style == BorderStyle::e_inset;
}

// One of the two angles that lie inside the border: a beam along two sides, with slanted ends.
void DrawShade(bool is_upper, double gray, double border, const UprightBox& box, AppearanceStream& appearance) {
  const double near = border, far = 2 * border;
  const double right = box.width - near, top = box.height - near;
  const double inner_right = box.width - far, inner_top = box.height - far;
  const Point upper[] = {{near, near},     {near, top}, {right, top}, {inner_right, inner_top},
                         {far, inner_top}, {far, far}};
  const Point lower[] = {{right, top}, {right, near},      {near, near},
                         {far, far},   {inner_right, far}, {inner_right, inner_top}};
  appearance.builder.PathBegin();
  ElementBuilderImpl& path = appearance.builder.Path();
  // Both arrays need the same number of corners, or this choice wouldn't compile.
  const auto& corners = is_upper ? upper : lower;
  path.MoveTo(corners[0].x, corners[0].y);
  for (const Point& corner : std::span(corners).subspan(1)) path.LineTo(corner.x, corner.y);
  path.ClosePath();
  SetFillColor(path.State(), ColorPt(gray), 1);
  Element& shade = appearance.builder.PathEnd();
  shade.SetPathFill(true);
  shade.SetPathStroke(false);
  appearance.writer.WriteElement(shade);
}

void Clip(const Rect& rect, AppearanceStream& appearance) {
  // A border too thick for its box leaves no inside; then nothing is clipped. Written with "not
  // greater", the test also catches sides that are not numbers.
  if (!(rect.x2 > rect.x1) || !(rect.y2 > rect.y1)) return;
  Element& clip = appearance.builder.CreateRect(rect.x1, rect.y1, rect.x2 - rect.x1, rect.y2 - rect.y1);
  clip.SetPathClip(true);
  clip.SetPathFill(false);
  clip.SetPathStroke(false);
  appearance.writer.WriteElement(clip);
}

Element& CreateFieldBorder(const UprightBox& box, const BorderStyle& border, const RefreshOptions& options,
                           ElementBuilder& builder) {
  // A line is painted to both sides of its path. With a width of 2, the path lies 1 inside the
  // edge and the line covers 0 to 2, so none of it is cut off by the box.
  const double half = border.width / 2;
  if (border.style != BorderStyle::e_underline)
    return CreateBorderRect({half, half, box.width - half, box.height - half}, border, builder, options);
  builder.PathBegin();
  builder.Path().MoveTo(0, half);
  builder.Path().LineTo(box.width, half);
  return builder.PathEnd();
}

}  // namespace

UprightBox::UprightBox(const Widget& widget) {
  const Rect rect = widget.GetRect();
  width = rect.x2 - rect.x1;
  height = rect.y2 - rect.y1;
  // Brings negative and large angles into 0 to 359: -90 becomes 270, and 450 becomes 90.
  rotation = (widget.GetRotation() % 360 + 360) % 360;
  if (rotation % 180) std::swap(width, height);
}

// Turns upright coordinates into those of the widget's rectangle, moved so that nothing becomes
// negative. At 90 degrees, a box of 100 by 20 has its corner 0,0 go to 20,0 and 100,20 go to
// 0,100.
Matrix2D UprightBox::GetMatrix() const {
  switch (rotation) {
    case 90:
      return {0, 1, -1, 0, height, 0};
    case 180:
      return {-1, 0, 0, -1, width, height};
    case 270:
      return {0, -1, 1, 0, 0, width};
    default:
      return {};
  }
}

// Gray, RGB and CMYK. Any other count, such as 0, means that there is nothing to paint.
bool HasColor(int components) { return components == 1 || components == 3 || components == 4; }

void PaintFrame(const Widget& widget, Element& shape, bool border, bool background, AppearanceStream& appearance) {
  const int border_components = widget.GetBorderColorCompNum(), components = widget.GetBackgroundColorCompNum();
  // A line of width 0 would still show in PDF, as the thinnest one a device can draw, so it is
  // left out here.
  border = border && HasColor(border_components) && widget.GetBorderStyle().width > 0;
  background = background && HasColor(components);
  if (!border && !background) return;
  // Colours and line width go to the builder's state and not to the shape, so the shape must come
  // from the builder of this same appearance.
  GState& state = appearance.builder.Path().State();
  if (border) SetStrokeColor(state, widget.GetBorderColor(), border_components);
  if (background) SetFillColor(state, widget.GetBackgroundColor(), components);
  state.SetLineWidth(widget.GetBorderStyle().width);
  SetOpacity(widget, state);
  shape.SetPathStroke(border);
  shape.SetPathFill(background);
  appearance.writer.WriteElement(shape);
}

void DrawFieldFrame(const Widget& widget, const UprightBox& box, const RefreshOptions& options,
                    AppearanceStream& appearance) {
  if (!SDF::FindDict(widget.GetSDFObj(), SDF::N::MK)) return;
  const BorderStyle border = widget.GetBorderStyle();
  // Under a solid line the background ends at the middle of it, so that its edge doesn't show
  // outside. Dashes have gaps and an underline leaves three sides open, so there it fills the
  // whole box.
  const bool lies_below = border.style == BorderStyle::e_unbroken || HasShades(border);
  const double inset = lies_below ? border.width / 2 : 0;
  const Rect background(inset, inset, box.width - inset, box.height - inset);
  PaintFrame(widget, CreateBorderRect(background, border, appearance.builder, options), false, true, appearance);

  Element& line = CreateFieldBorder(box, border, options, appearance.builder);
  if (border.style == BorderStyle::e_dashed) appearance.builder.Path().State().SetDashPattern(kDashes, 0);
  PaintFrame(widget, line, true, false, appearance);

  if (!HasShades(border)) return Clip({border.width, 0, box.width + border.width, box.height}, appearance);
  // The shades need a border colour to be drawn, but the clip below keeps their room free either
  // way.
  if (HasColor(widget.GetBorderColorCompNum())) {
    const bool is_raised = border.style == BorderStyle::e_beveled;
    if (is_raised) DrawShade(true, kLight, border.width, box, appearance);
    DrawShade(false, kShadow, border.width, box, appearance);
    if (!is_raised) DrawShade(true, kDark, border.width, box, appearance);
  }
  const double edge = 2 * border.width;
  Clip({edge, edge, box.width - edge, box.height - edge}, appearance);
}

// Shaded styles take the width twice, once for the line and once for the shade: a beveled border
// of 1 takes 2. A negative width counts as 0. Colours aren't asked, so a border that isn't painted
// takes its room, too.
double GetFrameWidth(const Widget& widget) {
  const BorderStyle border = widget.GetBorderStyle();
  return std::max(border.width, 0.) * (HasShades(border) ? 2 : 1);
}

}  // namespace qox::PDF
