/* A folder with fonts takes the place of a web server; nothing is found before the start. */
#define _POSIX_C_SOURCE 200809L
#include <stdlib.h>
#include <unistd.h>

#include "lumosa/QOX_Lumosa.h"
#include "lumosa/QOX_WebFontDownloader.h"
#include "sample.h"

/* Checks which file the web font downloader names for a requested font. SetLocation tells it where
   the fonts are, and ExpectFont sends a request with some characters and compares the answer. main
   writes a small fonts.json into a new folder and repeats the request as the library is started,
   the list is cached, and locations and downloads change. */
static void SetLocation(const char* text) {
  const QOX_UString location = String(text);
  OK(QOX_WebFontDownloaderSetCustomWebFontURL(location));
  QOX_UStringDestroy(location);
}

static void ExpectFont(const char* request, const char* text, const char* expected) {
  char url[100] = "";
  const QOX_UString wanted = String(request), characters = String(text);
  QOX_UString result = NULL;
  uint32_t length;
  OK(QOX_WebFontDownloaderSelectWebFont(wanted, characters, &result));
  OK(QOX_UStringConvertToUtf8(result, url, sizeof url, true, &length));
  CHECK(strcmp(url, expected) == 0);
  QOX_UStringDestroy(result);
  QOX_UStringDestroy(characters);
  QOX_UStringDestroy(wanted);
}

int main(void) {
  char folder[] = "/tmp/web fonts-XXXXXX";
  /* The new folder becomes the current one, so the relative names below, including that of the
     cache, lie within it. */
  CHECK(mkdtemp(folder) && chdir(folder) == 0);
  FILE* file = fopen("fonts.json", "w");
  /* One font covering U+20 to U+7F, in two weights. A request for Arial Bold matches the pattern
     Arial and takes weight 700; its name and the extension make A-Bold.ttf. */
  CHECK(file &&
        fputs("{\"versionMajor\": 2, \"fontList\": [{\"id\": \"a\", \"coverage\": \"U+20-7F\", \"ext\": [\"ttf\"],"
              "\"variants\": {\"500\": \"A\", \"700\": \"A-Bold\"}}],"
              "\"matchPatterns\": [{\"type\": \"String\", \"match\": \"Arial\", \"target\": \"a\"}]}",
              file) >= 0 &&
        fclose(file) == 0);
  bool available = false;
  OK(QOX_WebFontDownloaderIsAvailable(&available));
  CHECK(available);

  const char* bold = "{\"family\": \"Arial Bold\"}";
  SetLocation(folder);
  ExpectFont(bold, "Text", "");
  const QOX_UString path = String(folder);
  OK(QOX_LumosaInitialize(NULL));
  OK(QOX_LumosaSetPersistentCachePath(path));
  OK(QOX_WebFontDownloaderPreCacheAsync());
  CHECK(access("Hq7RmT2pXe9LcW4n/version.id", R_OK) == 0);
  ExpectFont(bold, "Text", "A-Bold.ttf");
  /* The two bytes are U+00E9 in UTF-8, which is beyond U+7F, where the font's coverage ends. */
  ExpectFont(bold, "\xC3\xA9", "");
  SetLocation("");
  ExpectFont(bold, "Text", "");
  OK(QOX_LumosaAddResourceSearchPath(path)); /* the fonts are among the resources, too */
  ExpectFont(bold, "Text", "A-Bold.ttf");
  OK(QOX_WebFontDownloaderEnableDownloads());
  ExpectFont(bold, "Text", "");
  OK(QOX_WebFontDownloaderDisableDownloads());

  QOX_UString result = NULL;
  FAILS(QOX_WebFontDownloaderSelectWebFont(path, path, &result), "poorly formed json string");
  OK(QOX_WebFontDownloaderClearCache());
  CHECK(access("Hq7RmT2pXe9LcW4n", F_OK) != 0);
  OK(QOX_LumosaTerminate());
  QOX_UStringDestroy(path);
  /* rmdir removes only empty folders, so this also checks that clearing the cache left nothing
     behind. */
  CHECK(remove("fonts.json") == 0 && rmdir(folder) == 0);
  return failures;
}
