/* Tells what is wrong with the signatures of a document, if anything. Signers are trusted when one of the given
 * certificates stands above theirs.
 *
 *   check_signatures DOCUMENT [CERTIFICATE...]
 */
#include "example.h"

int main(int argc, char** argv) {
  if (argc < 2) return Usage(argv[0], "DOCUMENT [CERTIFICATE...]");
  Check(QOX_LumosaInitialize(NULL));
  QOX_VerificationOptions options;
  Check(QOX_VerificationOptionsCreate(0, &options));
  for (int i = 2; i < argc; ++i) {
    QOX_UString certificate = Text(argv[i]);
    Check(QOX_VerificationOptionsAddTrustedCertificateUString(options, certificate, 0x63));
    Check(QOX_UStringDestroy(certificate));
  }

  QOX_PDFDoc doc = Open(argv[1]);
  QOX_Iterator fields;
  bool has_next;
  Check(QOX_PDFDocGetDigitalSignatureFieldIteratorBegin(doc, &fields));
  for (Check(QOX_IteratorHasNext(fields, &has_next)); has_next; Check(QOX_IteratorHasNext(fields, &has_next))) {
    void* field;
    QOX_VerificationResult result;
    bool is_good;
    Check(QOX_IteratorCurrent(fields, &field));
    Check(QOX_DigitalSignatureFieldVerify(field, options, &result));
    Check(QOX_VerificationResultGetVerificationStatus(result, &is_good));
    puts(is_good ? "Good:" : "Not good:");
    QOX_UString text;
    Check(QOX_VerificationResultGetDocumentStatusAsString(result, &text));
    PrintLine(text);
    Check(QOX_VerificationResultGetDigestStatusAsString(result, &text));
    PrintLine(text);
    Check(QOX_VerificationResultGetTrustStatusAsString(result, &text));
    PrintLine(text);
    Check(QOX_VerificationResultGetPermissionsStatusAsString(result, &text));
    PrintLine(text);
    Check(QOX_VerificationResultDestroy(result));
    Check(QOX_IteratorNext(fields));
  }
  Check(QOX_IteratorDestroy(fields));
  Check(QOX_VerificationOptionsDestroy(options));
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
