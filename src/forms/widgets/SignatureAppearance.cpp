/*
 * Draws a picture as the look of a signature widget. The picture is scaled evenly, turned to suit
 * the rotation of the page, moved to the middle and installed over the widget's rectangle. The
 * matrices work from right to left: size first, then turn, then place.
 */
#include "forms/widgets/SignatureAppearance.h"

#include "base/core/Exception.h"
#include "pdf/annot/AppearanceStream.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

// Turns a picture counter-clockwise with its page, and back into the corner that it has left.
Matrix2D GetTurn(PageRotate rotation, double width, double height) {
  switch (rotation) {
    case PageRotate::quarter:
      return {0, 1, -1, 0, height, 0};
    case PageRotate::half:
      return {-1, 0, 0, -1, width, height};
    case PageRotate::three_quarters:
      return {0, -1, 1, 0, 0, width};
    default:
      return {};
  }
}

}  // namespace

void SetSignaturePicture(Widget widget, SDF::Obj& image) {
  const SDF::Obj *const columns = SDF::FindNumber(&image, SDF::N::Width), *const rows =
                                                                              SDF::FindNumber(&image, SDF::N::Height);
  QOX_REQUIRE(columns && rows && columns->GetNumber() > 0 && rows->GetNumber() > 0, "The image has no size");
  const Page page = widget.GetPage();
  const PageRotate rotation = page.IsValid() ? page.GetRotation() : PageRotate::none;
  const bool is_on_side = rotation == PageRotate::quarter || rotation == PageRotate::three_quarters;
  double across = columns->GetNumber(), up = rows->GetNumber();
  // On a quarter or three-quarter turn the columns of the image run up the widget, so the two
  // sides change places before they are fitted.
  if (is_on_side) std::swap(across, up);

  const Rect rect = widget.GetRect();
  const double width = rect.x2 - rect.x1, height = rect.y2 - rect.y1;
  // The smaller ratio keeps the whole picture inside: 200 by 100 pixels in a 100 by 100 widget
  // give 0.5, so the picture is 100 by 50 and starts at (0, 25).
  const double scale = std::min(width / across, height / up);
  const Matrix2D size(columns->GetNumber() * scale, 0, 0, rows->GetNumber() * scale, 0, 0);
  const Matrix2D place(1, 0, 0, 1, (width - scale * across) / 2, (height - scale * up) / 2);
  AppearanceStream appearance(widget, {});
  appearance.writer.WritePlacedElement(
      appearance.builder.CreateImage(image, place * GetTurn(rotation, size.m_a, size.m_d) * size));
  appearance.Install(rect, {0, 0, width, height});
}

}  // namespace qox::PDF
