/* Documents as a store of objects, as a C program meets them. */
#define _POSIX_C_SOURCE 200809L /* popen */
#include <pthread.h>
#include <time.h>

#include "lumosa/QOX_Filter.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_PDFDocInfo.h"
#include "lumosa/QOX_PDFDocViewPrefs.h"
#include "lumosa/QOX_SDFDoc.h"
#include "lumosa/QOX_SecurityHandler.h"
#include "lumosa/QOX_UString.h"
#include "lumosa/QOX_UndoManager.h"
#include "lumosa/QOX_Vector.h"
#include "sample.h"

/* Takes the string over: it is destroyed here, so a caller must not use or destroy it afterwards.
   The expected text must fit into the 64 bytes together with its terminator. */
static void CheckText(QOX_UString text, const char* expected) {
  char buffer[64] = "";
  uint32_t length;
  OK(QOX_UStringConvertToUtf8(text, buffer, sizeof buffer, true, &length));
  CHECK(strcmp(buffer, expected) == 0);
  QOX_UStringDestroy(text);
}

static void Information(void) {
/* One row for each text entry. The name in quotes serves twice below: as the key in the Info
   dictionary and as the value that is stored, so a setter or getter that mixes up two entries
   shows. */
#define TEXT(name) \
  { QOX_PDFDocInfoSet##name, QOX_PDFDocInfoGet##name, QOX_PDFDocInfoGet##name##Obj, #name }
  static const struct {
    QOX_Exception (*set)(QOX_PDFDocInfo, QOX_UString);
    QOX_Exception (*get)(QOX_PDFDocInfo, QOX_UString*);
    QOX_Exception (*get_obj)(QOX_PDFDocInfo, QOX_Obj*);
    const char* name;
  } texts[] = {TEXT(Title), TEXT(Author), TEXT(Subject), TEXT(Keywords), TEXT(Creator), TEXT(Producer)};
  QOX_SDFDoc doc;
  QOX_Obj trailer, entry, dict;
  QOX_PDFDocInfo info;
  QOX_UString text;
  QOX_Date date, read;
  bool yes;

  OK(QOX_SDFDocCreate(&doc));
  OK(QOX_SDFDocGetTrailer(doc, &trailer));
  /* Info is a number here, where a dictionary belongs. Reading must still succeed and give
     defaults: an empty title, and a date with year 0, month 1 and no object behind it. */
  OK(QOX_ObjPutNumber(trailer, "Info", 1, &entry)); /* damaged */
  OK(QOX_PDFDocInfoCreate(trailer, &info));
  OK(QOX_PDFDocInfoGetTitle(info, &text));
  CheckText(text, "");
  OK(QOX_PDFDocInfoGetModDate(info, &read));
  CHECK(read.m_year == 0 && read.m_month == 1 && !read.mp_obj);

  /* All entries are set before the first is read, so one setter that overwrites the entry of
     another is noticed. */
  for (size_t i = 0; i < sizeof texts / sizeof *texts; ++i) {
    text = String(texts[i].name);
    OK(texts[i].set(info, text));
    QOX_UStringDestroy(text);
  }
  /* Fetched only now, because Info was still a number before the first setter replaced it with a
     dictionary. */
  OK(QOX_ObjFindObj(trailer, "Info", &dict));
  for (size_t i = 0; i < sizeof texts / sizeof *texts; ++i) {
    OK(texts[i].get(info, &text));
    CheckText(text, texts[i].name);
    OK(texts[i].get_obj(info, &entry));
    QOX_Obj found;
    OK(QOX_ObjFindObj(dict, texts[i].name, &found));
    /* Compares handles, not values: the getter has to give the very object that is in the
       dictionary, not an equal copy. */
    CHECK(entry && entry == found);
  }
  /* A name is not a string, so the title reads as empty again instead of failing or giving
     "NoText". */
  OK(QOX_ObjPutName(dict, "Title", "NoText", &entry));
  OK(QOX_PDFDocInfoGetTitle(info, &text));
  CheckText(text, "");

  OK(QOX_DateInit(1999, 12, 31, 23, 59, 58, &date));
  OK(QOX_DateSetUT(&date, '-'));
  OK(QOX_DateSetUTHour(&date, 8));
  OK(QOX_DateSetUTMinutes(&date, 30));
  /* A date put together in memory counts as not valid even with all fields filled in, yet both
     setters accept it. The one read back from the document is valid and has the same fields, with
     the offset -08:30. */
  OK(QOX_DateIsValid(&date, &yes));
  CHECK(!yes);
  OK(QOX_PDFDocInfoSetCreationDate(info, &date));
  OK(QOX_PDFDocInfoSetModDate(info, &date));
  OK(QOX_PDFDocInfoGetCreationDate(info, &read));
  OK(QOX_DateIsValid(&read, &yes));
  CHECK(yes && QOX_DateGetYear(&read) == 1999 && QOX_DateGetMonth(&read) == 12 && QOX_DateGetDay(&read) == 31);
  CHECK(QOX_DateGetHour(&read) == 23 && QOX_DateGetMinute(&read) == 59 && QOX_DateGetSecond(&read) == 58);
  CHECK(QOX_DateGetUT(&read) == '-' && QOX_DateGetUTHour(&read) == 8 && QOX_DateGetUTMin(&read) == 30);
  /* A date can only be written into a string object, and dict is a dictionary. */
  FAILS(QOX_DateUpdate(&read, dict, &yes), "SetString() can't be invoked on Obj of this type.");
  OK(QOX_SDFDocDestroy(doc));
}

static QOX_Obj Trailer(QOX_SDFDoc doc) {
  QOX_Obj trailer = NULL;
  OK(QOX_SDFDocGetTrailer(doc, &trailer));
  return trailer;
}

/* An absent key is no error: the lookup succeeds and gives NULL. Checks such as !Find(...) depend
   on this, and so does GetStep. */
static QOX_Obj Find(QOX_Obj dict, const char* key) {
  QOX_Obj found = NULL;
  OK(QOX_ObjFindObj(dict, key, &found));
  return found;
}

/* Two pages that share a font and know their parent. */
static void Imports(void) {
  QOX_SDFDoc from, to;
  /* Only two pages are made. The third place stays NULL to serve as the bad entry of an import
     list further down. */
  QOX_Obj parent, font, pages[3] = {NULL}, copies[2] = {NULL}, x;
  bool same;
  OK(QOX_SDFDocCreate(&from));
  OK(QOX_SDFDocCreate(&to));
  OK(QOX_SDFDocCreateIndirectDict(from, &parent));
  OK(QOX_SDFDocCreateIndirectDict(from, &font));
  for (int i = 0; i < 2; ++i) {
    OK(QOX_SDFDocCreateIndirectDict(from, &pages[i]));
    OK(QOX_ObjPut(pages[i], "Parent", parent, &x));
    OK(QOX_ObjPut(pages[i], "Font", font, &x));
  }
  /* Both pages go in one call, which is why the font they share is copied once and both copies
     refer to the same one. The parent is excluded, so the copies have no Parent at all. */
  OK(QOX_SDFDocImportObjsWithExcludeList(to, pages, 2, &parent, 1, copies));
  CHECK(copies[0] != copies[1] && Find(copies[0], "Font") == Find(copies[1], "Font"));
  CHECK(!Find(copies[0], "Parent"));
  uint32_t size;
  OK(QOX_SDFDocXRefSize(to, &size));
  /* Two pages and one font make three objects, and the table also counts the entry for object
     number 0. */
  CHECK(size == 4);

  /* A shallow import leaves out what the page refers to. The deep one below brings Font and Parent
     along, and only then does the copy equal its source. */
  OK(QOX_SDFDocImportObj(to, pages[0], false, &x));
  CHECK(!Find(x, "Font"));
  OK(QOX_SDFDocImportObj(to, pages[0], true, &x));
  OK(QOX_ObjIsEqualValue(x, pages[0], &same));
  CHECK(same);

  /* An empty list is fine, even with NULL for both arrays. */
  OK(QOX_SDFDocImportObjs(to, NULL, 0, NULL));
  /* Cleared so that the check at the end can tell that none of the failing imports has written a
     result. */
  copies[0] = NULL;
  FAILS(QOX_SDFDocImportObjs(to, pages, 3, copies), "A NULL pointer encountered in the object import list");
  /* x lives in the target document while the other two pages come from the source, so the list now
     mixes two documents. */
  pages[2] = x;
  FAILS(QOX_SDFDocImportObjs(to, pages, 3, copies), "All import objects must belong to the same source document");
  /* The first page is both to be imported and to be skipped, which is refused rather than decided
     one way. */
  FAILS(QOX_SDFDocImportObjsWithExcludeList(to, pages, 2, pages, 1, copies), "both Import list and Skip list");
  FAILS(QOX_SDFDocImportObj(to, NULL, true, &x), "A NULL pointer can't be imported");
  CHECK(!copies[0]);
  OK(QOX_SDFDocDestroy(from));
  OK(QOX_SDFDocDestroy(to));
}

/* Needs a document whose trailer has a Root already. Putting the same key again replaces the
   former number. */
static void SetStep(QOX_SDFDoc doc, double number) {
  QOX_Obj x;
  OK(QOX_ObjPutNumber(Find(Trailer(doc), "Root"), "Step", number, &x));
}

/* Gives 0 when there is no Step, so callers store only numbers other than 0 to tell the two apart. */
static double GetStep(QOX_SDFDoc doc) {
  double number = 0;
  const QOX_Obj step = Find(Find(Trailer(doc), "Root"), "Step");
  if (step) OK(QOX_ObjGetNumber(step, &number));
  return number;
}

/* Three changes, two of them undone and one redone, as the saved document has them. */
static void Undo(void) {
  QOX_SDFDoc doc;
  QOX_Obj root;
  QOX_UndoManager manager;
  QOX_ResultSnapshot step;
  QOX_DocSnapshot next, state;
  bool yes;
  OK(QOX_SDFDocCreate(&doc));
  OK(QOX_SDFDocCreateIndirectDict(doc, &root));
  /* Root has to be there before the manager is made: SetStep writes into it, and an undo must not
     take it away. */
  OK(QOX_ObjPut(Trailer(doc), "Root", root, &root));
  OK(QOX_PDFDocGetUndoManager(doc, &manager));
  OK(QOX_SDFDocDestroy(doc)); /* the manager still holds it */

  /* With nothing to undo, this still succeeds and hands out a snapshot, which is merely not valid.
     It has to be destroyed like any other. */
  OK(QOX_UndoManagerGetNextUndoSnapshot(manager, &state));
  OK(QOX_DocSnapshotIsValid(state, &yes));
  CHECK(!yes);
  OK(QOX_DocSnapshotDestroy(state));
  /* Nothing has changed since the manager was made, so this step leads from a state to the same
     state. */
  OK(QOX_UndoManagerTakeSnapshot(manager, &step));
  OK(QOX_ResultSnapshotIsNullTransition(step, &yes));
  CHECK(yes);
  OK(QOX_ResultSnapshotDestroy(step));

  /* A snapshot after each change makes each change a step of its own. Without them, one undo could
     not stop at 2 and then at 1. */
  for (int i = 1; i <= 3; ++i) {
    SetStep(doc, i);
    OK(QOX_UndoManagerTakeSnapshot(manager, &step));
    OK(QOX_ResultSnapshotIsOk(step, &yes));
    CHECK(yes);
    OK(QOX_ResultSnapshotDestroy(step));
  }
  /* i is the number expected after the undo, not the one being undone: from 3 the first undo leads
     to 2, the second to 1. */
  for (int i = 2; i >= 1; --i) {
    OK(QOX_UndoManagerCanUndo(manager, &yes));
    CHECK(yes);
    /* Has to be asked before the undo, since it names the state that the undo is about to reach.
       Afterwards it would name the one before that. */
    OK(QOX_UndoManagerGetNextUndoSnapshot(manager, &next));
    OK(QOX_UndoManagerUndo(manager, &step));
    OK(QOX_ResultSnapshotCurrentState(step, &state));
    /* The state is a handle of its own and stays usable after the step it came from is destroyed. */
    OK(QOX_ResultSnapshotDestroy(step));
    OK(QOX_DocSnapshotEquals(state, next, &yes));
    CHECK(yes && GetStep(doc) == i);
    OK(QOX_DocSnapshotDestroy(state));
    OK(QOX_DocSnapshotDestroy(next));
  }
  /* Goes from 1 back to 2. The change to 3 is still ahead, so another redo must be possible. */
  OK(QOX_UndoManagerRedo(manager, &step));
  CHECK(GetStep(doc) == 2);
  OK(QOX_ResultSnapshotDestroy(step));
  OK(QOX_UndoManagerCanRedo(manager, &yes));
  CHECK(yes);

  const uint8_t* data;
  uint64_t size;
  QOX_SDFDoc saved;
  /* Writes the state the document is in now, 2, and not the last change ever made, 3. The document
     stays alive while the saved one reads these bytes. */
  OK(QOX_SDFDocSaveMemory(doc, &data, &size, 0, NULL, "%PDF-1.7"));
  OK(QOX_SDFDocCreateFromMemoryBuffer(data, size, &saved));
  CHECK(GetStep(saved) == 2);
  OK(QOX_SDFDocDestroy(saved));
  /* Comes last because the handle of the document was given up long ago: only the manager has kept
     doc usable, and after this it must not be touched. */
  OK(QOX_UndoManagerDestroy(manager));
}

/* The smallest document with a page: a catalog, a page tree and one empty page of 100 by 100. The
   three are indirect objects since page and tree refer to each other. Expects a new document, as
   it puts in its own Root. */
static void BuildPage(QOX_SDFDoc doc) {
  QOX_Obj root, pages, page, kids, x;
  OK(QOX_SDFDocCreateIndirectDict(doc, &root));
  OK(QOX_SDFDocCreateIndirectDict(doc, &pages));
  OK(QOX_SDFDocCreateIndirectDict(doc, &page));
  OK(QOX_ObjPut(Trailer(doc), "Root", root, &x));
  OK(QOX_ObjPutName(root, "Type", "Catalog", &x));
  OK(QOX_ObjPut(root, "Pages", pages, &x));
  OK(QOX_ObjPutName(pages, "Type", "Pages", &x));
  /* Has to agree with the number of pages in Kids. */
  OK(QOX_ObjPutNumber(pages, "Count", 1, &x));
  OK(QOX_ObjPutArray(pages, "Kids", &kids));
  OK(QOX_ObjPushBack(kids, page, &x));
  OK(QOX_ObjPutName(page, "Type", "Page", &x));
  OK(QOX_ObjPut(page, "Parent", pages, &x));
  OK(QOX_ObjPutRect(page, "MediaBox", 0, 0, 100, 100, &x));
}

/* Through all ways out of a document and into one. */
static void Saves(void) {
  QOX_SDFDoc doc, copy;
  QOX_Obj root, x;
  QOX_Filter memory;
  const uint8_t* data;
  uint8_t* written;
  uint64_t size, old_size;
  const char* header;
  bool yes;
  OK(QOX_SDFDocCreate(&doc));
  OK(QOX_SDFDocCreateIndirectDict(doc, &root));
  OK(QOX_ObjPut(Trailer(doc), "Root", root, &x));
  /* This full save gives the document a form to which the incremental save can append. Its size
     and its header are compared with the later result. */
  OK(QOX_SDFDocSaveMemory(doc, &data, &old_size, QOX_SDFDocSaveCompatible, NULL, "%PDF-1.4"));

  /* The same document under a second handle, which outlives the first one. */
  OK(QOX_SDFDocCreateShallowCopy(doc, &copy));
  /* No second document is made: both handles are the same pointer, and each needs its own destroy. */
  CHECK(copy == doc);
  OK(QOX_SDFDocDestroy(doc));
  /* A change after the first save, so that the incremental one has something to add. */
  SetStep(copy, 5);
  OK(QOX_FilterCreateMemoryFilter(64, false, &memory));
  OK(QOX_SDFDocSaveStream(copy, memory, QOX_SDFDocSaveIncremental, "%PDF-1.7"));
  OK(QOX_SDFDocDestroy(copy));
  OK(QOX_FilterCount(memory, &size));
  OK(QOX_FilterMemoryFilterGetBuffer(memory, &written));
  /* An incremental save keeps the earlier bytes and adds to them. So the file grows, and it still
     begins with 1.4 although 1.7 was asked for. */
  CHECK(size > old_size && memcmp(written, "%PDF-1.4", 8) == 0);

  /* The filter was written to until now. It has to be turned round before a document can read from
     it. */
  OK(QOX_FilterMemoryFilterSetAsInputFilter(memory));
  OK(QOX_SDFDocCreateFromFilter(memory, &doc));
  /* 5 was set after the first save, so it can only come from the appended part. */
  CHECK(GetStep(doc) == 5);
  OK(QOX_SDFDocGetHeader(doc, &header));
  CHECK(strcmp(header, "%PDF-1.4") == 0);
  OK(QOX_SDFDocHasRepairedXRef(doc, &yes));
  CHECK(!yes);
  /* An object number that isn't in use gives a null object, not an error. Swapping with the same
     number fails, however. */
  OK(QOX_SDFDocGetObj(doc, 99, &x));
  OK(QOX_ObjIsNull(x, &yes));
  CHECK(yes);
  FAILS(QOX_SDFDocSwap(doc, 1, 99), "Swap operation failed.");
  OK(QOX_SDFDocDestroy(doc));

  /* A linearized file, which the document then has as its own until it lets go of it. */
  const char* const path = NewFile();
  QOX_UString name = String(path), found;
  OK(QOX_SDFDocCreate(&doc));
  BuildPage(doc);
  OK(QOX_SDFDocSave(doc, name, QOX_SDFDocSaveLinearized, NULL, "%PDF-1.7"));
  QOX_UStringDestroy(name);
  OK(QOX_SDFDocDestroy(doc));
  /* Opened anew, because being linearized is a property of the file that was read, with its
     dictionary and hint stream. */
  OK(QOX_SDFDocCreateFromFileString(path, &doc));
  OK(QOX_SDFDocGetFileName(doc, &found));
  CheckText(found, path);
  OK(QOX_SDFDocIsLinearized(doc, &yes));
  CHECK(yes);
  OK(QOX_SDFDocGetLinearizationDict(doc, &x));
  CHECK(Find(x, "Linearized"));
  OK(QOX_SDFDocGetHintStream(doc, &x));
  OK(QOX_ObjIsStream(x, &yes));
  CHECK(yes);
  OK(QOX_SDFDocIsModified(doc, &yes));
  CHECK(!yes);
  /* In PDF a null entry means the same as no entry, but putting one still counts as a
     modification. Opening the file and asking for its parts did not. */
  OK(QOX_ObjPutNull(Trailer(doc), "X"));
  OK(QOX_SDFDocIsModified(doc, &yes));
  CHECK(yes);
  static const char request[] = "{\"get\": {\"catalog\": 1}}";
  const char* answer;
  /* The length of the request leaves out the terminator, and the size of the answer does so too,
     as the comparison with strlen shows. */
  OK(QOX_SDFDocCustomQuery(doc, request, sizeof request - 1, &answer, &size));
  CHECK(size == strlen(answer) && strstr(answer, "\"Type\":\"|N|Catalog\""));
  /* The document lets go of its file while it is still open. The handle remains valid and has to
     be destroyed, but saving fails from now on. */
  OK(QOX_SDFDocReleaseFileHandles(doc));
  CHECK(remove(path) == 0);
  FAILS(QOX_SDFDocSaveMemory(doc, &data, &size, 0, NULL, "%PDF-1.7"), "Document is not attached to a file");
  OK(QOX_SDFDocDestroy(doc));
  OK(QOX_SDFDocReleaseFileHandles(NULL));

  /* Cleared to see that a failed opening leaves the handle as it was. */
  doc = NULL;
  FAILS(QOX_SDFDocCreateFromFileString("/no/such/file.pdf", &doc), "file.pdf");
  FAILS(QOX_SDFDocCreateFromFilter(NULL, &doc), "There is no file to open");
  CHECK(!doc);
  /* NULL is accepted as the document to copy, and what comes out can be passed to destroy. */
  OK(QOX_SDFDocCreateShallowCopy(NULL, &doc));
  OK(QOX_SDFDocDestroy(doc));
}

/* Every way to tell the password, and what it opens. */
static void Passwords(void) {
  static const char* const passwords[] = {"secret", "wrong"};
  QOX_SDFDoc doc, saved;
  QOX_SecurityHandler handler;
  QOX_Obj title;
  const uint8_t* data;
  uint64_t size;
  bool yes;
  OK(QOX_SDFDocCreate(&doc));
  OK(QOX_SDFDocIsEncrypted(doc, &yes));
  CHECK(!yes);
  /* A document without encryption opens with any password. */
  OK(QOX_SDFDocInitStdSecurityHandler(doc, "any", 0, &yes));
  CHECK(yes);
  BuildPage(doc);
  OK(QOX_ObjPutString(Find(Trailer(doc), "Root"), "Title", "plain", &title));
  OK(QOX_SDFDocSaveMemory(doc, &data, &size, 0, NULL, "%PDF-1.7")); /* readable, and not to be copied as it is */
  OK(QOX_SecurityHandlerCreateDefault(&handler));
  OK(QOX_SecurityHandlerChangeUserPassword(handler, passwords[0]));
  OK(QOX_SDFDocSetSecurityHandler(doc, handler));
  /* The bytes saved before are readable, so appending to them won't do: with a new security
     handler all of it has to be written again. */
  OK(QOX_SDFDocIsFullSaveRequired(doc, &yes));
  CHECK(yes);
  OK(QOX_SDFDocSaveMemory(doc, &data, &size, QOX_SDFDocSaveCompatible, NULL, "%PDF-1.7"));
  /* i / 2 picks the way to give the password and i % 2 the password: even rounds have the right
     one. For example, 5 gives "wrong" as a string object. Each round opens the document anew, so
     no attempt profits from an earlier one. */
  for (int i = 0; i < 8; ++i) {
    const char* password = passwords[i % 2];
    const uint32_t length = (uint32_t)strlen(password);
    QOX_UString text = String(password);
    bool opened = false;
    OK(QOX_SDFDocCreateFromMemoryBuffer(data, size, &saved));
    /* Length 0 doesn't mean an empty password: "secret" opens the document here, so the text
       counts up to its terminator. */
    if (i / 2 == 0) OK(QOX_SDFDocInitStdSecurityHandler(saved, password, 0, &opened));
    /* Here the length decides. Round 2 takes 6 letters of "secrets", which is "secret" and opens;
       round 3 takes 7 of "secretly", which is "secretl" and doesn't. */
    if (i / 2 == 1) OK(QOX_SDFDocInitStdSecurityHandler(saved, i % 2 ? "secretly" : "secrets", 6 + i % 2, &opened));
    if (i / 2 == 2) OK(QOX_SDFDocInitStdSecurityHandlerUString(saved, text, &opened));
    if (i / 2 == 3) OK(QOX_SDFDocInitStdSecurityHandlerBuffer(saved, (const uint8_t*)password, length, &opened));
    CHECK(opened == (i % 2 == 0));
    if (opened) {
      const uint8_t* bytes;
      QOX_Vector raw;
      uint32_t raw_size;
      /* The same string in two forms: the buffer is decrypted and reads "plain", while the raw one
         is what the file holds, 32 bytes for 5 letters. The raw vector belongs to the caller and
         is destroyed here. */
      title = Find(Find(Trailer(saved), "Root"), "Title");
      OK(QOX_ObjGetBuffer(title, &bytes));
      CHECK(memcmp(bytes, "plain", 5) == 0);
      OK(QOX_ObjGetRawBuffer(title, &raw));
      OK(QOX_VectorGetSize(raw, &raw_size));
      CHECK(raw_size == 32);
      OK(QOX_VectorDestroy(raw));
    }
    QOX_UStringDestroy(text);
    OK(QOX_SDFDocDestroy(saved));
  }
  OK(QOX_SDFDocDestroy(doc));
}

/* ThreadSanitizer doesn't know the threads of C11. */
static void* TryFromAnotherThread(void* doc) {
  /* Static, since the caller reads it through the returned pointer after the thread has ended.
     That allows only one such thread at a time, which Others ensures by joining it. */
  static int result;
  /* Both start as true, so a call that forgets to report its failure is noticed. */
  bool writes = true, reads = true;
  struct timespec before, after;
  timespec_get(&before, TIME_UTC);
  OK(QOX_SDFDocTimedLock(doc, 200, &writes));
  timespec_get(&after, TIME_UTC);
  /* The nanoseconds may go down while the seconds go up: from 1.9 to 2.1 this is 1 - 0.8 = 0.2
     seconds. The check asks for 0.15 of the 200 milliseconds to leave room for imprecise clocks. */
  const double waited = difftime(after.tv_sec, before.tv_sec) + (after.tv_nsec - before.tv_nsec) / 1e9;
  CHECK(!writes && waited > 0.15);
  OK(QOX_SDFDocTryLock(doc, &writes));
  OK(QOX_SDFDocTryLockRead(doc, &reads));
  /* Given back before the thread ends, or the document would remain locked for reading by a thread
     that is gone. */
  if (reads) OK(QOX_SDFDocUnlockRead(doc));
  /* 0 means that the other thread gets no lock, 1 that it may read, 2 or more that it may write. */
  result = writes * 2 + reads;
  return &result;
}

/* What another thread can lock at this moment. The caller has to hold a lock, because the thread
   expects its wait for the exclusive one to fail. -1 stands for a thread that didn't run and
   matches no expected result. */
static int Others(QOX_SDFDoc doc) {
  pthread_t thread;
  void* can;
  if (pthread_create(&thread, NULL, TryFromAnotherThread, doc) || pthread_join(thread, &can)) return -1;
  return *(int*)can;
}

static void Locks(void) {
  QOX_SDFDoc doc;
  bool yes;
  OK(QOX_SDFDocCreate(&doc));
  OK(QOX_SDFDocLock(doc));
  /* The same thread may take the exclusive lock repeatedly, and a read lock on top of it. Each
     needs its own unlock: after the first one below, the exclusive lock is still held once and
     others get nothing. */
  OK(QOX_SDFDocTryLock(doc, &yes));
  OK(QOX_SDFDocLockRead(doc));
  OK(QOX_SDFDocUnlock(doc));
  CHECK(yes && Others(doc) == 0);
  OK(QOX_SDFDocUnlock(doc));
  CHECK(Others(doc) == 1); /* this thread still reads */
  /* Waiting here would never end, as the thread would wait for its own read lock. So it is an
     error instead. */
  FAILS(QOX_SDFDocLock(doc), "Calling PDFDoc.Lock() is not allowed when owning a read lock");
  OK(QOX_SDFDocUnlockRead(doc));
  FAILS(QOX_SDFDocUnlock(doc), "This thread does not have an exclusive lock.");
  FAILS(QOX_SDFDocUnlockRead(doc), "This thread does not have a read lock.");
  /* A negative time is accepted, and a free lock is given at once. */
  OK(QOX_SDFDocTimedLockRead(doc, -5, &yes));
  CHECK(yes);
  OK(QOX_SDFDocUnlockRead(doc));
  OK(QOX_SDFDocDestroy(doc));
}

/* What each setting reads as: before it is set, after each value, and after a value that there isn't. */
static void ViewPreferences(void) {
#define PREF(name) QOX_PDFDocViewPrefsGet##name, QOX_PDFDocViewPrefsSet##name
  /* For each setting: what it reads as when absent, how many values it has, counted from 0, and
     what it reads as after an unknown one. Then its key, and the name that the highest value
     writes. */
  static const struct {
    QOX_Exception (*get)(QOX_PDFDocViewPrefs, uint32_t*);
    QOX_Exception (*set)(QOX_PDFDocViewPrefs, uint32_t);
    uint32_t missing, count, beyond;
    const char *key, *last;
  } codes[] = {
      {PREF(PageMode), 0, 6, 0, "PageMode", "UseAttachments"},
      {PREF(LayoutMode), 0, 7, 1, "PageLayout", "TwoPageRight"},
      {PREF(ViewArea), 1, 5, 4, "ViewArea", "ArtBox"},
      {PREF(ViewClip), 1, 5, 4, "ViewClip", "ArtBox"},
      {PREF(PrintArea), 1, 5, 4, "PrintArea", "ArtBox"},
      {PREF(PrintClip), 1, 5, 4, "PrintClip", "ArtBox"},
  };
#undef PREF
  QOX_SDFDoc doc;
  QOX_Obj catalog, dict, entry;
  const char* name;
  uint32_t code = 99;
  bool yes;
  OK(QOX_SDFDocCreate(&doc));
  OK(QOX_SDFDocCreateIndirectDict(doc, &catalog));
  OK(QOX_ObjPut(Trailer(doc), "Root", catalog, &entry));
  /* The preferences are handed out as the catalog itself, which is why every call below takes the
     catalog. */
  OK(QOX_PDFDocGetViewPrefs(doc, &dict));
  CHECK(dict == catalog);
  OK(QOX_PDFDocViewPrefsGetDirection(catalog, &yes));
  CHECK(yes);
  for (size_t i = 0; i < sizeof codes / sizeof *codes; ++i) {
    OK(codes[i].get(catalog, &code));
    CHECK(code == codes[i].missing);
    /* Goes up to the highest value and stops there, so the entry then holds the name in `last`.
       For PageMode the last value is 5, written as UseAttachments. */
    for (uint32_t value = 0; value < codes[i].count; ++value) {
      OK(codes[i].set(catalog, value));
      OK(codes[i].get(catalog, &code));
      CHECK(code == value);
    }
    /* The first two settings are entries of the catalog, the others of its ViewerPreferences,
       which exist once one of them is set. After the loop, dict is that dictionary, and the code
       further down uses it. */
    dict = i < 2 ? catalog : Find(catalog, "ViewerPreferences");
    OK(QOX_ObjGetName(Find(dict, codes[i].key), &name));
    CHECK(strcmp(name, codes[i].last) == 0);
    /* Setting an unknown value succeeds. What it then reads as need not be the value for an absent
       entry: ViewArea gives 4 here but 1 when absent. */
    OK(codes[i].set(catalog, 99));
    OK(codes[i].get(catalog, &code));
    CHECK(code == codes[i].beyond);
  }
  /* The default is expressed by having no entry, so setting it removes the key. */
  OK(QOX_PDFDocViewPrefsSetLayoutMode(catalog, QOX_PageLayoutDefault));
  CHECK(!Find(catalog, "PageLayout"));

  for (uint32_t pref = QOX_ViewPrefHideToolbar; pref <= QOX_ViewPrefDisplayDocTitle; ++pref) {
    OK(QOX_PDFDocViewPrefsGetPref(catalog, pref, &yes));
    CHECK(!yes);
    OK(QOX_PDFDocViewPrefsSetPref(catalog, pref, true));
    OK(QOX_PDFDocViewPrefsGetPref(catalog, pref, &yes));
    CHECK(yes);
  }
  /* An entry of the wrong type is left alone: setting the preference succeeds, but the number
     stays in place, the same object as before, and reads as false. */
  OK(QOX_ObjPutNumber(dict, "FitWindow", 1, &entry));
  OK(QOX_PDFDocViewPrefsSetPref(catalog, QOX_ViewPrefFitWindow, true));
  OK(QOX_PDFDocViewPrefsGetPref(catalog, QOX_ViewPrefFitWindow, &yes));
  CHECK(!yes && Find(dict, "FitWindow") == entry);

  OK(QOX_PDFDocViewPrefsSetNonFullScreenPageMode(catalog, QOX_PageModeUseThumbs));
  /* Full screen makes no sense as the mode after leaving full screen. The call succeeds but is
     ignored, and the former value stays. */
  OK(QOX_PDFDocViewPrefsSetNonFullScreenPageMode(catalog, QOX_PageModeFullScreen));
  OK(QOX_PDFDocViewPrefsGetNonFullScreenPageMode(catalog, &code));
  CHECK(code == QOX_PageModeUseThumbs);
  OK(QOX_PDFDocViewPrefsSetDirection(catalog, false));
  OK(QOX_PDFDocViewPrefsGetDirection(catalog, &yes));
  CHECK(!yes);

  QOX_Obj page, place, action, x;
  /* Without an OpenAction there is nothing to remove, and none must appear. */
  OK(QOX_PDFDocViewPrefsSetInitialPage(catalog, NULL));
  CHECK(!Find(catalog, "OpenAction"));
  OK(QOX_SDFDocCreateIndirectDict(doc, &page));
  OK(QOX_SDFDocCreateIndirectArray(doc, &place));
  OK(QOX_ObjPushBack(place, page, &x));
  OK(QOX_ObjPushBackName(place, "Fit", &x));
  /* The destination, a page and how to fit it, is not stored directly: OpenAction becomes an
     action which has it under D. */
  OK(QOX_PDFDocViewPrefsSetInitialPage(catalog, place));
  action = Find(catalog, "OpenAction");
  OK(QOX_ObjIsEqualValue(Find(action, "D"), place, &yes));
  CHECK(yes);
  OK(QOX_SDFDocDestroy(doc));
}

/* Each group makes and destroys its own documents. The exit code tells whether any check has
   failed. */
int main(void) {
  ViewPreferences();
  Saves();
  Passwords();
  Locks();
  Imports();
  Undo();
  Information();
  return failures != 0;
}
