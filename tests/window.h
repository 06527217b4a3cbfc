/* Compares the picture of a viewer's window with its pages, drawn as a whole. */
#ifndef WINDOW_H
#define WINDOW_H

#include <math.h>
#include <stdlib.h>
#include <time.h>

#include "check.h"
#include "lumosa/lumosa.h"

/* Compares what a viewer shows with a page drawn separately by a rasterizer. WaitForPicture has to
   come before ComparePage, which reads the viewer's buffer as it is at that moment. Both drawings
   use the viewer's own device transform, so they agree in scale and position and can be compared
   pixel by pixel. */
static inline void Sleep(void) {
  const struct timespec moment = {0, 1000000};
  nanosleep(&moment, NULL);
}

/* Asks again every millisecond, without a time limit. */
static inline void WaitForPicture(QOX_PDFView view) {
  for (bool is_finished = false; !is_finished; Sleep()) OK(QOX_PDFViewIsFinishedRendering(view, true, &is_finished));
}

/* Which pixels of the window are like those of a page, and which aren't. Nothing is counted when the page can't be
 * drawn. */
typedef struct {
  int same, others;
} PixelCount;

static inline PixelCount ComparePage(QOX_PDFView view, QOX_PDFDoc doc, int32_t number) {
  PixelCount count = {0, 0};
  const uint8_t* window;
  int32_t width, height;
  QOX_Matrix2D device;
  QOX_Page page;
  QOX_Rect box;
  OK(QOX_PDFViewGetBuffer(view, &window));
  OK(QOX_PDFViewGetBufferWidth(view, &width));
  OK(QOX_PDFViewGetBufferHeight(view, &height));
  OK(QOX_PDFViewGetDeviceTransform(view, number, &device));
  OK(QOX_PDFDocGetPage(doc, (uint32_t)number, &page));
  if (!page || QOX_PageGetCropBox(page, &box)) return count;
  double x1 = box.x1, y1 = box.y1, x2 = box.x2, y2 = box.y2;
  OK(QOX_Matrix2DMult(&device, &x1, &y1));
  OK(QOX_Matrix2DMult(&device, &x2, &y2));
  /* The transform may swap the corners, since y runs down in the window and up on the page; fmin
     and fabs give the same rectangle either way. */
  const int left = (int)lround(fmin(x1, x2)), top = (int)lround(fmin(y1, y2)), page_width = (int)lround(fabs(x2 - x1)),
            page_height = (int)lround(fabs(y2 - y1));
  /* Moves the page's corner to the origin of its own buffer: with left at -120, the shift grows by
     120. */
  device.m_h -= left;
  device.m_v -= top;
  const size_t size = (size_t)page_width * (size_t)page_height * 4;
  uint8_t* const whole = malloc(size);
  /* White paper, because the rasterizer draws only the content over what is there. */
  memset(whole, 255, size);
  QOX_PDFRasterizer rasterizer;
  OK(QOX_PDFRasterizerCreate(0, &rasterizer));
  const QOX_Exception error = QOX_PDFRasterizerRasterizeToMemory(rasterizer, page, whole, page_width, page_height, 0, 4,
                                                                 false, &device, NULL, NULL, NULL);
  OK(QOX_PDFRasterizerDestroy(rasterizer));
  for (int y = 0; y < height && !error; ++y) {
    for (int x = 0; x < width; ++x) {
      /* Skips the background and other pages, and keeps the index into whole within its bounds. */
      if (x < left || x >= left + page_width || y < top || y >= top + page_height) continue;
      const uint8_t* const expected = whole + ((size_t)(y - top) * (size_t)page_width + (size_t)(x - left)) * 4;
      memcmp(expected, window + ((size_t)y * (size_t)width + (size_t)x) * 4, 4) ? ++count.others : ++count.same;
    }
  }
  free(whole);
  return count;
}

#endif
