// The number of a page is right after every kind of change.
#include <gtest/gtest.h>

#include "base/text/UString.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/doc/PageSet.h"
#include "sdf/doc/Document.h"
#include "sdf/history/UndoHistory.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"

namespace qox::PDF {
namespace {

using SDF::N;
using SDF::Obj;

// Takes the order in which the iterator meets the pages as the truth and compares GetIndex with
// it. The middle page is asked first, so the answer can't rest on an earlier one for the start.
// The document must have a page, or size() - 1 would wrap around.
void ExpectRight(const PDFDoc& doc, const char* after) {
  std::vector<Page> pages;
  for (PageIterator it = doc.GetPageIterator(1); !it.AtEnd(); ++it) pages.push_back(it.Current());
  for (size_t i : {pages.size() / 2, size_t{0}, pages.size() - 1})
    EXPECT_EQ(pages[i].GetIndex(), i + 1) << "after " << after;
}

}  // namespace

TEST(PageIndex, FollowsEveryChangeOfTheTree) {
  PDFDoc doc;
  // Thirty pages give the tree inner nodes, which the changes of Kids further down depend on.
  for (int i = 0; i < 30; ++i) doc.PagePushBack(doc.PageCreate({0, 0, 100, 100}));
  ExpectRight(doc, "creation");
  SDF::UndoHistory& history = doc.GetDocument().Part<SDF::UndoHistory>();
  const Page seventh = doc.GetPage(7);
  EXPECT_EQ(seventh.GetIndex(), 7u);

  PageIterator place = doc.GetPageIterator(3);
  doc.PageInsert(place, doc.PageCreate({0, 0, 100, 100}));
  EXPECT_EQ(seventh.GetIndex(), 8u);
  // Separates the insertion from the two removals: the first Undo takes back both removals, the
  // second one the insertion.
  history.TakeSnapshot();
  doc.PageRemove(doc.GetPageIterator(1));
  EXPECT_EQ(seventh.GetIndex(), 7u);
  doc.PageRemove(doc.GetPageIterator(7));
  // The removed page is the seventh itself, and 0 stands for a page that isn't in the tree.
  EXPECT_EQ(seventh.GetIndex(), 0u);
  history.Undo();
  EXPECT_EQ(seventh.GetIndex(), 8u);
  history.Undo();
  EXPECT_EQ(seventh.GetIndex(), 7u);
  history.Redo();
  EXPECT_EQ(seventh.GetIndex(), 8u);
  doc.MovePages(1, doc, PageSet("8", 31), 0);
  EXPECT_EQ(seventh.GetIndex(), 1u);
  ExpectRight(doc, "moves");

  // What a caller does to the objects themselves.
  Obj* kids = doc.GetPages()->FindObj(N::Kids);
  // Moves the first branch, which now holds the page, to the end without any call that knows about
  // pages.
  kids->PushBackCopy(*kids->GetAt(0));
  kids->EraseAt(0);
  ExpectRight(doc, "a change of /Kids");
  EXPECT_GT(seventh.GetIndex(), 1u);
  // This layout gives the objects new numbers, so an index that is kept by object number would be
  // wrong afterwards.
  SDF::SaveToBuffer(doc.GetDocument(), SDF::e_linear_layout, "%PDF-1.7");
  ExpectRight(doc, "new numbers");
  Obj* pages = doc.GetDocument().AddObj(doc.GetPages()->GetDirect()->Clone());
  pages->FindObj(N::Kids)->EraseAt(0);
  // The clone lost its first branch, so Count has to drop by the number of pages in it for the new
  // tree to be consistent.
  pages->PutNumber(N::Count, doc.GetPages()->FindObj(N::Count)->GetNumber() -
                                 doc.GetPages()->FindObj(N::Kids)->GetAt(0)->FindObj(N::Count)->GetNumber());
  doc.GetRoot()->Put(N::Pages, pages);
  ExpectRight(doc, "another tree");
}

TEST(PageIndex, HasNoPagesOfATreeThatCantBeRead) {
  PDFDoc doc;
  const Page page = doc.PageCreate({0, 0, 100, 100});
  doc.GetRoot()->PutNumber(N::Pages, 1);
  // Asked twice, since the failure of the first attempt must not leave something behind that
  // changes the second answer.
  for (int i = 0; i < 2; ++i) EXPECT_EQ(page.GetIndex(), 0u);
}

}  // namespace qox::PDF
