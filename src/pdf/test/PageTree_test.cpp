// Documents keep their pages, and the pages their appearances, whatever is done to the page tree.
#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/doc/PageLabel.h"
#include "pdf/doc/PageSet.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"

namespace qox::PDF {
namespace {

using SDF::N;
using SDF::Obj;

// What a test knows a page by.
int Name(Page page) { return static_cast<int>(page.GetSDFObj()->Get("Test").Value()->GetNumber()); }

// The name is kept under Test in the page's dictionary, where Name reads it back. It also goes
// into the width, so page 3 is 103 wide. The caller still has to insert the page into the tree.
Page NewPage(PDFDoc& doc, int name) {
  const Page page = doc.PageCreate({0, 0, 100.0 + name, 200});
  page.GetSDFObj()->PutNumber("Test", name);
  return page;
}

// Lists the pages in the order of the iterator, and on the way checks that lookup by number and
// the page count tell the same story. Page numbers start at 1, so names[0] is compared with page
// 1. A document without pages gives an empty list and must count 0.
std::vector<int> Names(const PDFDoc& doc) {
  std::vector<int> names;
  for (PageIterator it = doc.GetPageIterator(1); !it.AtEnd(); ++it) names.push_back(Name(it.Current()));
  for (size_t i = 0; i < names.size(); ++i) EXPECT_EQ(Name(doc.GetPage(static_cast<uint32_t>(i) + 1)), names[i]);
  EXPECT_EQ(doc.GetPageCount(), names.size());
  return names;
}

// Pages are named 1 to `pages` in order, so a page's name is also its number until a test changes
// the tree.
PDFDoc DocOf(int pages) {
  PDFDoc doc;
  for (int i = 1; i <= pages; ++i) doc.PagePushBack(NewPage(doc, i));
  return doc;
}

// Nodes are small and agree with each other.
double CheckNode(const Obj& node) {
  // A node without Kids counts as one page, whatever its Type says. The others return the sum of
  // what lies below them, so the result for the root is the number of pages in the document.
  const Obj* kids = node.FindObj(N::Kids);
  if (!kids) return 1;
  EXPECT_LE(kids->Size(), 10u);
  double pages = 0;
  for (size_t i = 0; i < kids->Size(); ++i) {
    // Each kid has to point back at the node that lists it. A page that moves to another node
    // while its Parent stays as it was fails here.
    EXPECT_TRUE(kids->GetAt(i)->FindObj(N::Parent)->IsEqual(&node));
    pages += CheckNode(*kids->GetAt(i));
  }
  // Count is the number of pages below a node, not of its direct kids: a root with two nodes of 5
  // and 6 pages must say 11.
  EXPECT_EQ(node.FindObj(N::Count)->GetNumber(), pages);
  return pages;
}

// Ten pages still fit into one node. The eleventh makes the root hold two nodes instead, with the
// first 5 pages in one and the other 6 in the second.
TEST(PageTree, IsSplitAtTheEleventhPage) {
  const PDFDoc doc = DocOf(11);
  const Obj* kids = doc.GetPages()->FindObj(N::Kids);
  ASSERT_EQ(kids->Size(), 2u);
  EXPECT_EQ(kids->GetAt(0)->FindObj(N::Count)->GetNumber(), 5);
  EXPECT_EQ(kids->GetAt(1)->FindObj(N::Count)->GetNumber(), 6);
}

// Does the same insertions and removals to the tree and to a plain vector, which must agree at the
// end. The sequence starts from a fixed number, so a failure comes again in the next run.
TEST(PageTree, FollowsAnyChange) {
  PDFDoc doc;
  std::vector<int> expected;
  uint32_t random = 1;
  for (int i = 0; i < 400; ++i) {
    random = random * 1103515245 + 12345;
    // The lowest bits of such a generator repeat after few steps, so they are shifted out. The
    // result runs from 0 up to and including the size, which stands for the place behind the last
    // page.
    const uint32_t at = (random >> 8) % (expected.size() + 1);
    // One step in four removes a page, unless it hit the place behind the last one; then it
    // inserts too. So the tree grows far beyond one node while pages keep leaving it.
    if (i % 4 == 3 && at < expected.size()) {
      doc.PageRemove(doc.GetPageIterator(at + 1));
      expected.erase(expected.begin() + at);
    } else {
      // `at` counts from 0 and page numbers from 1. Number 0 names no page, and a page inserted
      // there is expected at the end, as the vector does it when `at` is its size.
      PageIterator before = doc.GetPageIterator(at < expected.size() ? at + 1 : 0);
      doc.PageInsert(before, NewPage(doc, i));
      expected.insert(expected.begin() + at, i);
    }
  }
  EXPECT_EQ(Names(doc), expected);
  CheckNode(*doc.GetPages());
}

// An iterator goes on with the tree as it is now.
TEST(PageTree, KeepsOldIteratorsUsable) {
  // Twelve pages already need more than one node, and twelve more in front of the eleventh
  // overflow its node again. Both iterators are taken before that, so they have to find their
  // pages after nodes were split.
  PDFDoc doc = DocOf(12);
  PageIterator at = doc.GetPageIterator(11), last = doc.GetPageIterator(12);
  // `at` stays on page 11 while others come in before it. So 20 to 31 end up in the order of their
  // insertion, not reversed.
  for (int i = 20; i < 32; ++i) doc.PageInsert(at, NewPage(doc, i));
  EXPECT_EQ(Name(at.Current()), 11);
  EXPECT_EQ(Names(doc),
            (std::vector{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 20, 21, 22, 23, 24, 25, 26, 27, 28, 29, 30, 31, 11, 12}));
  // Removing number 11 fourteen times takes away 20 to 31 and then the pages named 11 and 12,
  // which leaves the first ten of 24. The insertion at `last` is then expected to append.
  for (int i = 0; i < 14; ++i) doc.PageRemove(doc.GetPageIterator(11));
  doc.PageInsert(last, NewPage(doc, 40));  // its page is gone, and no other one has its number
  EXPECT_EQ(Names(doc), (std::vector{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 40}));
}

// An iterator of another document must be refused before anything changes, so both documents are
// compared with what they were. The page made for the failed insertion exists, but must not show
// up in the tree.
TEST(PageTree, ChangesOnlyInItsOwnDocument) {
  PDFDoc doc = DocOf(3), other = DocOf(12);
  PageIterator foreign = other.GetPageIterator(2);
  EXPECT_THROW(doc.PageRemove(foreign), Common::Exception);
  EXPECT_THROW(doc.PageInsert(foreign, NewPage(doc, 4)), Common::Exception);
  EXPECT_EQ(Names(doc), (std::vector{1, 2, 3}));
  EXPECT_EQ(Names(other).size(), 12u);
}

// It belongs to the pages before it, unless it is the first one.
TEST(PageTree, ANewPageTakesNoOthersLabel) {
  PDFDoc doc = DocOf(4);
  // Before the insertions the labels are A-1, A-2, B-1 and B-2.
  doc.SetPageLabel(1, PageLabel(doc.GetDocument(), PageLabel::e_decimal, UString(u"A-"), 1));
  doc.SetPageLabel(3, PageLabel(doc.GetDocument(), PageLabel::e_decimal, UString(u"B-"), 1));
  // The page inserted before page 3 becomes A-3, and the range of B moves on to page 4. The one
  // inserted before page 1 has no page before it, so it becomes A-1 and the others of its range
  // count one higher.
  for (uint32_t before : {3u, 1u}) {
    PageIterator at = doc.GetPageIterator(before);
    doc.PageInsert(at, NewPage(doc, 5));
  }
  std::string labels;
  for (int32_t page = 1; page <= 6; ++page)
    labels += doc.GetPageLabel(static_cast<uint32_t>(page)).GetLabelTitle(page).ConvertToUtf8() + " ";
  EXPECT_EQ(labels, "A-1 A-2 A-3 A-4 B-1 B-2 ");
}

TEST(PageTree, MovesPages) {
  struct Case {
    uint32_t before;
    const char* pages;
    std::vector<int> expected;
  };
  // The numbers in the set and `before` mean the pages as they were before the move: 1 and 5
  // before 4 gives 2, 3, 1, 5, 4. A number beyond the last page appends, and 0 works like 1. When
  // the page named by `before` is itself moved, as with 2-3 before 2, the order stays.
  for (const Case& c : {Case{1, "2,4", {2, 4, 1, 3, 5}},
                        {10, "1-2", {3, 4, 5, 1, 2}},
                        {2, "2-3", {1, 2, 3, 4, 5}},
                        {0, "5", {5, 1, 2, 3, 4}},
                        {4, "1,5", {2, 3, 1, 5, 4}},
                        {3, "1-", {1, 2, 3, 4, 5}}}) {
    PDFDoc doc = DocOf(5);
    doc.MovePages(c.before, doc, PageSet(c.pages, 5), 0);
    EXPECT_EQ(Names(doc), c.expected) << c.pages << " before " << c.before;
  }
}

// Places without a page, pages inside their parent, one page in two places, and a way back to the root.
TEST(PageTree, IsRepairedForLinearizedFiles) {
  const std::string text =
      "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj\n"
      "2 0 obj <</Type /Pages /Count 9 /Kids [3 0 R null 9 0 R <</Type /Page /Test 2>> 3 0 R 4 0 R]>> endobj\n"
      "3 0 obj <</Type /Page /Test 1 /Parent 2 0 R>> endobj\n"
      "4 0 obj <</Type /Pages /Count 7 /Parent 2 0 R /Kids [2 0 R 5 0 R]>> endobj\n"
      "5 0 obj <</Type /Page /Test 3 /Parent 4 0 R>> endobj trailer <</Root 1 0 R /Size 6>>\n";
  const PDFDoc doc = PDFDoc::CreateFromBuffer(text.data(), text.size());
  // Nobody looks at the written bytes. The save is expected to repair the tree in memory, which is
  // what the checks below read.
  SDF::SaveToBuffer(doc.GetDocument(), SDF::e_linear_layout, "%PDF-1.7");
  // The six are object 3, the null, the missing object 9, the page inside its parent, object 3
  // once more and object 5. The reference from object 4 back to the root must vanish without
  // leaving a page.
  EXPECT_EQ(CheckNode(*doc.GetPages()), 6);
  std::vector<int> names;
  for (PageIterator it = doc.GetPageIterator(1); !it.AtEnd(); ++it) {
    // The pages that stand in for the null and the missing object have no Test entry and are
    // listed as 0.
    const Obj* name = it.Current().GetSDFObj()->FindObj("Test");
    names.push_back(name ? static_cast<int>(name->GetNumber()) : 0);
  }
  EXPECT_EQ(names, (std::vector{1, 0, 0, 2, 1, 3}));
}

// Else a page that comes in behind the others would be hidden from other readers.
TEST(PageTree, HasPagesThoughItCountsNone) {
  // Count is wrong in one case and absent in the other, though Kids has a page. The new page must
  // come behind it, and CheckNode then wants a Count of 2.
  for (const char* count : {"/Count 0", ""}) {
    const std::string text =
        "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj\n"
        "2 0 obj <</Type /Pages /Kids [3 0 R] " +
        std::string(count) +
        ">> endobj\n3 0 obj <</Type /Page /Test 1 /Parent 2 0 R>> endobj trailer <</Root 1 0 R /Size 4>>\n";
    PDFDoc doc = PDFDoc::CreateFromBuffer(text.data(), text.size());
    doc.PagePushBack(NewPage(doc, 2));
    EXPECT_EQ(Names(doc), (std::vector{1, 2}));
    CheckNode(*doc.GetPages());
  }
}

// Else other readers stop at the first page that got lost.
TEST(PageTree, OfACutFileIsWhole) {
  const std::string text =
      "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj\n"
      "2 0 obj <</Type /Pages /Count 2 /Kids [9 0 R 3 0 R]>> endobj\n3 0 obj <</Type /Page /Parent 2 0 R>> endobj\n";
  const PDFDoc doc = PDFDoc::CreateFromBuffer(text.data(), text.size());
  // A plain save has to repair the tree too, not just one with the linear layout. Object 9 is
  // lost, but its place remains as a page, hence two pages.
  SDF::SaveToBuffer(doc.GetDocument(), 0, "%PDF-1.7");
  EXPECT_EQ(CheckNode(*doc.GetPages()), 2);
}

// Both pages are dictionaries written straight into Kids, so they have no object number by which
// they could be taken out and put back.
TEST(PageTree, MovesPagesThatLieInTheirParent) {
  const std::string text =
      "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj\n"
      "2 0 obj <</Type /Pages /Count 2 /Kids [<</Type /Page /Test 1>> <</Type /Page /Test 2>>]>> endobj\n"
      "trailer <</Root 1 0 R /Size 3>>\n";
  PDFDoc doc = PDFDoc::CreateFromBuffer(text.data(), text.size());
  doc.MovePages(1, doc, PageSet("2", 2), 0);
  EXPECT_EQ(Names(doc), (std::vector{2, 1}));
}

// The root calls itself a page in the first case, says nothing in the second, and in the third has
// kids in spite of its Type. A root without Kids is itself the first page, and must still be page
// 1 once others are added.
TEST(PageTree, GrowsWhateverItsRootSaysItIs) {
  const struct {
    const char* root;
    int pages;
  } cases[] = {{"<</Type /Page /Test 1>>", 1},
               {"<</Test 1>>", 1},
               {"<</Type /Page /Rotate 90 /Count 2 /Kids [<</Test 1>> <</Test 2>>]>>", 2}};
  for (const auto& c : cases) {
    const std::string text = std::string("%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj\n2 0 obj ") +
                             c.root + " endobj\ntrailer <</Root 1 0 R /Size 3>>\n";
    PDFDoc doc = PDFDoc::CreateFromBuffer(text.data(), text.size());
    // Fills up to eleven pages, from name 2 or 3 on, so that the odd root also goes through a
    // split.
    for (int page = c.pages; page < 11; ++page) doc.PagePushBack(NewPage(doc, page + 1));
    EXPECT_EQ(Names(doc), (std::vector{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11})) << c.root;
    EXPECT_EQ(CheckNode(*doc.GetPages()), 11) << c.root;
  }
}

// Catalog and root node are both written into the trailer, and the page has neither Type nor
// Parent. Reading must cope without any of these.
TEST(PageTree, MayLieInTheTrailer) {
  const std::string text =
      "%PDF-1.7\n1 0 obj <</Test 1>> endobj trailer <</Root <</Pages <</Kids [1 0 R] /Count 1>> >> >>\n";
  const PDFDoc doc = PDFDoc::CreateFromBuffer(text.data(), text.size());
  EXPECT_EQ(Names(doc), std::vector{1});
}

// What has no number of its own can't be referred to, as pages and bookmarks refer to what they lie in.
TEST(PageTree, TakesPagesAndBookmarksWhereRootsAreDirect) {
  const std::string text =
      "%PDF-1.7\n1 0 obj <</Type /Catalog /Outlines <<>> /Pages <</Type /Pages /Count 1 /Kids [3 0 R]>> >> endobj\n"
      "3 0 obj <</Type /Page /Test 1>> endobj trailer <</Root 1 0 R /Size 4>>\n";
  PDFDoc doc = PDFDoc::CreateFromBuffer(text.data(), text.size());
  // The new page needs a Parent that refers to the root node, which lies in the catalog without a
  // number. CheckNode below fails unless the two are linked properly.
  doc.PagePushFront(NewPage(doc, 2));
  Obj* bookmark = doc.GetDocument().CreateIndirectDict();
  doc.AddRootBookmark(bookmark);
  EXPECT_EQ(Names(doc), (std::vector{2, 1}));
  CheckNode(*doc.GetPages());
  EXPECT_EQ(doc.GetFirstBookmark(), bookmark);
  // The array already belongs to the bookmark under One, so putting it under a second key must be
  // refused.
  EXPECT_ANY_THROW(bookmark->Put("Other", bookmark->PutArray("One")));  // it would be deleted twice
}

}  // namespace
}  // namespace qox::PDF
