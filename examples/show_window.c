/* Shows a page in a window of a viewer. This program has no screen, so it writes what the window shows as a picture.
 *
 *   show_window DOCUMENT PAGE PICTURE.ppm
 */
#include <time.h>

#include "example.h"

int main(int argc, char** argv) {
  if (argc != 4) return Usage(argv[0], "DOCUMENT PAGE PICTURE.ppm");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  QOX_PDFView view;
  Check(QOX_PDFViewCreate(&view));
  Check(QOX_PDFViewOnSize(view, 1000, 1200));
  Check(QOX_PDFViewSetPagePresentationMode(view, QOX_PDFViewSingleContinuous));
  Check(QOX_PDFViewSetDoc(view, doc));
  bool is_there, is_finished;
  Check(QOX_PDFViewSetCurrentPage(view, atoi(argv[2]), &is_there));
  if (!is_there) fprintf(stderr, "There is no page %s.\n", argv[2]);

  /* A program with a screen shows the picture again each time that the callback of QOX_PDFViewSetRenderFinishProc
   * comes. */
  const struct timespec moment = {0, 1000000};
  while (Check(QOX_PDFViewIsFinishedRendering(view, true, &is_finished)), !is_finished) nanosleep(&moment, NULL);
  const uint8_t* pixels;
  int32_t width, height;
  Check(QOX_PDFViewGetBuffer(view, &pixels));
  Check(QOX_PDFViewGetBufferWidth(view, &width));
  Check(QOX_PDFViewGetBufferHeight(view, &height));

  FILE* picture = fopen(argv[3], "wb");
  if (!picture) return perror(argv[3]), 1;
  fprintf(picture, "P6 %d %d 255\n", width, height);
  for (const uint8_t* pixel = pixels; pixel < pixels + (size_t)width * height * 4; pixel += 4) { /* blue comes first */
    const uint8_t color[3] = {pixel[2], pixel[1], pixel[0]};
    fwrite(color, 1, 3, picture);
  }
  fclose(picture);
  Check(QOX_PDFViewDestroy(view));
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
