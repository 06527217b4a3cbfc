/* Page content as a C program reads it: text at its place, images, forms, patterns and what else a page may have. */
#define _POSIX_C_SOURCE 200809L /* popen */
#include <math.h>
#include <stdlib.h>

#include "lumosa/QOX_ColorSpace.h"
#include "lumosa/QOX_ElementReader.h"
#include "lumosa/QOX_Filter.h"
#include "lumosa/QOX_FilterReader.h"
#include "lumosa/QOX_Font.h"
#include "lumosa/QOX_GState.h"
#include "lumosa/QOX_Iterator.h"
#include "lumosa/QOX_Lumosa.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_PDFDoc.h"
#include "lumosa/QOX_PatternColor.h"
#include "lumosa/QOX_Shading.h"
#include "sample.h"

/* The type starts at -1, which is what comes back if the call writes nothing. */
static int32_t Type(QOX_Element element) {
  int32_t type = -1;
  OK(QOX_ElementGetType(element, &type));
  return type;
}

/* The next element of a type; null when there is none. */
static QOX_Element Next(QOX_ElementReader reader, int32_t type) {
  /* Elements that are passed over are gone, so callers must ask for types in the order the content
     has them. Null means the end of the content now open: inside a form that is the form's end,
     not the page's. */
  QOX_Element element = NULL;
  do OK(QOX_ElementReaderNext(reader, &element));
  while (element && Type(element) != type);
  return element;
}

/* Printed decimals are compared with computed places here, so equality is within an absolute
   0.001, whatever the size of the numbers. */
static bool IsNear(double a, double b) { return fabs(a - b) < 0.001; }

/* Each word as another program finds it: where it begins and ends, and its text. */
typedef struct {
  double left, right;
  /* Room for 39 characters and the terminator, which is the limit that the %39 in ReadWords keeps
     to. */
  char text[40];
} Word;

/* Runs pdftotext on the first page only and reads its output line by line. A line counts only when
   all three stored values are found; the y values are matched but not stored. Any other line adds
   0, so the next line writes to the same entry. If the program can't be run the result is 0, which
   the caller's check on the count catches. */
static int ReadWords(const char* path, Word* words, int size) {
  char command[200], line[300];
  int count = 0;
  snprintf(command, sizeof command, "pdftotext -l 1 -bbox %s -", path);
  FILE* output = popen(command, "r");
  /* The size is checked before a line is read, so words[count] is always inside the array. */
  while (output && count < size && fgets(line, sizeof line, output))
    count += sscanf(line, " <word xMin=\"%lf\" yMin=\"%*f\" xMax=\"%lf\" yMax=\"%*f\">%39[^<]", &words[count].left,
                    &words[count].right, words[count].text) == 3;
  if (output) pclose(output);
  return count;
}

/* Takes a point from the run's text space to the page. The text matrix must come first and the
   page matrix second, each changing x and y in place. Only x is returned, but y has to go along
   because a rotated or skewed matrix mixes it into x. */
static double PageX(QOX_Element element, double x, double y) {
  QOX_Matrix2D text, page;
  OK(QOX_ElementGetTextMatrix(element, &text));
  OK(QOX_ElementGetCTM(element, &page));
  OK(QOX_Matrix2DMult(&text, &x, &y));
  OK(QOX_Matrix2DMult(&page, &x, &y));
  return x;
}

/* The words of a run must be the next ones of the list. */
static int CompareWords(QOX_Element run, const Word* words, int count) {
  /* Walks the run's characters and moves on one word at each space. For "ab cd" the space ends
     word 0, the end of the run closes word 1, and the result is 2. A run is thus expected to have
     single spaces between words and none at its end, as each space counts as a word's end. */
  QOX_Iterator characters = NULL;
  const QOX_CharData* c;
  double length = 0, start = -1;
  bool more = false;
  int word = 0, letter = 0;
  OK(QOX_ElementGetTextLength(run, &length));
  OK(QOX_ElementGetCharIterator(run, &characters));
  /* The test on word keeps words[word] inside the list. With no words left the loop is skipped and
     1 is still returned, so the caller's total passes its count and the final check there fails. */
  while (QOX_IteratorHasNext(characters, &more), more && word < count) {
    OK(QOX_IteratorCurrent(characters, (void**)&c));
    /* A negative start means that no character has been seen yet; the first one sets it. */
    if (start < 0) start = c->x;
    if (c->char_code == ' ') {
      /* A space begins where the word before it ends, so its own x is that word's right edge. */
      CHECK(IsNear(PageX(run, c->x, c->y), words[word].right));
      ++word;
      letter = 0;
    } else {
      if (!letter) CHECK(IsNear(PageX(run, c->x, c->y), words[word].left));
      /* Holds for simple fonts whose one-byte codes equal the ASCII characters. */
      CHECK(c->bytes == 1 && *c->char_data == c->char_code && (char)c->char_code == words[word].text[letter]);
      ++letter;
    }
    OK(QOX_IteratorNext(characters));
  }
  /* No space follows the last word, so its right edge is worked out from the run's start and
     length. When the list ran out there is no entry to compare with. */
  if (word < count) CHECK(IsNear(PageX(run, start + length, 0), words[word].right));
  OK(QOX_IteratorDestroy(characters));
  return word + 1;
}

/* Reads the same page with the library and with pdftotext and compares them word by word. The runs
   must come in the same order as the words pdftotext lists, since found is the only link between
   the two. */
static void TextOfAPage(void) {
  const char* const path = "examples/garden.pdf";
  const QOX_UString name = String(path);
  QOX_PDFDoc doc = NULL;
  QOX_Page page = NULL;
  QOX_ElementReader reader = NULL;
  QOX_Element element = NULL, run;
  Word words[300];
  const int count = ReadWords(path, words, 300);
  int found = 0;
  bool done = false;
  /* Makes sure that the other program ran and gave a real list before anything is compared with
     it. */
  CHECK(count > 30);
  OK(QOX_PDFDocCreateFromUFilePath(name, &doc));
  OK(QOX_UStringDestroy(name));
  OK(QOX_PDFDocGetPage(doc, 1, &page));
  OK(QOX_ElementReaderCreate(&reader));
  /* A reader that was given no content yet has no current element, and ending it reports that
     nothing is left open. */
  OK(QOX_ElementReaderCurrent(reader, &element));
  CHECK(!element);
  OK(QOX_ElementReaderEnd(reader, &done));
  CHECK(done);
  OK(QOX_ElementReaderBeginOnPage(reader, page, NULL));
  while ((run = Next(reader, QOX_ElementText))) found += CompareWords(run, words + found, count - found);
  /* Too few words and too many both show here, since each run adds its words even when the list
     has run out. */
  CHECK(found == count);
  /* Asking again after the end must give null again, not start over or fail. */
  OK(QOX_ElementReaderNext(reader, &element));
  CHECK(!element);
  OK(QOX_ElementReaderDestroy(reader));
  OK(QOX_ElementReaderDestroy(NULL));
  OK(QOX_PDFDocDestroy(doc));
}

/* One of everything that content may have */
static const char kDocument[] =
    "%PDF-1.7\n"
    "1 0 obj <</Type /Catalog /Pages 2 0 R /StructTreeRoot 20 0 R"
    " /OCProperties <</OCGs [12 0 R] /D <</OFF [12 0 R] /Order [12 0 R]>>>>>> endobj\n"
    "2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>> endobj\n"
    "3 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 200 100] /Contents 4 0 R /StructParents 0 /Resources 5 0 R>> "
    "endobj\n"
    "5 0 obj <</Font <</T3 7 0 R /H 13 0 R>> /XObject <</Form 8 0 R /Image 9 0 R>> /Pattern <</Tile 10 0 R>>"
    " /Shading <</Sh 11 0 R>> /ColorSpace <</CS [/Indexed /DeviceRGB 1 <FF000000FF00>]>> /ExtGState <</Half <</ca "
    ".5>>>>"
    " /Properties <</Layer 12 0 R>>>> endobj\n"
    "7 0 obj <</Type /Font /Subtype /Type3 /FontBBox [0 0 750 750] /FontMatrix [.001 0 0 .001 0 0] /FirstChar 97"
    " /LastChar 97 /Widths [1000] /Encoding <</Differences [97 /square]>> /CharProcs <</square 14 0 R>>"
    " /Resources <<>>>> endobj\n"
    "11 0 obj <</ShadingType 2 /ColorSpace /DeviceRGB /Coords [0 0 1 0] /Function <</FunctionType 2 /Domain [0 1]"
    " /C0 [1 0 0] /C1 [0 0 1] /N 1>>>> endobj\n"
    "12 0 obj <</Type /OCG /Name (Notes)>> endobj\n"
    "13 0 obj <</Type /Font /Subtype /Type1 /BaseFont /Helvetica>> endobj\n"
    "20 0 obj <</Type /StructTreeRoot /K 21 0 R /ParentTree <</Nums [0 [21 0 R]]>>>> endobj\n"
    "21 0 obj <</Type /StructElem /S /P /P 20 0 R /Pg 3 0 R /K 0>> endobj\n"
    "4 0 obj <</Length 1000>> stream\n"
    "2 w /Half gs 10 20 30 40 re W* n\n"
    "0 0 m 10 0 l 10 5 20 5 20 0 c h B*\n"
    "/P <</MCID 0>> BDC q 30 0 0 20 5 6 cm /Image Do Q EMC\n"
    "BI /W 2 /H 2 /BPC 8 /CS /G /D [1 0] /I true ID \001\002\003\004 EI\n"
    "/OC /Layer BDC q 1 0 0 1 7 8 cm /Form Do Q EMC /Here MP\n"
    "/Pattern cs /Tile scn 0 0 5 5 re f\n"
    "/Sh sh\n"
    "BT /H 10 Tf 14 TL 1 0 0 1 72 60 Tm [(ab) 120 (c)] TJ T* /T3 12 Tf (a) Tj ET\n"
    "endstream endobj\n"
    "8 0 obj <</Type /XObject /Subtype /Form /BBox [0 0 9 9] /Length 100>> stream\n0 0 3 3 re f\nendstream endobj\n"
    "9 0 obj <</Type /XObject /Subtype /Image /Width 3 /Height 2 /BitsPerComponent 8 /ColorSpace /DeviceRGB"
    " /Mask [0 0 0 0 0 0] /Intent /Perceptual /Length 18>> stream\n"
    "\0\0\0abcdefghijklmno\nendstream endobj\n"
    "10 0 obj <</PatternType 1 /PaintType 1 /TilingType 3 /BBox [0 0 4 6] /XStep 5 /YStep 7 /Matrix [2 0 0 2 1 1]"
    " /Resources <<>> /Length 100>> stream\n1 0 0 rg 0 0 2 2 re f\nendstream endobj\n"
    "14 0 obj <</Length 100>> stream\n1000 0 0 0 750 750 d1 0 0 750 750 re f\nendstream endobj\n"
    "trailer <</Root 1 0 R /Size 22>>\n";

/* Expects the reader at the start of the page in kDocument and uses up its first two paths. The
   first is only a clip, the second is filled and stroked. */
static void Paths(QOX_ElementReader reader) {
  const uint8_t* codes = NULL;
  const double* points = NULL;
  int32_t count = 0, numbers = 0;
  QOX_Rect box;
  bool is[5] = {false};
  QOX_Element path = Next(reader, QOX_ElementPath);
  OK(QOX_ElementGetPathTypes(path, &codes));
  OK(QOX_ElementGetPathTypesCount(path, &count));
  OK(QOX_ElementGetPathPoints(path, &points));
  OK(QOX_ElementGetPathPointCount(path, &numbers));
  /* The rectangle 10 20 30 40 is kept as one code with four numbers, not as lines, so the last
     number is its height of 40. */
  CHECK(count == 1 && codes[0] == 5 && numbers == 4 && points[3] == 40);
  OK(QOX_ElementIsClippingPath(path, &is[0]));
  OK(QOX_ElementIsClipWindingFill(path, &is[1]));
  /* The clip was made with W*, the even-odd rule, so it is a clip but not a winding one. */
  CHECK(is[0] && !is[1]);

  path = Next(reader, QOX_ElementPath);
  OK(QOX_ElementGetPathTypes(path, &codes));
  /* One code for each of the operators m, l, c and h, in that order. */
  CHECK(!memcmp(codes, "\1\2\3\6", 4));
  OK(QOX_ElementIsStroked(path, &is[0]));
  OK(QOX_ElementIsFilled(path, &is[1]));
  OK(QOX_ElementIsWindingFill(path, &is[2]));
  OK(QOX_ElementIsOCVisible(path, &is[3]));
  /* B* both fills and strokes, by the even-odd rule, so the winding answer is false. */
  CHECK(is[0] && is[1] && !is[2] && is[3]);
  OK(QOX_ElementGetBBox(path, &box, &is[4]));
  /* The points span x from 0 to 20. The bounds are loose to leave room for the line width of 2. */
  CHECK(is[4] && box.x1 <= 0 && box.x2 >= 20 && box.x2 < 50);

  /* Changes last until the reader is asked again. */
  const double line[] = {1, 2, 3, 4};
  /* Four numbers are two points, one for each of the two codes set next. Numbers and codes are set
     apart, so the two calls have to agree. */
  OK(QOX_ElementSetPathPoints(path, line, 4));
  OK(QOX_ElementSetPathTypes(path, (const uint8_t*)"\1\2", 2));
  OK(QOX_ElementSetPathClip(path, true));
  OK(QOX_ElementSetPathStroke(path, false));
  OK(QOX_ElementSetPathFill(path, false));
  OK(QOX_ElementSetWindingFill(path, true));
  OK(QOX_ElementSetClipWindingFill(path, true));
  OK(QOX_ElementIsStroked(path, &is[0]));
  OK(QOX_ElementIsFilled(path, &is[1]));
  OK(QOX_ElementIsWindingFill(path, &is[2]));
  OK(QOX_ElementIsClippingPath(path, &is[3]));
  OK(QOX_ElementIsClipWindingFill(path, &is[4]));
  OK(QOX_ElementGetPathPointCount(path, &numbers));
  OK(QOX_ElementGetPathTypesCount(path, &count));
  CHECK(!is[0] && !is[1] && is[2] && is[3] && is[4] && numbers == 4 && count == 2);
  FAILS(QOX_ElementSetPathPoints(path, line, -1), "negative");
  /* The same element is fetched anew and has the content's values back: stroked again, and four
     codes instead of the two set above. */
  OK(QOX_ElementReaderCurrent(reader, &path));
  OK(QOX_ElementIsStroked(path, &is[0]));
  OK(QOX_ElementGetPathTypesCount(path, &count));
  CHECK(is[0] && count == 4);
}

/* The expected numbers stand in the order of kQuestions: width, height, components, bits, data
   size and intent. After these the pixels are read in three forms: as stored, as RGB and as RGBA. */
static void CheckImage(QOX_Element image, const int32_t* expected, const char* last_pixel) {
  typedef QOX_Exception (*Ask)(QOX_Element, int32_t*);
  static const Ask kQuestions[] = {QOX_ElementGetImageWidth,    QOX_ElementGetImageHeight,
                                   QOX_ElementGetComponentNum,  QOX_ElementGetBitsPerComponent,
                                   QOX_ElementGetImageDataSize, QOX_ElementGetImageRenderingIntent};
  QOX_Filter filter = NULL;
  QOX_FilterReader bytes = NULL;
  /* Must hold the largest form in one read, which is 24 bytes for the 3 by 2 image as RGBA; a
     shorter buffer would cut the size that is checked. */
  uint8_t pixels[100];
  uint64_t size = 0;
  for (int i = 0; i < 6; ++i) {
    int32_t answer = -1;
    OK(kQuestions[i](image, &answer));
    /* Counted by hand instead of with CHECK, so that the message tells which question got the
       wrong answer. */
    if (answer != expected[i]) fprintf(stderr, "question %d: %d\n", i, answer), ++failures;
  }
  const uint64_t pixel_count = (uint64_t)(expected[0] * expected[1]);
  for (int step = 0; step < 3; ++step) {
    static const int kPixelSizes[] = {0, 3, 4};
    if (step == 0) OK(QOX_ElementGetImageData(image, &filter));
    if (step == 1) OK(QOX_FilterCreateImage2RGBFromElement(image, &filter));
    if (step == 2) OK(QOX_FilterCreateImage2RGBAFromElement(image, true, &filter));
    OK(QOX_FilterReaderCreate(filter, &bytes));
    OK(QOX_FilterReaderRead(bytes, pixels, sizeof pixels, &size));
    /* Stored data has the size the image itself reports. The others have 3 or 4 bytes a pixel, so
       the 2 by 2 gray image goes from 4 bytes to 12 and 16. */
    CHECK(size == (step ? pixel_count * kPixelSizes[step] : (uint64_t)expected[4]));
    if (step == 1) CHECK(!memcmp(pixels + size - 3, last_pixel, 3));
    /* The last byte is the last pixel's alpha. The colour key mask of the first image covers only
       0 0 0, so its last pixel stays opaque. */
    if (step == 2) CHECK(pixels[size - 1] == 255);
    OK(QOX_FilterReaderDestroy(bytes));
    /* A new filter is made in each step, so both objects are destroyed here, the reader before the
       filter it reads. */
    OK(QOX_FilterDestroy(filter));
  }
}

/* Goes on after Paths and reads the image XObject inside the marked content, then the inline image
   behind it. */
static void Images(QOX_ElementReader reader) {
  QOX_Obj object = NULL;
  QOX_ColorSpace space = NULL;
  QOX_SElement paragraph;
  QOX_Matrix2D place;
  int32_t mark = -1;
  uint32_t type = 0;
  bool flag = false;
  QOX_Element image = Next(reader, QOX_ElementMarkedContentBegin);
  OK(QOX_ElementGetMCPropertyDict(image, &object));
  CHECK(object);
  image = Next(reader, QOX_ElementImage);
  CheckImage(image, (int32_t[]){3, 2, 3, 8, 18, QOX_PerceptualIntent}, "mno");
  OK(QOX_ElementGetCTM(image, &place));
  /* These come from the cm before the image, 30 0 0 20 5 6. */
  CHECK(place.m_a == 30 && place.m_h == 5);
  OK(QOX_ElementGetXObject(image, &object));
  CHECK(object);
  OK(QOX_ElementGetMask(image, &object));
  CHECK(object);
  OK(QOX_ElementGetImageColorSpace(image, &space));
  OK(QOX_ColorSpaceGetType(space, &type));
  OK(QOX_ColorSpaceDestroy(space));
  CHECK(type == 1);
  OK(QOX_ElementGetStructMCID(image, &mark));
  OK(QOX_ElementGetParentStructElement(image, &paragraph));
  OK(QOX_ObjGetObjNum(paragraph.mp_element, &type));
  /* The mark 0 leads through the page's StructParents and the ParentTree to object 21. By now type
     holds that object number, not the colour space. */
  CHECK(mark == 0 && type == 21 && paragraph.mp_kids);

  image = Next(reader, QOX_ElementInlineImage);
  /* Decode [1 0] inverts the gray values, so the last byte, 4, becomes 255 - 4 = 251 or FB in each
     channel. The image names no intent, so the default is expected. */
  CheckImage(image, (int32_t[]){2, 2, 1, 8, 4, QOX_RelativeColorimetric}, "\xFB\xFB\xFB");
  OK(QOX_ElementGetDecodeArray(image, &object));
  OK(QOX_ElementIsImageInterpolate(image, &flag));
  CHECK(object && flag);
  OK(QOX_ElementIsImageMask(image, &flag));
  CHECK(!flag);
  OK(QOX_ElementGetStructMCID(image, &mark));
  OK(QOX_ElementGetParentStructElement(image, &paragraph));
  /* The inline image stands after EMC, outside the marked content, so there is no mark and the
     element is empty. */
  CHECK(mark == -1 && !paragraph.mp_element && !paragraph.mp_kids);
}

/* Opens a form and then a pattern from the page and returns to the page after each. Every begin
   needs its own end before the page can go on. */
static void ContentWithinContent(QOX_ElementReader reader) {
  QOX_Obj tag = NULL, object = NULL;
  QOX_Matrix2D place;
  QOX_PatternColor pattern = NULL;
  QOX_GState state = NULL;
  QOX_Filter filter = NULL;
  QOX_Shading shading = NULL;
  const char* name = "";
  int32_t type = -1;
  bool flag = true;

  QOX_Element element = Next(reader, QOX_ElementForm);
  OK(QOX_ElementIsOCVisible(element, &flag));
  /* The form is in a layer that the document's configuration turns off, and main gave the reader a
     context made from it. The element is still returned, only marked as not visible. */
  CHECK(!flag);
  FAILS(QOX_FilterCreateImage2RGBFromElement(element, &filter), "no image");
  /* Opens the form that Next returned last; the reader must still stand on it. */
  OK(QOX_ElementReaderFormBegin(reader));
  element = Next(reader, QOX_ElementPath);
  OK(QOX_ElementGetCTM(element, &place));
  /* The form's path starts at 0 0, and the cm 1 0 0 1 7 8 of the page carries over into the form. */
  CHECK(place.m_h == 7 && place.m_v == 8);
  /* The page has more paths, but none of them may be seen while the form is open. */
  CHECK(!Next(reader, QOX_ElementPath));
  OK(QOX_ElementReaderEnd(reader, &flag));
  /* False because the page is still open under the form; the end of the page itself gives true. */
  CHECK(!flag);

  element = Next(reader, QOX_ElementMarkedContentPoint);
  OK(QOX_ElementGetMCTag(element, &tag));
  OK(QOX_ObjGetName(tag, &name));
  CHECK(!strcmp(name, "Here"));
  /* The current element is a marked point. After the failure the reader must still go on with the
     page, as the next lines do. */
  FAILS(QOX_ElementReaderFormBegin(reader), "Failed to open a Form XObject");

  element = Next(reader, QOX_ElementPath);
  OK(QOX_ElementGetGState(element, &state));
  OK(QOX_GStateGetFillPattern(state, &pattern));
  OK(QOX_PatternColorGetType(pattern, &type));
  CHECK(type == QOX_ColoredTilingPattern);
  OK(QOX_PatternColorDestroy(pattern));
  /* The path was filled with /Tile scn, so the fill has a pattern to open. Its matrix scales by 2,
     which the path inside must show. */
  OK(QOX_ElementReaderPatternBegin(reader, true, false));
  element = Next(reader, QOX_ElementPath);
  OK(QOX_ElementGetCTM(element, &place));
  CHECK(place.m_a == 2);
  OK(QOX_ElementReaderEnd(reader, &flag));
  /* The same path has no pattern for its stroke, so asking for that one must fail. */
  FAILS(QOX_ElementReaderPatternBegin(reader, false, false), "Failed to open a Pattern");

  element = Next(reader, QOX_ElementShading);
  OK(QOX_ElementGetShading(element, &shading));
  OK(QOX_ShadingGetType(shading, &type));
  CHECK(type == QOX_ShadingAxial);
  OK(QOX_ShadingDestroy(shading));
  /* Only the success of the call is tested, not what it gives for a shading. */
  OK(QOX_ElementGetXObject(element, &object));
}

/* Expects the reader before the text object near the page's end. The TJ array comes as two runs,
   "ab" and "c", followed by the new line and the Type 3 character. */
static void Texts(QOX_ElementReader reader) {
  QOX_UString text = NULL;
  QOX_Iterator characters = NULL;
  const QOX_CharData* character = NULL;
  const uint8_t* bytes = NULL;
  QOX_Matrix2D matrix;
  QOX_Unicode unit = 0;
  double number = 0, x = 0, y = 0;
  int32_t size = 0;
  bool flag = false;

  QOX_Element run = Next(reader, QOX_ElementText);
  OK(QOX_ElementGetTextData(run, &bytes));
  OK(QOX_ElementGetTextDataSize(run, &size));
  CHECK(size == 2 && !memcmp(bytes, "ab", 2));
  OK(QOX_ElementHasTextMatrix(run, &flag));
  OK(QOX_ElementGetTextMatrix(run, &matrix));
  CHECK(flag && matrix.m_h == 72);

  /* New text gets its length and places when it is told to. */
  OK(QOX_ElementSetTextData(run, (const uint8_t*)"aaaa", 4));
  OK(QOX_ElementGetTextLength(run, &number));
  /* Still the length of "ab": two Helvetica letters of 556 thousandths at size 10 make 11.12. Once
     the metrics are updated, four of them make 22.24. */
  CHECK(IsNear(number, 11.12));
  OK(QOX_ElementUpdateTextMetrics(run));
  OK(QOX_ElementGetTextLength(run, &number));
  CHECK(IsNear(number, 22.24));
  OK(QOX_ElementSetTextMatrixEntries(run, 1, 0, 0, 1, 72, 720));
  OK(QOX_ElementGetTextMatrix(run, &matrix));
  CHECK(matrix.m_v == 720);
  matrix.m_v = 30;
  OK(QOX_ElementSetTextMatrix(run, &matrix));
  OK(QOX_ElementGetTextMatrix(run, &matrix));
  CHECK(matrix.m_v == 30);

  run = Next(reader, QOX_ElementText);
  OK(QOX_ElementGetPosAdjustment(run, &number));
  /* The number in the TJ array belongs to the run after it, here "c". */
  CHECK(number == 120);
  OK(QOX_ElementSetPosAdjustment(run, -3));
  OK(QOX_ElementGetPosAdjustment(run, &number));
  CHECK(number == -3);
  OK(QOX_ElementGetTextString(run, &text));
  OK(QOX_UStringGetAt(text, 0, &unit));
  CHECK(unit == 'c');
  OK(QOX_UStringDestroy(text));

  run = Next(reader, QOX_ElementTextNewLine);
  OK(QOX_ElementGetNewTextLineOffset(run, &x, &y));
  /* T* moves by the leading of 14 set with TL, and down the page, so y is negative. */
  CHECK(x == 0 && y == -14);
  OK(QOX_ElementSetNewTextLineOffset(run, 5, 6));
  OK(QOX_ElementGetNewTextLineOffset(run, &x, &y));
  CHECK(x == 5 && y == 6);

  run = Next(reader, QOX_ElementText);
  OK(QOX_ElementGetCharIterator(run, &characters));
  OK(QOX_IteratorCurrent(characters, (void**)&character));
  /* Opens the glyph's drawing as content of its own. The iterator is destroyed only after the call
     that takes its character. */
  OK(QOX_ElementReaderType3FontBegin(reader, character, NULL));
  OK(QOX_IteratorDestroy(characters));
  CHECK(Next(reader, QOX_ElementPath));
  OK(QOX_ElementReaderEnd(reader, &flag));
  CHECK(!flag);
}

/* Reads the page a second time from its start, to see which parts of the graphics state changed
   before the first path. */
static void Changes(QOX_ElementReader reader, QOX_Page page) {
  QOX_Iterator changes = NULL;
  int32_t* change = NULL;
  bool flag = false;
  OK(QOX_ElementReaderBeginOnPage(reader, page, NULL));
  FAILS(QOX_ElementReaderIsChanged(reader, 37, &flag), "no such");
  Next(reader, QOX_ElementPath);
  OK(QOX_ElementReaderIsChanged(reader, QOX_GStateLineWidth, &flag));
  CHECK(flag);
  OK(QOX_ElementReaderGetChangesIterator(reader, &changes));
  OK(QOX_IteratorCurrent(changes, (void**)&change));
  /* The content sets the line width before the opacity, yet the opacity comes first, so the list
     isn't in the order of the content. */
  CHECK(*change == QOX_GStateFillOpacity);
  OK(QOX_IteratorNext(changes));
  OK(QOX_IteratorCurrent(changes, (void**)&change));
  CHECK(*change == QOX_GStateLineWidth);
  OK(QOX_IteratorDestroy(changes));
  OK(QOX_ElementReaderClearChangeList(reader));
  OK(QOX_ElementReaderIsChanged(reader, QOX_GStateLineWidth, &flag));
  /* Clearing empties the list, so a width set earlier no longer counts as changed. */
  CHECK(!flag);
}

/* Reads the form's stream directly, without a page. The form has no resources of its own, so names
   are looked up in the dictionary passed in, object 5. */
static void Resources(QOX_ElementReader reader, QOX_PDFDoc doc) {
  typedef QOX_Exception (*Find)(QOX_ElementReader, const char*, QOX_Obj*);
  static const struct {
    Find find;
    const char* name;
  } kResources[] = {{QOX_ElementReaderGetFont, "H"},       {QOX_ElementReaderGetXObject, "Form"},
                    {QOX_ElementReaderGetShading, "Sh"},   {QOX_ElementReaderGetColorSpace, "CS"},
                    {QOX_ElementReaderGetPattern, "Tile"}, {QOX_ElementReaderGetExtGState, "Half"}};
  QOX_Obj content = NULL, more = NULL, fonts = NULL, found = NULL, resources = NULL, font = NULL;
  OK(QOX_SDFDocGetObj(doc, 8, &content));
  OK(QOX_SDFDocGetObj(doc, 5, &resources));
  OK(QOX_SDFDocGetObj(doc, 13, &font));
  OK(QOX_ElementReaderBegin(reader, content, resources, NULL));
  CHECK(Next(reader, QOX_ElementPath));
  for (size_t i = 0; i < sizeof kResources / sizeof *kResources; ++i) {
    found = NULL;
    OK(kResources[i].find(reader, kResources[i].name, &found));
    CHECK(found);
    OK(kResources[i].find(reader, "Missing", &found));
    /* Found still holds the first answer here, so a lookup has to write null itself to pass. Only
       the font, which must stay first in the table, is expected to leave an object for a missing
       name. */
    CHECK(!found == (i > 0));
  }
  OK(QOX_SDFDocCreateIndirectDict(doc, &more));
  OK(QOX_ObjPutDict(more, "Font", &fonts));
  OK(QOX_ObjPut(fonts, "T3", font, &found));
  OK(QOX_ElementReaderAppendResource(reader, more));
  OK(QOX_ElementReaderAppendResource(reader, NULL));
  OK(QOX_ElementReaderGetFont(reader, "T3", &found));
  /* T3 is already in object 5 as another font, so the appended dictionary must win over the first
     one. */
  CHECK(found == font);
}

/* Works on pattern objects taken straight from the document, without a reader. */
static void Patterns(QOX_PDFDoc doc) {
  QOX_Obj tile = NULL, object = NULL;
  QOX_PatternColor pattern = NULL, other = NULL;
  QOX_Shading shading = NULL;
  QOX_Matrix2D matrix;
  QOX_Rect box;
  double x = 0, y = 0;
  int32_t type = -1, tiling = -1;
  OK(QOX_SDFDocGetObj(doc, 10, &tile));
  OK(QOX_PatternColorCreate(tile, &pattern));
  OK(QOX_PatternColorGetMatrix(pattern, &matrix));
  OK(QOX_PatternColorGetBBox(pattern, &box));
  OK(QOX_PatternColorGetXStep(pattern, &x));
  OK(QOX_PatternColorGetYStep(pattern, &y));
  OK(QOX_PatternColorGetTilingType(pattern, &tiling));
  /* The file says TilingType 3 and the library gives 2, one less; the other values are those of
     the file. */
  CHECK(matrix.m_a == 2 && box.y2 == 6 && x == 5 && y == 7 && tiling == 2);
  FAILS(QOX_PatternColorGetShading(pattern, &shading), "can't be applied");

  QOX_Obj shaded = NULL;
  OK(QOX_SDFDocCreateIndirectDict(doc, &shaded));
  OK(QOX_ObjPutNumber(shaded, "PatternType", 2, &object));
  OK(QOX_SDFDocGetObj(doc, 11, &object));
  /* The shading goes in as the value, and the same variable then takes the call's result. */
  OK(QOX_ObjPut(shaded, "Shading", object, &object));
  OK(QOX_PatternColorGetTypeFromObj(shaded, &type));
  CHECK(type == QOX_ShadingPattern);
  OK(QOX_PatternColorCreate(shaded, &other));
  OK(QOX_PatternColorAssign(pattern, other));
  /* The pattern must keep working after the one it was assigned from is gone, as the calls below
     show. */
  OK(QOX_PatternColorDestroy(other));
  OK(QOX_PatternColorGetSDFObj(pattern, &object));
  CHECK(object == shaded);
  OK(QOX_PatternColorGetShading(pattern, &shading));
  OK(QOX_ShadingDestroy(shading));
  OK(QOX_PatternColorDestroy(pattern));
  OK(QOX_PatternColorDestroy(NULL));
}

int main(void) {
  QOX_PDFDoc doc = NULL;
  QOX_Page page = NULL;
  QOX_OCGConfig config = NULL;
  QOX_OCGContext layers = NULL;
  QOX_ElementReader reader = NULL;
  bool done = false;
  OK(QOX_LumosaInitialize(NULL));
  TextOfAPage();

  /* The size comes from sizeof, less the terminator, because the image data has zero bytes at
     which strlen would stop. The text has no cross-reference table, so the library has to find the
     objects itself. */
  OK(QOX_PDFDocCreateFromBuffer((const uint8_t*)kDocument, sizeof kDocument - 1, &doc));
  OK(QOX_PDFDocGetPage(doc, 1, &page));
  OK(QOX_PDFDocGetOCGConfig(doc, &config));
  OK(QOX_OCGContextCreateFromConfig(config, &layers));
  OK(QOX_ElementReaderCreate(&reader));
  FAILS(QOX_ElementReaderBeginOnPage(reader, NULL, NULL), "The page is not valid");
  OK(QOX_ElementReaderBeginOnPage(reader, page, layers));
  /* These four share one pass over the page, each starting where the one before stopped, so their
     order must follow the content in kDocument. */
  Paths(reader);
  Images(reader);
  ContentWithinContent(reader);
  Texts(reader);
  OK(QOX_ElementReaderEnd(reader, &done));
  /* The page was the outermost content, so nothing is left open. */
  CHECK(done);
  Changes(reader, page);
  Resources(reader, doc);
  Patterns(doc);
  OK(QOX_ElementReaderDestroy(reader));
  OK(QOX_OCGContextDestroy(layers));
  OK(QOX_PDFDocDestroy(doc));
  OK(QOX_LumosaTerminate());
  /* Gives 0 or 1 and not the count, since an exit status keeps only its low 8 bits and 256
     failures would look like none. */
  return failures != 0;
}
