/* Changes in viewers: undo and redo with the picture that belongs to them, comments that several people exchange,
 * links, and documents that are shown while they are made. */
#define _XOPEN_SOURCE 700
#include <time.h>

#include "lumosa/lumosa.h"
#include "sample.h"

/* Drives viewers without a window and judges them by their pictures, each reduced to one number so
   that two states can be compared. The tests open the garden document in one view or two, add
   squares, and expect undo, redo or a merged change to bring back exactly the picture noted
   before. Drawing goes on in the background, so Picture waits for its end before it reads the
   pixels. Squares are added and moved under the document's lock, and the view is told of them
   afterwards. Two further tests show a text file while it is converted and follow a link to a
   page. */
typedef struct {
  QOX_PDFDoc doc;
  QOX_PDFView view;
} Window;

/* The size of 300 by 400 is also what Picture counts on when it reads the buffer, so both must
   change together. */
static Window Open(void) {
  Window w = {0};
  OK(QOX_PDFDocCreateFromFilePath("examples/garden.pdf", &w.doc));
  OK(QOX_PDFViewCreate(&w.view));
  OK(QOX_PDFViewOnSize(w.view, 300, 400));
  OK(QOX_PDFViewSetDoc(w.view, w.doc));
  return w;
}

/* The view goes first, since it still shows the document. */
static void Close(Window w) {
  OK(QOX_PDFViewDestroy(w.view));
  OK(QOX_PDFDocDestroy(w.doc));
}

static void Wait(QOX_PDFView view) {
  const struct timespec moment = {0, 1000000};
  /* Asks about once a millisecond. The pause stands in the loop's step, so it also follows the
     last question, before the condition is looked at. */
  for (bool is_finished = false; !is_finished; nanosleep(&moment, NULL))
    OK(QOX_PDFViewIsFinishedRendering(view, true, &is_finished));
}

/* A number that stands for the picture */
static uint64_t Picture(QOX_PDFView view) {
  const uint8_t* pixels;
  uint64_t sum = 0;
  Wait(view);
  OK(QOX_PDFViewGetBuffer(view, &pixels));
  /* Four bytes a pixel make 480000 in all. The sum overflows, which is harmless: unsigned numbers
     wrap around, and equal pictures still give equal sums. */
  for (int i = 0; i < 300 * 400 * 4; ++i) sum = sum * 31 + pixels[i];
  return sum;
}

/* Uses up the text: it is destroyed here, so the caller must not touch it again. An empty part
   asks for an empty text, because strstr would find it in every text. */
static bool Says(QOX_UString text, const char* part) {
  static char buffer[1 << 16];
  uint32_t size;
  OK(QOX_UStringConvertToUtf8(text, buffer, sizeof buffer, true, &size));
  OK(QOX_UStringDestroy(text));
  return part[0] ? strstr(buffer, part) != NULL : buffer[0] == 0;
}

static QOX_Page FirstPage(Window w) {
  QOX_Page page;
  OK(QOX_PDFDocGetPage(w.doc, 1, &page));
  return page;
}

static uint32_t CountNotes(Window w) {
  uint32_t count;
  OK(QOX_PageGetNumAnnots(FirstPage(w), &count));
  return count;
}

/* The square measures 60 by 60 and stands on page 1. The view hears of it only after the lock is
   given back, and just this annotation is drawn anew. */
static QOX_Annot AddSquare(Window w, double left) {
  QOX_Rect rect;
  QOX_SquareAnnot square;
  OK(QOX_RectInit(left, 400, left + 60, 460, &rect));
  OK(QOX_PDFViewDocLock(w.view, true));
  OK(QOX_SquareAnnotCreate(w.doc, &rect, &square));
  OK(QOX_AnnotRefreshAppearance(square));
  OK(QOX_PageAnnotPushBack(FirstPage(w), square));
  OK(QOX_PDFViewDocUnlock(w.view));
  OK(QOX_PDFViewUpdate3(w.view, square, 1));
  return square;
}

static void TakeSnapshot(Window w, const char* label) {
  const QOX_UString text = String(label);
  OK(QOX_PDFViewTakeSnapshot(w.view, text));
  OK(QOX_UStringDestroy(text));
}

static void Undo(void) {
  const Window w = Open();
  QOX_UString text;
  QOX_Rect rect;
  bool yes;
  const uint64_t empty = Picture(w.view);
  /* Before undo is enabled, a step back is no error, but it has nothing to tell. */
  OK(QOX_PDFViewUndo(w.view, &text));
  CHECK(Says(text, ""));

  OK(QOX_PDFViewEnableUndoRedo(w.view));
  OK(QOX_PDFViewGetNextUndoInfo(w.view, &text));
  CHECK(Says(text, "{\"label\":\"initial\"}"));
  OK(QOX_PDFViewCanUndo(w.view, &yes));
  CHECK(!yes);
  OK(QOX_PDFViewCanRedo(w.view, &yes));
  CHECK(!yes);

  const QOX_Annot square = AddSquare(w, 100);
  const uint64_t with_square = Picture(w.view);
  CHECK(with_square != empty);
  OK(QOX_PDFViewHasChangesSinceSnapshot(w.view, &yes));
  CHECK(yes);
  TakeSnapshot(w, "{\"label\": \"square\"}");
  /* What moves goes from its old place, too. */
  OK(QOX_PDFViewDocLock(w.view, true));
  /* From (100, 400) to (200, 300) with the same size, so the old place and the new one don't
     overlap and both need drawing. */
  OK(QOX_RectInit(200, 300, 260, 360, &rect));
  OK(QOX_AnnotSetRect(square, &rect));
  OK(QOX_PDFViewDocUnlock(w.view));
  OK(QOX_PDFViewUpdate3(w.view, square, 1));
  const uint64_t moved = Picture(w.view);
  /* Draws everything anew. Had the smaller update above left a trace at the old place, the two
     pictures would differ. */
  OK(QOX_PDFViewUpdate(w.view, true));
  CHECK(Picture(w.view) == moved);
  CHECK(moved != with_square);

  OK(QOX_PDFViewUndo(w.view, &text)); /* what nobody has recorded */
  CHECK(Says(text, "{label: \"none\", snap_id: "));
  CHECK(Picture(w.view) == with_square);
  /* The second step back takes the square itself away, and after it nothing is left to undo. */
  OK(QOX_PDFViewUndo(w.view, &text));
  CHECK(Says(text, "square"));
  CHECK(Picture(w.view) == empty && CountNotes(w) == 0);
  OK(QOX_PDFViewCanUndo(w.view, &yes));
  CHECK(!yes);
  OK(QOX_PDFViewRedo(w.view, &text));
  CHECK(Says(text, "square"));
  CHECK(Picture(w.view) == with_square);
  /* No snapshot holds this second square, so the revert drops it and keeps the recorded one. */
  AddSquare(w, 300);
  OK(QOX_PDFViewRevertChangesSinceSnapshot(w.view));
  CHECK(Picture(w.view) == with_square);
  OK(QOX_PDFViewRevertAllChanges(w.view));
  CHECK(Picture(w.view) == empty);
  Close(w);
}

static QOX_ExternalAnnotManager Review(Window w, const char* author, int32_t mode) {
  QOX_ExternalAnnotManager manager = NULL;
  const QOX_UString name = String(author);
  OK(QOX_PDFViewGetExternalAnnotManager(w.view, name, &manager, mode));
  OK(QOX_UStringDestroy(name));
  return manager;
}

/* What a viewer tells of its last step, for the other one */
static void Send(QOX_ExternalAnnotManager from, QOX_ExternalAnnotManager to) {
  QOX_UString text, label = String("{\"label\": \"own\"}");
  OK(QOX_ExternalAnnotManagerTakeSnapshot(from, label, &text));
  CHECK(Says(text, "{'xfdf':'<"));
  OK(QOX_UStringDestroy(label));
  /* Says has destroyed the snapshot's answer, so the same variable can take the next text. */
  OK(QOX_ExternalAnnotManagerGetLastXFDF(from, &text));
  OK(QOX_ExternalAnnotManagerMergeXFDF(from, text)); /* it comes back from the server */
  OK(QOX_ExternalAnnotManagerMergeXFDF(to, text));
  OK(QOX_UStringDestroy(text));
}

static void Exchange(int32_t mode) {
  const Window a = Open(), b = Open();
  const uint64_t empty = Picture(b.view);
  QOX_ExternalAnnotManager ann = Review(a, "Ann", mode), bob = Review(b, "Bob", mode);
  QOX_UString text;

  AddSquare(a, 100);
  Send(ann, bob);
  /* The sender has merged its own change as well and must not have the square twice. */
  CHECK(CountNotes(a) == 1);
  CHECK(Picture(a.view) == Picture(b.view) && Picture(a.view) != empty);
  /* In the authored mode the other person's square shows in the picture, but is not among the
     annotations of the page. */
  CHECK(CountNotes(b) == (mode == QOX_ReviewAuthored ? 0 : 1));
  OK(QOX_ExternalAnnotManagerGetLastJSON(ann, &text));
  CHECK(Says(text, "\"op\": \"add\""));

  AddSquare(b, 200);
  Send(bob, ann);
  CHECK(Picture(a.view) == Picture(b.view));
  AddSquare(a, 300);
  Send(ann, bob);
  const uint64_t all = Picture(b.view);
  CHECK(Picture(a.view) == all);

  OK(QOX_ExternalAnnotManagerUndo(bob, &text));
  /* Three squares are there now: Ann's at 100 and 300, Bob's at 200. The teacher mode takes back
     the last step, whoever made it, which is Ann's at 300. The other modes take back Bob's own at
     200 and leave Ann's two. */
  if (mode == QOX_ReviewTeacher) {
    CHECK(Says(text, "Merged collaborator's change"));
    CHECK(CountNotes(b) == 2);
  } else {
    CHECK(Says(text, "\"own\",'xfdf':'<"));
    CHECK(CountNotes(b) == (mode == QOX_ReviewAuthored ? 0 : 2)); /* Ann's are still there */
  }
  CHECK(Picture(b.view) != all);
  OK(QOX_ExternalAnnotManagerRedo(bob, &text));
  OK(QOX_UStringDestroy(text));
  CHECK(Picture(b.view) == all);

  OK(QOX_ExternalAnnotManagerDestroy(&ann));
  Close(a);
  Close(b);
  text = String("<xfdf/>");
  /* The view of this manager is gone by now. Using the manager has to fail with a message, while
     destroying it still has to work. */
  FAILS(QOX_ExternalAnnotManagerMergeXFDF(bob, text), "manager is not valid");
  OK(QOX_UStringDestroy(text));
  OK(QOX_ExternalAnnotManagerDestroy(&bob));
}

static void Conversion(void) {
  const char path[] = "/tmp/lumosa-lines.txt";
  FILE* file = fopen(path, "w");
  for (int i = 0; i < 3000; ++i) fprintf(file, "Line %d\n", i);
  fclose(file);
  QOX_PDFView view;
  QOX_DocumentConversion conversion;
  QOX_UString name = String(path);
  int32_t pages = 0;
  OK(QOX_PDFViewCreate(&view));
  OK(QOX_PDFViewOnSize(view, 300, 400));
  FAILS(QOX_OpenUniversalDoc(view, NULL), "Invalid universal conversion");
  OK(QOX_ConvertStreamingPdfConversionWithPath(name, NULL, &conversion));
  OK(QOX_OpenUniversalDoc(view, conversion));
  const struct timespec moment = {0, 1000000};
  /* The status starts as incomplete, so the body runs at least once. A finished conversion is not
     enough to leave: the view itself must also count 20 pages, or the jump to the last page would
     prove little. */
  for (uint32_t status = QOX_ConversionIncomplete; status != QOX_ConversionFinished || pages < 20;
       nanosleep(&moment, NULL)) {
    OK(QOX_DocumentConversionGetConversionStatus(conversion, &status));
    OK(QOX_PDFViewGetPageCount(view, &pages));
  }
  bool done;
  OK(QOX_PDFViewGotoLastPage(view, &done));
  const uint64_t last = Picture(view);
  OK(QOX_PDFViewGotoFirstPage(view, &done));
  CHECK(Picture(view) != last);
  OK(QOX_DocumentConversionDestroy(conversion));
  OK(QOX_PDFViewDestroy(view));
  OK(QOX_UStringDestroy(name));
  unlink(path);
}

static void Actions(void) {
  const Window w = Open();
  QOX_Page page;
  QOX_Destination place;
  QOX_Action action;
  int32_t number;
  OK(QOX_PDFViewDocLock(w.view, true));
  OK(QOX_PDFDocGetPage(w.doc, 2, &page));
  OK(QOX_DestinationCreateFit(page, &place));
  OK(QOX_ActionCreateGoto(place, &action));
  OK(QOX_PDFViewDocUnlock(w.view));
  /* Runs after the lock is released; the page number then shows that the view has followed the
     link. */
  OK(QOX_PDFViewDoAction(w.view, action));
  OK(QOX_PDFViewGetCurrentPage(w.view, &number));
  CHECK(number == 2);
  Close(w);
}

int main(void) {
  OK(QOX_LumosaInitialize(NULL));
  Undo();
  for (int32_t mode = QOX_ReviewAuthored; mode <= QOX_ReviewStudent; ++mode) Exchange(mode);
  Conversion();
  Actions();
  OK(QOX_LumosaTerminate());
  return failures != 0;
}
