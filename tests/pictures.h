/* What programs see: pages of documents, drawn or read from the pictures that other programs have made of them. */
#ifndef PICTURES_H
#define PICTURES_H

#include <limits.h>

#include "lumosa/lumosa.h"
#include "sample.h"

typedef struct {
  int width, height;
  uint8_t* pixels; /* RGB, which the caller frees */
} Picture;

/* Null pixels when there is no such page, or it can't be drawn. */
static inline Picture DrawPage(QOX_PDFDoc doc, uint32_t number, double dpi) {
  Picture picture = {0, 0, NULL};
  QOX_Page page = NULL;
  QOX_PDFDraw draw;
  uint32_t width, height, stride;
  const uint8_t* rows;
  if (QOX_PDFDocGetPage(doc, number, &page) || !page) return picture;
  OK(QOX_PDFDrawCreate(dpi, &draw));
  if (!QOX_PDFDrawGetBitmap(draw, page, &width, &height, &stride, &dpi, QOX_PDFDrawRGB, false, &rows)) {
    picture = (Picture){(int)width, (int)height, malloc((size_t)width * height * 3)};
    for (uint32_t y = 0; y < height; ++y)
      memcpy(picture.pixels + (size_t)y * width * 3, rows + (size_t)y * stride, (size_t)width * 3);
  }
  OK(QOX_PDFDrawDestroy(draw));
  return picture;
}

/* Files that the user chose: LUMOSA_FILES ones of the folder LUMOSA_CORPUS, or the one of the examples. Returns their
 * number. */
static inline int FindDocuments(char paths[][PATH_MAX], int most) {
  const char* wanted = getenv("LUMOSA_FILES");
  int count = 0;
  if (!getenv("LUMOSA_CORPUS") || !wanted) return realpath("examples/garden.pdf", paths[0]) != NULL;
  if (atoi(wanted) < most) most = atoi(wanted);
  char command[300];
  snprintf(command, sizeof command,
           "find \"$LUMOSA_CORPUS\" -name '*.pdf' -size -3M | sort | awk '{a[NR] = $0} END {for (i = 0; i < %d; ++i) "
           "print a[int(i * NR / %d) + 1]}'",
           most, most);
  FILE* list = popen(command, "r");
  while (list && count < most && fgets(paths[count], PATH_MAX, list))
    paths[count][strcspn(paths[count], "\n")] = 0, ++count;
  if (list) pclose(list);
  return count;
}

/* Null when the document can't be opened without a password. */
static inline QOX_PDFDoc OpenDocument(const char* path) {
  QOX_PDFDoc doc;
  bool is_open = false;
  if (QOX_PDFDocCreateFromFilePath(path, &doc)) return NULL;
  if (!QOX_PDFDocInitStdSecurityHandler(doc, "", 0, &is_open) && is_open) return doc;
  OK(QOX_PDFDocDestroy(doc));
  return NULL;
}

static inline void EnterNewFolder(void) {
  static char folder[] = "/tmp/lumosa-XXXXXX";
  CHECK(mkdtemp(folder) && chdir(folder) == 0);
}

static inline void RemoveFolder(void) {
  static char folder[PATH_MAX];
  CHECK(getcwd(folder, sizeof folder) && chdir("/") == 0 && setenv("FOLDER", folder, 1) == 0);
  CHECK(system("rm -r \"$FOLDER\"") == 0);
}

#endif
