/* Prints two pages on each sheet, side by side, as large as they fit on A4.
 *
 *   two_up DOCUMENT RESULT
 */
#include "example.h"

static const QOX_Rect sheet = {0, 0, 842, 595, NULL}; /* in points, 72 an inch */
static const double margin = 20;

static QOX_ElementBuilder builder;
static QOX_ElementWriter writer;

static QOX_Page AddSheet(QOX_PDFDoc doc) {
  QOX_Page page;
  Check(QOX_PDFDocPageCreate(doc, &sheet, &page));
  Check(QOX_PDFDocPagePushBack(doc, page));
  return page;
}

/* The page becomes a form of the other document, which is drawn like a picture: in the middle of a box from `left` on.
 */
static void WritePage(QOX_Page page, QOX_PDFDoc doc, double left) {
  const double box_width = sheet.x2 / 2 - 2 * margin, box_height = sheet.y2 - 2 * margin;
  double width, height;
  QOX_Element element;
  QOX_GState state;
  Check(QOX_PageGetPageWidth(page, QOX_PageCropBox, &width));
  Check(QOX_PageGetPageHeight(page, QOX_PageCropBox, &height));
  const double scale = box_width / width < box_height / height ? box_width / width : box_height / height;
  const QOX_Matrix2D place = {
      scale, 0, 0, scale, left + (box_width - scale * width) / 2, margin + (box_height - scale * height) / 2};
  Check(QOX_ElementBuilderCreateFormFromDoc(builder, page, doc, &element));
  Check(QOX_ElementGetGState(element, &state));
  Check(QOX_GStateSetTransformMatrix(state, &place));
  Check(QOX_ElementWriterWritePlacedElement(writer, element));
}

int main(int argc, char** argv) {
  if (argc != 3) return Usage(argv[0], "DOCUMENT RESULT");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc source = Open(argv[1]), result;
  uint32_t count;
  Check(QOX_PDFDocCreate(&result));
  Check(QOX_ElementBuilderCreate(&builder));
  Check(QOX_ElementWriterCreate(&writer));
  Check(QOX_PDFDocGetPageCount(source, &count));
  for (uint32_t number = 1; number <= count; number += 2) {
    QOX_Page page;
    QOX_Obj content;
    Check(QOX_ElementWriterBeginOnPage(writer, AddSheet(result), QOX_ElementWriterOverlay, true, true, NULL));
    Check(QOX_PDFDocGetPage(source, number, &page));
    WritePage(page, result, margin);
    Check(QOX_PDFDocGetPage(source, number + 1, &page)); /* null behind the last one */
    if (page) WritePage(page, result, sheet.x2 / 2 + margin);
    Check(QOX_ElementWriterEnd(writer, &content));
  }
  Check(QOX_OptimizerRemoveDuplicateStreams(result)); /* each page brought the fonts of its document along */
  Save(result, argv[2]);
  Check(QOX_ElementWriterDestroy(writer));
  Check(QOX_ElementBuilderDestroy(builder));
  Check(QOX_PDFDocDestroy(result));
  Check(QOX_PDFDocDestroy(source));
  Check(QOX_LumosaTerminate());
  return 0;
}
