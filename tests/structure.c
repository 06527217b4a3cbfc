/* The structure of a document as a C program makes and reads it; another program finds it in the saved file. */
#define _POSIX_C_SOURCE 200809L /* popen */
#include <stdlib.h>
#include <unistd.h>

#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_Page.h"
#include "lumosa/QOX_Rect.h"
#include "lumosa/QOX_STree.h"
#include "sample.h"

/* Builds a section with a heading and marked content in it, reads the tree back through the same
   library, lets the heading go on over a second page, and last looks for both in the printout of
   pdfinfo. Elements and items are records on this stack, passed by address and filled by the
   calls. The tree has to exist before content can be added to an element. */
int main(void) {
  char path[] = "/tmp/structureXXXXXX", command[200];
  QOX_PDFDoc doc = NewDocument(), other = NewDocument();
  QOX_Page page, next, found;
  QOX_STree tree;
  QOX_SElement heading, section, parent, kid;
  QOX_ContentItem item;
  QOX_Rect box = {0};
  QOX_UString title;
  const char* type;
  int32_t first = -1, second = -1, count, number;
  bool yes;
  OK(QOX_PDFDocGetPage(doc, 1, &page));

  OK(QOX_SElementCreate(page, &parent));
  FAILS(QOX_SElementCreateContentItem(&parent, other, page, 0, &first), "no structure tree");
  OK(QOX_PDFDocDestroy(other));
  OK(QOX_STreeCreateFromPDFDoc(doc, &tree));
  OK(QOX_SElementCreateFromPDFDoc(doc, "Sect", &section));
  OK(QOX_SElementCreateFromPDFDoc(doc, "H1", &heading));
  OK(QOX_STreeInsert(tree, &section, 0));
  OK(QOX_SElementInsert(&section, &heading, -1));
  OK(QOX_SElementCreateContentItem(&heading, doc, page, 0, &first));
  /* Marks are numbered by page, not by element: the section's first one gets 1 because the heading
     took 0 on this page. Position 5 lies past the end, and the item becomes kid 1. */
  OK(QOX_SElementCreateContentItem(&section, doc, page, 5, &second));
  CHECK(first == 0 && second == 1);

  OK(QOX_STreeGetKid(tree, 0, &parent));
  OK(QOX_SElementGetNumKids(&parent, &count));
  CHECK(count == 2);
  OK(QOX_SElementIsContentItem(&parent, 0, &yes));
  CHECK(!yes);
  OK(QOX_SElementGetAsStructElem(&parent, 0, &kid));
  OK(QOX_SElementGetType(&kid, &type));
  CHECK(strcmp(type, "H1") == 0);
  OK(QOX_SElementGetTitle(&kid, &title));
  OK(QOX_UStringDestroy(title));
  OK(QOX_SElementGetAsContentItem(&parent, 1, &item));
  OK(QOX_ContentItemGetType(&item, &number));
  CHECK(number == QOX_ContentItemMCID);
  OK(QOX_ContentItemGetMCID(&item, &number));
  CHECK(number == second);
  OK(QOX_ContentItemGetPage(&item, &found));
  OK(QOX_ObjIsEqual(found, page, &yes));
  CHECK(yes);

  /* An element that goes on on the next page: each of its marks stays on its own. */
  OK(QOX_PageGetCropBox(page, &box));
  OK(QOX_PDFDocPageCreate(doc, &box, &next));
  OK(QOX_PDFDocPagePushBack(doc, next));
  OK(QOX_SElementCreateContentItem(&heading, doc, next, 1, &number));
  CHECK(number == 0);
  for (int32_t i = 0; i < 2; ++i) {
    OK(QOX_SElementGetAsContentItem(&heading, i, &item));
    OK(QOX_ContentItemGetMCID(&item, &number));
    OK(QOX_ContentItemGetPage(&item, &found));
    /* Both marks have the number 0, so only the page tells them apart. */
    CHECK(number == 0 && found == (i ? next : page));
  }
  /* The section has the kids 0 and 1, so 2 is the first index past the end. */
  FAILS(QOX_SElementGetAsContentItem(&parent, 2, &item), "Failed to get the content item");
  FAILS(QOX_STreeInsert(tree, NULL, 0), "null");

  /* mkstemp leaves the file open, but only its name is needed. */
  close(mkstemp(path));
  OK(Save(doc, path, 0));
  snprintf(command, sizeof command, "pdfinfo -struct %s", path);
  /* The indentation shows that the heading lies within the section. */
  CHECK(strstr(Run(command), "Sect\n  H1 (block)"));
  unlink(path);
  OK(QOX_PDFDocDestroy(doc));
  return failures != 0;
}
