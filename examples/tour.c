/* A first look at Lumosa: opens a document, prints its pages and outline, adds a page and saves a copy.
 *
 *   tour DOCUMENT COPY
 */
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

#include "lumosa/lumosa.h"

/* Every function returns an error object, null when all went well. */
static void Check(QOX_Exception error) {
  if (!error) return;
  fprintf(stderr, "%s\n", QOX_GetFullMessage(error));
  exit(1);
}

static QOX_UString Text(const char* utf8) {
  QOX_UString string;
  Check(QOX_UStringCreateFromCharString(utf8, -1, QOX_UStringUtf8, &string));
  return string;
}

/* Prints a line and frees the string. */
static void PrintLine(QOX_UString string) {
  uint32_t size;
  Check(QOX_UStringConvertToUtf8(string, NULL, 0, true, &size));
  char* text = malloc(size);
  if (!text) exit(1);
  Check(QOX_UStringConvertToUtf8(string, text, size, true, &size));
  puts(text);
  free(text);
  Check(QOX_UStringDestroy(string));
}

static void PrintPages(QOX_PDFDoc doc) {
  uint32_t count;
  Check(QOX_PDFDocGetPageCount(doc, &count));
  for (uint32_t number = 1; number <= count; ++number) {
    QOX_Page page;
    double width, height;
    Check(QOX_PDFDocGetPage(doc, number, &page));
    Check(QOX_PageGetPageWidth(page, QOX_PageCropBox, &width));
    Check(QOX_PageGetPageHeight(page, QOX_PageCropBox, &height));
    printf("page %u  %g x %g\n", number, width, height);
  }
}

static void PrintOutline(QOX_Bookmark item) {
  for (; item; Check(QOX_BookmarkGetNext(item, &item))) {
    QOX_Bookmark child;
    QOX_UString title;
    int32_t depth;
    Check(QOX_BookmarkGetTitle(item, &title));
    Check(QOX_BookmarkGetIndent(item, &depth));
    printf("%*s", depth * 2, "");
    PrintLine(title);
    Check(QOX_BookmarkGetFirstChild(item, &child));
    PrintOutline(child);
  }
}

/* A page like the first one, with one line of text and a bookmark. */
static void AddNotes(QOX_PDFDoc doc) {
  static const char drawing[] = "BT /Head 22 Tf 50 520 Td (Notes) Tj ET";
  QOX_Page first, page;
  QOX_Rect box;
  QOX_Obj resources, content, entry;
  Check(QOX_PDFDocGetPage(doc, 1, &first));
  Check(QOX_PageGetMediaBox(first, &box));
  Check(QOX_PDFDocPageCreate(doc, &box, &page));
  Check(QOX_PageGetResourceDict(first, &resources));
  Check(QOX_ObjPut(page, "Resources", resources, &entry));
  Check(QOX_PDFDocCreateIndirectStream(doc, (const uint8_t*)drawing, strlen(drawing), NULL, &content));
  Check(QOX_ObjPut(page, "Contents", content, &entry));
  Check(QOX_PDFDocPagePushBack(doc, page));

  QOX_UString title = Text("Notes");
  QOX_Bookmark bookmark;
  QOX_Destination place;
  QOX_Action action;
  Check(QOX_BookmarkCreate(doc, title, &bookmark));
  Check(QOX_DestinationCreateFit(page, &place));
  Check(QOX_ActionCreateGoto(place, &action));
  Check(QOX_BookmarkSetAction(bookmark, action));
  Check(QOX_PDFDocAddRootBookmark(doc, bookmark));
  Check(QOX_UStringDestroy(title));
}

int main(int argc, char** argv) {
  QOX_PDFDoc doc;
  QOX_Bookmark outline;
  if (argc != 3) {
    fprintf(stderr, "usage: %s DOCUMENT COPY\n", argv[0]);
    return 2;
  }
  Check(QOX_LumosaInitialize(NULL));
  Check(QOX_PDFDocCreateFromFilePath(argv[1], &doc));
  PrintPages(doc);
  Check(QOX_PDFDocGetFirstBookmark(doc, &outline));
  PrintOutline(outline);

  AddNotes(doc);
  QOX_UString copy = Text(argv[2]);
  Check(QOX_PDFDocSave(doc, copy, 0));
  printf("saved with a page for notes: ");
  PrintLine(copy);

  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
