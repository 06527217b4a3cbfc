/* Content that C programs write: pages that others read, copies of pages, stamps, forms; and where pointers snap to. */
#define _POSIX_C_SOURCE 200809L /* popen */
#include <math.h>
#include <stdlib.h>
#include <unistd.h>

#include "lumosa/QOX_ColorSpace.h"
#include "lumosa/QOX_CubicCurveBuilder.h"
#include "lumosa/QOX_Element.h"
#include "lumosa/QOX_ElementBuilder.h"
#include "lumosa/QOX_ElementReader.h"
#include "lumosa/QOX_ElementWriter.h"
#include "lumosa/QOX_Filter.h"
#include "lumosa/QOX_FilterReader.h"
#include "lumosa/QOX_Font.h"
#include "lumosa/QOX_GState.h"
#include "lumosa/QOX_GeometryCollection.h"
#include "lumosa/QOX_Image.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_PDFDoc.h"
#include "lumosa/QOX_Page.h"
#include "sample.h"

/* Writes page content with one builder and one writer, shared by the tests, and checks it with
   other programs, by reading the streams back and by snapping points to it. A piece of content
   runs from one of the writer's Begin calls through Write to End. The tests also share a document
   and its first page, so each finds the content and rotation that the one before it left. main
   creates the folder, builder and writer first and removes them last. */
static char folder[] = "/tmp/writingXXXXXX";
static QOX_ElementBuilder builder;
static QOX_ElementWriter writer;

static void Write(QOX_Element element) { OK(QOX_ElementWriterWriteElement(writer, element)); }

/* Fonts are gone after a save. */
static QOX_Font NewFont(QOX_PDFDoc doc) {
  QOX_Font font = NULL;
  OK(QOX_FontCreate(doc, QOX_FontHelvetica, &font));
  return font;
}

static void WriteText(QOX_PDFDoc doc, const char* text, double x, double y) {
  const QOX_Font font = NewFont(doc);
  /* The identity with a shift: the text keeps its size and starts at x, y. */
  const QOX_Matrix2D place = {1, 0, 0, 1, x, y};
  QOX_Element element = NULL;
  OK(QOX_ElementBuilderCreateTextBeginWithFont(builder, font, 10, &element));
  Write(element);
  OK(QOX_ElementBuilderCreateNewTextRun(builder, text, &element));
  OK(QOX_ElementSetTextMatrix(element, &place));
  Write(element);
  OK(QOX_ElementBuilderCreateTextEnd(builder, &element));
  Write(element);
  OK(QOX_FontDestroy(font));
}

/* Completes the content and returns its stream. Content that goes to a page is attached there, so
   those callers ignore the result. */
static QOX_Obj End(void) {
  QOX_Obj content = NULL;
  OK(QOX_ElementWriterEnd(writer, &content));
  return content;
}

/* Of the saved document, as another program tells it. */
static const char* Ask(QOX_PDFDoc doc, const char* question) {
  char path[100], command[300];
  snprintf(path, sizeof path, "%s/out.pdf", folder);
  OK(Save(doc, path, 0));
  /* The question is asked only if qpdf accepts the file. A damaged one gives no output, and the
     caller's search in it fails. */
  snprintf(command, sizeof command, "qpdf --check %s >/dev/null && ", path);
  /* The question is itself the format and has one %s, which becomes the path. */
  snprintf(command + strlen(command), sizeof command - strlen(command), question, path);
  return Run(command);
}

/* Rewrites a page with its own elements, as the reader returns them. The reader begins before the
   writer, which is going to replace the content being read; the loop ends at an error or when no
   element is left. */
static void CopyPage(QOX_Page page) {
  QOX_ElementReader reader = NULL;
  QOX_Element element = NULL;
  bool done;
  OK(QOX_ElementReaderCreate(&reader));
  OK(QOX_ElementReaderBeginOnPage(reader, page, NULL));
  OK(QOX_ElementWriterBeginOnPage(writer, page, QOX_ElementWriterReplacement, false, true, NULL));
  while (!QOX_ElementReaderNext(reader, &element) && element) Write(element);
  End();
  OK(QOX_ElementReaderEnd(reader, &done));
  OK(QOX_ElementReaderDestroy(reader));
}

static void PagesAreReadByOthers(QOX_PDFDoc doc, QOX_Page page) {
  /* Two pixels side by side, red and blue, with three bytes each. */
  static const uint8_t samples[] = {255, 0, 0, 0, 0, 255};
  QOX_Image image = NULL;
  QOX_Element element = NULL;
  QOX_ColorSpace rgb = NULL;
  OK(QOX_ColorSpaceCreateDeviceRGB(&rgb));
  OK(QOX_ImageCreateFromMemory(doc, samples, sizeof samples, 2, 1, 8, rgb, NULL, &image));
  OK(QOX_ColorSpaceDestroy(rgb));
  OK(QOX_ElementWriterBeginOnPage(writer, page, QOX_ElementWriterOverlay, true, true, NULL));
  WriteText(doc, "Good morning", 10, 80);
  OK(QOX_ElementBuilderCreateImageScaled(builder, image, 10, 10, 20, 10, &element));
  OK(QOX_ElementWriterWritePlacedElement(writer, element));
  End();
  /* The first round checks the content as it was written, the second the copy made of it. */
  for (int copies = 0; copies < 2; ++copies) {
    CHECK(strstr(Ask(doc, "pdftotext %s -"), "Good morning"));
    CHECK(strstr(Ask(doc, "pdfimages -list %s"), "2     1  rgb"));
    CopyPage(page);
  }
}

/* On a page that is turned and whose content leaves the state as it likes */
static void StampsLandWhereTheyBelong(QOX_PDFDoc doc, QOX_Page page) {
  double left = 0, top = 0;
  OK(QOX_ElementWriterBeginOnPage(writer, page, QOX_ElementWriterReplacement, false, false, NULL));
  /* Leaves two states saved and the coordinates tripled and shifted by 7. A stamp that inherited
     them would land at 3 * 20 + 7 = 67 instead of 20. */
  OK(QOX_ElementWriterWriteString(writer, "q 3 0 0 3 7 7 cm q "));
  End();
  OK(QOX_PageSetRotation(page, QOX_PageRotate90));
  OK(QOX_ElementWriterBeginOnPage(writer, page, QOX_ElementWriterOverlay, true, true, NULL));
  WriteText(doc, "Stamp", 20, 30);
  End();
  const char* word = strstr(Ask(doc, "pdftotext -bbox %s -"), "<word");
  /* The starred fields are read but not stored, so a full match counts two values, xMin and yMax. */
  CHECK(word && sscanf(word, "<word xMin=\"%lf\" yMin=\"%*f\" xMax=\"%*f\" yMax=\"%lf\">Stamp", &left, &top) == 2);
  /* pdftotext measures from the top: on a page 99 high, a baseline 30 above the bottom is at 69.
     The tolerance of 3 allows for the part of the box below the baseline. */
  CHECK(fabs(left - 20) < 0.01 && fabs(99 - top - 30) < 3); /* it ends below the line */
}

/* Returns up to 199 decoded bytes in a static buffer, which the next call overwrites. */
static const char* Data(QOX_Obj stream) {
  static char text[200];
  QOX_Filter data = NULL;
  QOX_FilterReader reader = NULL;
  uint64_t size = 0;
  OK(QOX_ObjGetDecodedStream(stream, &data));
  OK(QOX_FilterReaderCreate(data, &reader));
  OK(QOX_FilterReaderRead(reader, text, sizeof text - 1, &size));
  OK(QOX_FilterReaderDestroy(reader));
  OK(QOX_FilterDestroy(data));
  text[size] = 0;
  /* Shows the line ends as bars, so that the expected strings stay on one line and can be read. */
  for (char* c = text; *c; ++c)
    if (*c == '\r') *c = '|';
  return text;
}

static void StreamsHoldWhatWasWritten(QOX_PDFDoc doc, QOX_Page page) {
  QOX_Element element = NULL;
  QOX_GState state = NULL;
  QOX_ElementReader reader = NULL;
  QOX_Obj stream;
  const QOX_Font font = NewFont(doc);
  OK(QOX_ElementWriterBegin(writer, doc, false));
  OK(QOX_ElementBuilderCreateTextBegin(builder, &element));
  Write(element);
  OK(QOX_ElementBuilderCreateTextRun(builder, "a", font, 10, &element));
  Write(element);
  OK(QOX_ElementWriterFlush(writer));
  OK(QOX_ElementWriterWriteString(writer, NULL));
  /* The length counts, not the string: four bytes are written and the x stays out. */
  OK(QOX_ElementWriterWriteBuffer(writer, "0 g|x", 4));
  FAILS(QOX_ElementWriterWriteBuffer(writer, "", -1), "negative");
  stream = End();
  CHECK(strstr(Data(stream), " 10 Tf|(a) Tj|0 g|"));

  /* An element that is left out, and one that changes only what isn't so already */
  OK(QOX_ElementReaderCreate(&reader));
  /* The reader hasn't begun on any content, so it has no state to offer. */
  FAILS(QOX_ElementWriterSetDefaultGState(writer, reader), "no current element");
  OK(QOX_ElementWriterBeginOnObj(writer, stream, false, NULL));
  OK(QOX_ElementBuilderCreateRect(builder, 1, 2, 3, 4, &element));
  OK(QOX_ElementGetGState(element, &state));
  OK(QOX_GStateSetLineWidth(state, 5));
  /* Writes the line width but not the rectangle. When the element itself follows, its width is
     already in force, so "5 w" occurs once, at the start. */
  OK(QOX_ElementWriterWriteGStateChanges(writer, element));
  OK(QOX_ElementSetPathStroke(element, true));
  Write(element);
  CHECK(End() == stream);
  CHECK(!strncmp(Data(stream), "5 w|", 4) && strstr(Data(stream), "|1 2 3 4 re|S|"));
  OK(QOX_ElementReaderBegin(reader, stream, NULL, NULL));
  OK(QOX_ElementReaderNext(reader, &element));
  OK(QOX_ElementWriterBegin(writer, doc, true));
  /* The writer now takes the reader's width of 5 as given, so the same element is written without
     "5 w". */
  OK(QOX_ElementWriterSetDefaultGState(writer, reader));
  Write(element);
  CHECK(!strcmp(Data(End()), "1 2 3 4 re|S|"));
  OK(QOX_ElementReaderDestroy(reader));
  OK(QOX_FontDestroy(font));
  /* End has closed the content, and the writer takes no elements until the next Begin. */
  FAILS(QOX_ElementWriterWriteElement(writer, element), "No content is being written");
  FAILS(QOX_ElementWriterBeginOnPage(writer, NULL, 0, false, false, NULL), "");
  FAILS(QOX_ElementWriterBeginOnPage(writer, page, 3, false, false, NULL), "Unknown placement");
}

static void PointersSnap(QOX_PDFDoc doc, QOX_Page page) {
  QOX_GeometryCollection geometry = NULL;
  QOX_Point point = {0, 0};
  /* Undoes the quarter turn from StampsLandWhereTheyBelong. */
  OK(QOX_PageSetRotation(page, QOX_PageRotate0));
  OK(QOX_ElementWriterBeginOnPage(writer, page, QOX_ElementWriterReplacement, false, true, NULL));
  OK(QOX_ElementWriterWriteString(writer, "10 10 40 20 re f"));
  End();
  OK(QOX_PDFDocGetGeometryCollectionForPage(doc, 1, &geometry));
  OK(QOX_GeometryCollectionSnapToNearest(geometry, 12, 9, QOX_GeometryCollectionPathEndpoint, &point));
  /* The rectangle spans 10 to 50 and 10 to 30, and its corner (10, 10) is the end point nearest to
     (12, 9). */
  CHECK(fabs(point.x - 10) < 1e-9 && fabs(point.y - 10) < 1e-9);
  OK(QOX_GeometryCollectionSnapToNearestPixel(geometry, 62, 170, 144, 0, &point));
  /* At 144 dots per inch a point is two pixels, and y runs down. This is 30 points from the left
     and 89 from the top, which on a page 99 high is (30, 10), the middle of the rectangle's lower
     edge. */
  CHECK(point.x == 60 && point.y == 178);
  OK(QOX_GeometryCollectionDestroy(geometry));
  OK(QOX_GeometryCollectionDestroy(NULL));
  FAILS(QOX_PDFDocGetGeometryCollectionForPage(doc, 2, &geometry), "");

  QOX_Obj dict, limit;
  OK(QOX_PDFDocCreateIndirectDict(doc, &dict));
  /* So low a limit that the one rectangle on the page reaches it. The cases pass it as a
     dictionary and as JSON; in the last it is a string, which is refused for its type. */
  OK(QOX_ObjPutNumber(dict, "ShapeLimit", 3, &limit));
  const struct {
    QOX_OptionBase options;
    const char* error;
  } cases[] = {{{dict, QOX_OptionDict}, "Shape limit reached"},
               {{"{\"ShapeLimit\": 3}", QOX_OptionJSON}, "Shape limit reached"},
               {{"{\"ShapeLimit\": \"3\"}", QOX_OptionJSON}, "value must be a uint"}};
  for (size_t i = 0; i < sizeof cases / sizeof *cases; ++i)
    FAILS(QOX_PDFDocGetGeometryCollectionForPageWithOptions(doc, 1, &cases[i].options, &geometry), cases[i].error);
}

static void PensDrawSmoothCurves(void) {
  static const double points[][2] = {{0, 0}, {2, 2}, {4, 0}};
  /* One start and three curves of three points each make ten. The curves meet halfway between
     source points, at (1, 1) and (3, 1), and (2, 2) only pulls the middle one. The eleventh pair
     is what an index past the end gives. */
  static const double curve[][2] = {{0, 0}, {1, 1}, {1, 1}, {1, 1}, {2, 2}, {2, 2},
                                    {3, 1}, {4, 0}, {4, 0}, {4, 0}, {0, 0}};
  QOX_CubicCurveBuilder pen = NULL;
  uint32_t count = 0;
  /* The handle is still null, which destroying accepts. */
  OK(QOX_CubicCurveBuilderDestroy(&pen));
  OK(QOX_CubicCurveBuilderCreate(&pen));
  for (int i = 0; i < 3; ++i) OK(QOX_CubicCurveBuilderAddSourcePoint(pen, points[i][0], points[i][1]));
  OK(QOX_CubicCurveBuilderNumSourcePoints(pen, &count));
  CHECK(count == 3);
  OK(QOX_CubicCurveBuilderNumCubicPoints(pen, &count));
  CHECK(count == 10);
  /* Goes one past the last point on purpose: there the coordinates must become 0 rather than keep
     the -1 they start with. */
  for (uint32_t i = 0; i <= count; ++i) {
    double x = -1, y = -1;
    OK(QOX_CubicCurveBuilderGetCubicXCoord(pen, i, &x));
    OK(QOX_CubicCurveBuilderGetCubicYCoord(pen, i, &y));
    CHECK(x == curve[i][0] && y == curve[i][1]);
  }
  OK(QOX_CubicCurveBuilderDestroy(&pen));
}

int main(void) {
  const QOX_PDFDoc doc = NewDocument();
  QOX_Page page = NULL;
  CHECK(mkdtemp(folder));
  OK(QOX_PDFDocGetPage(doc, 1, &page));
  OK(QOX_ElementBuilderCreate(&builder));
  OK(QOX_ElementWriterCreate(&writer));
  PagesAreReadByOthers(doc, page);
  StampsLandWhereTheyBelong(doc, page);
  StreamsHoldWhatWasWritten(doc, page);
  PointersSnap(doc, page);
  PensDrawSmoothCurves();
  OK(QOX_ElementWriterDestroy(writer));
  OK(QOX_ElementWriterDestroy(NULL));
  OK(QOX_ElementBuilderDestroy(builder));
  OK(QOX_PDFDocDestroy(doc));
  char path[100];
  snprintf(path, sizeof path, "%s/out.pdf", folder);
  /* The file goes first, as rmdir removes only an empty folder. */
  remove(path);
  rmdir(folder);
  return failures != 0;
}
