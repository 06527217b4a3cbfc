/*
 * Tests selection on a single page and over a document. The fixture builds a page from kContent
 * and gives each test a new SinglePageTextSelection, which is driven with points, rectangles and
 * page edges. The last test selects on many pages while words are prepared in the background, and
 * its results must be the same whether or not a task was ready in time.
 */
#include <gtest/gtest.h>

#include "sdf/doc/Document.h"
#include "text/page/test/TextPage.h"
#include "text/select/TextSelectionData.h"

namespace qox::PDF::Text {
namespace {

// Two columns: a paragraph with a broken word on the left, two lines on the right. Letters are 5 or 6 wide.
constexpr const char* kContent =
    "BT /F 10 Tf 12 TL 50 700 Td (first lines are) Tj T* (second inter-) Tj T* (national \\(end!\\)) Tj "
    "1 0 0 rg 250 24 Td (upper right) Tj T* (lower right) Tj ET";

struct Selection : testing::Test {
  std::string Get() const { return Uni::FromUTF16Native(selection.GetSelected().text); }
  const std::string& Html() const { return selection.GetSelected().html; }
  size_t CountQuads() const { return selection.GetSelected().quads.size(); }

  TextPage source{kContent};
  // Refers into source, which therefore has to be declared first.
  const Page& page = source.extractor.GetPage();
  SinglePageTextSelection selection;
};

TEST_F(Selection, FollowsTheText) {
  // In Helvetica of size 10 the "i" of "first" begins at 52.78 and the "s" ends at 63.33, so 53
  // and 62 give "irs". In the case far below, x 320 lies within "lower", but y 640 is more than a
  // line's height beneath it, so the line is taken to its end.
  const struct {
    const char* name;
    Point start, end;
    const char* text;
  } kCases[] = {
      {"within a word", {53, 703}, {62, 703}, "irs"},
      {"along a line", {69, 703}, {200, 703}, "lines are"},
      {"over lines, with a broken word", {69, 703}, {86, 679}, "lines are second international"},
      {"the same, dragged backwards", {86, 679}, {69, 703}, "lines are second international"},
      {"far below the last line", {300, 703}, {320, 640}, "upper right lower right"},
      {"where no text is", {400, 300}, {500, 200}, ""},
  };
  for (const auto& c : kCases) {
    // One selection object serves all cases, so each also shows that the result before it is gone.
    EXPECT_EQ(selection.SelectByStruct(page, c.start, c.end), c.text[0] != '\0') << c.name;
    EXPECT_EQ(Get(), c.text) << c.name;
  }
}

TEST_F(Selection, TakesWhatARectangleTouches) {
  EXPECT_TRUE(selection.SelectByRect(page, {86, 685, 88, 705}));
  // The hyphen stays here, since lines selected by a rectangle are kept apart and not joined.
  EXPECT_EQ(Get(), "lines\r\ninter-");
  EXPECT_EQ(CountQuads(), 2u);
  EXPECT_TRUE(selection.SelectByRect(page, {86, 685, 88, 705}, true));
  EXPECT_EQ(Get(), "first lines are");
  // The gaps between the words are narrower than the three letters allowed, so one area covers the
  // line.
  EXPECT_EQ(CountQuads(), 1u);
  EXPECT_FALSE(selection.SelectByRect(page, {80, 300, 90, 310}));
}

TEST_F(Selection, SnapsToWords) {
  selection.options.snaps_start = selection.options.snaps_end = true;
  // Both points fall inside "end"; the bracket and the exclamation mark stop the snapping.
  selection.SelectByStruct(page, {94, 679}, {104, 679});
  EXPECT_EQ(Get(), "end");
}

TEST_F(Selection, ReachesTheEdgesOfThePage) {
  selection.SelectToPageEdge(page, {325, 691}, true, true);
  EXPECT_EQ(Get(), "right");
  selection.SelectToPageEdge(page, {66.5, 703}, false, false);
  EXPECT_EQ(Get(), "first");
}

TEST_F(Selection, WritesHtmlWithStyles) {
  selection.options.with_html = true;
  // The area ends at x 320, before "right" begins at about 328, so only "are" in black and "upper"
  // in red are touched.
  selection.SelectByRect(page, {100, 698, 320, 705});
  const std::string style = "<span style=\"font-family:Helvetica; font-size:10; sans-serif; color: ";
  EXPECT_EQ(Html(), style + "#000000;\">are<br></span>\n" + style + "#FF0000;\">upper</span>");
}

TEST(SelectionOverPages, KeepsWhatIsSelectedOnEach) {
  PDFDoc doc;
  TextObjects objects;
  objects.doc = doc.GetHandle();
  for (int i = 1; i <= 20; ++i) {
    SDF::Obj* const page = objects.Make(
        "<</Type /Page /MediaBox [0 0 600 800] /Resources <</Font <</F <</Type /Font /Subtype /Type1 /BaseFont "
        "/Helvetica>> >> >> >>");
    page->Put("Contents", objects.MakeStream("", "BT /F 10 Tf 50 700 Td (page " + std::to_string(i) + ") Tj ET"));
    doc.PagePushBack(Page(page));
  }
  TextSelectionData data(doc);
  EXPECT_FALSE(data.HasSelection());
  SoloTaskRunner::Start();
  for (uint32_t i = 2; i <= 19; ++i) {
    data.PrepareWords(i);  // perhaps ready, perhaps not
    EXPECT_TRUE(data.SelectByRect(i, {0, 690, 600, 710})) << i;
  }
  SoloTaskRunner::Stop();
  EXPECT_EQ(data.GetFirstPage(), 2u);
  EXPECT_EQ(data.GetLastPage(), 19u);
  // More pages were selected than the 15 that keep their text. That of page 2 goes when page 17 is
  // selected, yet its selection must remain.
  EXPECT_EQ(data.GetSelected(2).text, u"page 2");
  EXPECT_TRUE(data.GetSelected(1).text.empty());
  data.ClearSelection();
  EXPECT_FALSE(data.HasSelection());
}

}  // namespace
}  // namespace qox::PDF::Text
