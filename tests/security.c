/* Encryption as a C program asks for it, judged by another program; and handlers with callbacks of the client. */
#define _POSIX_C_SOURCE 200809L
#include <stdlib.h>
#include <unistd.h>

#include "lumosa/QOX_Annot.h"
#include "lumosa/QOX_Field.h"
#include "lumosa/QOX_Lumosa.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_PDFDoc.h"
#include "lumosa/QOX_SecurityHandler.h"
#include "sample.h"

/* Creates security handlers, encrypts small documents with them and checks the results both
   through the library and through the reports of qpdf. The name of the folder becomes a real one
   when main calls mkdtemp, and the tests that save write one after the other to the same file in
   it, so they can't run at once. The first tests look at a handler alone: its numbers, then its
   passwords. The later ones save a document, open it again and ask what may be read. The last one
   attaches a client whose functions log their calls, and compares that log word for word. */
static char folder[] = "/tmp/security-XXXXXX";

/* Only of use after main has made the folder, because the name still ends in X's before that. */
static const char* Path(void) {
  static char path[60];
  snprintf(path, sizeof path, "%s/out.pdf", folder);
  return path;
}

/* Takes the user's password as well as the owner's; what the handler allows afterwards depends on
   which one it was. The caller destroys the document. */
static QOX_SDFDoc Open(const char* password) {
  QOX_SDFDoc doc = NULL;
  bool fits = false;
  OK(QOX_SDFDocCreateFromFileString(Path(), &doc));
  OK(QOX_SDFDocInitStdSecurityHandler(doc, password, 0, &fits));
  CHECK(fits);
  return doc;
}

/* What another program tells about the saved file. */
static const char* Report(const char* password) {
  char command[200];
  /* The errors are joined to the output, so that a refused password can be found in the text, too. */
  snprintf(command, sizeof command, "qpdf --password=%s --check --show-encryption %s 2>&1", password, Path());
  return Run(command);
}

static void Settings(void) {
  static const struct {
    /* The key length is in bytes: 40 bits are 5, 128 are 16 and 256 are 32. */
    uint32_t algorithm, v, key_length, revision;
    bool is_rc4;
  } kinds[] = {
      {1, 1, 5, 2, true}, {2, 2, 16, 3, true}, {3, 4, 16, 4, false}, {4, 5, 32, 6, false}, {7, 5, 16, 6, false}};
  static const struct {
    int32_t bits, v;
    /* What is expected if the code is accepted. Bits are rounded up to whole bytes, so 41 bits
       need 6. The rows with an error have zeros here, which nobody compares. */
    uint32_t key_length, revision;
    const char* error;
  } codes[] = {{40, 1, 5, 2, ""},
               {128, 1, 0, 0, "The encryption algorithm V=1 supports only 40 bits keys."},
               {32, 2, 0, 0, "Invalid key length for V=2 encryption."},
               {41, 2, 6, 3, ""},
               {256, 5, 32, 6, ""}};
  /* The revision alone decides the other two numbers. All rows are applied to one handler in turn,
     so the last one also shows that the 32 bytes of revision 6 don't stay. */
  static const struct { uint32_t revision, v, key_length; } changes[] = {{3, 2, 16}, {4, 4, 16}, {6, 5, 32}, {5, 1, 5}};
  QOX_SecurityHandler sh = NULL;
  uint32_t v, length, revision;
  const char* name;
  bool yes;

  for (size_t i = 0; i < sizeof kinds / sizeof *kinds; ++i) {
    OK(QOX_SecurityHandlerCreate(kinds[i].algorithm, &sh));
    OK(QOX_SecurityHandlerGetEncryptionAlgorithmID(sh, &v));
    OK(QOX_SecurityHandlerGetKeyLength(sh, &length));
    OK(QOX_SecurityHandlerGetRevisionNumber(sh, &revision));
    CHECK(v == kinds[i].v && length == kinds[i].key_length && revision == kinds[i].revision);
    /* A call gives null when it succeeds. The order matters in all these checks: the value is only
       read after the call that fills it. */
    CHECK(!QOX_SecurityHandlerIsRC4(sh, &yes) && yes == kinds[i].is_rc4);
    /* A new handler grants even the owner's right, before any password is given. */
    CHECK(!QOX_SecurityHandlerAuthorize(sh, QOX_PERMISSION_OWNER, &yes) && yes);
    CHECK(!QOX_SecurityHandlerGetPermission(sh, 11, &yes) && !yes);
    OK(QOX_SecurityHandlerDestroy(sh));
  }
  for (size_t i = 0; i < sizeof codes / sizeof *codes; ++i) {
    /* Reset in each round, since the check below wants either an error or a handler, never both or
       neither. */
    sh = NULL;
    const QOX_Exception error = QOX_SecurityHandlerCreateFromEncCode("Mine", codes[i].bits, codes[i].v, &sh);
    CHECK(strcmp(QOX_GetMessage(error), codes[i].error) == 0 && !error == !!sh);
    if (!sh) continue;
    CHECK(!QOX_SecurityHandlerGetKeyLength(sh, &length) && length == codes[i].key_length);
    CHECK(!QOX_SecurityHandlerGetRevisionNumber(sh, &revision) && revision == codes[i].revision);
    CHECK(!QOX_SecurityHandlerGetHandlerDocName(sh, &name) && strcmp(name, "Mine") == 0);
    OK(QOX_SecurityHandlerDestroy(sh));
  }
  OK(QOX_SecurityHandlerCreate(QOX_SECURITY_RC4_40, &sh));
  for (size_t i = 0; i < sizeof changes / sizeof *changes; ++i) {
    OK(QOX_SecurityHandlerChangeRevisionNumber(sh, changes[i].revision));
    CHECK(!QOX_SecurityHandlerGetEncryptionAlgorithmID(sh, &v) && v == changes[i].v);
    CHECK(!QOX_SecurityHandlerGetKeyLength(sh, &length) && length == changes[i].key_length);
  }
  OK(QOX_SecurityHandlerDestroy(sh));
  /* The greatest number shows that the name is made from an unsigned value; a signed one would
     give -1. */
  OK(QOX_KavelloCustomSecurityHandlerCreate(UINT32_MAX, &sh));
  CHECK(!QOX_SecurityHandlerGetHandlerDocName(sh, &name) && strcmp(name, "QOX_Custom4294967295") == 0);
  /* This handler is not of the kind that takes a client's functions, and the call has to say so. */
  FAILS(QOX_SecurityHandlerSetDerived(sh, NULL, NULL, NULL, NULL, NULL, NULL, NULL, NULL), "another kind");
  OK(QOX_SecurityHandlerDestroy(sh));

  /* A missing handler is reported with the message, the function and the condition that did not
     hold. */
  const QOX_Exception error = QOX_SecurityHandlerSetModified(NULL, true);
  CHECK(strcmp(QOX_GetMessage(error), "Operation on invalid object") == 0);
  CHECK(strcmp(QOX_GetFunction(error), "QOX_SecurityHandlerSetModified") == 0 &&
        strcmp(QOX_GetCondExpr(error), "sh") == 0);
  /* Cloning null gives null, and destroying null does nothing; neither is an error. */
  CHECK(!QOX_SecurityHandlerClone(NULL, &sh) && !sh && !QOX_SecurityHandlerDestroy(NULL));
}

/* Which forms of a password change what, and count as a change of the settings. */
static void Passwords(void) {
  /* The accent takes two bytes in UTF-8 but one in the encoding of older revisions; the Greek
     letter has no place in that one at all. */
  const QOX_UString accent = String("\xC3\xA9"), none = String(""), greek = String("\xCE\xB1");
  /* The zero in the middle shows which calls go by the given length: a call that stopped at it
     would keep one byte, not three. */
  const uint8_t bytes[] = {'a', 0, 'b'};
  QOX_SecurityHandler sh;
  const char* text;
  uint32_t user, master;
  bool modified;

  OK(QOX_SecurityHandlerCreate(QOX_SECURITY_AES_128, &sh));
/* Clears the mark of a change, makes the call, and compares the sizes of both passwords and the
   mark. The sizes carry over from one line to the next, so the order of the calls below is part of
   the test. */
#define EXPECT(call, user_size, master_size, is_modified)                                     \
  do {                                                                                        \
    OK(QOX_SecurityHandlerSetModified(sh, false));                                            \
    OK(call);                                                                                 \
    CHECK(!QOX_SecurityHandlerGetUserPasswordSize(sh, &user) && user == (user_size));         \
    CHECK(!QOX_SecurityHandlerGetMasterPasswordSize(sh, &master) && master == (master_size)); \
    CHECK(!QOX_SecurityHandlerIsModified(sh, &modified) && modified == (is_modified));        \
  } while (0)
  EXPECT(QOX_SecurityHandlerInitPassword(sh, "abcd"), 4, 4, false);
  /* Null leaves the password alone, whereas the empty text in the next line removes it and counts
     as a change. */
  EXPECT(QOX_SecurityHandlerChangeUserPassword(sh, NULL), 4, 4, false);
  EXPECT(QOX_SecurityHandlerChangeUserPassword(sh, ""), 0, 4, true);
  EXPECT(QOX_SecurityHandlerChangeMasterPasswordNonAscii(sh, bytes, 3), 0, 3, true);
  /* A length of 0 means nothing to do for this form, but for the NonAscii form two lines below it
     empties the password. */
  EXPECT(QOX_SecurityHandlerChangeMasterPasswordBuffer(sh, bytes, 0), 0, 3, false);
  EXPECT(QOX_SecurityHandlerChangeMasterPasswordBuffer(sh, bytes, 2), 0, 2, true);
  EXPECT(QOX_SecurityHandlerChangeMasterPasswordNonAscii(sh, bytes, 0), 0, 0, true);
  EXPECT(QOX_SecurityHandlerChangeMasterPassword(sh, "abcde"), 0, 5, true);
  EXPECT(QOX_SecurityHandlerChangeMasterPasswordUString(sh, none), 0, 5, false);
  EXPECT(QOX_SecurityHandlerChangeMasterPasswordUString(sh, accent), 0, 1, true);
  EXPECT(QOX_SecurityHandlerChangeUserPasswordNonAscii(sh, bytes, 3), 3, 1, true);
  EXPECT(QOX_SecurityHandlerChangeUserPasswordBuffer(sh, bytes, 1), 1, 1, true);
  /* The Init forms set both passwords at once and don't count as a change, unlike the Change forms
     above. */
  EXPECT(QOX_SecurityHandlerInitPasswordNonAscii(sh, bytes, 3), 3, 3, false);
  EXPECT(QOX_SecurityHandlerInitPasswordBuffer(sh, bytes, 0), 0, 0, false);
  EXPECT(QOX_SecurityHandlerInitPasswordUString(sh, accent), 1, 1, false);
  /* The accent is stored as the single byte E9. */
  CHECK(!QOX_SecurityHandlerGetUserPassword(sh, &text) && strcmp(text, "\xE9") == 0);
  CHECK(!QOX_SecurityHandlerGetMasterPassword(sh, &text) && strcmp(text, "\xE9") == 0);
  /* A length of 0 was accepted above with a real pointer; here it is the missing pointer that is
     refused. */
  FAILS(QOX_SecurityHandlerInitPasswordBuffer(sh, NULL, 0), "Empty buffer.");
  FAILS(QOX_SecurityHandlerChangeUserPasswordNonAscii(sh, bytes, UINT64_MAX), "vector too long");
  /* Refused at this revision, but accepted with two bytes after the change to revision 6 below. */
  FAILS(QOX_SecurityHandlerChangeUserPasswordUString(sh, greek), "must be compatible with PDFDoc encoding");
  EXPECT(QOX_SecurityHandlerChangeRevisionNumber(sh, 6), 2, 2, true); /* the same text, in another encoding */
  EXPECT(QOX_SecurityHandlerChangeUserPasswordUString(sh, greek), 2, 2, true);
  EXPECT(QOX_SecurityHandlerSetPermission(sh, 11, false), 2, 2, false);
  /* Setting this to true is no change, and setting it to false afterwards is one. */
  EXPECT(QOX_SecurityHandlerSetEncryptMetadata(sh, true), 2, 2, false);
  EXPECT(QOX_SecurityHandlerSetEncryptMetadata(sh, false), 2, 2, true);
  OK(QOX_SecurityHandlerDestroy(sh));
  QOX_UStringDestroy(accent), QOX_UStringDestroy(none), QOX_UStringDestroy(greek);
}

static void Encrypt(void) {
  static const struct {
    uint32_t algorithm;
    /* These are searched for in the report of qpdf, so they must follow its wording. */
    const char* revision;
    const char* method;
  } kinds[] = {{QOX_SECURITY_RC4_40, "R = 2", "RC4"},
               {QOX_SECURITY_RC4_128, "R = 3", "RC4"},
               {QOX_SECURITY_AES_128, "R = 4", "AESv2"},
               {QOX_SECURITY_AES_256, "R = 6", "AESv3"}};
  QOX_SecurityHandler sh;
  QOX_SDFDoc doc;
  QOX_Obj trailer;
  bool yes;

  for (size_t i = 0; i < sizeof kinds / sizeof *kinds; ++i) {
    OK(QOX_SecurityHandlerCreate(kinds[i].algorithm, &sh));
    OK(QOX_SecurityHandlerChangeUserPassword(sh, "user"));
    OK(QOX_SecurityHandlerChangeMasterPassword(sh, "owner"));
    /* One right is taken away and printing is left, so that the report has to show both answers. */
    OK(QOX_SecurityHandlerSetPermission(sh, QOX_PERMISSION_EXTRACT, false));
    doc = NewDocument();
    /* The handler belongs to the document from here on and is not destroyed separately; Callbacks
       shows that it goes together with its document. */
    OK(QOX_SDFDocSetSecurityHandler(doc, sh));
    OK(Save(doc, Path(), 0));
    OK(QOX_SDFDocDestroy(doc));
    const char* report = Report("user");
    CHECK(strstr(report, kinds[i].revision) && strstr(report, "extract for any purpose: not allowed"));
    CHECK(strstr(report, "print low resolution: allowed") && strstr(report, "No syntax or stream encoding errors"));
    /* The method is only looked for with AES; for RC4 the revision has to do. */
    if (kinds[i].method[0] == 'A') CHECK(strstr(report, kinds[i].method));

    doc = Open("user");
    OK(QOX_SDFDocGetTrailer(doc, &trailer));
    OK(QOX_SDFDocGetSecurityHandler(doc, &sh));
    CHECK(!QOX_SecurityHandlerIsMasterPasswordRequired(sh, &yes) && yes);
    CHECK(!QOX_SecurityHandlerIsUserPasswordRequired(sh, &yes) && yes);
    /* The user's password opens the document, but gives neither the owner's right nor the one that
       was taken away. */
    CHECK(!QOX_SecurityHandlerAuthorize(sh, QOX_PERMISSION_OWNER, &yes) && !yes);
    CHECK(!QOX_SecurityHandlerAuthorize(sh, QOX_PERMISSION_EXTRACT, &yes) && !yes);
    CHECK(!QOX_SecurityHandlerIsAES(sh, &yes) && yes == (kinds[i].method[0] == 'A'));
    CHECK(!QOX_SecurityHandlerIsAESObj(sh, trailer, &yes) && yes == (kinds[i].method[0] == 'A'));

    /* The natural way to change a password. */
    OK(QOX_SDFDocDestroy(doc));
    /* Opened as the owner this time, since the settings are to be changed. */
    doc = Open("owner");
    OK(QOX_SDFDocGetSecurityHandler(doc, &sh));
    /* Changes the document's own handler, which is then set again before saving. */
    OK(QOX_SecurityHandlerChangeUserPassword(sh, "changed"));
    OK(QOX_SDFDocSetSecurityHandler(doc, sh));
    OK(Save(doc, Path(), 0));
    OK(QOX_SDFDocDestroy(doc));
    /* The new password works and the old one doesn't. Each report is searched before the next one
       overwrites it, as both stand in the same buffer. */
    CHECK(strstr(Report("changed"), "is user password") && strstr(Report("user"), "Incorrect password"));
    /* The owner's password has outlived the change of the user's, and it is enough to remove the
       encryption. */
    doc = Open("owner");
    OK(QOX_SDFDocRemoveSecurity(doc));
    OK(Save(doc, Path(), 0));
    OK(QOX_SDFDocDestroy(doc));
    CHECK(strstr(Report(""), "File is not encrypted"));
  }
}

/* Encrypted bytes are no text. */
static void TextsNeedThePassword(void) {
  const QOX_UString name = String("name");
  QOX_SecurityHandler sh;
  QOX_PDFDoc doc = NewDocument();
  QOX_Obj catalog, language;
  QOX_Field field;
  bool fits;

  /* Name and value of the field are texts, so both are encrypted in the saved file. */
  OK(QOX_PDFDocFieldCreateFromStrings(doc, name, QOX_FieldText, name, name, &field));
  OK(QOX_SecurityHandlerCreate(QOX_SECURITY_AES_128, &sh));
  OK(QOX_SecurityHandlerChangeUserPassword(sh, "user"));
  OK(QOX_SDFDocSetSecurityHandler(doc, sh));
  OK(Save(doc, Path(), QOX_SDFDocSaveCompatible));
  OK(QOX_SDFDocDestroy(doc));
  /* No password is given yet. The objects can be found by their keys all the same; only their
     texts stay closed. */
  OK(QOX_SDFDocCreateFromFileString(Path(), &doc));
  OK(QOX_PDFDocGetRoot(doc, &catalog));
  OK(QOX_ObjFindObj(catalog, "Lang", &language));
  /* The pointer leads to a temporary copy, so that name keeps its value whatever the call stores
     there. */
  FAILS(QOX_ObjGetAsPDFText(language, &(QOX_UString){name}), "its texts can't be read");
  FAILS(QOX_PDFDocGetField(doc, name, &field), "its texts can't be read");
  FAILS(QOX_AnnotGetContents(catalog, &(QOX_UString){name}), "its texts can't be read");
  /* The same open document becomes readable; it needn't be loaded again after the refusals. */
  OK(QOX_SDFDocInitStdSecurityHandler(doc, "user", 0, &fits));
  CHECK(fits && !QOX_PDFDocGetField(doc, name, &field) && field.mp_leaf_node);
  OK(QOX_SDFDocDestroy(doc));
  OK(QOX_UStringDestroy(name));
}

/* A client that notes its calls. */
typedef struct {
  /* One word for each call, in the order in which they come, each followed by a blank. The
     expected texts end in a blank for this reason. */
  char calls[200];
  /* What Authorize and GetData answer, and whether Fill makes a dictionary. */
  bool authorizes, has_data, fills;
  /* Given to the handler when GetData is called; null gives none. */
  const char* password;
  /* The handler that GetData and Fill work on. It must be set before they are called, by Callbacks
     or by MakeHandler. */
  QOX_SecurityHandler sh;
} Client;

/* The library passes the client's pointer twice, as first and as last argument, and both have to
   be the same. */
static void Note(void* data, void* again, const char* call) {
  CHECK(data == again);
  strcat(((Client*)data)->calls, call);
}
static void Destroy(void* data) { Note(data, data, "destroy "); }
static bool Authorize(void* data, uint32_t permission, void* again) {
  /* Opening the document is noted with another word than any other right, so the log tells the two
     questions apart. */
  Note(data, again, permission == QOX_PERMISSION_OPEN ? "open " : "right ");
  return ((Client*)data)->authorizes;
}
static void AuthorizeFailed(void* data, void* again) { Note(data, again, "failed "); }
static bool GetData(void* data, uint32_t permission, void* again) {
  Client* client = data;
  /* A call without a permission leaves no word, and the comparison of the log then fails. */
  Note(data, again, permission ? "data " : "");
  /* Answers the question for a password by setting it on the handler; the library then asks
     Authorize again. */
  if (client->password) OK(QOX_SecurityHandlerInitPassword(client->sh, client->password));
  return client->has_data;
}
static bool Edit(void* data, QOX_SDFDoc doc, void* again) {
  Note(data, again, doc ? "edit " : "");
  return true;
}
static QOX_Obj Fill(void* data, QOX_SDFDoc doc, void* again) {
  Client* client = data;
  QOX_Obj dict = NULL, value;
  Note(data, again, "fill ");
  /* Without a dictionary the save has to fail, which Callbacks tries first. */
  if (!client->fills) return NULL;
  OK(QOX_SecurityHandlerFillEncryptDict(client->sh, doc, &dict));
  /* Replaces the name of the filter, so that opening the file leads to the handler registered as
     "Mine". */
  OK(QOX_ObjPutName(dict, "Filter", "Mine", &value));
  return dict;
}

static QOX_Exception SetClient(QOX_SecurityHandler sh, Client* client) {
  return QOX_SecurityHandlerSetDerived(sh, client, Destroy, NULL, Authorize, AuthorizeFailed, GetData, Edit, Fill);
}

/* For documents with /Filter /Mine. */
static QOX_SecurityHandler MakeHandler(const char* name, int32_t key_bits, int32_t encoding_code, void* client) {
  QOX_SecurityHandler sh = NULL;
  OK(QOX_SecurityHandlerCreateFromEncCode(name, key_bits, encoding_code, &sh));
  OK(SetClient(sh, client));
  ((Client*)client)->sh = sh;
  return sh;
}

static void Callbacks(void) {
  static const struct {
    bool authorizes, has_data;
    /* If the right is given at once, nothing else is asked. If it isn't and the client has no
       data, that is the end. With data that don't help there are three attempts, each with data,
       the question again and a failure. */
    const char* calls;
  } cases[] = {{true, true, "right "},
               {false, false, "right data "},
               {false, true, "right data right failed data right failed data right failed "}};
  Client client = {"", false, false, false, NULL, NULL};
  QOX_SecurityHandler sh, clone;
  QOX_SecurityHandlerDestroyProc destroy;
  QOX_SDFDoc doc = NewDocument();
  void* data = NULL;
  bool yes;

  OK(QOX_SecurityHandlerCreateDefault(&sh));
  /* Without a client there are no data and nothing is edited, but a failed authorization is still
     no error. */
  CHECK(!QOX_SecurityHandlerGetAuthorizationData(sh, QOX_PERMISSION_PRINT, &yes) && !yes);
  CHECK(!QOX_SecurityHandlerEditSecurityData(sh, doc, &yes) && !yes && !QOX_SecurityHandlerAuthorizeFailed(sh));
  OK(SetClient(sh, NULL)); /* without data the functions are not called */
  CHECK(!QOX_SecurityHandlerAuthorize(sh, QOX_PERMISSION_PRINT, &yes) && yes);
  OK(SetClient(sh, &client));
  OK(QOX_SecurityHandlerGetDerived(sh, &data, &destroy, NULL, NULL, NULL, NULL, NULL, NULL));
  CHECK(data == &client && destroy == Destroy);
  /* A missing handler is accepted here, and data keeps what it had. */
  OK(QOX_SecurityHandlerGetDerived(NULL, &data, NULL, NULL, NULL, NULL, NULL, NULL, NULL));
  CHECK(data == &client);
  for (size_t i = 0; i < sizeof cases / sizeof *cases; ++i) {
    /* Fills the same variable again, which also empties the log. The handler keeps its address, so
       it must not be replaced by another one. */
    client = (Client){"", cases[i].authorizes, cases[i].has_data, false, NULL, sh};
    CHECK(!QOX_SecurityHandlerGetPermission(sh, QOX_PERMISSION_PRINT, &yes) && yes == cases[i].authorizes);
    CHECK(strcmp(client.calls, cases[i].calls) == 0);
  }
  client.calls[0] = 0;
  OK(QOX_SecurityHandlerClone(sh, &clone));
  /* The clone doesn't take the client along: it says yes although the client would refuse, and
     neither this question nor its destruction appears in the log. */
  CHECK(!QOX_SecurityHandlerAuthorize(clone, QOX_PERMISSION_PRINT, &yes) && yes && !QOX_SecurityHandlerDestroy(clone));
  CHECK(!QOX_SecurityHandlerEditSecurityData(sh, doc, &yes) && yes && strcmp(client.calls, "edit ") == 0);

  /* A save with the client's dictionary, and one without any: nobody could read what that would write. */
  client.calls[0] = 0;
  OK(QOX_SecurityHandlerChangeUserPassword(sh, "user"));
  OK(QOX_SDFDocSetSecurityHandler(doc, sh));
  FAILS(Save(doc, Path(), 0), "The security handler gave no encryption dictionary");
  /* The log isn't emptied between the two saves. The refused one and this one leave "fill " each,
     and destroying the document adds "destroy ". */
  client.fills = true;
  OK(Save(doc, Path(), 0));
  OK(QOX_SDFDocDestroy(doc));
  CHECK(strcmp(client.calls, "fill fill destroy ") == 0);

  /* The client's leave alone does not make the document readable, his password does. */
  static const struct {
    const char* password;
    /* The client agrees to open in both cases, yet data are asked for. Without a password the new
       handler is destroyed again; with it the client is asked once more, and the handler stays. */
    const char* calls;
  } passwords[] = {{NULL, "open data destroy "}, {"user", "open data open "}};
  OK(QOX_LumosaRegisterSecurityHandler("Mine", "My encryption", MakeHandler));
  OK(QOX_SDFDocCreateFromFileString(Path(), &doc));
  for (size_t i = 0; i < sizeof passwords / sizeof *passwords; ++i) {
    const char* password = passwords[i].password;
    /* The password also serves as the answer of GetData, true unless it is null. The handler is
       still null and is filled in by MakeHandler. */
    client = (Client){"", true, password, true, password, NULL};
    /* The second round uses the same document, so a failed attempt must leave it ready for another
       one. */
    CHECK(!QOX_SDFDocInitSecurityHandler(doc, &client, &yes) && yes == !!password);
    CHECK(strcmp(client.calls, passwords[i].calls) == 0);
  }
  QOX_Obj trailer, root, language;
  OK(QOX_SDFDocGetTrailer(doc, &trailer));
  OK(QOX_ObjFindObj(trailer, "Root", &root));
  OK(QOX_ObjFindObj(root, "Lang", &language));
  const uint8_t* text;
  /* The language from NewDocument is plain text again, which proves that the password really
     decrypts. */
  CHECK(!QOX_ObjGetBuffer(language, &text) && memcmp(text, "en", 2) == 0);
  /* The handler still calls Destroy here, so the client has to live at least as long as the
     document. */
  OK(QOX_SDFDocDestroy(doc));
}

int main(void) {
  OK(QOX_LumosaInitialize(NULL));
  CHECK(mkdtemp(folder));
  Settings();
  Passwords();
  Encrypt();
  TextsNeedThePassword();
  Callbacks();
  /* The file must go first, since only an empty folder can be removed. */
  unlink(Path());
  rmdir(folder);
  OK(QOX_LumosaTerminate());
  return failures != 0;
}
