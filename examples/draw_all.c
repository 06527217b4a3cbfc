/* Draws all pages of a document, four at a time: PREFIX1.png, PREFIX2.png, ...
 *
 *   draw_all DOCUMENT PREFIX
 */
#include <pthread.h>
#include <stdatomic.h>

#include "example.h"

enum { kThreads = 4 };

static QOX_PDFDoc doc;
static uint32_t count;
static const char* prefix;
static atomic_uint next = 1; /* the page that nobody draws yet */

/* Threads share the document, as long as nobody changes it, but each has a drawer of its own. */
static void* DrawPages(void* unused) {
  QOX_PDFDraw draw;
  Check(QOX_PDFDrawCreate(150, &draw)); /* pixels per inch */
  for (uint32_t number; (number = next++) <= count;) {
    char path[4096];
    QOX_Page page;
    snprintf(path, sizeof path, "%s%u.png", prefix, number);
    QOX_UString string = Text(path);
    Check(QOX_PDFDocGetPage(doc, number, &page));
    Check(QOX_PDFDrawExport(draw, page, string, "PNG", NULL));
    Check(QOX_UStringDestroy(string));
  }
  Check(QOX_PDFDrawDestroy(draw));
  return unused;
}

int main(int argc, char** argv) {
  if (argc != 3) return Usage(argv[0], "DOCUMENT PREFIX");
  Check(QOX_LumosaInitialize(NULL));
  doc = Open(argv[1]);
  prefix = argv[2];
  Check(QOX_PDFDocGetPageCount(doc, &count));
  pthread_t threads[kThreads];
  for (int i = 0; i < kThreads; ++i)
    if (pthread_create(&threads[i], NULL, DrawPages, NULL)) return 1;
  for (int i = 0; i < kThreads; ++i) pthread_join(threads[i], NULL);
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
