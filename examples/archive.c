/* Makes a document fit for an archive, which keeps all that it needs to look the same in many years (PDF/A-2b), and
 * tells what is left to mend by hand.
 *
 *   archive DOCUMENT RESULT
 */
#include "example.h"

/* Prints what the file lacks, and returns how many kinds of faults that are. */
static uint32_t Examine(const char* path) {
  QOX_UString file = Text(path);
  QOX_PDFACompliance check;
  uint32_t count;
  Check(QOX_PDFAComplianceCreateFromFile(false, file, NULL, QOX_PDFA2b, NULL, 0, 10, false, &check));
  Check(QOX_PDFAComplianceGetErrorCount(check, &count));
  for (uint32_t i = 0; i < count; ++i) {
    int32_t code;
    const char* message;
    Check(QOX_PDFAComplianceGetError(check, (int32_t)i, &code));
    Check(QOX_PDFAComplianceGetPDFAErrorMessage((uint32_t)code, &message));
    printf("%d  %s\n", code, message);
  }
  Check(QOX_PDFAComplianceDestroy(check));
  Check(QOX_UStringDestroy(file));
  return count;
}

int main(int argc, char** argv) {
  if (argc != 3) return Usage(argv[0], "DOCUMENT RESULT");
  Check(QOX_LumosaInitialize(NULL));
  QOX_UString document = Text(argv[1]), result = Text(argv[2]);
  QOX_PDFACompliance conversion;
  Check(QOX_PDFAComplianceCreateFromFile(true, document, NULL, QOX_PDFA2b, NULL, 0, 10, false, &conversion));
  Check(QOX_PDFAComplianceSaveAsFromFileName(conversion, result, false));
  Check(QOX_PDFAComplianceDestroy(conversion));
  const uint32_t count = Examine(argv[2]);
  Check(QOX_UStringDestroy(document));
  Check(QOX_UStringDestroy(result));
  Check(QOX_LumosaTerminate());
  return count != 0;
}
