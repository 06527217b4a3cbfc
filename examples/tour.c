/* A first look at Lumosa: opens a document, prints its pages and bookmarks, draws the first page and saves a copy.
 *
 *   tour DOCUMENT PICTURE COPY
 */
#include "example.h"

/* Goes once through the main uses of the library on one open document: page sizes, bookmarks, a
   picture of page 1 and a copy. main calls the helpers in that order and keeps the document open
   until the end, since the pages and bookmarks that it passes on come from it. */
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

static void PrintBookmarks(QOX_Bookmark item) {
  /* The loop follows the siblings and the recursion the children. A null bookmark ends either, so
     null for the first one prints nothing. */
  for (; item; Check(QOX_BookmarkGetNext(item, &item))) {
    QOX_Bookmark child;
    QOX_UString title;
    int32_t depth;
    Check(QOX_BookmarkGetTitle(item, &title));
    Check(QOX_BookmarkGetIndent(item, &depth));
    /* Pads an empty string to the given width: depth 2 gives four spaces, depth 0 none. */
    printf("%*s", depth * 2, "");
    PrintLine(title);
    Check(QOX_BookmarkGetFirstChild(item, &child));
    PrintBookmarks(child);
  }
}

static void DrawPage(QOX_Page page, const char* path) {
  QOX_PDFDraw draw;
  QOX_UString string = Text(path);
  Check(QOX_PDFDrawCreate(100, &draw)); /* pixels per inch */
  Check(QOX_PDFDrawExport(draw, page, string, "PNG", NULL));
  Check(QOX_PDFDrawDestroy(draw));
  Check(QOX_UStringDestroy(string));
}

int main(int argc, char** argv) {
  if (argc != 4) return Usage(argv[0], "DOCUMENT PICTURE COPY");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  QOX_Bookmark first;
  PrintPages(doc);
  Check(QOX_PDFDocGetFirstBookmark(doc, &first));
  PrintBookmarks(first);

  DrawPage(GetPage(doc, "1"), argv[2]);
  Save(doc, argv[3]);
  printf("drawn: %s\nsaved: %s\n", argv[2], argv[3]);

  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
