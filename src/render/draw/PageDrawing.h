// Draws a page, with its annotations, on nothing: step by step, into pixels that the rasterizer keeps for the next one.
//
//   PageDrawing drawing(rasterizer, page, width, height, ...);
//   while (drawing.RenderNext()) ...
//   TransferPage(drawing.Pixels(), picture, drawing.GetTransferOptions(false));
//
// It uses the rasterizer, which draws nothing else meanwhile.
#pragma once

#include "os/Files.h"
#include "pdf/doc/PDFDoc.h"
#include "render/draw/PDFRasterizer.h"
#include "render/pixel/PageTransfer.h"
#include "render/pixel/PaintedRows.h"

namespace qox::PDF {

class PageDrawing {
public:
  // `device` leads from the page, of which `clip` may choose a part, to the pixels of the picture.
  PageDrawing(PDFRasterizer& rasterizer, Page page, int32_t width, int32_t height, const Matrix2D& device,
              const Rect* clip, PDFRasterizer::CancelFlag cancel, bool has_annotations, const PicturePart& part = {});
  PageDrawing(const PageDrawing&) = delete;
  PageDrawing& operator=(const PageDrawing&) = delete;
  ~PageDrawing();

  bool RenderNext();                                  // false when the page is complete
  const Rect& Box() const noexcept { return m_box; }  // what is drawn of the page, in its own space
  bool IsEmpty() const noexcept { return m_box.x1 == m_box.x2 || m_box.y1 == m_box.y2; }
  // In the colours in which the page is mixed; valid until the rasterizer draws the next one.
  const PixelTarget& Pixels() const noexcept { return m_pixels; }
  TransferOptions GetTransferOptions(bool unmultiplies) const;

private:
  Page ReplaceUnreadable(Page page);
  bool SimulatesOverprint() const;

  PDFRasterizer& m_rasterizer;
  PDFRasterizer::Use m_use;
  std::optional<PDFDoc> m_notice;  // has the page that stands for one that can't be drawn
  Page m_page;
  Matrix2D m_device;
  Rect m_box;
  PDFRasterizer::CancelFlag m_cancel;
  bool m_has_annotations, m_is_reading = false;
  PaintedRows m_painted;
  PixelTarget m_pixels;
  os::Mapping m_bytes;
  SeparationChannels m_inks;  // spot inks, when they are overprinted
};

}  // namespace qox::PDF
