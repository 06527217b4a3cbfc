/* A viewer: its window, text, annotations and thumbnails, and callbacks that call it again. */
#define _XOPEN_SOURCE 700
#include <pthread.h>

#include "window.h"

/* Drives a viewer over examples/garden.pdf: its picture is compared with separately drawn pages,
   and selection, annotations, thumbnails, callbacks and locks are checked. Each test opens its own
   document with OpenGarden and releases it before it returns. Searches and thumbnails answer
   through callbacks, which store their result in the shared reports struct under its mutex and
   signal; the test sleeps on the condition until the counter there moves. main runs the tests
   between starting and ending the library, and returns nonzero when a check has failed. */
static QOX_PDFDoc OpenGarden(void) {
  QOX_PDFDoc doc = NULL;
  OK(QOX_PDFDocCreateFromFilePath("examples/garden.pdf", &doc));
  return doc;
}

/* The window is 600 by 500 before the document arrives, so (300, 250), where TestWindow zooms, is
   its centre. The caller destroys the viewer. */
static QOX_PDFView Show(QOX_PDFDoc doc) {
  QOX_PDFView view = NULL;
  OK(QOX_PDFViewCreate(&view));
  OK(QOX_PDFViewOnSize(view, 600, 500));
  OK(QOX_PDFViewSetDoc(view, doc));
  return view;
}

/* Waits first, because ComparePage reads the buffer as it stands. Of the 300000 pixels in a 600 by
   500 window, over 10000 must lie on the page and be equal; without that lower bound, a page that
   is out of sight or can't be drawn would pass with no differences at all. */
static void CheckPicture(QOX_PDFView view, QOX_PDFDoc doc, int32_t page) {
  WaitForPicture(view);
  const PixelCount pixels = ComparePage(view, doc, page);
  CHECK(pixels.same > 10000);
  CHECK(pixels.others == 0);
}

static void TestWindow(void) {
  QOX_PDFDoc doc = OpenGarden(), shown;
  OK(QOX_PDFViewSetViewerCache((QOX_SDFDoc)doc, 1000, false));
  QOX_PDFView view = Show(doc);
  bool changed;
  int32_t page, count;
  OK(QOX_PDFViewGetDoc(view, &shown));
  CHECK(shown == doc);
  CheckPicture(view, doc, 1);
  OK(QOX_PDFViewSetZoomOnPoint(view, 300, 250, 2.5, &changed));
  CHECK(changed);
  /* After the zoom, uneven offsets take the page away from its first position, so the comparison
     also covers a moved and scaled picture. */
  OK(QOX_PDFViewOnScroll(view, 77, 333));
  CheckPicture(view, doc, 1);
  /* Other pages may now share the window. They don't count as differences, since ComparePage looks
     only at pixels within the rectangle of the page it is given. */
  OK(QOX_PDFViewSetPagePresentationMode(view, QOX_PDFViewFacingContinuous));
  OK(QOX_PDFViewGotoLastPage(view, &changed));
  CHECK(changed);
  OK(QOX_PDFViewGetCurrentPage(view, &page));
  OK(QOX_PDFViewGetPageCount(view, &count));
  CHECK(page == count);
  CheckPicture(view, doc, page);
  /* One past the last page is no error: the call succeeds and reports that nothing changed. */
  OK(QOX_PDFViewSetCurrentPage(view, count + 1, &changed));
  CHECK(!changed);

  OK(QOX_PDFDocDestroy(doc)); /* the viewer keeps it open */
  /* The new colour mode is set after the caller's handle is gone, so finishing this picture
     depends on the viewer's own hold on the document. */
  OK(QOX_PDFViewSetColorPostProcessMode(view, 1));
  WaitForPicture(view);
  OK(QOX_PDFViewCloseDoc(view));
  /* Without a document, asking for it succeeds and gives null, while asking for the number of
     visible pages is an error. */
  OK(QOX_PDFViewGetDoc(view, &shown));
  CHECK(!shown);
  FAILS(QOX_PDFViewGetVisiblePageCount(view, &count), "No doc");
  FAILS(QOX_PDFViewSetColorPostProcessMapFile(view, NULL), "handle is null");
  OK(QOX_PDFViewDestroy(view));
}

/* What callbacks on other threads report */
static struct {
  pthread_mutex_t lock;
  pthread_cond_t changed;
  /* Belongs to whoever called Find, who has to destroy it. */
  QOX_PDFViewSelection found;
  /* answers is 0 while a search runs, then 1 for a hit or -1 for none. thumbnails counts the
     thumbnail callbacks that have finished. */
  int answers, thumbnails;
} reports = {PTHREAD_MUTEX_INITIALIZER, PTHREAD_COND_INITIALIZER, NULL, 0, 0};

/* Sets both fields under one lock before it signals, so that Find never wakes to an answer without
   its selection. */
static void OnFound(bool success, QOX_PDFViewSelection selection, void* data) {
  pthread_mutex_lock(&reports.lock);
  reports.answers = success ? 1 : -1;
  reports.found = selection;
  pthread_cond_signal(&reports.changed);
  pthread_mutex_unlock(&reports.lock);
  CHECK(data == &reports);
}

/* Makes a blocking search out of an asynchronous one. OnFound must already be registered with the
   viewer, or the wait never ends. The selection returned is the caller's to destroy, also when
   nothing was found. */
static QOX_PDFViewSelection Find(QOX_PDFView view, const char* word) {
  QOX_UString text;
  OK(QOX_UStringCreateFromCharString(word, -1, QOX_UStringUtf8, &text));
  /* Reset before the search starts; otherwise the answer to the previous search would end the wait
     at once. */
  reports.answers = 0;
  OK(QOX_PDFViewFindTextAsync(view, text, false, false, false, false));
  pthread_mutex_lock(&reports.lock);
  while (!reports.answers) pthread_cond_wait(&reports.changed, &reports.lock);
  pthread_mutex_unlock(&reports.lock);
  OK(QOX_UStringDestroy(text));
  return reports.found;
}

static void TestText(void) {
  QOX_PDFDoc doc = OpenGarden();
  QOX_PDFView view = Show(doc);
  bool is_selected;
  int32_t page, count;
  const double* quads;
  const char* html;
  OK(QOX_PDFViewSetFindTextHandler(view, OnFound, &reports));
  QOX_PDFViewSelection hit = Find(view, "autumn");
  CHECK(reports.answers == 1);
  OK(QOX_PDFViewSelectBySelection(view, hit, &is_selected));
  CHECK(is_selected);
  OK(QOX_PDFViewSelectionGetPageNum(hit, &page));
  OK(QOX_PDFViewSelectionGetQuads(hit, &quads, &count));
  CHECK(page > 0 && count == 1);
  /* The quad holds x and y by turns, so 1 and 5 are the heights of two opposite corners and their
     mean runs through the middle of the word. fmin and fmax make the order of the corners
     irrelevant. */
  const double middle = (quads[1] + quads[5]) / 2, left = fmin(quads[0], quads[4]), right = fmax(quads[0], quads[4]);
  /* Selects the same word by coordinates, starting and ending 0.1 inside its edges to keep clear
     of the neighbouring characters. */
  OK(QOX_PDFViewSelectByStruct(view, left + 0.1, middle, page, right - 0.1, middle, page, &is_selected));
  CHECK(is_selected);
  QOX_PDFViewSelection selection;
  OK(QOX_PDFViewGetSelection(view, 0, &selection));
  OK(QOX_PDFViewSelectionGetAsHtml(selection, &html));
  /* Leaves out the first letter, so the word may be capitalized in the document. */
  CHECK(strstr(html, "utumn"));
  /* Page -1 doesn't exist: the call succeeds but selects nothing. */
  OK(QOX_PDFViewSelectByStruct(view, 0, 0, -1, 9, 9, 1, &is_selected));
  CHECK(!is_selected);
  OK(QOX_PDFViewHasSelection(view, &is_selected)); /* the earlier one stays */
  CHECK(is_selected);
  OK(QOX_PDFViewSelectionDestroy(selection));
  OK(QOX_PDFViewSelectionDestroy(hit));
  hit = Find(view, "xylophone");
  CHECK(reports.answers == -1);
  OK(QOX_PDFViewSelectionDestroy(hit));
  OK(QOX_PDFViewDestroy(view));
  OK(QOX_PDFDocDestroy(doc));
}

static void TestAnnotations(void) {
  QOX_PDFDoc doc = OpenGarden();
  QOX_PDFView view = Show(doc);
  QOX_Page page;
  QOX_Annot square, found;
  QOX_Rect rect = {100, 400, 200, 500, NULL}, place;
  QOX_Vector all;
  uint32_t count;
  /* The viewer draws on other threads, so the page is changed under the viewer's lock. It has to
     be released before CheckPicture, which waits for those threads. */
  OK(QOX_PDFViewDocLock(view, true));
  OK(QOX_PDFDocGetPage(doc, 1, &page));
  OK(QOX_SquareAnnotCreate(doc, &rect, &square));
  OK(QOX_AnnotRefreshAppearance(square));
  OK(QOX_PageAnnotPushBack(page, square));
  OK(QOX_PDFViewDocUnlock(view));
  /* Tells the viewer which annotation is new. ComparePage draws the page afresh with the square,
     so an old picture in the window would show up as differing pixels. */
  OK(QOX_PDFViewUpdate3(view, square, 0));
  CheckPicture(view, doc, 1);
  OK(QOX_PDFViewGetScreenRectForAnnot(view, square, 1, &place));
  const int left = (int)place.x1, middle = (int)((place.y1 + place.y2) / 2), right = (int)place.x2;
  OK(QOX_PDFViewGetAnnotationAt(view, left, middle, 4, 1, &found));
  CHECK(found == square);
  OK(QOX_PDFViewGetAnnotationAt(view, (left + right) / 2, middle, 4, 1, &found)); /* it isn't filled */
  CHECK(!found);
  /* This line runs 20 pixels to either side of the left edge and so crosses the border of the
     square, which is the one annotation expected. */
  OK(QOX_PDFViewGetAnnotationListAt(view, left - 20, middle, left + 20, middle, &all));
  OK(QOX_VectorGetSize(all, &count));
  CHECK(count == 1);
  OK(QOX_VectorDestroy(all));
  OK(QOX_PDFViewDestroy(view));
  OK(QOX_PDFDocDestroy(doc));
}

/* Page 0 doesn't exist and must still be answered, with found false and no pixels. The height of
   100 is the size given to QOX_PDFViewSetupThumbnails. data points to the counter, which goes up
   last because that releases the waiting test. */
static void OnThumbnail(int32_t page, bool found, const char* pixels, int32_t width, int32_t height, void* data) {
  CHECK(found == (page >= 1 && page <= 2) && found == (pixels != NULL));
  CHECK(!found || (width < height && height == 100));
  pthread_mutex_lock(&reports.lock);
  ++*(int*)data;
  pthread_cond_signal(&reports.changed);
  pthread_mutex_unlock(&reports.lock);
}

static void TestThumbnails(void) {
  QOX_PDFDoc doc = OpenGarden();
  QOX_PDFView view = Show(doc);
  uint64_t size;
  uint32_t width, height;
  bool is_there;
  OK(QOX_PDFViewSetupThumbnails(view, false, true, false, 100, 0, 0));
  /* Three requests, one of them for page 0, and the wait below counts three answers. It relies on
     the counter still being zero, so this test has to run before those that use GetMiddle. */
  for (int32_t page = 0; page <= 2; ++page) OK(QOX_PDFViewGetThumbAsync(view, page, OnThumbnail, &reports.thumbnails));
  pthread_mutex_lock(&reports.lock);
  while (reports.thumbnails < 3) pthread_cond_wait(&reports.changed, &reports.lock);
  pthread_mutex_unlock(&reports.lock);
  OK(QOX_PDFViewGetThumbInCacheSize(view, 1, &size));
  CHECK(size > 0);
  void* const pixels = malloc(size);
  OK(QOX_PDFViewClearThumbCache(view)); /* what was measured can still be fetched */
  OK(QOX_PDFViewGetThumbInCache(view, 1, pixels, &width, &height, &is_there));
  /* Four bytes for each pixel, without padding between rows. */
  CHECK(is_there && size == (uint64_t)width * height * 4);
  free(pixels);
  OK(QOX_PDFViewDestroy(view));
  OK(QOX_PDFDocDestroy(doc));
}

static uint8_t middle[4]; /* of the last thumbnail */
/* Picks the pixel in the middle: at 70 by 100 it is number 50 * 70 + 35 = 3535, at byte 14140. It
   is copied before OnThumbnail raises the counter, so GetMiddle finds it complete. */
static void OnMiddle(int32_t page, bool found, const char* pixels, int32_t width, int32_t height, void* data) {
  CHECK(page == 1 && found);
  if (found) memcpy(middle, pixels + ((size_t)(height / 2) * (size_t)width + (size_t)width / 2) * 4, 4);
  OnThumbnail(page, found, pixels, width, height, data);
}

/* Fetches page 1 again and returns the second byte of its middle pixel, which is 0 where the page
   is black. */
static uint8_t GetMiddle(QOX_PDFView view) {
  reports.thumbnails = 0;
  OK(QOX_PDFViewGetThumbAsync(view, 1, OnMiddle, &reports.thumbnails));
  pthread_mutex_lock(&reports.lock);
  while (!reports.thumbnails) pthread_cond_wait(&reports.changed, &reports.lock);
  pthread_mutex_unlock(&reports.lock);
  return middle[1];
}

/* The disk keeps the page, and comments come and go. */
static void TestStoredThumbnails(void) {
  char folder[] = "/tmp/viewing-XXXXXX", command[60];
  QOX_UString path;
  CHECK(mkdtemp(folder));
  OK(QOX_UStringCreateFromCharString(folder, -1, QOX_UStringUtf8, &path));
  /* The folder is new, so no thumbnail of an earlier run can answer the first request. */
  OK(QOX_LumosaSetPersistentCachePath(path));
  QOX_PDFDoc doc = OpenGarden();
  QOX_PDFView view = Show(doc);
  QOX_Page page;
  QOX_Annot square;
  QOX_Rect box;
  QOX_ColorPt black;
  OK(QOX_PDFViewSetupThumbnails(view, false, true, true, 100, 0, 0));
  /* The result doesn't matter here; the call gets a thumbnail of the unchanged page made, which
     the later ones must not return. */
  GetMiddle(view);
  OK(QOX_PDFViewDocLock(view, true));
  OK(QOX_PDFDocGetPage(doc, 1, &page));
  /* As large as the page and filled with black, the square is certain to cover the middle pixel. */
  OK(QOX_PageGetCropBox(page, &box));
  OK(QOX_SquareAnnotCreate(doc, &box, &square));
  OK(QOX_ColorPtInit(0, 0, 0, 0, &black));
  OK(QOX_MarkupAnnotSetInteriorColor(square, &black, 3));
  OK(QOX_AnnotRefreshAppearance(square));
  OK(QOX_PageAnnotPushBack(page, square));
  OK(QOX_PDFViewDocUnlock(view));
  OK(QOX_PDFViewUpdate3(view, square, 1));
  CHECK(GetMiddle(view) == 0);
  OK(QOX_PDFViewDocLock(view, true));
  OK(QOX_PageAnnotRemove(page, square));
  OK(QOX_PDFViewDocUnlock(view));
  OK(QOX_PDFViewUpdate(view, true));
  CHECK(GetMiddle(view) != 0);
  OK(QOX_PDFViewDestroy(view));
  OK(QOX_PDFDocDestroy(doc));
  OK(QOX_UStringDestroy(path));
  snprintf(command, sizeof command, "rm -r %s", folder);
  CHECK(system(command) == 0);
}

/* Programs lock, move and close from within callbacks. */
static void OnFinish(void* data, bool canceled) {
  QOX_PDFView view = data;
  const uint8_t* pixels;
  bool is_locked, result;
  (void)canceled;
  /* The lock may be taken by another thread, so it is given back only if it was obtained. */
  OK(QOX_PDFViewDocTryLock(view, 1, &is_locked));
  if (is_locked) OK(QOX_PDFViewDocUnlock(view));
  OK(QOX_PDFViewGetBuffer(view, &pixels));
  OK(QOX_PDFViewGotoNextPage(view, &result));
  /* Closes the document in about a quarter of the calls, so that viewers are destroyed both with
     and without one. */
  if (rand() % 4 == 0) OK(QOX_PDFViewCloseDoc(view));
}

static void TestCallbacks(void) {
  QOX_PDFDoc doc = OpenGarden();
  for (int i = 0; i < 50; ++i) {
    QOX_PDFView view;
    OK(QOX_PDFViewCreate(&view));
    /* Registered before there is a size or a document, so that the first picture is reported too. */
    OK(QOX_PDFViewSetRenderFinishProc(view, OnFinish, view));
    OK(QOX_PDFViewOnSize(view, 300, 300));
    OK(QOX_PDFViewSetDoc(view, doc));
    /* Odd rounds give the drawing a millisecond, even ones destroy the viewer at once, so
       destruction meets it at different stages. */
    if (i % 2) Sleep();
    OK(QOX_PDFViewDestroy(view));
  }
  OK(QOX_PDFDocDestroy(doc));
}

/* The lock of a document that was closed meanwhile */
static void TestLocks(void) {
  QOX_PDFDoc doc = OpenGarden();
  QOX_PDFView view = Show(doc);
  OK(QOX_PDFViewDocLock(view, true));
  OK(QOX_PDFViewCloseDoc(view));
  /* The viewer no longer has the document, yet this must release the lock taken above. If it
     stayed locked, the wait below wouldn't end. */
  OK(QOX_PDFViewDocUnlock(view));
  OK(QOX_PDFViewSetDoc(view, doc));
  WaitForPicture(view); /* other threads can read it again */
  OK(QOX_PDFViewDestroy(view));
  OK(QOX_PDFDocDestroy(doc));
}

int main(void) {
  OK(QOX_LumosaInitialize(NULL));
  TestWindow();
  TestText();
  TestAnnotations();
  TestThumbnails();
  TestStoredThumbnails();
  TestCallbacks();
  TestLocks();
  OK(QOX_LumosaTerminate());
  return failures != 0;
}
