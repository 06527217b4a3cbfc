/* Annotations as a C program meets them; other programs read what becomes of them. */
#define _POSIX_C_SOURCE 200809L /* popen */
#include <stdlib.h>
#include <unistd.h>

#include "lumosa/QOX_AnnotBorderStyle.h"
#include "lumosa/QOX_FreeTextAnnot.h"
#include "lumosa/QOX_LineAnnot.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_PDFDoc.h"
#include "lumosa/QOX_Page.h"
#include "lumosa/QOX_PolyLineAnnot.h"
#include "lumosa/QOX_PolygonAnnot.h"
#include "lumosa/QOX_SquareAnnot.h"
#include "sample.h"

/* Puts a square, a free text, a line and a polygon annotation on one page, gives them appearances,
   flattens them into the page and lets pdftotext and qpdf read the saved file. The static page is
   shared: main has to set it before Insert uses it. The square, once inserted, also passes through
   the checks for borders, looks, author bytes and errors. */
static QOX_Page page;

static void Insert(QOX_Annot annot) {
  /* The count is the index just past the last annotation, so inserting there appends. */
  uint32_t count;
  OK(QOX_PageGetNumAnnots(page, &count));
  OK(QOX_PageAnnotInsert(page, (int32_t)count, annot));
}

static QOX_Rect Box(double x1, double y1, double x2, double y2) {
  QOX_Rect box;
  OK(QOX_RectInit(x1, y1, x2, y2, &box));
  return box;
}

static void Borders(QOX_Annot annot) {
  const double dashes[] = {3, 2}, *read;
  uint32_t count;
  bool same;
  QOX_AnnotBorderStyle border, copy;
  OK(QOX_AnnotBorderStyleCreateWithDashPattern(QOX_AnnotBorderDashed, 2, 0, 0, dashes, 2, &border));
  /* The refused call must leave the border as it was, since the checks below still expect two
     dashes, the second being 2. */
  FAILS(QOX_AnnotBorderStyleSetDashPattern(border, dashes, -1), "vector too long");
  OK(QOX_AnnotSetBorderStyle(annot, border, false));
  OK(QOX_AnnotGetBorderStyle(annot, &copy));
  OK(QOX_AnnotBorderStyleCompare(border, copy, &same));
  OK(QOX_AnnotBorderStyleGetDashPattern(copy, &read, &count));
  /* The dashes are read through a pointer obtained from copy, so this comes before copy is
     destroyed. */
  CHECK(same && count == 2 && read[1] == 2);
  OK(QOX_AnnotBorderStyleDestroy(border));
  OK(QOX_AnnotBorderStyleDestroy(copy));
}

/* A look appears with the first refresh, and stays when it shall. */
static void Looks(QOX_Annot annot) {
  /* The second one gives a number where the option wants a bool, which is the type error expected
     at the end. */
  const QOX_OptionBase keep = {"{\"RefreshExisting\": false}", QOX_OptionJSON}, wrong = {"{\"ActiveOnly\": 1}", 0};
  QOX_Obj first, second;
  OK(QOX_AnnotGetAppearance(annot, QOX_AnnotNormal, NULL, &first));
  CHECK(!first);
  OK(QOX_AnnotRefreshAppearance(annot));
  OK(QOX_AnnotGetAppearance(annot, QOX_AnnotNormal, NULL, &first));
  /* With RefreshExisting off the look of the first refresh is kept: the same object must come
     back, not one that is merely equal. */
  OK(QOX_AnnotRefreshAppearanceRefreshOptions(annot, &keep));
  OK(QOX_AnnotGetAppearance(annot, QOX_AnnotNormal, NULL, &second));
  CHECK(first && first == second);
  FAILS(QOX_AnnotRefreshAppearanceRefreshOptions(annot, &wrong), "value must be a bool");
}

/* Bytes stay as they are: the caller knows what they stand for. */
static void Author(QOX_Annot annot) {
  /* The last letter takes two bytes, so the title must have five; a conversion to Latin-1 would
     leave four. */
  static const char name[] = "Gro\xC3\x9F";
  QOX_Obj title;
  uint64_t size;
  OK(QOX_MarkupAnnotSetTitle(annot, name));
  OK(QOX_ObjFindObj(annot, "T", &title));
  OK(QOX_ObjSize(title, &size));
  CHECK(size == strlen(name));
}

static void Errors(QOX_Annot annot) {
  bool yes;
  QOX_Rect box;
  /* A null annotation fails here, while QOX_AnnotIsValid accepts it and answers false. */
  FAILS(QOX_AnnotGetRect(NULL, &box), "Operation on invalid object");
  FAILS(QOX_AnnotGetFlag(annot, (QOX_AnnotFlag)10, &yes), "Enum value out of range");
  OK(QOX_AnnotIsValid(NULL, &yes));
  CHECK(!yes);
}

int main(void) {
  const char* const path = NewFile();
  const QOX_Point corners[] = {{10, 110}, {60, 190}, {90, 120}}, tip = {5, 60}, knee = {20, 60}, end = {30, 50};
  QOX_PDFDoc doc;
  QOX_Annot text, square, line, polygon;
  QOX_Rect box = Box(0, 0, 200, 200);
  OK(QOX_PDFDocCreate(&doc));
  OK(QOX_PDFDocPageCreate(doc, &box, &page));
  OK(QOX_PDFDocPagePushBack(doc, page));

  box = Box(100, 100, 180, 180);
  OK(QOX_SquareAnnotCreate(doc, &box, &square));
  Insert(square);
  Borders(square);
  Looks(square);
  Author(square);
  Errors(square);

  box = Box(30, 30, 190, 60);
  OK(QOX_FreeTextAnnotCreate(doc, &box, &text));
  OK(QOX_FreeTextAnnotSetCalloutLinePoints(text, &tip, &knee, &end));
  const QOX_UString words = String("Look here");
  OK(QOX_AnnotSetContents(text, words));
  OK(QOX_UStringDestroy(words));
  Insert(text);
  OK(QOX_LineAnnotCreate(doc, &box, &line));
  OK(QOX_LineAnnotSetEndStyle(line, QOX_LineEndingClosedArrow));
  Insert(line);
  OK(QOX_PolygonAnnotCreate(doc, &box, &polygon));
  /* A polygon takes its vertices through the polyline call, in order from index 0. */
  for (uint32_t i = 0; i < 3; ++i) OK(QOX_PolyLineAnnotSetVertex(polygon, i, &corners[i]));
  Insert(polygon);

  /* Those that have no look get one; then all become a part of the page. */
  OK(QOX_PDFDocRefreshAnnotAppearances(doc, NULL));
  OK(QOX_PDFDocFlattenAnnotations(doc, false));
  uint32_t count;
  /* No annotation may be left, yet its words must be found in the saved file below, so flattening
     has to move the content and not drop it. */
  OK(QOX_PageGetNumAnnots(page, &count));
  CHECK(count == 0);
  OK(Save(doc, path, 0));
  OK(QOX_PDFDocDestroy(doc));
  CHECK(strstr(Run("pdftotext $FILE -"), "Look here"));
  CHECK(strstr(Run("qpdf --check $FILE 2>&1"), "No syntax or stream encoding errors"));
  unlink(path);
  return failures;
}
