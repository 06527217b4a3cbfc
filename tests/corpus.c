/* Opens, draws and saves every PDF file below the folder LUMOSA_CORPUS. Each file has a process of its own, with limits
 * of time and memory. A file may be refused, but one that crashes or hangs its process fails the run. */
#define _XOPEN_SOURCE 700
#include <ftw.h>
#include <stdlib.h>
#include <strings.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include "check.h"
#include "lumosa/lumosa.h"

#if defined __SANITIZE_ADDRESS__ || defined __SANITIZE_THREAD__ /* these take far more of both */
enum { kSeconds = 300, kMostMemory = 0 };
#else
enum { kSeconds = 20, kMostMemory = 1 << 30 };
#endif
enum { kProcesses = 8 };

static struct {
  pid_t process;
  char* path;
} running[kProcesses];
static int files;

/* Errors are answers here: they say that a file is damaged or needs a password. */
static void Use(const char* path) {
  QOX_PDFDoc doc;
  QOX_PDFDraw draw;
  QOX_TextExtractor extractor;
  bool is_open;
  uint32_t pages = 0, width, height, stride;
  const uint8_t* data;
  uint64_t size;
  double dpi;
  if (QOX_PDFDocCreateFromFilePath(path, &doc)) return;
  QOX_PDFDocInitStdSecurityHandler(doc, "", 0, &is_open);
  QOX_PDFDocGetPageCount(doc, &pages);
  OK(QOX_PDFDrawCreate(72, &draw));
  OK(QOX_TextExtractorCreate(&extractor));
  for (uint32_t i = 1; i <= pages; ++i) {
    QOX_Page page;
    if (QOX_PDFDocGetPage(doc, i, &page)) continue;
    QOX_PDFDrawGetBitmap(draw, page, &width, &height, &stride, &dpi, QOX_PDFDrawRGB, false, &data);
    QOX_TextExtractorBegin(extractor, page, NULL, 0);
  }
  OK(QOX_TextExtractorDestroy(extractor));
  OK(QOX_PDFDrawDestroy(draw));
  QOX_PDFDocSaveMemoryBuffer(doc, 0, &data, &size);
  OK(QOX_PDFDocDestroy(doc));
}

static void Limit(int resource, rlim_t most) {
  const struct rlimit limit = {most, most};
  setrlimit(resource, &limit);
}

static int Child(const char* path) {
  failures = 0;
  Limit(RLIMIT_CORE, 0);
  Limit(RLIMIT_CPU, kSeconds);
  alarm(6 * kSeconds); /* for one that waits; the machine may be busy */
  if (kMostMemory) Limit(RLIMIT_DATA, kMostMemory);
  OK(QOX_LumosaInitialize(NULL));
  Use(path);
  OK(QOX_LumosaTerminate());
  return failures != 0;
}

/* Waits for one process and gives back its place; -1 when none is left. */
static int Reap(void) {
  int status;
  const pid_t process = wait(&status);
  for (int i = 0; process > 0 && i < kProcesses; ++i) {
    if (running[i].process != process) continue;
    if (status != 0) {
      ++failures;
      printf("%s: %s\n", running[i].path, WIFSIGNALED(status) ? strsignal(WTERMSIG(status)) : "fails");
      fflush(stdout);
    }
    free(running[i].path);
    running[i].process = 0;
    return i;
  }
  return -1;
}

static int Visit(const char* path, const struct stat* info, int type, struct FTW* place) {
  (void)info, (void)place;
  const size_t length = strlen(path);
  if (type != FTW_F || length < 4 || strcasecmp(path + length - 4, ".pdf") != 0) return 0;
  const int i = files < kProcesses ? files : Reap();
  ++files;
  running[i].path = strdup(path);
  running[i].process = fork();
  if (running[i].process == 0) exit(Child(path));
  return running[i].process < 0;
}

int main(void) {
  const char* folder = getenv("LUMOSA_CORPUS");
  if (!folder) return puts("LUMOSA_CORPUS names no folder: skipped"), 0;
  if (nftw(folder, Visit, 16, FTW_PHYS) != 0) return perror(folder), 1;
  while (Reap() >= 0) {
  }
  printf("%d files, %d failures\n", files, failures);
  return failures != 0;
}
