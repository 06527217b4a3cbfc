/* Tells what is wrong with the signatures of a document, if anything, and who signed. Signers are trusted when one of
 * the given certificates stands above theirs.
 *
 *   check_signatures DOCUMENT [CERTIFICATE...]
 */
#include "example.h"

/* Verifies each signed field of a document and prints the findings as text. Trust first gathers
   the given certificates into options, walking the arguments up to the null pointer that ends
   argv, so none at all is fine. Then main goes through the signature fields and has Report verify
   those that are signed with these options. Report prints the overall result and leaves the signer
   and the reasons for trust to PrintSigner and PrintTrust. */
static QOX_VerificationOptions Trust(char** certificates) {
  QOX_VerificationOptions options;
  Check(QOX_VerificationOptionsCreate(0, &options));
  for (; *certificates; ++certificates) {
    QOX_UString path = Text(*certificates);
    Check(QOX_VerificationOptionsAddTrustedCertificateUString(options, path, 0x63));
    Check(QOX_UStringDestroy(path));
  }
  return options;
}

/* Goes from the field to the signer's certificate, to its subject and to the common names in that.
   A subject can have several values for one attribute, so they come as a vector and each is
   printed on its own line. */
static void PrintSigner(const QOX_DigitalSignatureField* field) {
  QOX_X509Certificate certificate;
  QOX_X501DistinguishedName name;
  QOX_ObjectIdentifier common_name;
  QOX_Vector names;
  uint32_t count;
  Check(QOX_DigitalSignatureFieldGetSignerCertFromCMS(field, &certificate));
  Check(QOX_X509CertificateGetSubjectField(certificate, &name));
  Check(QOX_ObjectIdentifierCreateFromPredefined(QOX_ObjectIdentifierCommonName, &common_name));
  Check(QOX_X501DistinguishedNameGetStringValuesForAttribute(name, common_name, &names));
  Check(QOX_VectorGetSize(names, &count));
  for (uint32_t i = 0; i < count; ++i) {
    /* The vector hands out untyped pointers. These are strings, which PrintLine takes. */
    void* text;
    Check(QOX_VectorGetAt(names, i, &text));
    PrintLine(text);
  }
  Check(QOX_VectorDestroyKeepContents(names)); /* PrintLine has freed them */
  Check(QOX_ObjectIdentifierDestroy(common_name));
  Check(QOX_X501DistinguishedNameDestroy(name));
  Check(QOX_X509CertificateDestroy(certificate));
}

/* Why the signer is trusted, or not */
static void PrintTrust(QOX_VerificationResult result) {
  bool was_checked;
  QOX_TrustVerificationResult trust;
  QOX_UString text;
  Check(QOX_VerificationResultHasTrustVerificationResult(result, &was_checked));
  /* Without a trust check there is no result to fetch, so nothing is printed. */
  if (!was_checked) return;
  Check(QOX_VerificationResultGetTrustVerificationResult(result, &trust));
  Check(QOX_TrustVerificationResultGetResultString(trust, &text));
  PrintLine(text);
  Check(QOX_TrustVerificationResultDestroy(trust));
}

/* Prints from the general to the particular: the verdict, the state of the document and the
   digest, then signer, trust and permissions unless the digest is incorrect. The result is
   destroyed last, since all the texts are asked from it. */
static void Report(const QOX_DigitalSignatureField* field, QOX_VerificationOptions options) {
  QOX_VerificationResult result;
  bool is_good;
  QOX_SignatureDigestStatus digest;
  QOX_UString text;
  Check(QOX_DigitalSignatureFieldVerify(field, options, &result));
  Check(QOX_VerificationResultGetVerificationStatus(result, &is_good));
  puts(is_good ? "Good:" : "Not good:");
  Check(QOX_VerificationResultGetDocumentStatusAsString(result, &text));
  PrintLine(text);
  /* `text` can be used again without a destroy, as PrintLine has freed the string before. */
  Check(QOX_VerificationResultGetDigestStatusAsString(result, &text));
  PrintLine(text);
  Check(QOX_VerificationResultGetDigestStatus(result, &digest));
  if (digest != QOX_SignatureDigestIncorrect) { /* else the rest speaks of another document than the signed one */
    PrintSigner(field);
    Check(QOX_VerificationResultGetTrustStatusAsString(result, &text));
    PrintLine(text);
    PrintTrust(result);
    Check(QOX_VerificationResultGetPermissionsStatusAsString(result, &text));
    PrintLine(text);
  }
  Check(QOX_VerificationResultDestroy(result));
}

int main(int argc, char** argv) {
  if (argc < 2) return Usage(argv[0], "DOCUMENT [CERTIFICATE...]");
  Check(QOX_LumosaInitialize(NULL));
  /* With only a document given, argv + 2 is the closing null pointer, so the options have no
     certificates added. The check of argc above keeps this within argv. */
  QOX_VerificationOptions options = Trust(argv + 2);
  QOX_PDFDoc doc = Open(argv[1]);
  QOX_Iterator fields;
  bool has_next, has_signature = false;
  Check(QOX_PDFDocGetDigitalSignatureFieldIteratorBegin(doc, &fields));
  /* The comma runs the checked call first, then has_next decides. It is thus asked again before
     each field, also before the first, so a document without fields skips the loop. */
  for (; Check(QOX_IteratorHasNext(fields, &has_next)), has_next; Check(QOX_IteratorNext(fields))) {
    void* field;
    bool is_signed;
    Check(QOX_IteratorCurrent(fields, &field));
    Check(QOX_DigitalSignatureFieldHasCryptographicSignature(field, &is_signed)); /* a field may wait for one */
    if (is_signed) Report(field, options);
    /* One signed field is enough. A document whose fields are all still empty counts as not
       signed. */
    has_signature |= is_signed;
  }
  if (!has_signature) puts("Not signed");
  /* The iterator goes before the document whose fields it runs over. */
  Check(QOX_IteratorDestroy(fields));
  Check(QOX_VerificationOptionsDestroy(options));
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  /* The verdicts are only in the printed text: a signature that isn't good also ends with 0. */
  return 0;
}
