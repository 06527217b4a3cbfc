/* The documents used last: shared by threads, and following a document that is saved elsewhere. */
#define _POSIX_C_SOURCE 200809L
#include <pthread.h>
#include <stdlib.h>
#include <time.h>
#include <unistd.h>

#include "lumosa/QOX_Lumosa.h"
#include "lumosa/QOX_PDFDoc.h"
#include "lumosa/QOX_PDFView.h"
#include "lumosa/QOX_RecentlyUsedCache.h"
#include "sample.h"

/* The list of recent documents and their pictures is used first by eight threads at once, then by
   one document that moves to another name. Access lists a name, HasPicture asks for its picture,
   and Show displays a document until the picture exists. The cache lies in the temporary folder
   that main enters, so its record can be read by a relative path. mkdtemp replaces the X's in this
   array. */
static char folder[] = "/tmp/recent-XXXXXX";

static void Access(const char* name) {
  const QOX_UString document = String(name);
  OK(QOX_RecentlyUsedCacheAccessDocument(document));
  QOX_UStringDestroy(document);
}

static bool HasPicture(const char* name) {
  const QOX_UString document = String(name);
  QOX_UString path = NULL;
  uint32_t length = 0;
  OK(QOX_RecentlyUsedCacheGetBitmapPathIfExists(document, &path));
  OK(QOX_UStringGetLength(path, &length));
  QOX_UStringDestroy(path);
  QOX_UStringDestroy(document);
  /* No picture is reported as an empty path, not as an error. */
  return length > 0;
}

/* Whoever shows a document that is listed draws its picture, too. */
static void Show(const char* name) {
  /* Looks every millisecond without a limit, so the name must have been listed with Access before. */
  const struct timespec moment = {0, 1000000};
  QOX_PDFDoc doc;
  QOX_PDFView view;
  OK(QOX_PDFDocCreateFromFilePath(name, &doc));
  OK(QOX_PDFViewCreate(&view));
  OK(QOX_PDFViewOnSize(view, 100, 100));
  OK(QOX_PDFViewSetDoc(view, doc));
  while (!HasPicture(name)) nanosleep(&moment, NULL);
  OK(QOX_PDFViewDestroy(view));
  OK(QOX_PDFDocDestroy(doc));
}

static void* UseMany(void* number) {
  char name[20];
  for (int i = 0; i < 100; ++i) {
    /* Just 40 names for eight threads, so they collide: number 3 starts at 21.pdf and comes to
       0.pdf at i = 19. */
    snprintf(name, sizeof name, "%d.pdf", (*(const int*)number * 7 + i) % 40);
    const QOX_UString document = String(name);
    if (i % 10 == 9) {
      OK(QOX_RecentlyUsedCacheRemoveDocument(document));
    } else {
      OK(QOX_RecentlyUsedCacheAccessDocument(document));
    }
    QOX_UStringDestroy(document);
    /* The answer depends on the other threads, so only the success of the call matters. */
    HasPicture(name);
  }
  return NULL;
}

int main(void) {
  CHECK(mkdtemp(folder) && chdir(folder) == 0);
  const QOX_UString path = String(folder);
  OK(QOX_LumosaInitialize(NULL));
  OK(QOX_LumosaSetPersistentCachePath(path));
  /* Before the cache is initialized this must succeed, but has no effect on pictures. */
  Access("early.pdf");
  CHECK(!HasPicture("early.pdf"));
  OK(QOX_LumosaSetDefaultDiskCachingEnabled(false));
  FAILS(QOX_RecentlyUsedCacheInitializeRecentlyUsedCache(10, 1 << 20, 1), "User disabled Disk Caching in Lumosa");
  OK(QOX_LumosaSetDefaultDiskCachingEnabled(true));
  OK(QOX_RecentlyUsedCacheInitializeRecentlyUsedCache(10, UINT64_MAX, 1));

  pthread_t threads[8];
  int numbers[8];
  for (int i = 0; i < 8; ++i) {
    /* Each thread gets its own number, since i changes while they start. */
    numbers[i] = i;
    CHECK(pthread_create(&threads[i], NULL, UseMany, &numbers[i]) == 0);
  }
  for (int i = 0; i < 8; ++i) pthread_join(threads[i], NULL);
  /* Ten documents at most, though 40 names were used, and three further lines. */
  CHECK(atoi(Run("wc -l <recently_used_cache/record.qox")) <= 3 + 10);

  const QOX_SDFDoc doc = NewDocument();
  OK(Save(doc, "a.pdf", 0));
  Access("a.pdf");
  Show("a.pdf");
  CHECK(HasPicture("a.pdf") && !HasPicture("b.pdf"));
  OK(Save(doc, "b.pdf", QOX_SDFDocSaveRemoveUnused));
  /* The new name was never listed or shown: it has the picture because the document was saved
     there. */
  CHECK(HasPicture("b.pdf"));
  OK(QOX_SDFDocDestroy(doc));

  OK(QOX_RecentlyUsedCacheResetCache());
  CHECK(!HasPicture("b.pdf"));
  OK(QOX_LumosaTerminate());
  QOX_UStringDestroy(path);
  CHECK(chdir("/") == 0);
  char command[60];
  snprintf(command, sizeof command, "rm -r %s", folder);
  Run(command);
  return failures != 0;
}
