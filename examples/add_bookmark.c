/* Adds a bookmark that leads to a page.
 *
 *   add_bookmark DOCUMENT RESULT PAGE TITLE
 */
#include "example.h"

/* Opens a document, adds a root bookmark and saves the result under another name. The bookmark's
   target is built from the inside out: the page gives a destination, that gives an action, and the
   bookmark gets the action. */
int main(int argc, char** argv) {
  if (argc != 5) return Usage(argv[0], "DOCUMENT RESULT PAGE TITLE");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  QOX_Page page = GetPage(doc, argv[3]);
  QOX_UString title = Text(argv[4]);
  QOX_Bookmark bookmark;
  QOX_Destination place;
  QOX_Action action;
  Check(QOX_BookmarkCreate(doc, title, &bookmark));
  Check(QOX_DestinationCreateFit(page, &place));
  Check(QOX_ActionCreateGoto(place, &action));
  Check(QOX_BookmarkSetAction(bookmark, action));
  Check(QOX_PDFDocAddRootBookmark(doc, bookmark));
  Check(QOX_UStringDestroy(title));
  Save(doc, argv[2]);
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
