/* Gives the text of a document to translators as an XLIFF file, or saves a copy of the document with what they have
 * written. Options are those of QOX_TransPDF.h, such as {"SourceLanguage": "en"}.
 *
 *   translate DOCUMENT TEXT.xlf [OPTIONS]
 *   translate DOCUMENT TRANSLATED.xlf RESULT.pdf [OPTIONS]
 */
#include "example.h"

static bool IsOptions(const char* argument) { return argument[0] == '{'; }

int main(int argc, char** argv) {
  if (argc < 3) return Usage(argv[0], "DOCUMENT TEXT.xlf [RESULT.pdf] [OPTIONS]");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  QOX_UString file = Text(argv[2]);
  QOX_OptionBase options = {IsOptions(argv[argc - 1]) ? argv[argc - 1] : "{}", QOX_OptionJSON};
  if (argc > 3 && !IsOptions(argv[3])) {
    Check(QOX_TransPDFApplyXLIFF(doc, file, &options));
    Save(doc, argv[3]);
  } else {
    Check(QOX_TransPDFExtractXLIFF(doc, file, &options));
  }
  Check(QOX_UStringDestroy(file));
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
