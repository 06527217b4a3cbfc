/* Opens a document over a slow line, and draws a page as soon as it has arrived. Here, the line leads to a file. To try
 * it, make a linearized one: "optimize" does.
 *
 *   slow_line DOCUMENT KILOBYTES_A_SECOND PAGE PICTURE
 */
#include <threads.h>
#include <time.h>

#include "example.h"

/* Imitates a slow download from a local file and draws the wanted page once it is reported ready.
   The downloader calls Request, which starts a thread that runs Send; Send waits as long as the
   bytes would take, reads them and hands them over. OnPage sets has_page and wakes main, which
   sleeps on the condition variable until then. The threads share one Line, whose file, speed and
   page number are set before the downloader exists and stay as they are. */
typedef struct {
  FILE* file;
  double bytes_a_second;
  uint32_t wanted;
  bool has_page;
  mtx_t lock; /* guards has_page, and the line: one request after the other */
  cnd_t changed;
} Line;

/* One request on its way to a thread: Request allocates it, Send frees it. */
typedef struct {
  Line* line;
  QOX_DownloadRequest request;
  uint64_t offset, length;
} Transfer;

static int Send(void* data) {
  Transfer* const transfer = data;
  Line* const line = transfer->line;
  char* bytes = malloc(transfer->length);
  mtx_lock(&line->lock);
  /* The lock is held through the pause, so requests add up as on a single line. At 100 kilobytes a
     second, 65536 bytes take 0.65536 seconds: 0 whole seconds and 655360000 nanoseconds. */
  const double seconds = (double)transfer->length / line->bytes_a_second;
  const struct timespec pause = {(time_t)seconds, (long)((seconds - (double)(time_t)seconds) * 1e9)};
  thrd_sleep(&pause, NULL);
  const bool is_read = bytes && !fseek(line->file, (long)transfer->offset, SEEK_SET) &&
                       fread(bytes, 1, transfer->length, line->file) == transfer->length;
  /* The lock is released before the data is handed over. OnPage takes the same lock, which isn't
     recursive, and would block for good if it were called from within that call. */
  mtx_unlock(&line->lock);
  /* Without data, the download ends. */
  Check(QOX_DownloadComplete(is_read ? bytes : NULL, transfer->offset, transfer->length, transfer->request));
  free(bytes);
  free(transfer);
  return 0;
}

static void* Request(QOX_DownloadRequest request, uint64_t offset, uint64_t length, void* line, const void* reserved) {
  (void)reserved;
  Transfer* const transfer = malloc(sizeof *transfer);
  thrd_t thread;
  if (!transfer) exit(1);
  *transfer = (Transfer){line, request, offset, length};
  if (thrd_create(&thread, Send, transfer) != thrd_success) exit(1);
  /* Nobody joins the thread, so it is detached and gives back its resources when it ends. */
  thrd_detach(thread);
  return NULL;
}

static void OnPage(QOX_PDFDoc doc, uint32_t page, uint32_t object, void* data) {
  (void)doc, (void)object;
  Line* const line = data;
  mtx_lock(&line->lock);
  /* Other pages may be ready first; they wake main too, but has_page stays false and main goes
     back to waiting. */
  if (page == line->wanted) line->has_page = true;
  cnd_signal(&line->changed);
  mtx_unlock(&line->lock);
}

static int32_t GetCurrentPage(QOX_PDFDoc doc, void* line) {
  (void)doc;
  return (int32_t)((const Line*)line)->wanted;
}

static void DrawPage(QOX_PDFDoc doc, const char* number, const char* picture) {
  QOX_PDFDraw draw;
  QOX_UString path = Text(picture);
  Check(QOX_PDFDrawCreate(96, &draw));
  Check(QOX_PDFDrawExport(draw, GetPage(doc, number), path, "PNG", NULL));
  Check(QOX_PDFDrawDestroy(draw));
  Check(QOX_UStringDestroy(path));
}

int main(int argc, char** argv) {
  if (argc != 5) return Usage(argv[0], "DOCUMENT KILOBYTES_A_SECOND PAGE PICTURE");
  /* The last threads may use it after this function has ended. */
  static Line line;
  line.file = fopen(argv[1], "rb");
  line.bytes_a_second = 1000 * strtod(argv[2], NULL);
  line.wanted = (uint32_t)strtoul(argv[3], NULL, 10);
  /* The negated comparison also turns down NaN, and text that isn't a number gives 0. The seek to
     the end is what lets ftell tell the size below. */
  if (!line.file || !(line.bytes_a_second > 0) || fseek(line.file, 0, SEEK_END)) {
    fprintf(stderr, "%s can't be read, or the line has no speed.\n", argv[1]);
    return 1;
  }
  const uint64_t size = (uint64_t)ftell(line.file);
  /* Lock and condition must be ready before the downloader is created, as its callbacks use them. */
  mtx_init(&line.lock, mtx_plain);
  cnd_init(&line.changed);
  Check(QOX_LumosaInitialize(NULL));

  QOX_DownloadCallbacks callbacks = {.request = Request, .request_data = &line, .data = &line};
  callbacks.page_ready = OnPage;
  callbacks.current_page = GetCurrentPage;
  QOX_Downloader downloader;
  QOX_PDFDoc doc;
  bool is_readable;
  Check(QOX_DownloaderCreate(&callbacks, size, NULL, false, 1 << 16, &downloader));
  Check(QOX_PDFDocCreateFromFilter(downloader, &doc));
  Check(QOX_PDFDocInitStdSecurityHandler(doc, "", 0, &is_readable));
  Check(QOX_PDFDocDownloaderInitialize(doc, downloader));
  Check(QOX_PDFDocDownloadPages(doc, &line.wanted, 1, true, false));

  mtx_lock(&line.lock);
  while (!line.has_page) cnd_wait(&line.changed, &line.lock);
  /* Send needs this lock for further requests, so main doesn't keep it while it draws. */
  mtx_unlock(&line.lock);
  DrawPage(doc, argv[3], argv[4]);
  uint64_t arrived;
  Check(QOX_PDFDocGetDownloadedByteCount(doc, &arrived));
  printf("Page %s was drawn when %.0f %% of the file had arrived.\n", argv[3], 100. * (double)arrived / (double)size);

  Check(QOX_DownloaderStop(downloader));
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
