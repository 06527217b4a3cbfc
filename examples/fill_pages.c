/* Fills a PDF file that is a template: each [KEY] on its pages becomes the value that is given for it.
 *
 *   fill_pages TEMPLATE NEW_FILE KEY VALUE ...
 */
#include "example.h"

int main(int argc, char** argv) {
  if (argc < 5 || argc % 2 == 0) return Usage(argv[0], "TEMPLATE NEW_FILE KEY VALUE ...");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  QOX_ContentReplacer replacer;
  Check(QOX_ContentReplacerCreate(&replacer));
  for (int i = 3; i < argc; i += 2) {
    QOX_UString key = Text(argv[i]), value = Text(argv[i + 1]);
    Check(QOX_ContentReplacer_AddString(replacer, key, value));
    Check(QOX_UStringDestroy(key));
    Check(QOX_UStringDestroy(value));
  }
  uint32_t count;
  Check(QOX_PDFDocGetPageCount(doc, &count));
  for (uint32_t number = 1; number <= count; ++number) {
    QOX_Page page;
    Check(QOX_PDFDocGetPage(doc, number, &page));
    Check(QOX_ContentReplacer_Process(replacer, page));
  }
  Check(QOX_ContentReplacerDestroy(replacer));
  Save(doc, argv[2]);
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
