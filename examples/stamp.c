/* Stamps every page of a document: a text across the page that lets it shine through, and a logo in the lower right
 * corner. The font is a TrueType or OpenType file; the result has only the letters that are used.
 *
 *   stamp DOCUMENT RESULT FONT TEXT LOGO
 */
#include "example.h"

static QOX_ElementBuilder builder;
static QOX_ElementWriter writer;

/* Upwards at 45 degrees, with its middle in that of the page. */
static void WriteText(QOX_Font font, QOX_UString text, double width, double height) {
  const double turn = 0.70710678; /* sine and cosine */
  QOX_Element element;
  QOX_GState state;
  const QOX_Unicode* units;
  uint32_t count;
  double length;
  Check(QOX_UStringGetBuffer(text, &units));
  Check(QOX_UStringGetLength(text, &count));
  Check(QOX_ElementBuilderCreateGroupBegin(builder, &element));
  Check(QOX_ElementWriterWriteElement(writer, element));
  Check(QOX_ElementBuilderCreateTextBeginWithFont(builder, font, width / 8, &element));
  Check(QOX_ElementGetGState(element, &state));
  Check(QOX_GStateSetFillOpacity(state, 0.25)); /* until the group ends */
  Check(QOX_ElementWriterWriteElement(writer, element));
  Check(QOX_ElementBuilderCreateUnicodeTextRun(builder, units, count, &element));
  Check(QOX_ElementGetTextLength(element, &length));
  Check(QOX_ElementSetTextMatrixEntries(element, turn, turn, -turn, turn, (width - turn * length) / 2,
                                        (height - turn * length) / 2));
  Check(QOX_ElementWriterWriteElement(writer, element));
  Check(QOX_ElementBuilderCreateTextEnd(builder, &element));
  Check(QOX_ElementWriterWriteElement(writer, element));
  Check(QOX_ElementBuilderCreateGroupEnd(builder, &element));
  Check(QOX_ElementWriterWriteElement(writer, element));
}

static void WriteLogo(QOX_Image logo, double page_width) {
  const double width = page_width / 8, margin = 20;
  int32_t columns, rows;
  QOX_Element element;
  Check(QOX_ImageGetImageWidth(logo, &columns));
  Check(QOX_ImageGetImageHeight(logo, &rows));
  Check(QOX_ElementBuilderCreateImageScaled(builder, logo, page_width - width - margin, margin, width,
                                            width * rows / columns, &element));
  Check(QOX_ElementWriterWritePlacedElement(writer, element));
}

int main(int argc, char** argv) {
  if (argc != 6) return Usage(argv[0], "DOCUMENT RESULT FONT TEXT LOGO");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  QOX_UString font_path = Text(argv[3]), text = Text(argv[4]), logo_path = Text(argv[5]);
  QOX_Font font;
  QOX_Image logo;
  uint32_t count;
  Check(QOX_FontCreateCIDTrueTypeFont(doc, font_path, true, true, 0, 0, &font)); /* its codes are Unicode */
  Check(QOX_ImageCreateFromFile(doc, logo_path, NULL, &logo));
  Check(QOX_ElementBuilderCreate(&builder));
  Check(QOX_ElementWriterCreate(&writer));
  Check(QOX_PDFDocGetPageCount(doc, &count));
  for (uint32_t number = 1; number <= count; ++number) {
    QOX_Page page;
    QOX_Obj content;
    double width, height;
    Check(QOX_PDFDocGetPage(doc, number, &page));
    Check(QOX_PageGetPageWidth(page, QOX_PageCropBox, &width));
    Check(QOX_PageGetPageHeight(page, QOX_PageCropBox, &height));
    Check(QOX_ElementWriterBeginOnPage(writer, page, QOX_ElementWriterOverlay, true, true, NULL));
    WriteText(font, text, width, height);
    WriteLogo(logo, width);
    Check(QOX_ElementWriterEnd(writer, &content));
  }
  Save(doc, argv[2]);
  Check(QOX_ElementWriterDestroy(writer));
  Check(QOX_ElementBuilderDestroy(builder));
  Check(QOX_FontDestroy(font));
  Check(QOX_UStringDestroy(font_path));
  Check(QOX_UStringDestroy(text));
  Check(QOX_UStringDestroy(logo_path));
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
