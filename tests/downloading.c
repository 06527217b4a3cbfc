/* A document that arrives in pieces, which the program delivers: at once, late, or when all is over. */
#define _POSIX_C_SOURCE 200809L
#include <pthread.h>
#include <sched.h>
#include <stdatomic.h>
#include <stdlib.h>

#include "lumosa/lumosa.h"
#include "sample.h"

/* The whole file in memory, and what the callbacks leave behind. The request and the page count
   are atomic because callbacks and the main program may use them on different threads. `answers`
   is set before a downloader exists. */
typedef struct {
  uint8_t* data;
  uint64_t size;
  _Atomic(QOX_DownloadRequest) request;
  atomic_int num_pages;
  bool answers;
} Server;

static void* Request(QOX_DownloadRequest request, uint64_t offset, uint64_t length, void* data, const void* reserved) {
  Server* s = data;
  (void)reserved;
  CHECK(offset + length <= s->size);
  /* Kept before it is answered, so that Failures can wait for it and complete the request itself.
     Later requests replace it. */
  s->request = request;
  /* Answers from within the callback, with a pointer straight into the file's bytes. */
  if (s->answers) OK(QOX_DownloadComplete(s->data + offset, offset, length, request));
  return NULL;
}

static void OnPage(QOX_PDFDoc doc, uint32_t page, uint32_t object, void* data) {
  uint32_t count;
  (void)page, (void)object;
  /* The document must be usable from inside the callback. */
  OK(QOX_PDFDocGetPageCount(doc, &count));
  ++((Server*)data)->num_pages;
}

static void ReadServer(Server* server) {
  /* Linearizes the example first, so that its first page can be shown before the rest has arrived.
     The result has to fit into 1 MiB, as no more than that is read. main frees the buffer. */
  const char* path = NewFile();
  QOX_PDFDoc doc;
  OK(QOX_PDFDocCreateFromFilePath("examples/garden.pdf", &doc));
  OK(Save(doc, path, QOX_SDFDocSaveLinearized));
  QOX_PDFDocDestroy(doc);
  FILE* file = fopen(path, "rb");
  server->data = malloc(1 << 20);
  server->size = fread(server->data, 1, 1 << 20, file);
  fclose(file);
  unlink(path);
}

static void OnDemand(Server* server) {
  /* The server is given twice: Request gets it as request_data, OnPage as data. */
  QOX_DownloadCallbacks callbacks = {.request = Request, .request_data = server, .data = server, .page_ready = OnPage};
  QOX_Downloader downloader;
  QOX_PDFDoc doc;
  QOX_Obj thumbnail;
  bool yes;
  uint64_t number, chunks[64];
  const uint32_t pages[] = {1, 2, 3};

  server->answers = true;
  FAILS(QOX_DownloaderCreate(&callbacks, server->size, NULL, true, 0, &downloader), "Chunk size must be non-zero");
  OK(QOX_DownloaderCreate(&callbacks, server->size, NULL, true, 512, &downloader));
  OK(QOX_DownloaderIsLinearizationValid(downloader, &yes));
  CHECK(yes);
  OK(QOX_GetDownloadChunkSize(downloader, &number));
  CHECK(number == 512);
  /* Page 1 needs nothing more once the downloader exists. Page 2 further down still does. */
  OK(QOX_DownloaderGetRequiredChunksSize(downloader, 1, &number));
  CHECK(number == 0);
  OK(QOX_PDFDocCreateFromFilter(downloader, &doc));
  OK(QOX_PDFDocDownloaderInitialize(doc, downloader));

  OK(QOX_DownloaderGetRequiredChunksSize(downloader, 2, &number));
  /* The upper bound keeps the number within the array of 64. */
  CHECK(number > 0 && number < 64);
  OK(QOX_DownloaderGetRequiredChunks(downloader, 2, chunks, number));
  CHECK(chunks[0] % 512 == 0);
  /* The size must be exactly the one reported before; one more is refused. The chunks themselves
     are given as offsets, multiples of 512. */
  FAILS(QOX_DownloaderGetRequiredChunks(downloader, 2, chunks, number + 1), "Please call GetRequiredChunksSize first");
  OK(QOX_PDFDocHasDownloader(doc, &yes));
  CHECK(yes);
  OK(QOX_PDFDocDownloadThumb(doc, 1, &thumbnail));
  CHECK(!thumbnail);
  OK(QOX_PDFDocDownloadPages(doc, pages, 3, true, true));
  OK(QOX_PDFDocDownloaderTriggerFullDownload(doc, downloader));
  /* Ends because each request is answered at once, so the count reaches the size of the file. */
  do OK(QOX_PDFDocGetDownloadedByteCount(doc, &number));
  while (number < server->size);
  OK(QOX_DownloaderPrefetchDocInfo(downloader, &yes));
  CHECK(yes);

  /* A document that was saved reads from its new file: the download is over. */
  const char* path = NewFile();
  OK(Save(doc, path, 0));
  unlink(path);
  OK(QOX_DownloaderStop(downloader));
  OK(QOX_PDFDocDestroy(doc));
  /* Only an upper bound, since the download may be over before each page was announced. */
  CHECK(server->num_pages <= 3);
}

/* Runs on a thread of its own because creating the downloader waits for the first piece, which
   Failures has to deliver meanwhile. The delivery fails, so no downloader comes out. */
static void* Create(void* data) {
  QOX_DownloadCallbacks callbacks = {.request = Request, .request_data = data};
  QOX_Downloader downloader = NULL;
  FAILS(QOX_DownloaderCreate(&callbacks, ((Server*)data)->size, NULL, false, 512, &downloader), "unrecoverable");
  CHECK(!downloader);
  return NULL;
}

static void Failures(Server* server) {
  pthread_t thread;
  server->answers = false;
  /* Clears the request left by OnDemand. Otherwise the wait below would end at once, with an old
     request. */
  server->request = NULL;
  pthread_create(&thread, NULL, Create, server);
  while (!server->request) sched_yield();
  /* NULL instead of data reports that the piece can't be delivered. */
  OK(QOX_DownloadComplete(NULL, 0, 512, server->request));
  pthread_join(thread, NULL);
  OK(QOX_DownloadComplete(server->data, 0, 512, server->request)); /* too late */
  OK(QOX_DownloadComplete(NULL, 0, 512, server->request));
}

int main(void) {
  Server server = {0};
  OK(QOX_LumosaInitialize(NULL));
  ReadServer(&server);
  OnDemand(&server);
  Failures(&server);
  /* Before the buffer is freed, so that the library is done with the bytes it was given. */
  OK(QOX_LumosaTerminate());
  free(server.data);
  return failures != 0;
}
