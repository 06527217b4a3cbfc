/* Start and stop, as the host program sees them: it must not notice the library afterwards.
 * usage: lifecycle [rounds]     a memory checker finds what repeated starts leave behind */
#define _POSIX_C_SOURCE 200809L
#include <locale.h>
#include <openssl/evp.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <sys/resource.h>

#include "check.h"
#include "lumosa/lumosa.h"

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
  memset(&host, 0, sizeof host);
  snprintf(host.locale, sizeof host.locale, "%s", setlocale(LC_ALL, NULL));
  snprintf(host.number, sizeof host.number, "%.1f", 1000.5);
  host.random = rand();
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

int main(int argc, char** argv) {
  const int rounds = argc > 1 ? atoi(argv[1]) : 3;
  const char* version = NULL;
  double number = 0;

  setlocale(LC_ALL, "");
  srand(7);
  const Host before = Look();
  FailingStarts();
  for (int i = 0; i < rounds; ++i) {
    CHECK(!QOX_LumosaInitialize(NULL));
    CHECK(!QOX_LumosaInitialize(NULL));
    CHECK(!QOX_LumosaTerminateEx(1));
    CHECK(!QOX_LumosaTerminate());
    CHECK(!QOX_LumosaTerminate());
  }
  srand(7);
  CHECK(!QOX_LumosaInitialize(NULL));
  CHECK(!QOX_LumosaGetVersionString(&version) && strcmp(version, "11.13.0-65ve37570r") == 0);
  CHECK(!QOX_LumosaGetVersion(&number) && number == 11.13030703);
  CHECK(!QOX_LumosaTerminate());
  const Host after = Look();
  CHECK(memcmp(&before, &after, sizeof before) == 0);
  return failures != 0;
}
