/* Puts the pages of several documents into one, with the bookmarks that lead to them.
 *
 *   merge RESULT DOCUMENT...
 */
#include "example.h"

int main(int argc, char** argv) {
  if (argc < 3) return Usage(argv[0], "RESULT DOCUMENT...");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc result;
  Check(QOX_PDFDocCreate(&result));
  for (int i = 2; i < argc; ++i) {
    QOX_PDFDoc source = Open(argv[i]);
    uint32_t have, more;
    Check(QOX_PDFDocGetPageCount(result, &have));
    Check(QOX_PDFDocGetPageCount(source, &more));
    Check(QOX_PDFDocInsertPages(result, have + 1, source, 1, more, QOX_PDFDocImportBookmarks));
    Check(QOX_PDFDocDestroy(source));
  }
  Save(result, argv[1]);
  Check(QOX_PDFDocDestroy(result));
  Check(QOX_LumosaTerminate());
  return 0;
}
