// Draws annotations over the content of their page: as they look, and what a viewer adds to links and form fields.
#pragma once

#include "pdf/annot/AnnotKinds.h"
#include "pdf/annot/Widget.h"
#include "render/draw/AnnotMarks.h"
#include "render/draw/PDFRasterizer.h"

namespace qox::PDF {

class AnnotPainter {
public:
  // Nothing is drawn outside of `box`, which is in the space of the page.
  AnnotPainter(PDFRasterizer& rasterizer, Page page, const PixelTarget& target, const Matrix2D& device, const Rect& box,
               PDFRasterizer::CancelFlag cancel);
  void DrawAll();              // with those of the options' second document
  bool Draw(Annot annot);      // false when it doesn't show
  Rect FindArea(Annot annot);  // where it is drawn, in pixels

private:
  void DrawAll(const Page& page);
  ShownAppearance FindAppearance(Annot annot);
  bool DrawAppearance(Annot annot, const ShownAppearance& appearance);
  bool DrawLinkBorder(Annot link);
  bool DrawFieldMarks(Widget widget);

  PDFRasterizer& m_rasterizer;
  Page m_page;
  PixelTarget m_target;
  Matrix2D m_device;
  Rect m_box;
  PDFRasterizer::CancelFlag m_cancel;
  RefPtr<SDF::Document> m_scratch;  // has the appearances of annotations that come without one
};

}  // namespace qox::PDF
