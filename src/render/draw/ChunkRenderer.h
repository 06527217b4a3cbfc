// Draws a page step by step.
//
//   ChunkRenderer page(rasterizer, ...);
//   while (page.RenderNext()) ...
//
// It uses the rasterizer, which draws nothing else meanwhile. The bitmap can be shown after each step, but it is
// complete only at the end: then the annotations are on it, and what it held before lies beneath.
#pragma once

#include <vector>

#include "render/draw/PDFRasterizer.h"

namespace qox::PDF {

class ChunkRenderer {
public:
  using Matrix2D = Common::Matrix2D;

  // With a path, a file takes the place of the bitmap's data, see RasterOutputStreamRGBA.h; it gets no annotations.
  ChunkRenderer(PDFRasterizer& rasterizer, Page page, const BitmapTarget& target, const Matrix2D& device,
                const Rect* clip, PDFRasterizer::CancelFlag cancel, std::string path = {});
  ChunkRenderer(const ChunkRenderer&) = delete;
  ChunkRenderer& operator=(const ChunkRenderer&) = delete;
  ~ChunkRenderer();  // a page that isn't complete stays as it is
  bool RenderNext();
  void ShowPart();  // puts what was drawn so far into the picture

private:
  void Begin();
  void Finish();
  void Transfer();
  bool SimulatesOverprint() const;

  PDFRasterizer& m_rasterizer;
  Page m_page;
  PixelTarget m_picture;
  std::string m_path;
  std::vector<uint8_t> m_rows_before;  // of the picture, once a part of the page was put over them
  bool m_demultiply;
  Matrix2D m_device;
  Rect m_box;
  PDFRasterizer::CancelFlag m_cancel;

  PixelTarget m_pixels;  // of the page, in the colours in which it is mixed
  std::vector<uint8_t> m_bytes;
  SeparationChannels m_inks;  // spot inks, when they are overprinted
  bool m_is_reading = false, m_is_finished = true;
};

}  // namespace qox::PDF
