/* Makes one document of files of all kinds, such as a day's post: each has a bookmark, and all pages are numbered.
 * Files that can't become pages are named and left out.
 *
 *   bundle RESULT FILE...
 */
#include "example.h"

static const char* NameOf(const char* path) {
  const char* slash = strrchr(path, '/');
  return slash ? slash + 1 : path;
}

/* The bookmark comes first, so that those of the file stand behind it. */
static bool AddFile(QOX_PDFDoc doc, const char* path) {
  QOX_UString file = Text(path), title = Text(NameOf(path));
  QOX_Bookmark bookmark;
  uint32_t have;
  Check(QOX_PDFDocGetPageCount(doc, &have));
  Check(QOX_BookmarkCreate(doc, title, &bookmark));
  Check(QOX_PDFDocAddRootBookmark(doc, bookmark));
  QOX_Exception error = QOX_ConvertToPdf(doc, file);
  if (error) {
    fprintf(stderr, "%s: %s\n", path, QOX_GetMessage(error));
    Check(QOX_BookmarkDelete(bookmark));
  } else {
    QOX_Page first;
    QOX_Destination place;
    QOX_Action action;
    Check(QOX_PDFDocGetPage(doc, have + 1, &first));
    Check(QOX_DestinationCreateFit(first, &place));
    Check(QOX_ActionCreateGoto(place, &action));
    Check(QOX_BookmarkSetAction(bookmark, action));
  }
  Check(QOX_UStringDestroy(file));
  Check(QOX_UStringDestroy(title));
  return !error;
}

static void NumberPages(QOX_PDFDoc doc) {
  uint32_t count;
  QOX_Stamper stamper;
  Check(QOX_PDFDocGetPageCount(doc, &count));
  Check(QOX_StamperCreate(QOX_StamperFontSize, 9, 0, &stamper));
  Check(QOX_StamperSetAlignment(stamper, 0, -1));
  Check(QOX_StamperSetPosition(stamper, 0, 18, false));
  for (uint32_t i = 1; i <= count; ++i) {
    char number[32];
    QOX_PageSet page;
    snprintf(number, sizeof number, "%u/%u", i, count);
    QOX_UString text = Text(number);
    Check(QOX_PageSetCreateSinglePage((int32_t)i, &page));
    Check(QOX_StamperStampText(stamper, doc, text, page));
    Check(QOX_PageSetDestroy(page));
    Check(QOX_UStringDestroy(text));
  }
  Check(QOX_StamperDestroy(stamper));
}

int main(int argc, char** argv) {
  if (argc < 3) return Usage(argv[0], "RESULT FILE...");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc;
  bool has_all = true;
  Check(QOX_PDFDocCreate(&doc));
  for (int i = 2; i < argc; ++i) has_all &= AddFile(doc, argv[i]);
  NumberPages(doc);
  SaveAnew(doc, argv[1]);
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return !has_all;
}
