/* Bookmarks, destinations, actions and page labels as a C program meets them; another program reads the result. */
#define _POSIX_C_SOURCE 200809L /* popen */
#include <stdlib.h>
#include <unistd.h>

#include "lumosa/QOX_Action.h"
#include "lumosa/QOX_Bookmark.h"
#include "lumosa/QOX_Destination.h"
#include "lumosa/QOX_PDFDoc.h"
#include "sample.h"

/* Builds one document of ten pages and gives it bookmarks, actions and page labels, each checked
   through the library right after it is made. TenPages has to run first, because it fills this
   array, from which the other tests take the targets of their destinations. At the end main saves
   the document and looks in qpdf's report for what the tests have left there, so a change to a
   page, title or prefix above also needs a change in main. Indexes count from 0, page numbers in
   labels and in the report from 1. */
static QOX_Page pages[10];

static QOX_PDFDoc TenPages(void) {
  QOX_PDFDoc doc = NULL;
  QOX_Rect box;
  OK(QOX_PDFDocCreate(&doc));
  OK(QOX_RectInit(0, 0, 100, 200, &box));
  for (int i = 0; i < 10; ++i) {
    OK(QOX_PDFDocPageCreate(doc, &box, &pages[i]));
    OK(QOX_PDFDocPagePushBack(doc, pages[i]));
  }
  return doc;
}

static void CheckTitle(QOX_Bookmark bookmark, const char* expected) {
  QOX_UString title = NULL;
  /* Starts empty, so a failed conversion can't match a title by chance. */
  char text[64] = "";
  uint32_t length;
  OK(QOX_BookmarkGetTitle(bookmark, &title));
  OK(QOX_UStringConvertToUtf8(title, text, sizeof text, true, &length));
  CHECK(strcmp(text, expected) == 0);
  OK(QOX_UStringDestroy(title));
}

/* Takes the function to call, since adding a child, a next or a previous item differs in nothing
   else; where is the item that the new one is placed under or beside. */
static QOX_Bookmark Add(QOX_Exception (*add)(QOX_Bookmark, QOX_UString, QOX_Bookmark*), QOX_Bookmark where,
                        const char* title) {
  const QOX_UString text = String(title);
  QOX_Bookmark made = NULL;
  OK(add(where, text, &made));
  OK(QOX_UStringDestroy(text));
  return made;
}

/*  one (open): one.1 (closed: one.1.1 one.1.2), one.2;  two */
static void Bookmarks(QOX_PDFDoc doc) {
  QOX_Bookmark one, two, first, second, found;
  QOX_Destination place;
  QOX_Action action;
  int32_t count;
  bool yes;
  double red, green, blue;
  const QOX_UString title = String("one");

  OK(QOX_PDFDocGetFirstBookmark(doc, &found));
  CHECK(!found);
  OK(QOX_BookmarkCreate(doc, title, &one));
  /* Until it is added to the document, the new item hangs nowhere and has no parent. */
  FAILS(QOX_BookmarkGetParent(one, &found), "The dictionary does not contain required key: Parent");
  OK(QOX_PDFDocAddRootBookmark(doc, one));
  two = Add(QOX_BookmarkAddNewNext, one, "two");
  /* The second child comes first, so that the next line has something to insert one.1 in front of. */
  second = Add(QOX_BookmarkAddNewChild, one, "one.2");
  first = Add(QOX_BookmarkAddNewPrev, second, "one.1");
  Add(QOX_BookmarkAddNewChild, first, "one.1.1");
  Add(QOX_BookmarkAddNewChild, first, "one.1.2");
  OK(QOX_BookmarkGetOpenCount(one, &count));
  /* Counts all that is visible below: one.1, one.1.1, one.1.2 and one.2. Closing one.1 hides its
     two children, which leaves 2. */
  CHECK(count == 4);
  OK(QOX_BookmarkSetOpen(first, false));
  OK(QOX_BookmarkGetOpenCount(one, &count));
  CHECK(count == 2);
  OK(QOX_BookmarkGetIndent(first, &count));
  CHECK(count == 2);
  /* An item that already has a place in the tree can't be added a second time. */
  FAILS(QOX_BookmarkAddChild(two, first), "Bookmark is linked to the bookmark tree");

  /* pages[6] is the seventh page; main looks for that 7 in the report. */
  OK(QOX_DestinationCreateFitR(pages[6], 10, 20, 30, 40, &place));
  OK(QOX_BookmarkSetAction(one, place));
  /* The key contains a zero byte, so its length of 3 is given and can't be taken from strlen. */
  OK(QOX_ActionCreateGotoWithKey((QOX_ByteString){(const uint8_t*)"a\0b", 3}, place, &action));
  OK(QOX_BookmarkSetAction(two, action));
  OK(QOX_BookmarkSetColor(two, 1, 0.5, 0));
  OK(QOX_BookmarkGetColor(two, &red, &green, &blue));
  CHECK(red == 1 && green == 0.5 && blue == 0);

  OK(QOX_BookmarkFind(one, title, &found));
  CHECK(found == one);
  OK(QOX_UStringDestroy(title));
  OK(QOX_BookmarkGetFirstChild(one, &found));
  CheckTitle(found, "one.1");
  OK(QOX_BookmarkDelete(second));
  OK(QOX_BookmarkGetNext(first, &found));
  /* With one.2 deleted, one.1 is the last child and has no next item. The handle of the deleted
     item can still be asked for children. */
  CHECK(!found);
  OK(QOX_BookmarkHasChildren(second, &yes));
  CHECK(!yes);
  FAILS(QOX_BookmarkGetNext(NULL, &found), "Invalid Bookmark");
}

/* An item that says that it lies below itself */
static void BookmarkInLoop(QOX_PDFDoc doc) {
  const QOX_UString title = String("loop");
  QOX_Bookmark item;
  QOX_Obj entry;
  int32_t count;
  OK(QOX_BookmarkCreate(doc, title, &item));
  OK(QOX_UStringDestroy(title));
  /* Whoever follows the parents upwards from here never reaches a root, so adding the child has to
     notice the loop and come to an end. The item is never added to the document's root, which
     keeps the loop out of the saved outline. */
  OK(QOX_ObjPut(item, "Parent", item, &entry));
  Add(QOX_BookmarkAddNewChild, item, "child");
  OK(QOX_BookmarkGetOpenCount(item, &count));
  CHECK(count == 1);
}

static void Actions(QOX_PDFDoc doc) {
  static const struct {
    QOX_Exception (*create)(QOX_SDFDoc, const char*, QOX_Action*);
    QOX_ActionType type;
  } kinds[] = {{QOX_ActionCreateURI, QOX_ActionURI},
               {QOX_ActionCreateLaunch, QOX_ActionLaunch},
               {QOX_ActionCreateImportData, QOX_ActionImportData},
               {QOX_ActionCreateJavaScript, QOX_ActionJavaScript}};
  const char* const fields[] = {"a", "b.c"};
  QOX_Action action, uri;
  QOX_ActionType type;
  QOX_Destination place;
  QOX_DestinationFitType fit;
  QOX_Obj object;
  QOX_Page page;
  bool yes;
  for (size_t i = 0; i < sizeof kinds / sizeof *kinds; ++i) {
    OK(kinds[i].create(doc, "text", &action));
    OK(QOX_ActionGetType(action, &type));
    CHECK(type == kinds[i].type);
    OK(QOX_ActionNeedsWriteLock(action, &yes));
    /* Of the four kinds, only importing data and running a script can change the document. */
    CHECK(yes == (type == QOX_ActionImportData || type == QOX_ActionJavaScript));
  }
  OK(QOX_ActionCreateURI(doc, "https://example.org", &uri));
  /* action is still the last one from the loop, the JavaScript. The URI action alone needs no
     lock, but what follows it counts too. */
  OK(QOX_ObjPut(uri, "Next", action, &object));
  OK(QOX_ActionNeedsWriteLock(uri, &yes));
  CHECK(yes);
  /* Replaces the script with the action itself: the search must end in spite of the loop, and
     finds nothing that needs a lock. */
  OK(QOX_ObjPut(uri, "Next", uri, &object));
  OK(QOX_ActionNeedsWriteLock(uri, &yes));
  CHECK(!yes);

  OK(QOX_ActionCreateHideField(doc, fields, 2, &action));
  OK(QOX_ActionCreateResetForm(doc, &action));
  OK(QOX_Action_SetFormActionFlag(action, QOX_ActionGetMethod, true));
  OK(QOX_Action_GetFormActionFlag(action, QOX_ActionGetMethod, &yes));
  CHECK(yes);

  OK(QOX_DestinationCreateXYZ(pages[9], 1, 2, 0, &place));
  /* Stores the destination under a name, and place is then fetched anew through that name to show
     that it still leads to the tenth page. */
  OK(QOX_ActionCreateGotoWithKey((QOX_ByteString){(const uint8_t*)"last", 4}, place, &action));
  OK(QOX_ActionGetDest(action, &place)); /* through the name */
  OK(QOX_DestinationGetFitType(place, &fit));
  CHECK(fit == QOX_DestinationXYZ);
  OK(QOX_DestinationGetPage(place, &page));
  CHECK(page == pages[9]);
  OK(QOX_PDFDocSetOpenAction(doc, action));
  OK(QOX_ObjPutName(action, "D", "nowhere", &object)); /* in a document without a dictionary of names */
  OK(QOX_ActionGetDest(action, &place));
  OK(QOX_DestinationIsValid(place, &yes));
  CHECK(!yes);
  /* Now the key is a name object and no longer a string, and still has to lead to the destination
     stored above. This is also how the open action goes into the saved file. */
  OK(QOX_ObjPutName(action, "D", "last", &object));
  OK(QOX_ActionGetDest(action, &place));
  OK(QOX_DestinationIsValid(place, &yes));
  CHECK(yes);
  FAILS(QOX_DestinationCreateFit(NULL, &place), "Destinations cannot be created from direct pages");
}

/* Fetches the label from the document on each call, so it sees changes made through another
   handle. */
static void CheckLabel(QOX_PDFDoc doc, int32_t page, const char* expected) {
  QOX_PageLabel label;
  QOX_UString title = NULL;
  char text[64] = "";
  uint32_t length;
  OK(QOX_PDFDocGetPageLabel(doc, page, &label));
  OK(QOX_PageLabelGetLabelTitle(&label, page, &title));
  OK(QOX_UStringConvertToUtf8(title, text, sizeof text, true, &length));
  /* The comma keeps the message and the count under the same condition. */
  if (strcmp(text, expected)) fprintf(stderr, "page %d: %s instead of %s\n", page, text, expected), ++failures;
  OK(QOX_UStringDestroy(title));
}

static void Labels(QOX_PDFDoc doc) {
  QOX_PageLabel label;
  int32_t last;
  const QOX_UString prefix = String("A-");
  OK(QOX_PageLabelCreate(doc, QOX_PageLabelRomanLowercase, prefix, 3, &label));
  OK(QOX_UStringDestroy(prefix));
  OK(QOX_PDFDocSetPageLabel(doc, 5, &label));
  CheckLabel(doc, 4, "4");
  /* Numbering starts with 3 on page 5, so page 6 gets 4, in Roman numerals iv. Page 4 lies before
     the label and shows its plain number; page 11 doesn't exist and gets an empty text. */
  CheckLabel(doc, 6, "A-iv");
  CheckLabel(doc, 11, "");
  OK(QOX_PDFDocGetPageLabel(doc, 7, &label));
  /* -1 means that no later label ends the range; asked for the last page, the library answers with
     the end of the document, 10. */
  CHECK(label.first_page == 5 && label.last_page == -1);
  OK(QOX_PageLabelGetLastPageNum(&label, &last));
  CHECK(last == 10);
  OK(QOX_PageLabelSetStart(&label, 2147483647)); /* as a file may say */
  /* Page 10 is 5 after the start: 2147483647 + 5 exceeds 32 bits and must not wrap. So large a
     number comes out in digits, not in Roman numerals. */
  CheckLabel(doc, 10, "A-2147483652");
  /* The label belongs to the document, so the extreme start would otherwise be saved with it. */
  OK(QOX_PageLabelSetStart(&label, 1));
}

int main(void) {
  char path[] = "/tmp/navigationXXXXXX", command[200];
  QOX_PDFDoc doc = TenPages();
  Bookmarks(doc);
  BookmarkInLoop(doc);
  Actions(doc);
  Labels(doc);
  /* Only reserves a unique name; Save then writes to it by path. */
  close(mkstemp(path));
  OK(Save(doc, path, 0));
  /* With && the JSON appears only if the check has passed, so the searches below depend on it. */
  snprintf(command, sizeof command, "qpdf --check %s && qpdf --json --json-key=outlines --json-key=pagelabels %s", path,
           path);
  const char* seen = Run(command);
  CHECK(strstr(seen, "No syntax or stream encoding errors"));
  CHECK(strstr(seen, "\"destpageposfrom1\": 7"));
  CHECK(strstr(seen, "\"title\": \"one.1.2\""));
  CHECK(strstr(seen, "\"/P\": \"u:A-\""));
  OK(QOX_PDFDocDestroy(doc));
  unlink(path);
  return failures != 0;
}
