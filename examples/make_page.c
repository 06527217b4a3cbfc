/* Makes a document of one page: a line of text above a picture, in any of the usual formats.
 *
 *   make_page RESULT TEXT PICTURE
 */
#include "example.h"

/* Makes a one-page document by passing elements from a shared builder to a shared writer, which
   puts them into the page's content. Both exist only between their creation and destruction in
   main, so WriteText and WritePicture may run only while the writer is open on the page. */
static QOX_ElementBuilder builder;
static QOX_ElementWriter writer;

static void WriteText(QOX_PDFDoc doc, const char* utf8, double size, double x, double y) {
  QOX_UString text = Text(utf8);
  QOX_Font font;
  QOX_Element element;
  const QOX_Unicode* units;
  uint32_t length;
  Check(QOX_FontCreateFromName(doc, "Helvetica", text, &font)); /* its codes are Unicode */
  Check(QOX_UStringGetBuffer(text, &units));
  Check(QOX_UStringGetLength(text, &length));
  Check(QOX_ElementBuilderCreateTextBeginWithFont(builder, font, size, &element));
  Check(QOX_ElementWriterWriteElement(writer, element));
  /* A text object starts at the origin, so this offset places the line on the page, with y at its
     baseline. */
  Check(QOX_ElementBuilderCreateTextNewLineWithOffset(builder, x, y, &element));
  Check(QOX_ElementWriterWriteElement(writer, element));
  Check(QOX_ElementBuilderCreateUnicodeTextRun(builder, units, length, &element));
  Check(QOX_ElementWriterWriteElement(writer, element));
  Check(QOX_ElementBuilderCreateTextEnd(builder, &element));
  Check(QOX_ElementWriterWriteElement(writer, element));
  Check(QOX_FontDestroy(font));
  Check(QOX_UStringDestroy(text));
}

/* As wide as asked for, and as high as it then is. */
static void WritePicture(QOX_PDFDoc doc, const char* file, double width, double x, double top) {
  QOX_UString path = Text(file);
  QOX_Image image;
  QOX_Element element;
  int32_t columns, rows;
  Check(QOX_ImageCreateFromFile(doc, path, NULL, &image));
  Check(QOX_ImageGetImageWidth(image, &columns));
  Check(QOX_ImageGetImageHeight(image, &rows));
  /* The double width comes first, so nothing is cut to whole numbers: 800 by 600 pixels at width
     320 give 320 * 600 / 800 = 240. */
  const double height = width * rows / columns;
  /* PDF's y grows upward and the image is placed by its lower left corner: top 490 less height 240
     gives 250. */
  Check(QOX_ElementBuilderCreateImageScaled(builder, image, x, top - height, width, height, &element));
  Check(QOX_ElementWriterWritePlacedElement(writer, element));
  Check(QOX_UStringDestroy(path));
}

int main(int argc, char** argv) {
  if (argc != 4) return Usage(argv[0], "RESULT TEXT PICTURE");
  Check(QOX_LumosaInitialize(NULL));
  const QOX_Rect paper = {0, 0, 420, 595, NULL}; /* in points, 72 an inch */
  QOX_PDFDoc doc;
  QOX_Page page;
  QOX_Obj content;
  Check(QOX_PDFDocCreate(&doc));
  Check(QOX_PDFDocPageCreate(doc, &paper, &page));
  Check(QOX_PDFDocPagePushBack(doc, page));

  Check(QOX_ElementBuilderCreate(&builder));
  Check(QOX_ElementWriterCreate(&writer));
  Check(QOX_ElementWriterBeginOnPage(writer, page, QOX_ElementWriterOverlay, true, true, NULL));
  WriteText(doc, argv[2], 24, 50, 520);
  /* Leaves 420 - 50 - 320 = 50 points at the right, like the left margin, and starts 30 below the
     baseline of the text. */
  WritePicture(doc, argv[3], 320, 50, 490);
  Check(QOX_ElementWriterEnd(writer, &content));
  Check(QOX_ElementWriterDestroy(writer));
  Check(QOX_ElementBuilderDestroy(builder));

  /* A new document has no signatures, so Save writes a whole file here, not an update. */
  Save(doc, argv[1]);
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
