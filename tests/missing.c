/* A third-party library is loaded when it is needed. Where it is missing or broken, the call that needs it fails, and
 * the others work: the program runs itself again with an empty file in the place of such a library. */
#define _POSIX_C_SOURCE 200809L
#include <stdlib.h>
#include <unistd.h>

#include "lumosa/lumosa.h"
#include "sample.h"

static const char kLibrary[] = "libgif.so.7";
static const uint8_t kPicture[] = "GIF89a\1\0\1\0\0\0\0,\0\0\0\0\1\0\1\0\0";

int main(int argc, char** argv) {
  char folder[] = "/tmp/missing.XXXXXX";
  if (argc == 1) {
    if (!mkdtemp(folder) || chdir(folder) || fclose(fopen(kLibrary, "w"))) return 1;
    return setenv("LD_LIBRARY_PATH", folder, 1) || execl("/proc/self/exe", argv[0], folder, NULL);
  }
  const QOX_SDFDoc doc = NewDocument();
  QOX_Image image;
  for (int i = 0; i < 2; ++i) FAILS(QOX_ImageCreateFromMemory2(doc, kPicture, sizeof kPicture, NULL, &image), kLibrary);
  OK(QOX_SDFDocDestroy(doc));
  return remove(kLibrary) || rmdir(argv[1]) || failures;
}
