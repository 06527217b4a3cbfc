/* Pages as a C program meets them: built, changed, saved, opened again and shown to another program. */
#define _POSIX_C_SOURCE 200809L /* popen */
#include <stdlib.h>
#include <unistd.h>

#include "lumosa/QOX_Iterator.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_PDFDoc.h"
#include "lumosa/QOX_Page.h"
#include "lumosa/QOX_UString.h"
#include "sample.h"

/* Page numbers start at 1. The page must exist, as callers use the handle without a test. */
static QOX_Page Page(QOX_PDFDoc doc, uint32_t number) {
  QOX_Page page = NULL;
  OK(QOX_PDFDocGetPage(doc, number, &page));
  CHECK(page);
  return page;
}

/* The page belongs to the document but is not in its sequence until it is pushed or inserted. All
   are 200 high, and the width is the label by which CheckPages tells them apart. */
static QOX_Page NewPage(QOX_PDFDoc doc, double width) {
  QOX_Rect box;
  QOX_Page page = NULL;
  OK(QOX_RectInit(0, 0, width, 200, &box));
  OK(QOX_PDFDocPageCreate(doc, &box, &page));
  return page;
}

/* The widths of all pages. */
static void CheckPages(QOX_PDFDoc doc, const char* expected) {
  /* Joins the widths into one text with a space after each, so the expected text ends in a space
     too, as in "100 200 ". The number of pages walked must also agree with the document's own
     count. */
  char widths[200] = "";
  QOX_Iterator it;
  bool more;
  uint32_t count = 0, walked = 0;
  OK(QOX_PDFDocGetPageIterator(doc, 1, &it));
  while (!QOX_IteratorHasNext(it, &more) && more) {
    /* The iterator gives a pointer to its page handle, not the handle itself, hence the extra
       level here. */
    QOX_Page* page;
    double width;
    OK(QOX_IteratorCurrent(it, (void**)&page));
    OK(QOX_PageGetPageWidth(*page, QOX_PageMediaBox, &width));
    snprintf(widths + strlen(widths), sizeof widths - strlen(widths), "%g ", width);
    ++walked;
    OK(QOX_IteratorNext(it));
  }
  /* At the end a further step is refused, which also shows that the loop did not stop early. */
  FAILS(QOX_IteratorNext(it), "Invalid increment operation");
  OK(QOX_IteratorDestroy(it));
  OK(QOX_PDFDocGetPageCount(doc, &count));
  CHECK(count == walked);
  if (strcmp(widths, expected)) fprintf(stderr, "pages %s instead of %s\n", widths, expected), ++failures;
}

/* Destroys the document it is given and returns its successor, so the caller must replace its own
   handle and fetch pages anew. The bytes are opened before the old document, which supplied them,
   is destroyed. The compatible flag must lower the header to 1.4. */
static QOX_PDFDoc Reopen(QOX_PDFDoc doc, uint32_t flags) {
  const uint8_t* data;
  uint64_t size;
  QOX_PDFDoc saved = NULL;
  OK(QOX_PDFDocSaveMemoryBuffer(doc, flags, &data, &size));
  CHECK(memcmp(data, flags & QOX_SDFDocSaveCompatible ? "%PDF-1.4" : "%PDF-1.7", 8) == 0);
  OK(QOX_PDFDocCreateFromBuffer(data, size, &saved));
  OK(QOX_PDFDocDestroy(doc));
  return saved;
}

static QOX_PDFDoc ChangedPages(void) {
  QOX_PDFDoc doc;
  QOX_Iterator it;
  /* Starts as an address that is not null, so the check proves that asking for a missing page
     writes null and does not merely leave the handle alone. */
  QOX_Page none = (QOX_Page)&doc;
  OK(QOX_PDFDocCreate(&doc));
  OK(QOX_PDFDocGetPage(doc, 1, &none));
  CHECK(!none);
  for (int i = 2; i <= 5; ++i) OK(QOX_PDFDocPagePushBack(doc, NewPage(doc, i * 100)));
  OK(QOX_PDFDocPagePushFront(doc, NewPage(doc, 100)));

  /* The iterator stands on the page of width 300. Each insertion goes before it and leaves it
     there, so 210, 220 and the copy of page 1 come in the order of the calls, and the removal
     below takes 300 away. */
  OK(QOX_PDFDocGetPageIterator(doc, 3, &it));
  OK(QOX_PDFDocPageInsert(doc, it, NewPage(doc, 210)));
  OK(QOX_PDFDocPageInsert(doc, it, NewPage(doc, 220)));
  OK(QOX_PDFDocPageInsert(doc, it, Page(doc, 1)));
  CheckPages(doc, "100 200 210 220 100 300 400 500 ");
  /* Page 1 was already in the document, so inserting it again must add a page with a handle of its
     own. */
  CHECK(Page(doc, 1) != Page(doc, 5));
  OK(QOX_PDFDocPageRemove(doc, it));
  OK(QOX_IteratorDestroy(it));
  CheckPages(doc, "100 200 210 220 100 400 500 ");

  int32_t number;
  OK(QOX_PageGetIndex(Page(doc, 4), &number));
  CHECK(number == 4);
  /* No page has the index 0, which cannot be confused with a real one, as they start at 1. */
  OK(QOX_PageGetIndex(NULL, &number));
  CHECK(number == 0);
  /* There are only 7 pages. The iterator can be made, and the refusal comes when it is used to
     remove. */
  OK(QOX_PDFDocGetPageIterator(doc, 9, &it));
  FAILS(QOX_PDFDocPageRemove(doc, it), "PageIterator does not point to an existing page");
  OK(QOX_IteratorDestroy(it));
  FAILS(QOX_PDFDocPagePushBack(doc, NULL), "NULL page can't be added to the document");
  return doc;
}

/* Makes a plain annotation dictionary that is on no page yet. A null popup leaves the entry out,
   and one pop-up may be shared by several annotations. */
static QOX_Annot NewAnnot(QOX_PDFDoc doc, const char* subtype, QOX_Annot popup) {
  QOX_Obj annot, x;
  OK(QOX_SDFDocCreateIndirectDict(doc, &annot));
  OK(QOX_ObjPutName(annot, "Type", "Annot", &x));
  OK(QOX_ObjPutName(annot, "Subtype", subtype, &x));
  OK(QOX_ObjPutRect(annot, "Rect", 10, 10, 30, 20, &x));
  if (popup) OK(QOX_ObjPut(annot, "Popup", popup, &x));
  return annot;
}

static void Annotations(QOX_PDFDoc doc, QOX_Page page) {
  const QOX_Annot popup = NewAnnot(doc, "Popup", NULL), link = NewAnnot(doc, "Link", NULL);
  const QOX_Annot first = NewAnnot(doc, "Text", popup), second = NewAnnot(doc, "Text", popup);
  uint32_t count, links, others;
  int32_t rotation;
  double width, height, angle;
  QOX_Matrix2D matrix;
  QOX_Annot found;
  /* The list grows from popup to link, popup, then to link, first, popup by the insertion at 1,
     and ends with second. Four items make index 4 the first without one, which gives null. */
  OK(QOX_PageAnnotPushBack(page, popup));
  OK(QOX_PageAnnotPushFront(page, link));
  OK(QOX_PageAnnotInsert(page, 1, first));
  OK(QOX_PageAnnotPushBack(page, second));
  OK(QOX_PageGetAnnot(page, 1, &found));
  CHECK(found == first);
  OK(QOX_PageGetAnnot(page, 4, &found));
  CHECK(!found);

  /* The page must have been turned by 90 degrees beforehand, hence 200 by 100 for a page 100 wide.
     The two text annotations are the others, and the pop-up is not counted. */
  OK(QOX_PageGetPageInfo(page, true, QOX_PageCropBox, 0, &width, &height, &matrix, &rotation, &links, &others));
  CHECK(links == 1 && others == 2 && rotation == QOX_PageRotate90 && width == 200 && height == 100);
  QOX_Obj turned;
  /* NewAnnot writes no Rotate, so the page's turn has been entered into the link by the library. */
  OK(QOX_ObjFindObj(link, "Rotate", &turned));
  OK(QOX_ObjGetNumber(turned, &angle));
  CHECK(angle == 90);

  OK(QOX_PageAnnotRemove(page, first)); /* the other one still has the pop-up */
  OK(QOX_PageGetNumAnnots(page, &count));
  CHECK(count == 3);
  /* No annotation refers to the pop-up any more, so it goes as well, and 3 becomes 1. */
  OK(QOX_PageAnnotRemove(page, second));
  OK(QOX_PageGetNumAnnots(page, &count));
  CHECK(count == 1);
}

/* A document with these pages. */
static QOX_PDFDoc DocOf(const double* widths, size_t count) {
  QOX_PDFDoc doc;
  OK(QOX_PDFDocCreate(&doc));
  for (size_t i = 0; i < count; ++i) OK(QOX_PDFDocPagePushBack(doc, NewPage(doc, widths[i])));
  return doc;
}

/* Pages of one document come into another, or leave it for that one. */
static void SeveralPages(void) {
  static const double ours[] = {1, 2}, theirs[] = {10, 20, 30};
  /* Pages go in before the given number; 0 means the front, and a number beyond the end means the
     end. A range from 3 to 2 is empty and no error. The largest number as last page catches
     arithmetic that overflows. After an error both documents must be as before, and a move may not
     leave its source without pages. */
  static const struct {
    bool move;
    uint32_t before, first, last;
    const char *result, *left, *error;
  } cases[] = {{false, 2, 2, 3, "1 20 30 2 ", "10 20 30 ", NULL},
               {false, 0, 1, 1, "10 1 2 ", "10 20 30 ", NULL},
               {false, 9, 3, 2, "1 2 ", "10 20 30 ", NULL},
               {false, 9, 3, 4, "1 2 ", "10 20 30 ", "Page number out of range"},
               {false, 9, 3, UINT32_MAX, "1 2 ", "10 20 30 ", "Page number out of range"},
               {false, 9, 0, 1, "1 2 ", "10 20 30 ", "Page numbers can't be equal to zero"},
               {true, 9, 1, 2, "1 2 10 20 ", "30 ", NULL},
               {true, 1, 1, 3, "1 2 ", "10 20 30 ", "Cannot delete all pages from PDF File"}};
  for (size_t i = 0; i < sizeof cases / sizeof *cases; ++i) {
    QOX_PDFDoc doc = DocOf(ours, 2), source = DocOf(theirs, 3);
    /* Both functions take the same arguments, so one call serves both, and the error is kept to be
       compared with the table. */
    const QOX_Exception error = (cases[i].move ? QOX_PDFDocMovePages : QOX_PDFDocInsertPages)(
        doc, cases[i].before, source, cases[i].first, cases[i].last, 0);
    CHECK(cases[i].error ? error && strstr(QOX_GetMessage(error), cases[i].error) : !error);
    CheckPages(doc, cases[i].result);
    CheckPages(source, cases[i].left);
    OK(QOX_PDFDocDestroy(doc));
    OK(QOX_PDFDocDestroy(source));
  }

  QOX_PDFDoc doc = DocOf(ours, 2), source = DocOf(theirs, 3);
  QOX_PageSet set;
  QOX_Page pages[2], copies[2];
  /* A set keeps the order in which pages are added: 3 before 1 puts 30 before 10. */
  OK(QOX_PageSetCreateSinglePage(3, &set));
  OK(QOX_PageSetAddPage(set, 1));
  OK(QOX_PDFDocInsertPageSet(doc, 2, source, set, QOX_PDFDocSkipStructure));
  CheckPages(doc, "1 30 10 2 ");
  /* Source and target are the same document here. Pages 3 and 1 of "1 30 10 2" are 10 and 1, and
     they move to the front in that order. */
  OK(QOX_PDFDocMovePageSet(doc, 1, doc, set, 0));
  CheckPages(doc, "10 1 30 2 ");
  for (uint32_t i = 0; i < 2; ++i) pages[i] = Page(source, i + 1);
  /* Importing makes copies without adding them to the sequence, so the widths stay the same until
     one is pushed. copies[1] belongs to pages[1], the page of width 20. */
  OK(QOX_PDFDocImportPages(doc, pages, 2, true, copies));
  CheckPages(doc, "10 1 30 2 ");
  OK(QOX_PDFDocPagePushBack(doc, copies[1]));
  /* Unlike the copy before it, this page was not imported first. The push must bring it over by
     itself. */
  OK(QOX_PDFDocPagePushBack(doc, pages[0])); /* of the other document */
  CheckPages(doc, "10 1 30 2 20 10 ");
  FAILS(QOX_PDFDocImportPages(doc, copies, 1, false, pages), "Same doc");
  OK(QOX_PageSetDestroy(set));
  OK(QOX_PDFDocDestroy(source));
  OK(QOX_PDFDocDestroy(doc));
}

static void PageSets(void) {
  /* A range that runs backwards selects nothing. Page 0 is an error only where the filter lets it
     through: 0 to 4 gives 1 and 3 for the odd pages, but fails for the even ones. An unknown
     filter selects nothing, without an error. */
  static const struct {
    int32_t first, last, filter;
    const char *pages, *error;
  } cases[] = {{3, 5, QOX_PageSetAll, "30 40 50 ", NULL},    {5, 3, QOX_PageSetAll, "", NULL},
               {1, 6, QOX_PageSetEven, "20 40 60 ", NULL},   {0, 4, QOX_PageSetOdd, "10 30 ", NULL},
               {0, 4, QOX_PageSetEven, "", "equal to zero"}, {1, 6, 3, "", NULL}};
  static const double widths[] = {10, 20, 30, 40, 50, 60};
  QOX_PDFDoc source = DocOf(widths, 6);
  for (size_t i = 0; i < sizeof cases / sizeof *cases; ++i) {
    QOX_PDFDoc doc = DocOf(NULL, 0);
    QOX_PageSet set;
    OK(QOX_PageSetCreate(&set));
    const QOX_Exception error = QOX_PageSetAddRange(set, cases[i].first, cases[i].last, cases[i].filter);
    CHECK(cases[i].error ? error && strstr(QOX_GetMessage(error), cases[i].error) : !error);
    /* This also runs after a failed range. The set must still be usable then, and empty. */
    OK(QOX_PDFDocInsertPageSet(doc, 1, source, set, 0));
    CheckPages(doc, cases[i].pages);
    OK(QOX_PageSetDestroy(set));
    OK(QOX_PDFDocDestroy(doc));
  }
  OK(QOX_PDFDocDestroy(source));
}

/* Scaled twice, the page has one scaling at the head of its content, and a copy made before keeps its size. */
static void Scaling(QOX_PDFDoc doc) {
  static const char text[] = "10 10 50 50 re f";
  const QOX_Page page = Page(doc, 1);
  QOX_Obj content, x;
  QOX_Rect box;
  uint64_t streams;
  OK(QOX_SDFDocCreateIndirectStream(doc, (const uint8_t*)text, strlen(text), NULL, &content));
  OK(QOX_ObjPut(page, "Contents", content, &x));
  OK(QOX_PageScale(page, 2));
  /* The page is in the document already, so this appends a copy in its present size, 200 by 400.
     The next scaling must not reach it, and ShowToOthers finds it at the end. */
  OK(QOX_PDFDocPagePushBack(doc, page));
  OK(QOX_PageScale(page, 3));
  OK(QOX_PageGetContents(page, &content));
  OK(QOX_ObjSize(content, &streams));
  /* One stream for the scaling and one for the original content. The second scaling must change
     the first stream and not add a third, and the factor kept there is the product, 2 * 3 = 6. The
     box grows likewise from 100 by 200 to 600 by 1200. */
  CHECK(streams == 2);
  OK(QOX_ObjGetAt(content, 0, &x));
  OK(QOX_ObjFindObj(x, "__kavello_xform", &x));
  double factor;
  OK(QOX_ObjGetNumber(x, &factor));
  CHECK(factor == 6);
  OK(QOX_PageGetMediaBox(page, &box));
  CHECK(box.x2 == 600 && box.y2 == 1200);
  FAILS(QOX_PageScale(page, 0), "Scale factor must be positive");
}

/* What another program makes of the pages: width, height and rotation. */
static void ShowToOthers(QOX_PDFDoc doc, const char* expected) {
  char path[] = "/tmp/lumosa_pages_XXXXXX", command[200], line[200], seen[2000] = "";
  /* Only the unique name is needed. The descriptor is closed at once, and the save writes the file
     by its path. */
  close(mkstemp(path));
  const QOX_UString name = String(path);
  OK(QOX_PDFDocSave(doc, name, 0));
  OK(QOX_UStringDestroy(name));
  /* The error output is sent into the same pipe, so that complaints can be found among the lines,
     and the time limit keeps a hanging program from blocking the test. */
  snprintf(command, sizeof command, "timeout 60 pdfinfo -f 1 -l 99 %s 2>&1", path);
  FILE* report = popen(command, "r");
  while (fgets(line, sizeof line, report)) {
    int page, rotation;
    double width, height;
    /* Each page has a line for its size and a later one for its rotation. Glued together they give
       an entry such as 600x1200/90. The text searched for below fits both spellings of the word,
       with a capital or without. */
    if (sscanf(line, "Page %d size: %lf x %lf", &page, &width, &height) == 3)
      snprintf(seen + strlen(seen), sizeof seen - strlen(seen), "%gx%g", width, height);
    else if (sscanf(line, "Page %d rot: %d", &page, &rotation) == 2)
      snprintf(seen + strlen(seen), sizeof seen - strlen(seen), "/%d ", rotation);
    else if (strstr(line, "rror"))
      fputs(line, stderr), ++failures;
  }
  pclose(report);
  remove(path);
  if (strcmp(seen, expected)) fprintf(stderr, "others see %s\ninstead of  %s\n", seen, expected), ++failures;
}

static void Rectangles(void) {
  /* Rectangles that only touch share no area, and the result is all zeros. In the second case the
     corners of the first rectangle are reversed and must be put in order before they are
     intersected. */
  static const struct {
    QOX_Rect a, b, shared;
    bool has_area;
  } cases[] = {{{0, 0, 10, 10, NULL}, {10, 0, 20, 10, NULL}, {0, 0, 0, 0, NULL}, false},
               {{10, 10, 0, 0, NULL}, {5, 5, 20, 20, NULL}, {5, 5, 10, 10, NULL}, true}};
  QOX_Rect r;
  bool yes;
  double x1, y1, x2, y2;
  for (size_t i = 0; i < sizeof cases / sizeof *cases; ++i) {
    /* Filled with other values first, so that a result left unwritten shows up. */
    OK(QOX_RectInit(1, 2, 3, 4, &r));
    OK(QOX_RectIntersectRect(&r, &cases[i].a, &cases[i].b, &yes));
    OK(QOX_RectGet(&r, &x1, &y1, &x2, &y2));
    const QOX_Rect* s = &cases[i].shared;
    CHECK(yes == cases[i].has_area && x1 == s->x1 && y1 == s->y1 && x2 == s->x2 && y2 == s->y2);
  }
  /* The corners are given in reverse, yet width and height come out positive, 5 and 18, and a
     point on the edge counts as inside. Inflating by 1 also orders them: x1 is 5 - 1 and y2 is 20
     + 1. */
  OK(QOX_RectSet(&r, 10, 20, 5, 2));
  OK(QOX_RectWidth(&r, &x1));
  OK(QOX_RectHeight(&r, &y1));
  OK(QOX_RectContains(&r, 5, 20, &yes));
  CHECK(x1 == 5 && y1 == 18 && yes);
  OK(QOX_RectInflate1(&r, 1));
  CHECK(QOX_RectGetX1(&r) == 4 && QOX_RectGetY2(&r) == 21);
  /* This rectangle has no array behind it and is given none, so there is nowhere to write, which
     is reported as false and not as an error. */
  OK(QOX_RectUpdate(&r, NULL, &yes));
  CHECK(!yes);
}

/* A box that is read from its array is written back into it. */
static void BoxInPlace(QOX_Page page) {
  QOX_Rect box, copy;
  bool done;
  OK(QOX_PageGetMediaBox(page, &box));
  /* The link to the array goes along with the assignment, so the update of the copy needs no
     target. Attaching box again reads the array anew and shows the 250. The change stays in the
     page, and main expects it in the sizes at the end. */
  OK(QOX_RectAssign(&copy, &box));
  QOX_RectSetX2(&copy, 250);
  OK(QOX_RectUpdate(&copy, NULL, &done));
  OK(QOX_RectAttach(&box, box.mp_rect));
  CHECK(done && box.x2 == 250);
}

/* Of an element of the logical structure. */
static QOX_Obj Kid(QOX_Obj element, int index) {
  /* Takes the kids entry to be an array, even for a single kid. */
  QOX_Obj kids = NULL, kid = NULL;
  OK(QOX_ObjFindObj(element, "K", &kids));
  OK(QOX_ObjGetAt(kids, index, &kid));
  return kid;
}

static void TaggedAnnotations(void) {
  QOX_PDFDoc doc;
  QOX_Obj parent, x;
  /* The cases share one parent, so each place depends on those before: index 0 puts the second
     element ahead of the first, and -1 puts the third at the end, place 2. Without a description
     the text comes from the annotation's kind. An index given as a string is refused. */
  static const struct {
    const char *options, *description, *error;
    int place;
  } cases[] = {{"", "Link Annotation", NULL, 0},
               {"{\"Description\": \"way out\", \"InsertIndex\": 0}", "way out", NULL, 0},
               {"{\"InsertIndex\": -1}", "Link Annotation", NULL, 2},
               {"{\"InsertIndex\": \"0\"}", NULL, "value must be a uint", 0}};
  OK(QOX_PDFDocCreate(&doc));
  const QOX_Page page = NewPage(doc, 100);
  OK(QOX_PDFDocCreateIndirectDict(doc, &parent));
  for (size_t i = 0; i < sizeof cases / sizeof *cases; ++i) {
    const QOX_OptionBase options = {cases[i].options, QOX_OptionJSON};
    QOX_Obj annot;
    OK(QOX_PDFDocCreateIndirectDict(doc, &annot));
    OK(QOX_ObjPutName(annot, "Subtype", "Link", &x));
    const QOX_Exception error = QOX_PageAnnotInsertWithTagging(page, -1, annot, parent, &options);
    if (cases[i].error) {
      FAILS(error, cases[i].error);
      continue;
    }
    OK(error);
    const QOX_Obj element = Kid(parent, cases[i].place);
    /* The first kid of the element refers to the annotation through its Obj entry. */
    OK(QOX_ObjFindObj(Kid(element, 0), "Obj", &x));
    CHECK(x == annot);
    OK(QOX_ObjFindObj(element, "Alt", &x));
    QOX_UString text;
    char utf8[40];
    uint32_t length;
    OK(QOX_UStringCreate(&text));
    OK(QOX_ObjGetAsPDFText(x, &text));
    OK(QOX_UStringConvertToUtf8(text, utf8, sizeof utf8, true, &length));
    CHECK(strcmp(utf8, cases[i].description) == 0);
    QOX_UStringDestroy(text);
  }
  OK(QOX_PDFDocDestroy(doc));
}

/* Linearized files number their objects anew. */
static void ObjectNumbers(void) {
  QOX_PDFDoc doc;
  const uint8_t* data;
  uint64_t size;
  OK(QOX_PDFDocCreate(&doc));
  for (int i = 1; i <= 3; ++i) OK(QOX_PDFDocPagePushBack(doc, NewPage(doc, i * 100)));
  const QOX_Obj page = Page(doc, 3);
  /* Saves plainly first and linearized second. The number is read before and after each save and
     may change only in the second, where linearized is 1. The page handle stays good throughout,
     and the old number must lead to the new one. */
  for (int linearized = 0; linearized < 2; ++linearized) {
    uint32_t old, now, final;
    uint16_t generation;
    OK(QOX_ObjGetObjNum(page, &old));
    OK(QOX_PDFDocSaveMemoryBuffer(doc, linearized ? QOX_SDFDocSaveLinearized : 0, &data, &size));
    OK(QOX_ObjGetObjNum(page, &now));
    CHECK((old != now) == linearized);
    OK(QOX_PDFDocGetFinalObjRef(doc, old, 0, &final, &generation));
    CHECK(final == now && generation == 0);
  }
  OK(QOX_PDFDocDestroy(doc));
}

int main(void) {
  bool yes;
  Rectangles();
  SeveralPages();
  PageSets();
  ObjectNumbers();
  TaggedAnnotations();
  QOX_PDFDoc doc = ChangedPages();
  /* The order matters from here on. Annotations expects the page turned and still 100 wide, so it
     comes after this and before Scaling. */
  OK(QOX_PageSetRotation(Page(doc, 1), QOX_PageRotate90));
  Annotations(doc, Page(doc, 1));
  Scaling(doc);
  BoxInPlace(Page(doc, 2));
  /* Page handles from before are gone after this, so later calls fetch their pages from the new
     document. */
  doc = Reopen(doc, QOX_SDFDocSaveCompatible);
  OK(QOX_PDFDocIsLinearized(doc, &yes));
  CHECK(!yes);
  doc = Reopen(doc, QOX_SDFDocSaveLinearized);
  OK(QOX_PDFDocIsLinearized(doc, &yes));
  CHECK(yes);
  /* Opening a file is not a change, but setting a user unit on the last page is. */
  OK(QOX_PDFDocIsModified(doc, &yes));
  CHECK(!yes);
  OK(QOX_PageSetUserUnitSize(Page(doc, 8), 2));
  OK(QOX_PDFDocIsModified(doc, &yes));
  CHECK(yes);
  /* The seven pages of ChangedPages with the changes since: the first scaled by 6, the second
     widened to 250, and at the end the copy that was scaled only once. Both turned pages are
     listed with their unturned sizes. */
  ShowToOthers(doc, "600x1200/90 250x200/0 210x200/0 220x200/0 100x200/0 400x200/0 500x200/0 200x400/90 ");
  OK(QOX_PDFDocDestroy(doc));
  return failures != 0;
}
