/* Makes a document of each page: PREFIX1.pdf, PREFIX2.pdf, ...
 *
 *   split DOCUMENT PREFIX
 */
#include "example.h"

/* Copies each page, with bookmarks imported, into a new document of its own, which is saved and
   destroyed before the next one is made. With the prefix "out", three pages give out1.pdf,
   out2.pdf and out3.pdf. */
int main(int argc, char** argv) {
  if (argc != 3) return Usage(argv[0], "DOCUMENT PREFIX");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc source = Open(argv[1]);
  uint32_t count;
  Check(QOX_PDFDocGetPageCount(source, &count));
  for (uint32_t page = 1; page <= count; ++page) {
    char path[4096];
    QOX_PDFDoc part;
    Check(QOX_PDFDocCreate(&part));
    Check(QOX_PDFDocInsertPages(part, 1, source, page, page, QOX_PDFDocImportBookmarks));
    snprintf(path, sizeof path, "%s%u.pdf", argv[2], page);
    Save(part, path);
    Check(QOX_PDFDocDestroy(part));
  }
  Check(QOX_PDFDocDestroy(source));
  Check(QOX_LumosaTerminate());
  return 0;
}
