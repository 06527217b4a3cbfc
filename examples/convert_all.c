/* Makes a PDF file of each file, four at a time, as a server does: a job that fails tells why, and the others go on.
 *
 *   convert_all FOLDER FILE...
 *
 * The results are named after the files, so two files of one name need a run each, into folders of their own.
 */
#include <pthread.h>
#include <stdatomic.h>

#include "example.h"

enum { kThreads = 4 };

static const char* folder;
static char** files;
static int count;
static atomic_int next, failed;

/* Errors are values of the call that made them: no thread hears of another one's. */
static QOX_Exception Convert(const char* file, const char* result) {
  QOX_UString from = Text(file), to = Text(result);
  QOX_PDFDoc doc;
  Check(QOX_PDFDocCreate(&doc));
  QOX_Exception error = QOX_ConvertToPdf(doc, from);
  if (!error) error = QOX_PDFDocSave(doc, to, 0);
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_UStringDestroy(from));
  Check(QOX_UStringDestroy(to));
  return error;
}

static void* DoJobs(void* unused) {
  for (int i; (i = next++) < count;) {
    const char* slash = strrchr(files[i], '/');
    char result[4096];
    snprintf(result, sizeof result, "%s/%s.pdf", folder, slash ? slash + 1 : files[i]);
    QOX_Exception error = Convert(files[i], result);
    if (!error) continue;
    fprintf(stderr, "%s: %s\n", files[i], QOX_GetMessage(error));
    ++failed;
  }
  return unused;
}

int main(int argc, char** argv) {
  if (argc < 3) return Usage(argv[0], "FOLDER FILE...");
  Check(QOX_LumosaInitialize(NULL)); /* once; any thread can use the library then */
  folder = argv[1];
  files = argv + 2;
  count = argc - 2;
  pthread_t threads[kThreads];
  for (int i = 0; i < kThreads; ++i)
    if (pthread_create(&threads[i], NULL, DoJobs, NULL)) return 1;
  for (int i = 0; i < kThreads; ++i) pthread_join(threads[i], NULL);
  Check(QOX_LumosaTerminate());
  return failed != 0;
}
