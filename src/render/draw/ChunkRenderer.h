// Draws a page step by step.
//
//   ChunkRenderer page(rasterizer, ...);
//   while (page.RenderNext()) ...
//
// It uses the rasterizer, which draws nothing else meanwhile. The bitmap can be shown after each step, but it is
// complete only at the end: then the annotations are on it, and what it held before lies beneath.
#pragma once

#include <vector>

#include "render/draw/PageDrawing.h"

namespace qox::PDF {

class ChunkRenderer {
public:
  // With a path, a file takes the place of the bitmap's data, see RasterOutputStreamRGBA.h; it gets no annotations.
  ChunkRenderer(PDFRasterizer& rasterizer, Page page, const BitmapTarget& target, const Matrix2D& device,
                const Rect* clip, PDFRasterizer::CancelFlag cancel, std::string path = {});
  ChunkRenderer(const ChunkRenderer&) = delete;
  ChunkRenderer& operator=(const ChunkRenderer&) = delete;
  ~ChunkRenderer();  // a page that isn't complete stays as it is
  bool RenderNext();
  void ShowPart();  // puts what was drawn so far into the picture

private:
  void Finish();
  void Transfer();

  PDFRasterizer& m_rasterizer;
  PixelTarget m_picture;
  std::string m_path;
  std::vector<uint8_t> m_rows_before;  // of the picture, once a part of the page was put over them
  bool m_demultiply;
  Matrix2D m_device;
  PDFRasterizer::CancelFlag m_cancel;
  PageDrawing m_drawing;
  bool m_is_finished;
};

}  // namespace qox::PDF
