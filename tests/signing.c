/* Signing as a C program does it, with the key of a file, of a handler of its own, and of somebody else. */
#define _POSIX_C_SOURCE 200809L /* popen */
#include <stdlib.h>
#include "lumosa/lumosa.h"

#include "sample.h"

/* Makes a throwaway key and a self-signed certificate in a temporary folder, signs documents with
   them in two ways, and lets pdfsig count the valid signatures. The steps need each other's files:
   main makes key.p12 and cert.pem, Certify saves a.pdf, and SignElsewhere adds a second signature
   to that and ends with c.pdf. AskForTimestamp stands apart. Every path made by In starts with
   this folder, whose X's mkdtemp overwrites in place, so it must be a writable array and be filled
   before the first path is made. */
static char folder[] = "/tmp/signing-XXXXXX";

/* Each call overwrites the one static buffer, so a result has to be used before the next call, and
   two can't stand in one argument list. */
static const char* In(const char* name) {
  static char path[100];
  snprintf(path, sizeof path, "%s/%s", folder, name);
  return path;
}

static QOX_PDFDoc OpenSaved(const char* name) {
  QOX_PDFDoc doc = NULL;
  OK(QOX_PDFDocCreateFromFilePath(In(name), &doc));
  return doc;
}

static QOX_DigitalSignatureField AddField(QOX_PDFDoc doc, const char* name) {
  QOX_DigitalSignatureField field = {NULL};
  const QOX_UString text = String(name);
  OK(QOX_PDFDocCreateDigitalSignatureField(doc, text, &field));
  OK(QOX_UStringDestroy(text));
  return field;
}

/* The count is that of all signatures in the file, earlier ones included. grep -c prints 0 when no
   line fits, so a missing pdfsig shows as a wrong count. */
static void CheckSignatures(const char* name, int count) {
  char command[200];
  snprintf(command, sizeof command, "pdfsig -nocert %s 2>&1 | grep -c 'Signature is Valid'", In(name));
  CHECK(atoi(Run(command)) == count);
}

/* Certified with a key file, and checked. */
static void Certify(void) {
  const QOX_PDFDoc doc = NewDocument();
  QOX_DigitalSignatureField field = AddField(doc, "first");
  const QOX_UString key = String(In("key.p12")), password = String("secret"), wrong = String("other"),
                    reason = String("Tést");
  FAILS(QOX_DigitalSignatureFieldCertifyOnNextSave(&field, key, wrong), "Failed to parse private key file!");
  /* The refused attempt has left no signature dictionary in the field to hold a reason. The same
     call succeeds below, once CertifyOnNextSave has gone through. */
  FAILS(QOX_DigitalSignatureFieldSetReason(&field, reason), "Either digital signature field or dictionary is invalid");
  OK(QOX_DigitalSignatureFieldSetDocumentPermissions(&field, QOX_SignatureFormFillingSigningAllowed));
  OK(QOX_DigitalSignatureFieldCertifyOnNextSave(&field, key, password));
  OK(QOX_DigitalSignatureFieldSetReason(&field, reason));
  /* The signature is made only by this save, so the permissions and the reason must be set before
     it. */
  OK(Save(doc, In("a.pdf"), 0));
  CheckSignatures("a.pdf", 1);

  QOX_VerificationOptions options = NULL;
  QOX_VerificationResult result = NULL;
  QOX_SignatureDigestStatus digest;
  QOX_SignatureTrustStatus trust;
  QOX_SignatureChangesStatus changes;
  bool is_good, has_trust;
  FAILS(QOX_VerificationOptionsCreate(2, &options), "unimplemented security level");
  OK(QOX_VerificationOptionsCreate(1, &options));
  OK(QOX_DigitalSignatureFieldVerify(&field, options, &result));
  OK(QOX_VerificationResultGetDigestStatus(result, &digest));
  OK(QOX_VerificationResultGetTrustStatus(result, &trust));
  OK(QOX_VerificationResultGetPermissionsStatus(result, &changes));
  OK(QOX_VerificationResultGetVerificationStatus(result, &is_good));
  OK(QOX_VerificationResultHasTrustVerificationResult(result, &has_trust));
  /* The digest is right, but the signer's certificate isn't trusted yet, so the overall verdict is
     no. has_trust says that there is a trust result, not that it is favourable. */
  CHECK(digest == QOX_SignatureDigestCorrect && trust == QOX_SignatureTrustNotEstablished &&
        changes == QOX_SignatureChangesNone && !is_good && has_trust);
  OK(QOX_VerificationResultDestroy(result));

  /* The signer is a root of his own: trusted, nobody need vouch for him. */
  const QOX_UString certificate = String(In("cert.pem"));
  OK(QOX_VerificationOptionsAddTrustedCertificateUString(options, certificate, 0x63));
  FAILS(QOX_VerificationOptionsLoadTrustList(options, doc), "No FDF dict found in FDFDoc.");
  QOX_SignaturesSummary summary;
  OK(QOX_PDFDocVerifySignedDigitalSignatures(doc, options, &summary));
  CHECK(summary == QOX_SignaturesVerified);
  QOX_X509Certificate signer = NULL, trusted = NULL;
  QOX_UString fingerprints[2];
  uint32_t count = 0;
  OK(QOX_VerificationOptionsGetTrustedCertificateCount(options, &count));
  /* One certificate was added above, yet two are listed, and the comparison below finds the
     signer's at index 1. */
  CHECK(count == 2);
  OK(QOX_VerificationOptionsGetTrustedCertificate(options, 1, &trusted));
  OK(QOX_DigitalSignatureFieldGetSignerCertFromCMS(&field, &signer));
  OK(QOX_X509CertificateGetFingerprint(signer, QOX_DigestAlgorithmSHA256, &fingerprints[0]));
  OK(QOX_X509CertificateGetFingerprint(trusted, QOX_DigestAlgorithmSHA256, &fingerprints[1]));
  /* Starting from 1 makes an order that is never written fail the check. The certificates come
     from two places, the signature and the options, so their fingerprints are compared and not
     their handles. */
  int32_t order = 1;
  OK(QOX_UStringCompare(fingerprints[0], fingerprints[1], 0, &order));
  CHECK(order == 0);

  OK(QOX_UStringDestroy(fingerprints[0]));
  OK(QOX_UStringDestroy(fingerprints[1]));
  OK(QOX_X509CertificateDestroy(signer));
  OK(QOX_X509CertificateDestroy(trusted));
  OK(QOX_VerificationOptionsDestroy(options));
  OK(QOX_UStringDestroy(certificate));
  OK(QOX_UStringDestroy(key));
  OK(QOX_UStringDestroy(password));
  OK(QOX_UStringDestroy(wrong));
  OK(QOX_UStringDestroy(reason));
  OK(QOX_PDFDocDestroy(doc));
}

/* A key that only the openssl command sees signs attributes that we have made. */
static void SignElsewhere(void) {
  const QOX_PDFDoc doc = OpenSaved("a.pdf");
  QOX_DigitalSignatureField field = AddField(doc, "second");
  const QOX_UString filter = String("Adobe.PPKLite"), path = String(In("cert.pem")), saved = String(In("c.pdf"));
  OK(QOX_DigitalSignatureFieldCreateSigDictForCustomSigning(&field, filter, QOX_SignaturePKCS7Detached, 5000));
  /* The digest covers the saved bytes around the place kept for the signature, so the dictionary
     has to be in a saved file first. Saving incrementally appends and leaves the bytes under the
     first signature alone; a full rewrite would break it. */
  OK(Save(doc, In("b.pdf"), QOX_SDFDocSaveIncremental));

  QOX_Vector digest = NULL, attributes = NULL, cms = NULL;
  void *digest_data, *attributes_data, *cms_data;
  uint32_t digest_size, attributes_size, cms_size;
  FAILS(QOX_DigitalSignatureFieldCalculateDigest(&field, QOX_DigestAlgorithmRIPEMD160, &digest),
        "Unsupported digest algorithm");
  OK(QOX_DigitalSignatureFieldCalculateDigest(&field, QOX_DigestAlgorithmSHA256, &digest));
  OK(QOX_VectorGetData(digest, &digest_data));
  OK(QOX_VectorGetSize(digest, &digest_size));
  /* In CMS the key signs these attributes, which contain the document's digest, and not the
     document itself. */
  OK(QOX_DigitalSignatureFieldGenerateCMSSignedAttributes(digest_data, digest_size, NULL, 0, &attributes));
  OK(QOX_VectorGetData(attributes, &attributes_data));
  OK(QOX_VectorGetSize(attributes, &attributes_size));
  FILE* file = fopen(In("attributes"), "wb");
  CHECK(file && fwrite(attributes_data, 1, attributes_size, file) == attributes_size);
  /* Closing writes out what stdio still holds; openssl could otherwise find the file short. */
  if (file) fclose(file);
  char command[200];
  snprintf(command, sizeof command, "cd %s && openssl dgst -sha256 -sign key.pem -out value attributes", folder);
  CHECK(system(command) == 0);
  /* An RSA key of 2048 bits, as main makes it, gives a signature of 256 bytes, which fits. */
  uint8_t value[1000];
  file = fopen(In("value"), "rb");
  const size_t value_size = file ? fread(value, 1, sizeof value, file) : 0;
  if (file) fclose(file);

  QOX_X509Certificate certificate = NULL;
  QOX_ObjectIdentifier sha256 = NULL, rsa = NULL;
  OK(QOX_X509CertificateCreateFromFile(path, &certificate));
  OK(QOX_ObjectIdentifierCreateFromPredefined(QOX_ObjectIdentifierSHA256, &sha256));
  OK(QOX_ObjectIdentifierCreateFromPredefined(QOX_ObjectIdentifierRSAEncryption, &rsa));
  /* The parts must fit together: the certificate that belongs to key.pem, the algorithms used by
     the openssl command, and the very bytes of the attributes that were signed. */
  OK(QOX_DigitalSignatureFieldGenerateCMSSignature(certificate, NULL, 0, sha256, rsa, value, value_size,
                                                   attributes_data, attributes_size, &cms));
  OK(QOX_VectorGetData(cms, &cms_data));
  OK(QOX_VectorGetSize(cms, &cms_size));
  OK(QOX_PDFDocSaveCustomSignature(doc, cms_data, cms_size, field, saved));
  CheckSignatures("c.pdf", 2);

  OK(QOX_ObjectIdentifierDestroy(sha256));
  OK(QOX_ObjectIdentifierDestroy(rsa));
  OK(QOX_X509CertificateDestroy(certificate));
  OK(QOX_VectorDestroy(digest));
  OK(QOX_VectorDestroy(attributes));
  OK(QOX_VectorDestroy(cms));
  OK(QOX_UStringDestroy(filter));
  OK(QOX_UStringDestroy(path));
  OK(QOX_UStringDestroy(saved));
  OK(QOX_PDFDocDestroy(doc));
}

/* A server that isn't there is a result, not an error. */
static void AskForTimestamp(void) {
  const QOX_UString url = String("http://127.0.0.1:1/"), other = String("http://127.0.0.1:2/");
  QOX_TimestampingConfiguration configuration = NULL, copy = NULL;
  QOX_VerificationOptions options = NULL;
  QOX_TimestampingResult result = NULL;
  QOX_Vector data = NULL;
  /* Set to true so that the check below proves that the call has written false. */
  bool status = true;
  OK(QOX_TimestampingConfigurationCreateFromURL(url, &configuration));
  OK(QOX_TimestampingConfigurationCopyCtor(configuration, &copy));
  OK(QOX_TimestampingConfigurationSetTimestampAuthorityServerURL(copy, other));
  OK(QOX_TimestampingConfigurationDestroy(copy));
  OK(QOX_VerificationOptionsCreate(0, &options));
  OK(QOX_TimestampingConfigurationTestConfiguration(configuration, options, &result));
  OK(QOX_TimestampingResultGetStatus(result, &status));
  CHECK(!status);
  FAILS(QOX_TimestampingResultGetData(result, &data), "Internal error in timestamp token retrieval.");
  OK(QOX_TimestampingResultDestroy(result));
  OK(QOX_VerificationOptionsDestroy(options));
  OK(QOX_TimestampingConfigurationDestroy(configuration));
  OK(QOX_UStringDestroy(url));
  OK(QOX_UStringDestroy(other));
}

int main(void) {
  char command[400];
  if (!mkdtemp(folder)) return 1;
  /* -nodes leaves key.pem without a password, so that the openssl command in SignElsewhere doesn't
     stop to ask for one; key.p12 gets the password that Certify passes. The && makes the whole
     command fail if one step does. */
  snprintf(command, sizeof command,
           "cd %s && openssl req -x509 -newkey rsa:2048 -nodes -subj /CN=Signer -keyout key.pem -out cert.pem 2>log && "
           "openssl pkcs12 -export -in cert.pem -inkey key.pem -passout pass:secret -out key.p12",
           folder);
  CHECK(system(command) == 0);
  OK(QOX_LumosaInitialize(NULL));
  Certify();
  SignElsewhere();
  AskForTimestamp();
  OK(QOX_LumosaTerminate());
  snprintf(command, sizeof command, "rm -r %s", folder);
  CHECK(system(command) == 0);
  return failures != 0;
}
