/* A third-party library is loaded when it is needed. Where it is missing or broken, the call that needs it fails, and
 * the others work: the program runs itself again with an empty file in the place of such a library. */
#define _POSIX_C_SOURCE 200809L
#include <stdlib.h>
#include <unicode/uvernum.h>
#include <unistd.h>

#include "check.h"
#include "lumosa/lumosa.h"

#define TEXT_OF(macro) TEXT(macro)
#define TEXT(words) #words
static const char kLibrary[] = "libicuuc.so." TEXT_OF(U_ICU_VERSION_MAJOR_NUM);

int main(int argc, char** argv) {
  QOX_UString text;
  char folder[] = "/tmp/missing.XXXXXX";
  if (argc == 1) {
    if (!mkdtemp(folder) || chdir(folder) || fclose(fopen(kLibrary, "w"))) return 1;
    return setenv("LD_LIBRARY_PATH", folder, 1) || execl("/proc/self/exe", argv[0], folder, NULL);
  }
  OK(QOX_UStringCreateFromCharString("caf\xC3\xA9", -1, QOX_UStringUtf8, &text));
  FAILS(QOX_UStringToUpper(text), kLibrary);
  FAILS(QOX_UStringToUpper(text), kLibrary);
  OK(QOX_UStringDestroy(text));
  return remove(kLibrary) || rmdir(argv[1]) || failures;
}
