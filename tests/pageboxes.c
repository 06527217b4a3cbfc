/* What a page tells of itself, also when its entries are damaged. */
#include "check.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_PDFDoc.h"
#include "lumosa/QOX_Page.h"

/* Holds the document of the latest page. PageWith destroys it before it makes the next one, so a
   page handle is good only until PageWith is called again. */
static QOX_PDFDoc doc;

/* A page with these entries, in a document of its own. */
static QOX_Page PageWith(const char* entries) {
  char text[1200];
  QOX_Page page = NULL;
  /* The entries land inside object 3, which the template then closes. They may also close it
     themselves and begin further objects, as VisibleContent does. There is no cross-reference
     table, so the parser has to find the objects by itself. Object 8 is listed as a layer that is
     off, even where no such object follows. snprintf cuts off what does not fit, so longer entries
     need a larger buffer. */
  snprintf(
      text, sizeof text,
      "%%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R /OCProperties <</OCGs [8 0 R] /D <</OFF [8 0 R]>>>>>> endobj\n"
      "2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>> endobj\n"
      "3 0 obj <</Type /Page /Parent 2 0 R %s>> endobj\ntrailer <</Root 1 0 R /Size 4>>\n",
      entries);
  /* On the first call the handle is still null, and destroying that must succeed. */
  OK(QOX_PDFDocDestroy(doc));
  OK(QOX_PDFDocCreateFromBuffer((const uint8_t*)text, strlen(text), &doc));
  OK(QOX_PDFDocGetPage(doc, 1, &page));
  return page;
}

static void Boxes(void) {
  /* A media box that is missing, all zero or of the wrong length becomes 612 by 792, and a width
     of zero becomes 0.0001. Corners in reverse order stay as they are. Other boxes are cut to the
     media box: 50 to 200 within 99 gives 50 to 99. Without overlap the crop box stays, while the
     bleed box becomes zero and the user crop falls back to the page. A crop box without area gives
     way to the media box, and a missing trim box takes the crop box. */
  static const struct {
    const char* entries;
    int32_t box;
    double x1, y1, x2, y2;
  } cases[] = {{"", QOX_PageMediaBox, 0, 0, 612, 792},
               {"/MediaBox [0 0 100]", QOX_PageMediaBox, 0, 0, 612, 792},
               {"/MediaBox [0 0 0 0]", QOX_PageMediaBox, 0, 0, 612, 792},
               {"/MediaBox [0 0 9 9 9]", QOX_PageCropBox, 0, 0, 612, 792},
               {"/MediaBox [0 0 0 792]", QOX_PageMediaBox, 0, 0, 0.0001, 792},
               {"/MediaBox [100 50 0 0]", QOX_PageCropBox, 100, 50, 0, 0},
               {"/MediaBox [0 0 99 99] /CropBox [50 50 200 200]", QOX_PageCropBox, 50, 50, 99, 99},
               {"/MediaBox [0 0 99 99] /CropBox [200 200 300 300]", QOX_PageCropBox, 200, 200, 300, 300},
               {"/MediaBox [0 0 99 99] /CropBox [200 200 200 300]", QOX_PageCropBox, 0, 0, 99, 99},
               {"/MediaBox [0 0 99 99] /CropBox [5 5 50 50]", QOX_PageTrimBox, 5, 5, 50, 50},
               {"/MediaBox [0 0 99 99] /BleedBox [200 0 300 9]", QOX_PageBleedBox, 0, 0, 0, 0},
               {"/MediaBox [0 0 99 99] /ArtBox [10 10 200 20]", QOX_PageArtBox, 10, 10, 99, 20},
               {"/MediaBox [0 0 99 99] /QOX_UserCrop [200 0 300 9]", QOX_PageUserCropBox, 0, 0, 99, 99}};
  for (size_t i = 0; i < sizeof cases / sizeof *cases; ++i) {
    QOX_Rect box;
    OK(QOX_PageGetBox(PageWith(cases[i].entries), cases[i].box, &box));
    if (box.x1 != cases[i].x1 || box.y1 != cases[i].y1 || box.x2 != cases[i].x2 || box.y2 != cases[i].y2)
      fprintf(stderr, "%s: %g %g %g %g\n", cases[i].entries, box.x1, box.y1, box.x2, box.y2), ++failures;
  }
  /* A parent that is none has nothing to inherit. */
  const QOX_Page orphan = PageWith("");
  QOX_Obj parent;
  /* Replaces the reference to the page tree by a number, so the search for inherited boxes must
     stop there and use the default size. */
  OK(QOX_ObjPutNumber(orphan, "Parent", 7, &parent));
  QOX_Rect none;
  OK(QOX_PageGetCropBox(orphan, &none));
  CHECK(none.x2 == 612);
  /* No page at all also gives the default box, and its mp_rect is null because there is no array
     behind it. */
  OK(QOX_PageGetCropBox(NULL, &none));
  CHECK(none.x2 == 612 && !none.mp_rect);
}

static void Rotations(void) {
  /* Degrees become quarter turns from 0 to 3: -90 is 3, and 450 is one full turn and 1. A fraction
     is dropped, so 90.9 counts as 90. 45, a name, and a number too large for an integer all give
     0. */
  static const struct {
    const char* entry;
    int32_t rotation;
  } cases[] = {{"-90", 3}, {"450", 1}, {"45", 0}, {"90.9", 1}, {"/Odd", 0}, {"1e30", 0}};
  int32_t r;
  for (size_t i = 0; i < sizeof cases / sizeof *cases; ++i) {
    char entries[40];
    snprintf(entries, sizeof entries, "/Rotate %s", cases[i].entry);
    OK(QOX_PageGetRotation(PageWith(entries), &r));
    CHECK(r == cases[i].rotation);
  }
/* Works on the local r, which the call must write. The loop form makes the two steps a single
   statement. */
#define GIVES(call, expected) \
  do {                        \
    OK(call);                 \
    CHECK(r == (expected));   \
  } while (0)
  /* Turns wrap at 4: 3 + 2 gives 1, and 1 - 3 gives 2. A second value of 5 is no rotation and
     comes back as it is, and 4 has no degrees and gives 0. */
  GIVES(QOX_PageAddRotations(3, 2, &r), 1);
  GIVES(QOX_PageAddRotations(2, 5, &r), 5);
  GIVES(QOX_PageSubtractRotations(1, 3, &r), 2);
  GIVES(QOX_PageRotationToDegree(3, &r), 270);
  GIVES(QOX_PageRotationToDegree(4, &r), 0);
  GIVES(QOX_PageDegreeToRotation(-90, &r), 3);
}

/* However a page is turned, its matrix puts it upright and with a corner at the origin. */
static void Matrices(void) {
  for (int32_t own = 0; own < 4; ++own) {
    /* angle % 4 is the turn asked for on top of the page's own. From 4 on the same four turns come
       again with the flag set. */
    for (int32_t angle = 0; angle < 8; ++angle) {
      const QOX_Page page = PageWith("/MediaBox [10 20 110 220]");
      QOX_Matrix2D matrix;
      double x1 = 10, y1 = 20, x2 = 110, y2 = 220, width, height;
      OK(QOX_PageSetRotation(page, own));
      OK(QOX_PageGetDefaultMatrix(page, angle >= 4, QOX_PageMediaBox, angle % 4, &matrix));
      OK(QOX_Matrix2DMult(&matrix, &x1, &y1));
      OK(QOX_Matrix2DMult(&matrix, &x2, &y2));
      const bool turned = (own + angle) % 2;
      /* Which corner lands at the origin depends on the turn, so sums and products are compared.
         With one corner at 0 the sum is the full extent and the product 0: for own 1 and angle 0
         the 100 by 200 box must span 200 by 100. */
      CHECK(x1 + x2 == (turned ? 200 : 100) && y1 + y2 == (turned ? 100 : 200) && x1 * x2 == 0 && y1 * y2 == 0);
      OK(QOX_PageGetPageWidth(page, QOX_PageMediaBox, &width));
      OK(QOX_PageGetPageHeight(page, QOX_PageMediaBox, &height));
      /* Width and height follow the page's own rotation only, not the angle given to the matrix. */
      CHECK(width == (own % 2 ? 200 : 100) && height == (own % 2 ? 100 : 200));
    }
  }
}

static void Entries(void) {
  QOX_Page page = PageWith("/UserUnit 2 /Trans <<>> /Thumb 1 0 R /AA <</O <</S /Named>>>>");
  QOX_Obj found;
  QOX_Action action;
  double unit;
  bool yes;
  OK(QOX_PageGetUserUnitSize(page, &unit));
  OK(QOX_PageHasTransition(page, &yes));
  CHECK(unit == 2 && yes);
  OK(QOX_PageGetThumb(page, &found));
  CHECK(found);
  OK(QOX_PageGetTriggerAction(page, 11, &action));
  CHECK(action);
  OK(QOX_PageGetTriggerAction(page, 12, &action));
  CHECK(!action);
  FAILS(QOX_PageGetResourceDict(page, &found), "Page resources not found.");
  /* Count stands in the page tree node and not in the page, so it can only be found by way of
     Parent. */
  OK(QOX_PageFindInheritedAttribute(page, "Count", &found));
  CHECK(found);

  const QOX_Rect box = {1, 2, 3, 4, NULL};
  QOX_Rect read;
  OK(QOX_PageSetMediaBox(page, &box));
  OK(QOX_PageGetMediaBox(page, &read));
  CHECK(read.x1 == 1 && read.y2 == 4);
  OK(QOX_PageSetCropBox(page, &box));
  OK(QOX_PageGetAnnots(page, &found));
  CHECK(!found);
  /* The page has no annotations. Removing one is then no error, just as asking for the list gives
     null. */
  OK(QOX_PageAnnotRemoveByIndex(page, 0));
  OK(QOX_PageIsValid(page, &yes));
  CHECK(yes);
  OK(QOX_PageIsValid(NULL, &yes));
  CHECK(!yes);
}

/* What is painted: within clips and boxes, on layers that show. */
static void VisibleContent(void) {
  /* A path counts only when it is painted, so re with n gives nothing, and neither does text in
     mode 3. The clip from 12 to 17 cuts the first rectangle, and after Q the second widens the box
     to 51. A Q without a q leaves the clip alone. The form's box from 1 to 5, doubled and moved by
     10 and 20, becomes 12 22 20 30. An unknown form is skipped, and what follows still counts. */
  static const struct {
    const char* content;
    double x1, y1, x2, y2;
  } cases[] = {{"", 0, 0, 0, 0},
               {"10 10 20 5 re f", 10, 10, 30, 15},
               {"10 10 20 5 re n", 0, 0, 0, 0},
               {"q 12 0 5 99 re W n 10 10 20 5 re f Q 50 50 1 1 re f", 12, 10, 51, 51},
               {"Q 0 0 5 5 re W n Q 4 4 9 9 re f", 4, 4, 5, 5},
               {"90 90 50 50 re f", 90, 90, 100, 100},
               {"/Hidden Do 1 1 1 1 re f", 1, 1, 2, 2},
               {"2 0 0 2 10 20 cm /Form Do", 12, 22, 20, 30},
               {"/Form Do /Broken Do 3 3 1 1 re f", 1, 1, 5, 5},
               {"BT /F 10 Tf 20 20 Td 3 Tr (H) Tj ET", 0, 0, 0, 0}};
  for (size_t i = 0; i < sizeof cases / sizeof *cases; ++i) {
    char entries[900];
    /* Closes the page early, adds objects 5 to 7 and leaves object 8 open, because the end of
       PageWith's template closes it. Object 8 must therefore stay last. The form Hidden belongs to
       that layer, which the catalog turns off. */
    snprintf(entries, sizeof entries,
             "/MediaBox [0 0 100 100] /Contents 5 0 R /Resources <</Font <</F <</Type /Font /Subtype /Type1 /BaseFont "
             "/Helvetica>>>> /XObject <</Form 6 0 R /Hidden 7 0 R>>>>>> endobj\n"
             "5 0 obj <</Length %zu>> stream\n%s\nendstream endobj\n"
             "6 0 obj <</Type /XObject /Subtype /Form /BBox [1 1 5 5] /Length 14>> stream\n0 0 50 50 re f\nendstream "
             "endobj\n7 0 obj <</Type /XObject /Subtype /Form /BBox [0 0 90 90] /OC 8 0 R /Length 14>> stream\n"
             "0 0 50 50 re f\nendstream endobj\n8 0 obj <</Type /OCG /Name (off)",
             strlen(cases[i].content), cases[i].content);
    const QOX_Page page = PageWith(entries);
    QOX_Rect box;
    OK(QOX_PageGetVisibleContentBox(page, &box));
    if (box.x1 != cases[i].x1 || box.y1 != cases[i].y1 || box.x2 != cases[i].x2 || box.y2 != cases[i].y2)
      fprintf(stderr, "%s: %g %g %g %g\n", cases[i].content, box.x1, box.y1, box.x2, box.y2), ++failures;
  }
}

int main(void) {
  Boxes();
  VisibleContent();
  Rotations();
  Matrices();
  Entries();
  /* The last document that PageWith made is still open here. */
  OK(QOX_PDFDocDestroy(doc));
  return failures != 0;
}
