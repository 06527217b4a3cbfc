// Puts a text, a picture or a page on many pages, upright and in the same place as they are displayed:
//
//   Stamper stamper(Stamper::e_relative_scale, 0.5, 0.5);
//   stamper.SetOpacity(0.3);
//   stamper.StampText(doc, "Draft", pages);
//
// StampMarks.h finds such stamps again.
#pragma once

#include "pdf/doc/PageSet.h"
#include "tools/stamp/StampForm.h"

namespace qox::PDF {

class Stamper {
public:
  enum SizeType : int32_t {
    e_relative_scale = 1,  // the largest that fits into these shares of the page's width and height
    e_absolute_size = 2,   // the same in points; a number of 0 doesn't count
    e_font_size = 3        // of a text; the second number says nothing
  };
  enum HorizontalAlignment : int32_t { e_horizontal_left = -1, e_horizontal_center, e_horizontal_right };
  enum VerticalAlignment : int32_t { e_vertical_bottom = -1, e_vertical_center, e_vertical_top };
  enum TextAlignment : int32_t { e_align_left = -1, e_align_center, e_align_right };

  Stamper(int32_t size_type, double a, double b) { SetSize(size_type, a, b); }

  void SetSize(int32_t size_type, double a, double b);
  void SetFont(const Font& font) { m_font = font; }
  void SetFontColor(const ColorPt& color) { m_font_color = color; }
  void SetTextAlignment(int32_t text_alignment);  // of the lines of a text
  void SetOpacity(double opacity) { m_opacity = opacity; }
  void SetRotation(double degrees);  // clockwise
  void SetAsBackground(bool background) { m_as_background = background; }
  void SetAsAnnotation(bool annotation) { m_as_annotation = annotation; }
  void ShowsOnScreen(bool on_screen) { m_shows_on_screen = on_screen; }
  void ShowsOnPrint(bool on_print) { m_shows_on_print = on_print; }
  void SetAlignment(int32_t horizontal_alignment, int32_t vertical_alignment);
  // Distances from where the alignment leads, inwards or from the middle. As percentages, they are shares of the crop
  // box's width and height, which change places on no turned page.
  void SetPosition(double x, double y, bool use_percentage = false);

  // Numbers that no page has are passed over.
  void StampText(PDFDoc& doc, const UString& text, const PageSet& pages) const;
  void StampImage(PDFDoc& doc, const Image& image, const PageSet& pages) const;
  void StampPage(PDFDoc& doc, const Page& page, const PageSet& pages) const;

private:
  void Stamp(const PDFDoc& doc, const StampForm& stamp, const PageSet& pages) const;
  Matrix2D GetPlace(const StampForm& stamp, const Page& page) const;
  double GetScale(const StampForm& stamp, const Rect& extent, const Page& page) const;

  int32_t m_size_type;
  double m_width = 0, m_height = 0;  // shares or points
  double m_font_size = -1;
  Font m_font;
  ColorPt m_font_color;
  int32_t m_text_alignment = e_align_left;
  double m_opacity = 1, m_rotation = 0;
  bool m_as_background = false, m_as_annotation = false;
  bool m_shows_on_screen = true, m_shows_on_print = true;
  int32_t m_horizontal_alignment = e_horizontal_center, m_vertical_alignment = e_vertical_center;
  double m_position_x = 0, m_position_y = 0;
  bool m_position_as_percentage = false;
};

}  // namespace qox::PDF
