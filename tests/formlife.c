/* The life of real forms, below the folder LUMOSA_CORPUS: they are filled with their scripts on, their data put into an
 * empty copy, that one signed and then changed, and made a part of its pages. Then: what signatures are worth in real
 * files that somebody has changed behind them. */
#define _XOPEN_SOURCE 700 /* popen, glob */
#include <glob.h>
#include <stdlib.h>

#include "lumosa/lumosa.h"
#include "sample.h"

/* An array and not a pointer, since mkdtemp writes the real name over the X's. In needs it filled. */
static char folder[] = "/tmp/formlife-XXXXXX";
/* Made once in main, after the library is initialized, and shared by all calls of Verify. */
static QOX_VerificationOptions options;

/* The caller has to destroy the string. */
static QOX_UString In(const char* name) {
  char path[100];
  snprintf(path, sizeof path, "%s/%s", folder, name);
  return String(path);
}

/* Null when it needs a password, or is too damaged. */
static QOX_PDFDoc Open(const char* path) {
  QOX_PDFDoc doc = NULL;
  bool is_open = false;
  if (QOX_PDFDocCreateFromFilePath(path, &doc)) return NULL;
  /* A wrong password is no error: the call succeeds and leaves is_open false, so both have to be
     looked at. */
  if (!QOX_PDFDocInitStdSecurityHandler(doc, "", 0, &is_open) && is_open) return doc;
  OK(QOX_PDFDocDestroy(doc));
  return NULL;
}

/* Calls the function with each field that has a type. */
static int ForEach(QOX_PDFDoc doc, void (*use)(QOX_Field* field, QOX_FieldType type, void* data), void* data) {
  QOX_Iterator fields;
  bool has_next;
  int count = 0;
  if (QOX_PDFDocGetFieldIteratorBegin(doc, &fields)) return 0;
  for (; !QOX_IteratorHasNext(fields, &has_next) && has_next; QOX_IteratorNext(fields)) {
    void* field;
    QOX_FieldType type;
    OK(QOX_IteratorCurrent(fields, &field));
    /* Fields without a type are left out of the count too; the step to the next field stands in
       the loop's head, so it still happens. */
    if (QOX_FieldGetType(field, &type)) continue;
    /* Without a function the fields are only counted. */
    if (use) use(field, type, data);
    ++count;
  }
  OK(QOX_IteratorDestroy(fields));
  return count;
}

static void Fill(QOX_Field* field, QOX_FieldType type, void* data) {
  int* const number = data;
  char text[40];
  bool is_read_only;
  QOX_ViewChangeCollection changes = NULL;
  OK(QOX_FieldGetFlag(field, QOX_FieldReadOnly, &is_read_only));
  if (is_read_only) return;
  /* Counts the fields that may be written, of any type, so that each text field gets a value of
     its own. */
  ++*number;
  /* Odd numbers give plain digits, even ones a text such as "Zoë & <2>", whose letter beyond ASCII
     and markup signs must survive the way through XFDF. */
  snprintf(text, sizeof text, *number % 2 ? "%d" : "Zo\xC3\xAB & <%d>", *number);
  const QOX_UString value = String(text);
  if (type == QOX_FieldText) {
    OK(QOX_FieldSetValueAsString(field, value, &changes));
    OK(QOX_FieldRefreshAppearance(field));
  } else if (type == QOX_FieldCheck || type == QOX_FieldRadio) {
    OK(QOX_FieldSetValueAsBool(field, true, &changes));
  }
  OK(QOX_ViewChangeCollectionDestroy(changes));
  OK(QOX_UStringDestroy(value));
}

static void Append(QOX_Field* field, QOX_FieldType type, void* data) {
  QOX_UString value;
  (void)type;
  OK(QOX_FieldGetValueAsString(field, &value));
  OK(QOX_UStringAssignConcat(data, value));
  /* Keeps the values apart; otherwise "a" and "bc" would compare equal to "ab" and "c". */
  OK(QOX_UStringPushBack(data, '\n'));
  OK(QOX_UStringDestroy(value));
}

/* Each text field overwrites the one before, so the last of them remains. The object stays null
   when there is none. */
static void FindText(QOX_Field* field, QOX_FieldType type, void* data) {
  if (type != QOX_FieldText) return;
  OK(QOX_FieldGetSDFObj(field, data));
}

/* What the first signature says about changes since. */
static QOX_SignatureChangesStatus Verify(QOX_PDFDoc doc, bool* is_good) {
  QOX_Iterator fields;
  void* field;
  QOX_VerificationResult result;
  QOX_SignatureChangesStatus changes = QOX_SignatureChangesNoStatus;
  OK(QOX_PDFDocGetDigitalSignatureFieldIteratorBegin(doc, &fields));
  for (bool has_next; !QOX_IteratorHasNext(fields, &has_next) && has_next; QOX_IteratorNext(fields)) {
    bool is_signed;
    OK(QOX_IteratorCurrent(fields, &field));
    OK(QOX_DigitalSignatureFieldHasCryptographicSignature(field, &is_signed));
    /* Empty signature fields are passed over. When none is signed, is_good keeps the caller's
       value, so callers start it as false. */
    if (!is_signed) continue;
    OK(QOX_DigitalSignatureFieldVerify(field, options, &result));
    OK(QOX_VerificationResultGetVerificationStatus(result, is_good));
    OK(QOX_VerificationResultGetPermissionsStatus(result, &changes));
    OK(QOX_VerificationResultDestroy(result));
    break;
  }
  OK(QOX_IteratorDestroy(fields));
  return changes;
}

static void SignAndChange(QOX_PDFDoc doc, const char* name) {
  const QOX_UString path = In("signed.pdf"), key = In("key.p12"), none = String("");
  QOX_DigitalSignatureField field;
  QOX_Obj text = NULL, value;
  bool is_good = false;
  OK(QOX_PDFDocCreateDigitalSignatureField(doc, none, &field));
  /* Locking all fields is what makes the later change of a value a forbidden one. */
  OK(QOX_DigitalSignatureFieldSetFieldPermissions(&field, QOX_SignatureLockAll, NULL, 0));
  /* Nothing is signed until the save below, so the check must come after it. */
  OK(QOX_DigitalSignatureFieldSignOnNextSave(&field, key, none));
  OK(QOX_PDFDocSave(doc, path, 0));
  if (Verify(doc, &is_good) != QOX_SignatureChangesNone || !is_good) fprintf(stderr, "%s:\n", name);
  CHECK(is_good);

  ForEach(doc, FindText, &text);
  if (text) { /* as a program does it that knows nothing of signatures */
    /* Writes the value straight into the field's dictionary, past the functions for fields. */
    OK(QOX_ObjPutString(text, "V", "other", &value));
    /* An incremental save only appends, so the signed bytes remain as they were and the change has
       to be found by comparing what was added with what the signature permits. */
    OK(QOX_PDFDocSave(doc, path, QOX_SDFDocSaveIncremental));
    const QOX_SignatureChangesStatus changes = Verify(doc, &is_good);
    if (is_good) fprintf(stderr, "%s:\n", name);
    CHECK(!is_good && changes == QOX_SignatureChangesDisallowed);
  }
  OK(QOX_UStringDestroy(path));
  OK(QOX_UStringDestroy(key));
  OK(QOX_UStringDestroy(none));
}

static void Live(const char* path) {
  const QOX_PDFDoc doc = Open(path);
  /* The order starts as unequal, so it must really be written for the check to pass. */
  int number = 0, order = 1;
  bool is_signed;
  /* Files that do not open or have no fields are skipped, though ForFiles still counts them. */
  if (!doc || !ForEach(doc, NULL, NULL)) {
    OK(QOX_PDFDocDestroy(doc));
    return;
  }
  /* Has to come before Fill, so that the form's scripts run as values are set. */
  OK(QOX_PDFDocJSContextInitialize(doc));
  ForEach(doc, Fill, &number);

  /* Opened from the file again, so it has none of the values yet; they reach it only through the
     XFDF. */
  const QOX_PDFDoc copy = Open(path);
  const QOX_UString written = String(""), read = String("");
  QOX_FDFDoc data;
  QOX_UString xfdf;
  OK(QOX_PDFDocFDFExtract(doc, QOX_PDFDocFDFForms, &data));
  OK(QOX_FDFDocSaveAsXFDFAsString(data, &xfdf));
  OK(QOX_PDFDocMergeXFDFString(copy, xfdf, NULL));
  ForEach(doc, Append, written);
  ForEach(copy, Append, read);
  OK(QOX_UStringCompare(written, read, -1, &order));
  /* Values that scripts computed are compared too. Both documents list their fields in the same
     order, as they come from one file. */
  if (order != 0) fprintf(stderr, "%s:\n", path);
  CHECK(order == 0);
  OK(QOX_UStringDestroy(xfdf));
  OK(QOX_UStringDestroy(written));
  OK(QOX_UStringDestroy(read));
  OK(QOX_FDFDocDestroy(data));
  OK(QOX_PDFDocDestroy(doc));

  OK(QOX_PDFDocHasSignatures(copy, &is_signed));
  /* A file that already has a signature is left as it is: a new one would bring its lock on top,
     and Verify looks only at the first. */
  if (!is_signed) SignAndChange(copy, path);
  OK(QOX_PDFDocFlattenAnnotations(copy, true));
  /* Flattening draws the fields into the pages and takes them out of the form, so none may be
     left. */
  CHECK(ForEach(copy, NULL, NULL) == 0);
  OK(QOX_PDFDocDestroy(copy));
}

static void Judge(const char* path) {
  const QOX_PDFDoc doc = Open(path);
  bool is_good = false;
  /* A document that does not open leaves is_good false and so passes: what counts is that no
     changed file is called good. */
  if (doc) Verify(doc, &is_good);
  if (is_good) fprintf(stderr, "%s:\n", path);
  CHECK(!is_good);
  OK(QOX_PDFDocDestroy(doc));
}

static size_t ForFiles(const char* pattern, void (*use)(const char* path)) {
  char path[1000];
  glob_t files;
  snprintf(path, sizeof path, "%s/pdf/%s", getenv("LUMOSA_CORPUS"), pattern);
  /* No match returns 0 as well, so a wrong folder shows in the counts that main checks. */
  if (glob(path, 0, NULL, &files) != 0) return 0;
  const size_t count = files.gl_pathc;
  for (size_t i = 0; i < count; ++i) use(files.gl_pathv[i]);
  globfree(&files);
  return count;
}

int main(void) {
  char command[400];
  /* Without the files there is nothing to test, and the program ends as a success. */
  if (!getenv("LUMOSA_CORPUS")) return 0;
  CHECK(mkdtemp(folder));
  snprintf(command, sizeof command,
           "cd %s && openssl req -x509 -newkey rsa:2048 -nodes -subj /CN=x -keyout key.pem -out cert.pem 2>&1 &&"
           " openssl pkcs12 -export -inkey key.pem -in cert.pem -passout pass: -out key.p12",
           folder);
  Run(command);
  OK(QOX_LumosaInitialize(NULL));
  OK(QOX_LumosaEnableJavaScript(true));
  OK(QOX_VerificationOptionsCreate(0, &options));
  /* The certificate made above is signed by itself, so no chain of trust could confirm it. */
  OK(QOX_VerificationOptionsEnableTrustVerification(options, false));
  CHECK(ForFiles("library/*.pdf", Live) + ForFiles("viewer/*.pdf", Live) > 100);
  /* Names without a star, such as "hide", match only that very file; each pattern must find at
     least one. */
  static const char* const changed[] = {"*spoofing*", "hide",           "replace",    "*sneaky",
                                        "modified*",  "*removed-pages", "*corrupted*"};
  for (size_t i = 0; i < sizeof changed / sizeof *changed; ++i) {
    snprintf(command, sizeof command, "signed*/%s.pdf", changed[i]);
    CHECK(ForFiles(command, Judge) > 0);
  }
  OK(QOX_VerificationOptionsDestroy(options));
  OK(QOX_LumosaTerminate());
  snprintf(command, sizeof command, "rm -r %s", folder);
  Run(command);
  return failures != 0;
}
