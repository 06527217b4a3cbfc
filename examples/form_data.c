/* Takes what was written into a form, and comments, out of a document, or puts them into another copy of it.
 *
 *   form_data DOCUMENT DATA.xfdf           writes the data
 *   form_data DOCUMENT DATA.xfdf RESULT    reads them, and saves the document with them
 */
#include "example.h"

int main(int argc, char** argv) {
  if (argc < 3) return Usage(argv[0], "DOCUMENT DATA.xfdf [RESULT]");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  QOX_UString path = Text(argv[2]);
  if (argc > 3) {
    Check(QOX_PDFDocMergeXFDFString(doc, path, NULL));
    Save(doc, argv[3]);
  } else {
    QOX_FDFDoc data;
    Check(QOX_PDFDocFDFExtract(doc, QOX_PDFDocFDFAll, &data));
    Check(QOX_FDFDocSaveAsXFDF(data, path));
    Check(QOX_FDFDocDestroy(data));
  }
  Check(QOX_UStringDestroy(path));
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
