// Outlines of other producers that are not quite in order.
#include "pdf/doc/Bookmark.h"

#include <gtest/gtest.h>

#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

using SDF::N;
using SDF::Obj;

// Items are appended by two routes, from the document and from the outline root, and both must end
// up behind object 4, which has no /Next. Object 5 is the copy: its /Prev names the empty object
// 6, and no /Next leads to it.
TEST(Bookmark, NewOnesComeBehindTheLastThatIsSeen) {
  // /Last is missing, leads to a copy that no item knows, or is as it should be.
  for (const std::string last : {"", "/Last 5 0 R", "/Last 4 0 R"}) {
    const std::string text = "%PDF-1.7\n1 0 obj <</Type /Catalog /Outlines 2 0 R>> endobj\n2 0 obj <</First 3 0 R " +
                             last +
                             ">> endobj\n3 0 obj <</Title (a) /Parent 2 0 R /Next 4 0 R>> endobj\n"
                             "4 0 obj <</Title (b) /Parent 2 0 R /Prev 3 0 R>> endobj\n"
                             "5 0 obj <</Title (b) /Parent 2 0 R /Prev 6 0 R>> endobj\n6 0 obj <<>> endobj trailer "
                             "<</Root 1 0 R /Size 7>>\n";
    // Adding items changes the links, so each case reads its document afresh.
    PDFDoc doc = PDFDoc::CreateFromBuffer(text.data(), text.size());
    Obj* const one = doc.GetDocument().CreateIndirectDict();
    Obj* const two = doc.GetDocument().CreateIndirectDict();
    doc.AddRootBookmark(one);
    Bookmark(doc.GetRoot()->FindObj(N::Outlines)).AddChild(two);
    EXPECT_EQ(doc.GetDocument().GetObj(4)->FindObj(N::Next), one) << last;
    EXPECT_EQ(one->FindObj(N::Next), two) << last;
    // /Last must be right afterwards, also where it was missing or wrong.
    EXPECT_EQ(doc.GetRoot()->FindObj(N::Outlines)->FindObj(N::Last), two) << last;
  }
}

// Each /Prev names object 6, which isn't in the list, so the item in front can only be found by
// walking from /First along /Next.
TEST(Bookmark, OthersStayWherePreviousOnesAreWrong) {
  const std::string text =
      "%PDF-1.7\n1 0 obj <</Type /Catalog /Outlines 2 0 R>> endobj\n2 0 obj <</First 3 0 R /Last 5 0 R>> endobj\n"
      "3 0 obj <</Parent 2 0 R /Prev 6 0 R /Next 4 0 R>> endobj\n4 0 obj <</Parent 2 0 R /Prev 6 0 R /Next 5 0 R>> "
      "endobj\n5 0 obj <</Parent 2 0 R /Prev 6 0 R>> endobj\n6 0 obj <<>> endobj trailer <</Root 1 0 R /Size 7>>\n";
  PDFDoc doc = PDFDoc::CreateFromBuffer(text.data(), text.size());
  SDF::Document& objects = doc.GetDocument();
  Obj *const first = objects.GetObj(3), *const second = objects.GetObj(4), *const third = objects.GetObj(5);
  Bookmark(second).Unlink();
  EXPECT_EQ(first->FindObj(N::Next), third);
  // Object 3 is the first item although it has a /Prev, so an item put before it must become
  // /First.
  Bookmark(first).AddPrev(second);
  EXPECT_EQ(objects.GetObj(2)->FindObj(N::First), second);
  Bookmark(second).Unlink();
  EXPECT_EQ(objects.GetObj(2)->FindObj(N::First), first);
}

TEST(Bookmark, LoopsEnd) {
  // Three items, and the numbers of those that a reader sees.
  struct Case {
    // Contents of objects 3, 4 and 5, then the object numbers in the order of the visit.
    const char *first, *second, *third, *seen;
  };
  // In the sixth case 3 has 5 as its child and 5 has 4; the /Next of 4 leads back to 5, which must
  // not be seen again, so 354. In the last the child of 3 is the outline root 2, whose /First
  // isn't followed to 3 again.
  const Case cases[] = {
      {"/Parent 2 0 R /Next 4 0 R", "/Parent 2 0 R /Prev 3 0 R /Next 5 0 R", "/Parent 2 0 R /Prev 4 0 R", "345"},
      {"/Parent 2 0 R /Next 4 0 R", "/Parent 2 0 R /Prev 3 0 R /Next 5 0 R", "/Prev 4 0 R /Next 3 0 R", "345"},
      {"/Parent 2 0 R /Prev 5 0 R /Next 4 0 R", "/Prev 3 0 R /Next 5 0 R", "/Prev 4 0 R /Next 3 0 R", "345"},
      {"/Parent 2 0 R /First 4 0 R", "/Parent 3 0 R /First 3 0 R", "", "34"},
      {"/Parent 4 0 R /First 4 0 R", "/Parent 3 0 R /First 3 0 R", "", "34"},
      {"/Parent 2 0 R /First 5 0 R", "/Parent 5 0 R /Next 5 0 R", "/Prev 4 0 R /First 4 0 R", "354"},
      {"/Parent 2 0 R /First 2 0 R", "", "", "32"},
  };
  for (const Case& c : cases) {
    const std::string text = std::string("%PDF-1.7\n1 0 obj <</Type /Catalog /Outlines 2 0 R>> endobj\n") +
                             "2 0 obj <</First 3 0 R>> endobj\n3 0 obj <<" + c.first + ">> endobj\n4 0 obj <<" +
                             c.second + ">> endobj\n5 0 obj <<" + c.third +
                             ">> endobj trailer <</Root 1 0 R /Size 6>>\n";
    const PDFDoc doc = PDFDoc::CreateFromBuffer(text.data(), text.size());
    std::string seen;
    std::vector<Bookmark> to_do{doc.GetFirstBookmark()};
    // The limit turns an endless loop into a wrong string, so the test fails instead of hanging.
    while (!to_do.empty() && seen.size() < 10) {
      const Bookmark item = to_do.back();
      to_do.pop_back();
      if (!item.IsValid()) continue;
      seen += std::to_string(item.GetSDFObj()->GetObjNum());
      // The child is pushed last and so popped first: an item's children come before its next
      // sibling.
      to_do.push_back(item.GetNext());
      to_do.push_back(item.GetFirstChild());
    }
    EXPECT_EQ(seen, c.seen) << c.first;
  }
}

TEST(Bookmark, SearchesEnd) {
  PDFDoc doc;
  Obj* const item = doc.GetDocument().CreateIndirectDict();
  // Each link leads back to the item, and it has no title to match, so the search must notice the
  // loop to end.
  for (const char* key : {"Parent", "First", "Last", "Next", "Prev"}) item->Put(key, item);
  EXPECT_FALSE(FindBookmark(item, UString("a")).IsValid());
}

}  // namespace
}  // namespace qox::PDF
