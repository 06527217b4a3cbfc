/* A server's day: eight threads do all kinds of jobs at once on the files below the folder LUMOSA_CORPUS, a tenth of
 * which are damaged on the way. Jobs may fail, each with its own error; memory and open files must stay as they are
 * after the first ones. LUMOSA_JOBS says how many jobs there are. */
#define _XOPEN_SOURCE 700
#include <dirent.h>
#include <ftw.h>
#include <malloc.h>
#include <pthread.h>
#include <stdatomic.h>
#include <stdlib.h>
#include <strings.h>
#include <sys/stat.h>
#include <unistd.h>

#include "check.h"
#include "lumosa/lumosa.h"

/* Collects the files of a folder and works through numbered jobs on them in two rounds, a quarter
   first and then the rest, measuring memory and open files after each. Visit fills the list before
   any thread starts, so the threads read it without a lock; what they count in common is atomic. A
   job's number seeds its own random state, which picks its file, its damage and the calls made on
   it, whichever thread takes it. Errors that a file may cause are handed up to Do, which counts
   them. */
enum { kThreads = 8, kMostFiles = 20000, kLargestFile = 3 << 20 };
/* What the library may keep for later: fonts, and the caches of the threads that came last. How much of the freed
 * memory goes back to the system depends on how the jobs met, so the process may grow by more. */
enum { kMostKept = 64 << 20, kMostGrowth = 400 << 20 };

static char* files[kMostFiles];
static int num_files;
static long num_jobs = 4000;
/* next_job carries on from the first round into the second. A file passed over for its ending
   counts in neither of the other two. */
static atomic_long next_job, num_done, num_refused;

/* Returning 0 keeps nftw going; another value would end the walk and make main give up. */
static int Visit(const char* path, const struct stat* info, int type, struct FTW* place) {
  (void)place;
  if (type == FTW_F && info->st_size <= kLargestFile && num_files < kMostFiles) files[num_files++] = strdup(path);
  return 0;
}

typedef struct {
  uint8_t* data;
  size_t size;
  const char* ending;
  unsigned random;
} Job;

/* Unsigned arithmetic wraps, and the shift drops the low bits, which vary least in such a
   generator. Results stay below 2^24, enough to reach every offset in a 3 MB file. State 0 gives
   1013904223 >> 8 = 3960563. */
static unsigned Random(Job* job) { return (job->random = job->random * 1664525 + 1013904223) >> 8; }

static void Read(Job* job, const char* path) {
  FILE* file = fopen(path, "rb");
  CHECK(file);
  if (!file) return;
  job->data = malloc(kLargestFile + 1);
  job->size = fread(job->data, 1, kLargestFile, file);
  fclose(file);
  /* Nine in ten files stay as they are. An empty one must leave here too, since a remainder by 0
     is undefined. */
  if (Random(job) % 10 || !job->size) return;
  /* The cut may leave 0 bytes, which is why the loop below tests the size again. */
  if (Random(job) % 3 == 0) job->size = Random(job) % job->size;
  for (int i = 0; i < 20 && job->size; ++i) job->data[Random(job) % job->size] = (uint8_t)Random(job);
}

static QOX_Exception Draw(Job* job, QOX_PDFDoc doc) {
  QOX_PDFDraw draw;
  QOX_Page page;
  uint32_t count, width, height, stride;
  const uint8_t* pixels;
  double dpi;
  QOX_Exception error = QOX_PDFDocGetPageCount(doc, &count);
  if (error || !count) return error;
  /* Pages count from 1, so 3 pages give 1 to 3. A null page without an error ends the job as done,
     not as refused. */
  if ((error = QOX_PDFDocGetPage(doc, 1 + Random(job) % count, &page)) || !page) return error;
  OK(QOX_PDFDrawCreate(50, &draw));
  error = QOX_PDFDrawGetBitmap(draw, page, &width, &height, &stride, &dpi, QOX_PDFDrawRGB, false, &pixels);
  OK(QOX_PDFDrawDestroy(draw));
  return error;
}

static QOX_Exception ReadText(Job* job, QOX_PDFDoc doc) {
  (void)job;
  QOX_TextExtractor extractor;
  QOX_Page page;
  QOX_UString text;
  QOX_Exception error = QOX_PDFDocGetPage(doc, 1, &page);
  if (error || !page) return error;
  OK(QOX_UStringCreate(&text));
  OK(QOX_TextExtractorCreate(&extractor));
  error = QOX_TextExtractorBegin(extractor, page, NULL, 0);
  if (!error) error = QOX_TextExtractorGetAsText(extractor, true, text);
  OK(QOX_UStringDestroy(text));
  OK(QOX_TextExtractorDestroy(extractor));
  return error;
}

static QOX_Exception SaveAnew(Job* job, QOX_PDFDoc doc) {
  static const uint32_t flags[] = {0, QOX_SDFDocSaveRemoveUnused, QOX_SDFDocSaveLinearized};
  const uint8_t* data;
  uint64_t size;
  return QOX_PDFDocSaveMemoryBuffer(doc, flags[Random(job) % 3], &data, &size);
}

static QOX_Exception Merge(Job* job, QOX_PDFDoc doc) {
  (void)job;
  QOX_PDFDoc target;
  uint32_t count;
  QOX_Exception error = QOX_PDFDocGetPageCount(doc, &count);
  if (error || !count) return error;
  OK(QOX_PDFDocCreate(&target));
  error = QOX_PDFDocInsertPages(target, 1, doc, 1, count < 20 ? count : 20, QOX_PDFDocImportBookmarks);
  if (!error) error = SaveAnew(job, target);
  OK(QOX_PDFDocDestroy(target));
  return error;
}

static QOX_Exception Flatten(Job* job, QOX_PDFDoc doc) {
  const QOX_Exception error = QOX_PDFDocFlattenAnnotations(doc, false);
  return error ? error : SaveAnew(job, doc);
}

static QOX_Exception (*const kJobs[])(Job*, QOX_PDFDoc) = {Draw, ReadText, SaveAnew, Merge, Flatten};

static QOX_Exception UsePdf(Job* job) {
  QOX_PDFDoc doc;
  bool is_open;
  QOX_Exception error = QOX_PDFDocCreateFromBuffer(job->data, job->size, &doc);
  if (error) return error;
  error = QOX_PDFDocInitStdSecurityHandler(doc, "", 0, &is_open);
  /* is_open is read only if the call before it gave no error. The second job meets the document as
     the first left it, perhaps flattened. */
  for (int i = 0; i < 2 && !error && is_open; ++i)
    error = kJobs[Random(job) % (sizeof kJobs / sizeof *kJobs)](job, doc);
  OK(QOX_PDFDocDestroy(doc));
  return error;
}

static QOX_Exception UseOfficeFile(Job* job) {
  QOX_PDFDoc doc;
  QOX_Filter file;
  OK(QOX_PDFDocCreate(&doc));
  uint8_t* buffer;
  OK(QOX_FilterCreateMemoryFilter(job->size, true, &file));
  OK(QOX_FilterMemoryFilterGetBuffer(file, &buffer));
  memcpy(buffer, job->data, job->size);
  QOX_Exception error = QOX_ConvertOfficeToPdfWithFilter(doc, file, NULL);
  if (!error) error = Draw(job, doc);
  OK(QOX_PDFDocDestroy(doc));
  return error;
}

/* An error belongs to its thread: that of another file would name it. */
static void Do(long number) {
  /* The fields not named start as zero, so free gets a null pointer when Read can't open the file. */
  Job job = {.random = (unsigned)number * 2654435761u};
  const char* path = files[Random(&job) % (unsigned)num_files];
  const char* ending = strrchr(path, '.');
  if (!ending) return;
  const bool is_pdf = !strcasecmp(ending, ".pdf");
  if (!is_pdf && !strstr(".docx.xlsx.pptx.doc.xls.ppt.rtf", ending)) return;
  Read(&job, path);
  const QOX_Exception error = is_pdf ? UsePdf(&job) : UseOfficeFile(&job);
  if (error) {
    ++num_refused;
    CHECK(QOX_GetMessage(error)[0]);
  }
  free(job.data);
  ++num_done;
}

static void* Work(void* last) {
  for (long job; (job = next_job++) < *(const long*)last;) Do(job);
  /* Each thread takes one number too many before it stops, and gives it back here. With 4000 jobs
     the first round ends at 1000 + 8 - 8, so the second starts with job 1000 and leaves none out. */
  --next_job;
  return NULL;
}

static void WorkUntil(long last) {
  pthread_t threads[kThreads];
  for (int i = 0; i < kThreads; ++i) CHECK(!pthread_create(&threads[i], NULL, Work, &last));
  /* The threads read last from this stack, so they must end before the return. It also means that
     nobody is at work while main measures. */
  for (int i = 0; i < kThreads; ++i) pthread_join(threads[i], NULL);
}

static long GetMemory(void) {
  long pages = 0;
  FILE* file = fopen("/proc/self/statm", "r");
  /* The second number in statm is the resident memory in pages; %*s skips the first. */
  CHECK(file && fscanf(file, "%*s %ld", &pages) == 1);
  if (file) fclose(file);
  return pages * sysconf(_SC_PAGESIZE);
}

static long GetUsedMemory(void) {
  const struct mallinfo2 heap = mallinfo2();
  /* Large blocks that malloc maps on their own are not part of uordblks. */
  return (long)(heap.uordblks + heap.hblkhd);
}

/* The entries . and .. and the descriptor of the folder itself count too, but equally in each
   call, so a comparison holds. */
static int CountOpenFiles(void) {
  int count = 0;
  DIR* folder = opendir("/proc/self/fd");
  while (folder && readdir(folder)) ++count;
  if (folder) closedir(folder);
  return count;
}

int main(void) {
  const char* folder = getenv("LUMOSA_CORPUS");
  if (!folder) return puts("LUMOSA_CORPUS names no folder: skipped"), 0;
  if (getenv("LUMOSA_JOBS")) num_jobs = atol(getenv("LUMOSA_JOBS"));
  if (nftw(folder, Visit, 16, FTW_PHYS) != 0 || !num_files) return perror(folder), 1;
  OK(QOX_LumosaInitialize(NULL));
  /* This round fills the caches before the first measurement, so that only later growth counts
     against the limits. */
  WorkUntil(num_jobs / 4);
  const long memory = GetMemory(), used = GetUsedMemory();
  const int open_files = CountOpenFiles();
  WorkUntil(num_jobs);
  printf("%ld jobs, %ld refused; memory %ld -> %ld MB, in use %ld -> %ld, open files %d -> %d\n", num_done, num_refused,
         memory >> 20, GetMemory() >> 20, used >> 20, GetUsedMemory() >> 20, open_files, CountOpenFiles());
  CHECK(GetUsedMemory() - used < kMostKept);
  CHECK(GetMemory() - memory < kMostGrowth);
  CHECK(CountOpenFiles() <= open_files);
  OK(QOX_LumosaTerminate());
  return failures != 0;
}
