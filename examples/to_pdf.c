/* Makes one document of files of all kinds: the pages of one come behind those of the other.
 *
 *   to_pdf RESULT FILE...
 */
#include "example.h"

int main(int argc, char** argv) {
  if (argc < 3) return Usage(argv[0], "RESULT FILE...");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc;
  Check(QOX_PDFDocCreate(&doc));
  for (int i = 2; i < argc; ++i) {
    QOX_UString path = Text(argv[i]);
    Check(QOX_ConvertToPdf(doc, path));
    Check(QOX_UStringDestroy(path));
  }
  Save(doc, argv[1]);
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
