/* Signs a document with the private key of a PKCS #12 file. Its password is read from the standard input.
 *
 *   sign DOCUMENT KEY-FILE RESULT
 */
#include "example.h"

int main(int argc, char** argv) {
  if (argc != 4) return Usage(argv[0], "DOCUMENT KEY-FILE RESULT");
  char password[128];
  fprintf(stderr, "Password: ");
  if (!fgets(password, sizeof password, stdin)) return Usage(argv[0], "DOCUMENT KEY-FILE RESULT < PASSWORD");
  password[strcspn(password, "\n")] = 0;

  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  bool was_damaged;
  Check(QOX_PDFDocHasRepairedXRef(doc, &was_damaged));
  if (was_damaged && IsSigned(doc)) {
    fputs("The file is damaged and would have to be written anew, which makes its signatures void.\n", stderr);
    return 1;
  }
  QOX_UString name = Text(""), key_file = Text(argv[2]), secret = Text(password);
  QOX_DigitalSignatureField field;
  Check(QOX_PDFDocCreateDigitalSignatureField(doc, name, &field));
  Check(QOX_DigitalSignatureFieldSignOnNextSave(&field, key_file, secret));
  Save(doc, argv[3]); /* as an update, which keeps the signatures that are there already */
  Check(QOX_UStringDestroy(name));
  Check(QOX_UStringDestroy(key_file));
  Check(QOX_UStringDestroy(secret));
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
