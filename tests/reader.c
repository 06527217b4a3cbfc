/* A reader at the screen: each document comes from a slow line, and is scrolled, zoomed, searched, commented and saved
 * while its pages are still drawn. In the end the window must show what the document has, and no thread or open file
 * may be left. The files are those of the examples, or LUMOSA_FILES ones below the folder LUMOSA_CORPUS, and a book of
 * 1,000 pages made of them. The program tells how long a caller had to wait for each kind of call. */
#define _XOPEN_SOURCE 700
#include <dirent.h>
#include <ftw.h>
#include <pthread.h>
#include <stdatomic.h>
#include <strings.h>
#include <sys/stat.h>

#include "window.h"

/* Each PDF is linearized in memory and then read back through a simulated connection while a
   window is used at random. Read joins the two sides: the library calls Request to queue byte
   ranges in a Line, and the thread in Send delivers them one by one. Step plays one action of the
   user, and commenting and saving wait until OnFinished has reported the whole document.
   CheckWindow then compares the window with the document. Around all this, main compares the open
   files and threads before and after, and prints the times that TIMED has gathered. */
enum { kMostFiles = 20000, kLargestFile = 20 << 20, kChunk = 1 << 16, kPagesOfBook = 1000, kSteps = 100 };

static char* files[kMostFiles];
static int num_files;

static int Visit(const char* path, const struct stat* info, int type, struct FTW* place) {
  (void)place;
  const char* ending = strrchr(path, '.');
  /* The ending is compared without regard to case, and a file of exactly 20 MiB still counts. The
     path is copied because nftw may reuse its own after the call. */
  if (type == FTW_F && ending && !strcasecmp(ending, ".pdf") && info->st_size <= kLargestFile && num_files < kMostFiles)
    files[num_files++] = strdup(path);
  /* Anything but 0 would end the walk. */
  return 0;
}

static unsigned random_state;
/* Gives 0 to end - 1, so end must be positive. The shift drops the low bits, which repeat soonest
   in such a generator, and keeps the value from being negative as an int. From state 0 the next
   state is 1013904223, shifted 3960563, and Random(14) gives 5. */
static int Random(int end) { return (int)((random_state = random_state * 1664525 + 1013904223) >> 8) % end; }

/* How long the caller waits: the longest time of each line that calls TIMED */
static struct {
  /* The index is the line of the TIMED call, so TIMED must stay within 299 lines below the array's
     size. Both strings are kept as pointers and must last until main prints them. */
  const char *call, *file;
  double milliseconds;
} waits[__LINE__ + 300];
/* Set before Read, so that Note can tell which document caused the longest wait. */
static const char* file_name;

/* Milliseconds of a clock that doesn't jump when the time of day is set. */
static double Now(void) {
  struct timespec now;
  clock_gettime(CLOCK_MONOTONIC, &now);
  return (double)now.tv_sec * 1e3 + (double)now.tv_nsec / 1e6;
}

/* Takes no lock, so TIMED belongs on the main thread only. On a tie the earlier document stays. */
static void Note(int line, const char* call, double milliseconds) {
  if (milliseconds <= waits[line].milliseconds) return;
  waits[line].call = call;
  waits[line].file = file_name;
  waits[line].milliseconds = milliseconds;
}

/* The loop makes it a single statement, which can follow an if without braces. */
#define TIMED(call)                        \
  do {                                     \
    const double start_ = Now();           \
    OK(call);                              \
    Note(__LINE__, #call, Now() - start_); \
  } while (0)

/* The line: requests wait in a queue, and each takes its time. */
typedef struct {
  /* Borrowed: it must outlive the sending thread. */
  const uint8_t* data;
  uint64_t size;
  pthread_mutex_t lock;
  pthread_cond_t changed;
  /* A ring: first is the oldest request, and a new one goes to (first + count) % 64. With first 62
     and count 3 that is slot 1. */
  struct {
    QOX_DownloadRequest request;
    uint64_t offset, length;
  } queue[64];
  int first, count;
  /* Changed under the lock, and ends the loop in Send. */
  bool has_ended;
  /* Atomic, because Step and Read look at it without the lock. */
  atomic_bool is_finished;
} Line;

/* Only queues the range and returns, so whoever asks doesn't wait for the slow line. */
static void* Request(QOX_DownloadRequest request, uint64_t offset, uint64_t length, void* data, const void* reserved) {
  Line* const line = data;
  (void)reserved;
  pthread_mutex_lock(&line->lock);
  /* A 65th waiting request would overwrite the oldest. */
  CHECK(line->count < 64);
  const int last = (line->first + line->count++) % 64;
  line->queue[last].request = request;
  line->queue[last].offset = offset;
  line->queue[last].length = length;
  pthread_cond_signal(&line->changed);
  pthread_mutex_unlock(&line->lock);
  return NULL;
}

static void OnFinished(QOX_PDFDoc doc, void* data) {
  (void)doc;
  ((Line*)data)->is_finished = true;
}

static void* Send(void* data) {
  Line* const line = data;
  pthread_mutex_lock(&line->lock);
  while (!line->has_ended) {
    /* The loop tests both conditions again after each wait, since a wakeup can mean a request, the
       end or nothing. */
    if (!line->count) {
      pthread_cond_wait(&line->changed, &line->lock);
      continue;
    }
    const int next = line->first;
    line->first = (next + 1) % 64;
    --line->count;
    /* Neither the pause nor the delivery holds the lock, so Request can add to the queue
       meanwhile, even if the delivery itself leads to a new request. */
    pthread_mutex_unlock(&line->lock);
    /* 1 ms, plus 200 ms divided by the number of chunks, modulo 10 ms. A file of 2 MiB has 32
       chunks, so 6.25 ms are added and each request takes 7.25 ms. With 10 chunks the 20 ms leave
       no remainder, and the pause is 1 ms. */
    const struct timespec pause = {0, 1000000 + (long)(200000000. * kChunk / (double)line->size) % 10000000};
    nanosleep(&pause, NULL);
    const uint64_t offset = line->queue[next].offset;
    OK(QOX_DownloadComplete(line->data + offset, offset, line->queue[next].length, line->queue[next].request));
    pthread_mutex_lock(&line->lock);
  }
  pthread_mutex_unlock(&line->lock);
  return NULL;
}

/* A search that finds nothing counts as answered, too. The selection is destroyed here in either
   case. */
static void OnFound(bool success, QOX_PDFViewSelection selection, void* data) {
  (void)success;
  OK(QOX_PDFViewSelectionDestroy(selection));
  ++*(atomic_int*)data;
}

static void OnThumbnail(int32_t page, bool found, const char* pixels, int32_t width, int32_t height, void* data) {
  (void)page, (void)found, (void)pixels, (void)width, (void)height;
  ++*(atomic_int*)data;
}

/* On the page that shows, in its middle */
static void Comment(QOX_PDFView view, QOX_PDFDoc doc) {
  QOX_Page page;
  QOX_Annot circle;
  QOX_Rect box;
  int32_t number;
  QOX_UString label;
  OK(QOX_PDFViewGetCurrentPage(view, &number));
  /* Pages may still be drawn by other threads, so the document is read and changed only between
     lock and unlock. */
  TIMED(QOX_PDFViewDocLock(view, true));
  OK(QOX_PDFDocGetPage(doc, (uint32_t)number, &page));
  OK(QOX_PageGetCropBox(page, &box));
  const double x = (box.x1 + box.x2) / 2, y = (box.y1 + box.y2) / 2;
  /* From 40 by 30 up to 79 by 59 points, so the circle is never empty. */
  OK(QOX_RectInit(x - 40, y - 30, x + Random(40), y + Random(30), &box));
  OK(QOX_CircleAnnotCreate(doc, &box, &circle));
  OK(QOX_AnnotRefreshAppearance(circle));
  OK(QOX_PageAnnotPushBack(page, circle));
  TIMED(QOX_PDFViewDocUnlock(view));
  TIMED(QOX_PDFViewUpdate3(view, circle, number));
  OK(QOX_UStringCreateFromCharString("{\"label\":\"comment\"}", -1, QOX_UStringUtf8, &label));
  /* Makes the comment a step that the undo and redo of later calls can work on. */
  TIMED(QOX_PDFViewTakeSnapshot(view, label));
  OK(QOX_UStringDestroy(label));
}

static void SaveUpdate(QOX_PDFView view, QOX_PDFDoc doc) {
  const uint8_t* data;
  uint64_t size;
  bool was_damaged;
  OK(QOX_PDFDocHasRepairedXRef(doc, &was_damaged));
  TIMED(QOX_PDFViewDocLock(view, true));
  /* An incremental save appends to the file as it is and relies on its cross-reference table, so a
     document whose table had to be repaired is left out. The result isn't kept: only success and
     time matter. */
  if (!was_damaged) TIMED(QOX_PDFDocSaveMemoryBuffer(doc, QOX_SDFDocSaveIncremental, &data, &size));
  OK(QOX_PDFViewDocUnlock(view));
}

/* Cases 0 to 9 have one chance in 14 each, and scrolling has the remaining four. Searches and
   thumbnails add to num_questions, and their callbacks add to num_answers later. */
static void Step(QOX_PDFView view, QOX_PDFDoc doc, const Line* line, atomic_int* num_answers, int* num_questions) {
  static const char* const kWords[] = {"the", "and", "zebra", "page"};
  bool result;
  int32_t count;
  QOX_UString text;
  const uint8_t* pixels;
  OK(QOX_PDFViewGetPageCount(view, &count));
  switch (Random(14)) {
    case 0:
      TIMED(QOX_PDFViewSetCurrentPage(view, 1 + Random(count), &result));
      break;
    case 1:
      /* The zoom lies between 0.3 and 2.29. */
      TIMED(QOX_PDFViewSetZoomOnPoint(view, Random(800), Random(1000), 0.3 + Random(200) / 100., &result));
      break;
    case 2:
      OK(QOX_UStringCreateFromCharString(kWords[Random(4)], -1, QOX_UStringUtf8, &text));
      TIMED(QOX_PDFViewFindTextAsync(view, text, false, false, false, false));
      OK(QOX_UStringDestroy(text));
      ++*num_questions;
      break;
    case 3:
      TIMED(QOX_PDFViewSelect(view, Random(800), Random(1000), Random(800), Random(1000), &result));
      break;
    case 4:
      if (line->is_finished) Comment(view, doc);
      break;
    case 5:
      TIMED(QOX_PDFViewUndo(view, &text));
      OK(QOX_UStringDestroy(text));
      break;
    case 6:
      TIMED(QOX_PDFViewRedo(view, &text));
      OK(QOX_UStringDestroy(text));
      break;
    case 7:
      if (line->is_finished && Random(3) == 0) SaveUpdate(view, doc);
      break;
    case 8:
      TIMED(QOX_PDFViewGetThumbAsync(view, 1 + Random(count), OnThumbnail, num_answers));
      ++*num_questions;
      break;
    case 9:
      if (Random(5) == 0) TIMED(QOX_PDFViewSetPagePresentationMode(view, 1 + Random(6)));
      break;
    default:
      /* Down to -200 and up to 399, about 100 on average, so the scrolling drifts in one
         direction. */
      TIMED(QOX_PDFViewOnScroll(view, Random(40) - 20, Random(600) - 200));
  }
  /* Fetched after each action, as a window does when it repaints. */
  TIMED(QOX_PDFViewGetBuffer(view, &pixels));
  /* Up to seven pauses, so that actions meet the download and the drawing at different stages. */
  for (int i = Random(8); i > 0; --i) Sleep();
}

/* What has arrived shows a moment later. */
static void CheckWindow(QOX_PDFView view, QOX_PDFDoc doc) {
  /* Starts with one wrong pixel, so that the loop runs at least once. */
  PixelCount pixels = {0, 1};
  int32_t page = 0;
  /* A highlighted selection isn't part of the page and would count as wrong pixels. */
  OK(QOX_PDFViewClearSelection(view));
  for (int i = 0; i < 300 && pixels.others; ++i) {
    WaitForPicture(view);
    OK(QOX_PDFViewGetCurrentPage(view, &page));
    pixels = ComparePage(view, doc, page);
  }
  if (pixels.others) {
    ++failures;
    fprintf(stderr, "%s: page %d shows %d wrong pixels, and %d right ones\n", file_name, page, pixels.others,
            pixels.same);
  }
}

static void Read(const uint8_t* data, uint64_t size) {
  Line line = {.data = data, .size = size, .lock = PTHREAD_MUTEX_INITIALIZER, .changed = PTHREAD_COND_INITIALIZER};
  QOX_DownloadCallbacks callbacks = {.request = Request, .request_data = &line, .finished = OnFinished, .data = &line};
  pthread_t sender;
  QOX_Downloader downloader;
  QOX_PDFDoc doc;
  QOX_PDFView view;
  bool is_open;
  atomic_int num_answers = 0;
  int num_questions = 0;
  /* The sender must run before the document is opened, because opening can already need data. */
  CHECK(!pthread_create(&sender, NULL, Send, &line));
  OK(QOX_DownloaderCreate(&callbacks, size, NULL, false, kChunk, &downloader));
  OK(QOX_PDFDocCreateFromFilter(downloader, &doc));
  OK(QOX_PDFDocInitStdSecurityHandler(doc, "", 0, &is_open));
  OK(QOX_PDFDocDownloaderInitialize(doc, downloader));

  OK(QOX_PDFViewCreate(&view));
  OK(QOX_PDFViewSetPagePresentationMode(view, QOX_PDFViewSingleContinuous));
  OK(QOX_PDFViewSetFindTextHandler(view, OnFound, &num_answers));
  TIMED(QOX_PDFViewOnSize(view, 800, 1000));
  TIMED(QOX_PDFViewSetDoc(view, doc));
  TIMED(QOX_PDFViewEnableUndoRedo(view));
  for (int i = 0; i < kSteps; ++i) Step(view, doc, &line, &num_answers, &num_questions);
  while (!line.is_finished) Sleep();
  CheckWindow(view, doc);
  TIMED(QOX_PDFViewDestroy(view));
  /* Compared only after the view is gone: by then each search and thumbnail must have had exactly
     one answer, even those cut short. */
  CHECK(num_answers == num_questions);
  TIMED(QOX_PDFDocDestroy(doc));

  pthread_mutex_lock(&line.lock);
  /* Set under the lock, otherwise the signal could fall between the test and the wait in Send and
     be lost. */
  line.has_ended = true;
  pthread_cond_signal(&line.changed);
  pthread_mutex_unlock(&line.lock);
  /* The thread uses line, which is on this stack, and data, which the caller frees next. */
  pthread_join(sender, NULL);
}

/* Includes the two dot entries and, for the open files, the folder being read. Three open files
   give 6, so the counts only serve to be compared with each other. A folder that can't be opened
   gives 0. */
static int CountEntries(const char* path) {
  int count = 0;
  DIR* folder = opendir(path);
  while (folder && readdir(folder)) ++count;
  if (folder) closedir(folder);
  return count;
}

/* As a server has it. Null when the file can't be opened or saved */
static uint8_t* Linearize(QOX_PDFDoc doc, uint64_t* size) {
  const uint8_t* data;
  if (QOX_PDFDocSaveMemoryBuffer(doc, QOX_SDFDocSaveLinearized, &data, size)) return NULL;
  /* The caller frees the copy, which has to last longer than the document: ReadBook destroys the
     book before reading it. */
  uint8_t* copy = malloc(*size);
  return memcpy(copy, data, *size);
}

static void ReadFile(const char* path) {
  QOX_PDFDoc doc;
  bool is_open = false;
  uint32_t count = 0;
  uint64_t size;
  if (QOX_PDFDocCreateFromFilePath(path, &doc)) return;
  const QOX_Exception error = QOX_PDFDocInitStdSecurityHandler(doc, "", 0, &is_open);
  /* Files that need a password or have no pages are passed over without counting as failures. */
  if (!error && is_open && !QOX_PDFDocGetPageCount(doc, &count) && count) {
    uint8_t* const data = Linearize(doc, &size);
    file_name = path;
    if (data) Read(data, size);
    free(data);
  }
  OK(QOX_PDFDocDestroy(doc));
}

/* The pages of all files, again and again */
static void ReadBook(void) {
  QOX_PDFDoc book, doc;
  bool is_open;
  uint32_t count = 0, more;
  uint64_t size;
  OK(QOX_PDFDocCreate(&book));
  /* Stops at the first file that reaches 1,000 pages, so files of 7 pages make a book of 1,001.
     The second limit ends the loop when too few files can be used. */
  for (int i = 0; count < kPagesOfBook && i < 2 * kPagesOfBook; ++i) {
    if (QOX_PDFDocCreateFromFilePath(files[i % num_files], &doc)) continue;
    if (!QOX_PDFDocInitStdSecurityHandler(doc, "", 0, &is_open) && !QOX_PDFDocGetPageCount(doc, &more) && more)
      QOX_PDFDocInsertPages(book, count + 1, doc, 1, more, 0);
    OK(QOX_PDFDocDestroy(doc));
    /* Asked anew, not added up, because an insertion may fail. */
    OK(QOX_PDFDocGetPageCount(book, &count));
  }
  uint8_t* const data = Linearize(book, &size);
  OK(QOX_PDFDocDestroy(book));
  file_name = "the book";
  CHECK(data);
  if (data) Read(data, size);
  free(data);
}

int main(void) {
  const char* folder = getenv("LUMOSA_CORPUS");
  const int most = getenv("LUMOSA_FILES") ? atoi(getenv("LUMOSA_FILES")) : 10;
  if (nftw(folder ? folder : "examples", Visit, 16, FTW_PHYS) != 0 || !num_files) return perror("no files"), 1;
  /* Spreads the choice evenly: 10 of 25 files are numbers 0, 2, 5, 7, 10 and so on up to 22. The
     source is never before the target, so no entry is overwritten before it is read. */
  for (int i = 0; i < most && most < num_files; ++i) files[i] = files[(long)i * num_files / most];
  if (num_files > most) num_files = most;
  /* Both counts are taken before the library starts, as the state it must return to. */
  const int open_files = CountEntries("/proc/self/fd");
  int threads = CountEntries("/proc/self/task");
#ifdef __SANITIZE_THREAD__
  ++threads; /* its own starts with the first other one */
#endif
  OK(QOX_LumosaInitialize(NULL));
  for (int i = 0; i < num_files; ++i) {
    /* Each file starts from the same random numbers in every run. */
    random_state = (unsigned)i;
    ReadFile(files[i]);
  }
  ReadBook();
  OK(QOX_LumosaTerminate());
  CHECK(CountEntries("/proc/self/fd") == open_files);
  for (int i = 0; i < 10000 && CountEntries("/proc/self/task") > threads; ++i) Sleep(); /* they take a moment to go */
  CHECK(CountEntries("/proc/self/task") == threads);

  for (size_t i = 0; i < sizeof waits / sizeof *waits; ++i)
    if (waits[i].call) printf("%7.1f ms  %s  %s\n", waits[i].milliseconds, waits[i].call, waits[i].file);
  return failures != 0;
}
