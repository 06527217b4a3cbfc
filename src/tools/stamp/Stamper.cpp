/*
 * Draws a form on the wanted pages, either in their content or as annotations. The setters only
 * store how the stamp looks and lies; the functions for a text, an image and a page make the form
 * and pass it to Stamp, which marks it once and places it page by page. A place is found by
 * turning the form, scaling what it covers then, and moving the result to its alignment, so each
 * step needs the one before.
 */
#include "tools/stamp/Stamper.h"

#include <algorithm>
#include <cmath>

#include "annots/notes/RubberStamp.h"
#include "base/core/Exception.h"
#include "pdf/annot/AppearanceStream.h"
#include "sdf/doc/Document.h"
#include "tools/stamp/StampMarks.h"

namespace qox::PDF {
namespace {

using SDF::N;

// Where something begins that is aligned to the start, the middle or the end of a length
double Align(int32_t alignment, double length, double size, double distance) {
  // With a length of 600, a size of 100 and a distance of 20, the start gives 20, the middle 270
  // and the end 480. In the middle the distance is a shift, at the end it counts backwards.
  if (alignment < 0) return distance;
  return alignment > 0 ? length - distance - size : (length - size) / 2 + distance;
}

void AddAnnotation(Page page, Element& element) {
  SDF::Document& doc = page.GetSDFObj()->RequireDoc();
  Rect box;
  // The look is drawn in the coordinates of the page, so the same box serves the form and the
  // annotation.
  element.GetBBox(box);
  ElementWriter out;
  out.Begin(doc);
  out.WritePlacedElement(element);
  SDF::Obj& look = *out.End();
  MakeForm(look, box);
  // The look has the mark too, but HasStamps and DeleteStamps search only the contents of pages,
  // so they pass it over.
  MarkStampContent(look);
  RubberStamp stamp = RubberStamp::Create(doc, box);
  stamp.SetIcon(RubberStamp::e_unknown);
  stamp.SetAppearance(look);
  // The index behind the last annotation puts the stamp on top of the others.
  page.AnnotInsert(page.GetNumAnnots(), stamp.GetSDFObj(), false);
}

}  // namespace

// A font size takes only the first number, which must be above 0. For the other types, a width or
// height of 0 or less sets no limit. All checks come before the first assignment, so a call that
// is refused changes nothing.
void Stamper::SetSize(int32_t size_type, double a, double b) {
  QOX_REQUIRE_AS("size_type == e_absolute_size || size_type == e_relative_scale || size_type == e_font_size",
                 size_type == e_absolute_size || size_type == e_relative_scale || size_type == e_font_size,
                 "Not a valid SizeType");
  if (size_type == e_font_size) {
    QOX_REQUIRE_AS("a > 0", a > 0, "font size must be greater than 0");
    m_font_size = a;
  } else {
    m_width = a;
    m_height = b;
  }
  m_size_type = size_type;
}

void Stamper::SetTextAlignment(int32_t text_alignment) {
  QOX_REQUIRE_AS("text_alignment >= e_align_left && text_alignment <= e_align_right",
                 text_alignment >= e_align_left && text_alignment <= e_align_right, "enum value is out of range");
  m_text_alignment = text_alignment;
}

// The sign stays: 450 becomes 90, and -450 becomes -90.
void Stamper::SetRotation(double degrees) { m_rotation = std::fmod(degrees, 360); }

void Stamper::SetAlignment(int32_t horizontal_alignment, int32_t vertical_alignment) {
  QOX_REQUIRE_AS(
      "horizontal_alignment == e_horizontal_center || horizontal_alignment == e_horizontal_left || "
      "horizontal_alignment == e_horizontal_right",
      horizontal_alignment == e_horizontal_center || horizontal_alignment == e_horizontal_left ||
          horizontal_alignment == e_horizontal_right,
      "Horizontal alignment must be e_horizontal_center, e_horizontal_left or e_horizontal_right");
  QOX_REQUIRE_AS(
      "vertical_alignment == e_vertical_center || vertical_alignment == e_vertical_bottom || vertical_alignment == "
      "e_vertical_top",
      vertical_alignment == e_vertical_center || vertical_alignment == e_vertical_bottom ||
          vertical_alignment == e_vertical_top,
      "Vertical alignment must be e_vertical_center, e_vertical_bottom or e_vertical_top");
  // Align looks only at the signs of these two: below 0 is the left or the bottom, above 0 the
  // right or the top.
  m_horizontal_alignment = horizontal_alignment;
  m_vertical_alignment = vertical_alignment;
}

// Percentages are given as shares: 0.1 on a crop box that is 600 wide means 60.
void Stamper::SetPosition(double x, double y, bool use_percentage) {
  m_position_x = x;
  m_position_y = y;
  m_position_as_percentage = use_percentage;
}

void Stamper::StampText(PDFDoc& doc, const UString& text, const PageSet& pages) const {
  constexpr double kNaturalSize = 32;  // where no size is asked for
  // For other size types GetScale fits the finished form to its width and height, so this size
  // matters only where neither sets a limit.
  const double size = m_size_type == e_font_size ? m_font_size : kNaturalSize;
  Stamp(doc, MakeStampForm(doc.GetDocument(), TextStamp{text, m_font, size, m_font_color, m_text_alignment}), pages);
}

// Errors show the condition that failed, and programs know this one by its name.
void Stamper::StampImage(PDFDoc& doc, const Image& image, const PageSet& pages) const {
  const bool m_uses_font_size = m_size_type == e_font_size;
  QOX_REQUIRE_AS("!m_uses_font_size", !m_uses_font_size, "Font sizes cannot be applied to image stamps");
  Stamp(doc, MakeStampForm(doc.GetDocument(), image), pages);
}

void Stamper::StampPage(PDFDoc& doc, const Page& page, const PageSet& pages) const {
  const bool m_uses_font_size = m_size_type == e_font_size;
  QOX_REQUIRE_AS("!m_uses_font_size", !m_uses_font_size, "Font sizes cannot be applied to PDF::Page stamps");
  Stamp(doc, MakeStampForm(doc, page), pages);
}

void Stamper::Stamp(const PDFDoc& doc, const StampForm& stamp, const PageSet& pages) const {
  // This happens once, before the pages, as they all draw the same form and so share one layer.
  MarkStampForm(*stamp.form, m_shows_on_screen, m_shows_on_print);
  // Without a group, the parts of the stamp would shine through each other.
  if (m_opacity < 1) stamp.form->PutDict(N::Group)->PutName(N::S, N::Transparency);
  ElementBuilder builder;
  ElementWriter out;
  const PageSet wanted = pages.Sorted().ClippedTo(doc.GetPageCount());
  for (const uint32_t number : wanted.GetPages()) {
    const Page page = doc.GetPage(number);
    if (!page.IsValid() || page.GetSDFObj()->IsDummyPage()) continue;
    builder.Reset();
    // GetPlace works with the page as it is displayed. The inverse leads back to the page's own
    // coordinates, so that the stamp is upright on rotated pages, too.
    const Matrix2D to_page = page.GetDefaultMatrix().Inverse();
    Element& element = builder.CreateImage(*stamp.form, to_page * GetPlace(stamp, page));
    // Fills and strokes have separate opacities in PDF, and the stamp may contain both.
    element.GetGState().SetFillOpacity(m_opacity);
    element.GetGState().SetStrokeOpacity(m_opacity);
    if (m_as_annotation) {
      AddAnnotation(page, element);
      continue;
    }
    out.Begin(page, m_as_background ? ContentPlacement::underlay : ContentPlacement::overlay, false);
    out.WritePlacedElement(element);
    // The mark goes on the stream that was just added to the page; DeleteStamps takes out exactly
    // such streams.
    MarkStampContent(*out.End());
  }
}

// Where the stamp lies on the page. Its distances count from the edges of the page as it is displayed.
Matrix2D Stamper::GetPlace(const StampForm& stamp, const Page& page) const {
  const Matrix2D turn = Matrix2D::RotationMatrixFromDegrees(m_rotation);
  // The size applies to the turned stamp: a form of 200 by 100 that is turned by 90 degrees counts
  // as 100 wide and 200 high.
  const double scale = GetScale(stamp, stamp.GetExtent(turn), page);
  const Matrix2D shape = Matrix2D(scale, 0, 0, scale) * turn;
  // Measured again with the scale, as the alignment needs the size that the stamp has on the page.
  const Rect extent = stamp.GetExtent(shape), crop = page.GetCropBox();
  const double x = m_position_x * (m_position_as_percentage ? std::fabs(crop.x2 - crop.x1) : 1);
  const double y = m_position_y * (m_position_as_percentage ? std::fabs(crop.y2 - crop.y1) : 1);
  const double left = Align(m_horizontal_alignment, page.GetPageWidth(), extent.x2 - extent.x1, x);
  const double bottom = Align(m_vertical_alignment, page.GetPageHeight(), extent.y2 - extent.y1, y);
  // A turned form may reach to the left of its origin or below it, so the corner of its extent is
  // moved, not the origin. If it covers x from -100 to 0 and should begin at 20, it moves by 120.
  return Matrix2D(1, 0, 0, 1, left - extent.x1, bottom - extent.y1) * shape;
}

double Stamper::GetScale(const StampForm& stamp, const Rect& extent, const Page& page) const {
  // The form may have a smaller font than was asked for, because of a long line. The quotient
  // makes up for that: 48 wanted and 24 in the form give 2.
  if (m_size_type == e_font_size) return m_font_size / stamp.font_size;
  const bool is_relative = m_size_type == e_relative_scale;
  // A relative size is a share of the page, so 0.5 means half its width.
  const double width = m_width * (is_relative ? page.GetPageWidth() : 1);
  const double height = m_height * (is_relative ? page.GetPageHeight() : 1);
  // Infinity stands for no limit so far. For an extent of 200 by 100, a width and a height of 300
  // allow 1.5 and 3; the smaller one is taken, so that the stamp fits both ways and keeps its
  // proportions.
  double scale = INFINITY;
  if (width > 0 && extent.x2 > extent.x1) scale = width / (extent.x2 - extent.x1);
  if (height > 0 && extent.y2 > extent.y1) scale = std::min(scale, height / (extent.y2 - extent.y1));
  // Neither side set a limit, or the extent is empty: the stamp keeps its own size.
  return std::isfinite(scale) ? scale : 1;
}

}  // namespace qox::PDF
