/*
 * Runs RewritePage with judges that throw or that drop every path, on pages built from PDF source
 * text. The tests pin down that an error leaves the page with its old content stream, and that a
 * flag on the judge decides whether trouble reaches the caller or only costs content.
 */
#include "tools/content/Rewrite.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

struct FailingJudge final : ContentJudge {
  bool IsTouched(const Element& element) override { return element.GetType() == Element::e_path; }
  Fate Decide(Element&, ElementWriter&) override { QOX_FAIL("No opinion"); }
};

TEST(RewritePage, LeavesThePageAloneWhenTheJudgeFails) {
  PDFDoc pdf;
  TextObjects objects{pdf.GetHandle()};
  SDF::Obj* const page = objects.Make("<</Type /Page /MediaBox [0 0 9 9] /Resources <<>> >>");
  // One filled path is enough, as IsTouched picks paths and so leads to the Decide that throws.
  SDF::Obj* const content = objects.MakeStream("", "0 0 1 1 re f");
  page->Put("Contents", content);
  FailingJudge judge;
  EXPECT_THROW(RewritePage(Page(page), judge), Common::Exception);
  EXPECT_EQ(page->FindObj("Contents")->GetDirect(), content->GetDirect());
  // The same judge still throws, but with this flag the rewrite succeeds and the page gets another
  // content stream.
  judge.keeps_nothing_unread = true;
  EXPECT_TRUE(RewritePage(Page(page), judge));
  EXPECT_NE(page->FindObj("Contents")->GetDirect(), content->GetDirect());
}

struct DroppingJudge final : ContentJudge {
  bool IsTouched(const Element& element) override { return element.GetType() == Element::e_path; }
  Fate Decide(Element&, ElementWriter&) override { return Fate::drop; }
};

TEST(RewritePage, TextInADamagedFontIsOnlyLostForWhoAllowsIt) {
  PDFDoc pdf;
  TextObjects objects{pdf.GetHandle()};
  // A Type0 font needs DescendantFonts, which this one lacks: that is the damage.
  SDF::Obj* const page = objects.Make(
      "<</Type /Page /MediaBox [0 0 99 99] /Resources <</Font <</F <</Type /Font /Subtype /Type0 /Encoding "
      "/Identity-H>>>>>>>>");
  // The path gives the judge something to drop, so that the content has to be rewritten, with the
  // text in the damaged font behind it.
  page->Put("Contents", objects.MakeStream("", "0 0 1 1 re f BT /F 9 Tf (Seen) Tj ET"));
  DroppingJudge judge;
  judge.loses_no_text = true;
  EXPECT_THROW(RewritePage(Page(page), judge), Common::Exception);
  judge.loses_no_text = false;
  EXPECT_TRUE(RewritePage(Page(page), judge));
}

}  // namespace
}  // namespace qox::PDF
