/* Draws a page to a PNG file.
 *
 *   draw_page DOCUMENT PAGE PICTURE
 */
#include "example.h"

int main(int argc, char** argv) {
  if (argc != 4) return Usage(argv[0], "DOCUMENT PAGE PICTURE");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  QOX_Page page = GetPage(doc, argv[2]);
  QOX_PDFDraw draw;
  QOX_UString path = Text(argv[3]);
  Check(QOX_PDFDrawCreate(150, &draw)); /* pixels per inch */
  Check(QOX_PDFDrawExport(draw, page, path, "PNG", NULL));
  Check(QOX_PDFDrawDestroy(draw));
  Check(QOX_UStringDestroy(path));
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
