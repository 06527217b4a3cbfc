/* A document built object by object, saved, opened again and changed, as a C program does it. */
#include <math.h>
#include <stdio.h>
#include <string.h>

#include "lumosa/QOX_Error.h"
#include "lumosa/QOX_Iterator.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_SDFDoc.h"
#include "lumosa/QOX_UString.h"
#include "lumosa/QOX_Vector.h"

static int failures;

#define CHECK(condition)                                              \
  do {                                                                \
    if (!(condition)) {                                               \
      fprintf(stderr, "%s:%d: %s\n", __FILE__, __LINE__, #condition); \
      ++failures;                                                     \
    }                                                                 \
  } while (0)

#define OK(call)                                                                                 \
  do {                                                                                           \
    const QOX_Exception error_ = (call);                                                         \
    if (error_) {                                                                                \
      fprintf(stderr, "%s:%d: %s\n%s\n", __FILE__, __LINE__, #call, QOX_GetFullMessage(error_)); \
      ++failures;                                                                                \
    }                                                                                            \
  } while (0)

#define FAILS(call, message) CHECK(strstr(QOX_GetMessage(call), message))

static const char text_ops[] = "BT /F1 24 Tf 72 700 Td (Objects make a page) Tj ET";

static QOX_UString Greek(void) {
  const QOX_Unicode alpha_omega[] = {0x391, 0x3A9, 0};
  QOX_UString text = NULL;
  OK(QOX_UStringCreateFromString(alpha_omega, &text));
  return text;
}

/* A page with one line of text, and a Greek title. */
static void Build(QOX_SDFDoc doc) {
  QOX_Obj trailer, catalog, pages, kids, page, fonts, font, info, content, x;
  QOX_UString title = Greek();
  OK(QOX_SDFDocGetTrailer(doc, &trailer));
  OK(QOX_SDFDocCreateIndirectDict(doc, &catalog));
  OK(QOX_SDFDocCreateIndirectDict(doc, &pages));
  OK(QOX_SDFDocCreateIndirectDict(doc, &page));
  OK(QOX_SDFDocCreateIndirectDict(doc, &info));
  OK(QOX_SDFDocCreateIndirectStream(doc, (const uint8_t*)text_ops, strlen(text_ops), NULL, &content));

  OK(QOX_ObjPut(trailer, "Root", catalog, &x));
  CHECK(x == catalog);
  OK(QOX_ObjPut(trailer, "Info", info, &x));
  OK(QOX_ObjPutText(info, "Title", title, &x));
  OK(QOX_ObjPutName(catalog, "Type", "Catalog", &x));
  OK(QOX_ObjPut(catalog, "Pages", pages, &x));
  OK(QOX_ObjPutName(pages, "Type", "Pages", &x));
  OK(QOX_ObjPutNumber(pages, "Count", 1, &x));
  OK(QOX_ObjPutArray(pages, "Kids", &kids));
  OK(QOX_ObjPushBack(kids, page, &x));
  OK(QOX_ObjPutName(page, "Type", "Page", &x));
  OK(QOX_ObjPut(page, "Parent", pages, &x));
  OK(QOX_ObjPutRect(page, "MediaBox", 0, 0, 612, 792, &x));
  OK(QOX_ObjPut(page, "Contents", content, &x));
  OK(QOX_ObjPutDict(page, "Resources", &x));
  OK(QOX_ObjPutDict(x, "Font", &fonts));
  OK(QOX_ObjPutDict(fonts, "F1", &font));
  OK(QOX_ObjPutName(font, "Type", "Font", &x));
  OK(QOX_ObjPutName(font, "Subtype", "Type1", &x));
  OK(QOX_ObjPutName(font, "BaseFont", "Helvetica", &x));
  QOX_UStringDestroy(title);
}

static QOX_Obj Walk(QOX_SDFDoc doc, const char* const* path) {
  QOX_Obj at;
  OK(QOX_SDFDocGetTrailer(doc, &at));
  for (; *path && at; ++path) OK(QOX_ObjFindObj(at, *path, &at));
  return at;
}

static void SaveAndOpen(const char* keep_as) {
  static const char* const to_title[] = {"Info", "Title", NULL};
  static const char* const to_kids[] = {"Root", "Pages", "Kids", NULL};
  QOX_SDFDoc doc, saved;
  const uint8_t* data;
  const char* header;
  uint64_t size;
  uint32_t objects;

  OK(QOX_SDFDocCreate(&doc));
  Build(doc);
  OK(QOX_SDFDocXRefSize(doc, &objects));
  CHECK(objects == 6);
  OK(QOX_SDFDocSaveMemory(doc, &data, &size, 0, NULL, "%PDF-1.5"));
  OK(QOX_SDFDocCreateFromMemoryBuffer(data, size, &saved));
  OK(QOX_SDFDocDestroy(doc)); /* the data go with it */

  OK(QOX_SDFDocGetHeader(saved, &header));
  CHECK(strcmp(header, "%PDF-1.5") == 0);
  QOX_UString expected = Greek(), title;
  OK(QOX_UStringCreate(&title));
  OK(QOX_ObjGetAsPDFText(Walk(saved, to_title), &title));
  int32_t order = 1;
  OK(QOX_UStringCompare(title, expected, 0, &order));
  CHECK(order == 0);

  QOX_Obj page, content;
  uint64_t length;
  OK(QOX_ObjGetAt(Walk(saved, to_kids), 0, &page));
  OK(QOX_ObjFindObj(page, "Contents", &content));
  OK(QOX_ObjGetRawStreamLength(content, &length));
  CHECK(length == strlen(text_ops));

  if (keep_as) {
    QOX_UString path;
    OK(QOX_UStringCreateFromCharString(keep_as, -1, QOX_UStringUtf8, &path));
    OK(QOX_SDFDocSave(saved, path, QOX_SDFDocSaveRemoveUnused, NULL, "%PDF-1.7"));
    QOX_UStringDestroy(path);
  }
  QOX_UStringDestroy(title);
  QOX_UStringDestroy(expected);
  OK(QOX_SDFDocDestroy(saved));
}

int main(int argc, char** argv) {
  SaveAndOpen(argc > 1 ? argv[1] : NULL);
  return failures != 0;
}
