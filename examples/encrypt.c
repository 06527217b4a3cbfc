/* Saves a document that only opens with a password, which is read from the standard input.
 *
 *   encrypt DOCUMENT RESULT
 */
#include "example.h"

int main(int argc, char** argv) {
  if (argc != 3) return Usage(argv[0], "DOCUMENT RESULT");
  char password[128];
  fprintf(stderr, "Password: ");
  if (!fgets(password, sizeof password, stdin)) return 1;
  password[strcspn(password, "\n")] = 0;

  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  WarnSigners(doc);
  QOX_UString text = Text(password);
  QOX_SecurityHandler handler;
  Check(QOX_SecurityHandlerCreateDefault(&handler));
  Check(QOX_SecurityHandlerChangeUserPasswordUString(handler, text));
  Check(QOX_SecurityHandlerChangeMasterPasswordUString(handler, text));
  Check(QOX_PDFDocSetSecurityHandler(doc, handler)); /* owns it from now on */
  Check(QOX_UStringDestroy(text));
  SaveAnew(doc, argv[2]);
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
