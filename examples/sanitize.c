/* Says what a document has besides what its readers see, such as scripts, hidden text and attached files, and removes
 * it.
 *
 *   sanitize DOCUMENT [NEW_FILE]
 */
#include "example.h"

int main(int argc, char** argv) {
  if (argc < 2) return Usage(argv[0], "DOCUMENT [NEW_FILE]");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  QOX_UString report;
  Check(QOX_SanitizerGetSanitizableContent(doc, &report));
  PrintLine(report);
  if (argc > 2) {
    WarnSigners(doc);
    Check(QOX_SanitizerSanitizeDocument(doc, NULL));
    SaveAnew(doc, argv[2]);
  }
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
