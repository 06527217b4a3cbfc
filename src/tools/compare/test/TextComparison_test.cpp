// Documents compared with each other, and what is marked on their pages
#include "tools/compare/TextComparison.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "base/values/JSONOptionsBase.h"
#include "pdf/annot/Markup.h"
#include "text/search/test/TextPages.h"
#include "tools/compare/DiffMarks.h"
#include "tools/compare/VisualDiff.h"

namespace qox::PDF {
namespace {

// Of all marks on a page: number, kind and text
std::string TellMarks(Page page) {
  // Marks are told in the order of the page's annotations, with one space between them. A space at
  // the very end therefore belongs to the last title, as in "1insert:down ".
  std::string result;
  for (uint32_t i = 0; i < page.GetNumAnnots(); ++i) {
    const Markup mark(page.GetAnnot(i));
    EXPECT_TRUE(mark.FindAppearance());
    if (!result.empty()) result += " ";
    result += mark.GetCustomData(kDiffNumber).ConvertToUtf8() + mark.GetCustomData(kDiffKind).ConvertToUtf8() + ":" +
              mark.GetTitle().ConvertToUtf8();
  }
  return result;
}

TEST(TextComparison, MarksBothDocuments) {
  const Pages a{"(the old cat sat) Tj"}, b{"(the new cat sat down) Tj"};
  EXPECT_EQ(HighlightTextDiff(a.pdf, b.pdf, {}), 2u);
  // A difference has the same number on both pages. Where a page has no text for it, as here for
  // "down", its mark has an empty title.
  EXPECT_EQ(TellMarks(a.pdf.GetPage(1)), "0edit:old 1insert:");
  EXPECT_EQ(TellMarks(b.pdf.GetPage(1)), "0edit:new 1insert:down ");
  const Rect box = Annot(a.pdf.GetPage(1).GetAnnot(0)).GetRect();
  EXPECT_NEAR(box.x1, 66.7, 1);  // behind "the "
  // The word "old" is about 13.3 wide, which is 80 - 66.7.
  EXPECT_NEAR(box.x2, 80, 1);
  EXPECT_EQ(HighlightTextDiff(Pages{"(same) Tj"}.pdf, Pages{"(same) Tj"}.pdf, {}), 0u);
}

TEST(TextComparison, AppendsPagesInTurn) {
  // The shorter document is filled up: one page of the target's own and three pairs make 1 + 3 * 2
  // = 7. Pages 2, 4 and 6 come from a, pages 3, 5 and 7 stand for b. The texts "two" and "three"
  // are gone in one piece and count as one difference.
  const Pages a{"(one) Tj", "(two) Tj", "(three) Tj"}, b{"(one) Tj"};
  Pages target{"(mine) Tj"};
  SDF::Obj* const form = target.doc->GetRoot()->PutDict("AcroForm");
  EXPECT_EQ(AppendTextDiff(target.pdf, a.pdf, b.pdf, {}), 1u);
  EXPECT_EQ(target.pdf.GetPageCount(), 7u);
  EXPECT_EQ(target.pdf.GetAcroForm(), form);
  EXPECT_EQ(TellMarks(target.pdf.GetPage(4)), "0delete:two ");
  EXPECT_EQ(TellMarks(target.pdf.GetPage(3)), "0delete:");  // after "one"
  EXPECT_EQ(TellMarks(target.pdf.GetPage(5)), "");
  EXPECT_EQ(AppendTextDiff(target.pdf, a.pdf.GetPage(1), a.pdf.GetPage(2)), 1u);
  EXPECT_EQ(target.pdf.GetPageCount(), 9u);
}

TEST(TextComparison, ReadsOptions) {
  // The fraction is cut off: 16711680 is 0xFF0000. The empty list has to keep its place in front
  // of the second one.
  JSONOptionsBase good(R"({"ColorA": 16711680.7, "ShowPlaceholders": false, "IgnoreZones": [[], [[0, 0, 612, 50]]]})");
  const TextDiffOptions options(good);
  EXPECT_EQ(options.a.color, 0xFF0000u);
  EXPECT_FALSE(options.placeholders);
  ASSERT_EQ(options.ignored.size(), 2u);
  EXPECT_EQ(options.ignored[1].size(), 1u);
  JSONOptionsBase bad(R"({"ColorA": "red"})");
  EXPECT_THROW(TextDiffOptions{bad}, Common::Exception);
}

// The first page has a square of its own on the left, the second one on the right; both have one in the middle.
TEST(VisualDiff, FindsWhatOnlyOnePageHas) {
  // ET and BT step out of the text object around the content, as paths don't belong inside one.
  // The squares from 50 to 100 and from 450 to 500 differ, the one from 250 to 300 is shared.
  const Pages a{"ET 50 500 50 50 re 250 500 50 50 re f BT"}, b{"ET 450 500 50 50 re 250 500 50 50 re f BT"};
  Pages target{};
  VisualDiffOptions options;
  options.group_annots = true;
  AppendVisualDiff(target.pdf, a.pdf.GetPage(1), b.pdf.GetPage(1), options);
  const Page page = target.pdf.GetPage(1);
  ASSERT_EQ(page.GetNumAnnots(), 2u);
  const Rect left = Annot(page.GetAnnot(0)).GetRect(), right = Annot(page.GetAnnot(1)).GetRect();
  EXPECT_NEAR(left.x1, 50, 6);
  EXPECT_NEAR(left.y2, 550, 6);
  EXPECT_NEAR(right.x2, 500, 6);
  // The default colour of the first page has 0xCC of red, which is 0.8.
  EXPECT_GT(Annot(page.GetAnnot(0)).GetColor()[0], 0.5);
  AppendVisualDiff(target.pdf, a.pdf.GetPage(1), a.pdf.GetPage(1), options);
  EXPECT_EQ(target.pdf.GetPage(2).GetNumAnnots(), 0u);
}

}  // namespace
}  // namespace qox::PDF
