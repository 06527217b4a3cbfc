/* Start and stop, as the host program sees them: it must not notice the library afterwards.
 * usage: lifecycle [rounds]     from 200 on, memory must not grow; a memory checker finds what is left behind
 * (with AddressSanitizer: ASAN_OPTIONS=quarantine_size_mb=0) */
#define _POSIX_C_SOURCE 200809L
#include <locale.h>
#include <openssl/evp.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <sys/resource.h>

#include "check.h"
#include "lumosa/lumosa.h"

/* Takes a snapshot of the process before and after the library has been used and wants the two to
   be equal. Look fills the snapshot, FailingStarts provokes two starts that must fail, and Work
   draws and saves a small page in each round between start and stop. main sets the locale first
   and seeds rand with the same number ahead of both snapshots, as otherwise they would differ
   without the library's doing. */
typedef struct {
  char locale[400];
  char number[20];
  int random;
  unsigned char digest[32];
  struct rlimit files;
} Host;

/* What the host can see of itself; `random` is the number that comes next after a fixed seed and all between. */
static Host Look(void) {
  Host host;
  /* main compares with memcmp, so padding and the unused ends of the texts have to be equal as
     well. */
  memset(&host, 0, sizeof host);
  snprintf(host.locale, sizeof host.locale, "%s", setlocale(LC_ALL, NULL));
  /* Shows the decimal separator that is really in effect, beyond the locale's name. */
  snprintf(host.number, sizeof host.number, "%.1f", 1000.5);
  host.random = rand();
  /* Works only while the host's own use of OpenSSL is intact. */
  if (!EVP_Digest("abc", 3, host.digest, NULL, EVP_sha256(), NULL)) ++failures;
  getrlimit(RLIMIT_NOFILE, &host.files);
  return host;
}

static void FailingStarts(void) {
  QOX_Exception error;
  setenv("OPENSSL_MODULES", "/nonexistent", 1);
  error = QOX_LumosaInitialize(NULL);
  CHECK(strcmp(QOX_GetMessage(error), "Failed to load providers") == 0);
  CHECK(strcmp(QOX_GetFileName(error), "Lumosa") == 0 && QOX_GetLineNum(error) == 412);
  unsetenv("OPENSSL_MODULES");

  const char* set = getenv("LC_ALL");
  /* A copy, since the setenv that follows may invalidate the text from getenv. */
  char* before = set ? strdup(set) : NULL;
  setenv("LC_ALL", "xx_YY", 1);
  CHECK(strncmp(QOX_GetMessage(QOX_LumosaInitialize(NULL)), "An error was detected with your environment's locale",
                52) == 0);
  if (before) {
    setenv("LC_ALL", before, 1);
  } else {
    unsetenv("LC_ALL");
  }
  free(before);
}

/* Text in fonts that are built in, installed and missing. */
static const char kPage[] =
    "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj\n"
    "2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>> endobj\n"
    "3 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 100 50] /Contents 4 0 R /Resources <</Font <<\n"
    "/A <</Type /Font /Subtype /Type1 /BaseFont /Helvetica>> /B <</Type /Font /Subtype /TrueType /BaseFont "
    "/DejaVuSans>>"
    "/C <</Type /Font /Subtype /TrueType /BaseFont /NoSuchFont>>>>>>>> endobj\n"
    "4 0 obj <</Length 62>> stream\n"
    "BT /A 20 Tf 10 10 Td (A) Tj /B 20 Tf (B) Tj /C 20 Tf (C) Tj ET\nendstream endobj\n"
    "trailer <</Root 1 0 R /Size 5>>\n";

/* sizeof counts the zero at the end of the text, which is not part of the document. */
static void Work(void) {
  QOX_PDFDoc doc = NULL;
  QOX_Page page = NULL;
  QOX_PDFDraw draw = NULL;
  uint32_t width, height, stride;
  double dpi;
  const uint8_t* data;
  uint64_t size;
  OK(QOX_PDFDocCreateFromBuffer((const uint8_t*)kPage, sizeof kPage - 1, &doc));
  OK(QOX_PDFDocGetPage(doc, 1, &page));
  OK(QOX_PDFDrawCreate(72, &draw));
  OK(QOX_PDFDrawGetBitmap(draw, page, &width, &height, &stride, &dpi, QOX_PDFDrawGray, false, &data));
  OK(QOX_PDFDrawDestroy(draw));
  OK(QOX_PDFDocSaveMemoryBuffer(doc, 0, &data, &size));
  OK(QOX_PDFDocDestroy(doc));
}

/* The highest value so far, which never falls; Linux gives it in kilobytes. */
static long PeakMemory(void) {
  struct rusage usage;
  getrusage(RUSAGE_SELF, &usage);
  return usage.ru_maxrss;
}

int main(int argc, char** argv) {
  const int rounds = argc > 1 ? atoi(argv[1]) : 3;
  const char* version = NULL;
  double number = 0;
  long peak = 0;

  setlocale(LC_ALL, "");
  srand(7);
  const Host before = Look();
  FailingStarts();
  for (int i = 0; i < rounds; ++i) {
    CHECK(!QOX_LumosaInitialize(NULL));
    CHECK(!QOX_LumosaInitialize(NULL));
    Work();
    /* Two starts meet three stops: both a repeated start and a stop too many have to succeed. */
    CHECK(!QOX_LumosaTerminateEx(1));
    CHECK(!QOX_LumosaTerminate());
    CHECK(!QOX_LumosaTerminate());
    /* By now caches have filled up. With 200 rounds, the 99 that follow may add less than 1 MB. */
    if (i == 100) peak = PeakMemory();
  }
  if (rounds >= 200) CHECK(PeakMemory() - peak < 1024);
  /* Had the library called rand from here to the second Look, that would get a later number than
     the first one did. */
  srand(7);
  CHECK(!QOX_LumosaInitialize(NULL));
  CHECK(!QOX_LumosaGetVersionString(&version) && strcmp(version, "11.13.0-65ve37570r") == 0);
  CHECK(!QOX_LumosaGetVersion(&number) && number == 11.13030703);
  CHECK(!QOX_LumosaTerminate());
  const Host after = Look();
  CHECK(memcmp(&before, &after, sizeof before) == 0);
  return failures != 0;
}
