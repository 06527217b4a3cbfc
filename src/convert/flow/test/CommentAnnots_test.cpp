/*
 * Tests how comments of a laid-out document become annotations. The first test puts them into a
 * page by hand and checks replies, states and marked areas; the second runs a conversion and
 * checks that each page gets its annotations as soon as it is made.
 */
#include "convert/flow/CommentAnnots.h"

#include <gtest/gtest.h>

#include "convert/flow/FlowConversion.h"
#include "layout/elements/Paragraph.h"
#include "pdf/doc/PageIterator.h"
#include "sdf/doc/SDFOptionsBase.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

TEST(CommentAnnots, AnswersAndStatesAreReplies) {
  // Comment 4 answers 3 and is not placed on the page itself, so it must come along with 3.
  // Comment 5 has no place and answers nothing, so it must not show up.
  const std::map<int32_t, Layout::Comment> comments = {
      {3,
       {.author = "Ann",
        .date = "2024-05-06T07:08:09Z",
        .text = "Why?",
        .rich_text = "<body><p>Why?</p></body>",
        .is_resolved = true}},
      {4, {.author = "Bob", .text = "Because", .answers = 3, .reactions = {{"Cid", ""}}}},
      {5, {.text = "on no page"}}};
  PDFDoc doc;
  doc.PagePushBack(doc.PageCreate({0, 0, 200, 200}));
  CommentAnnots annots(comments);
  // The first two rectangles meet at x = 30 and have the same height; the third has another one.
  annots.AddPage(0, {{3, {{10, 100, 30, 110}, {30, 100, 60, 110}, {50, 95, 70, 108}}}});
  annots.PutInto(doc);

  const SDF::Obj& made = *doc.GetPage(1).GetAnnots();
  // The namespace is added to a body that came without it.
  EXPECT_EQ(SDF::FindText(made.GetAt(0), SDF::N::RC).ConvertToUtf8(),
            "<body xmlns=\"http://www.w3.org/1999/xhtml\"><p>Why?</p></body>");
  std::string described;
  for (size_t i = 0; i < made.Size(); ++i) {
    const SDF::Obj& annot = *made.GetAt(i);
    // Popups only show other annotations and would clutter the list.
    if (SDF::HasName(&annot, SDF::N::Subtype, "Popup")) continue;
    const SDF::Obj* of = SDF::FindDict(&annot, "IRT");
    described += SDF::FindText(&annot, SDF::N::NM).ConvertToUtf8() + '<' +
                 (of ? SDF::FindText(of, SDF::N::NM).ConvertToUtf8() : "") + ' ' +
                 SDF::FindText(&annot, SDF::N::Contents).ConvertToUtf8() + '\n';
    const SDF::Obj* quads = SDF::FindArray(&annot, "QuadPoints");
    // A quad has 8 numbers, so 16 are two quads for the three rectangles. Replies mark no area of
    // their own.
    EXPECT_EQ(quads ? quads->Size() : 0, of ? 0u : 16u);
  }
  // Each line is name, "<", the name of what it replies to, and the contents. A state replies to
  // the comment that it belongs to.
  EXPECT_EQ(described,
            "comment-3-page-0< Why?\n"
            "comment-3-page-0-1<comment-3-page-0 Completed set by Ann\n"
            "comment-4-page-0<comment-3-page-0 Because\n"
            "comment-4-page-0-1<comment-4-page-0 Accepted set by Cid\n");
}

TEST(CommentAnnots, ComeWithTheirPage) {
  const PDFDoc target;
  const RefPtr<FlowConversion> conversion =
      MakeRef<FlowConversion>(target, *SDF::SDFOptionsBase::CreateCopy(nullptr), [](RunInfo&) {
        auto document = std::make_shared<Layout::FlowDocument>();
        document->comments[1] = {.text = "?"};
        const auto style = std::make_shared<Layout::Style>();
        style->Set<&Layout::ResolvedFormat::comments>(std::vector<int32_t>{1});
        document->GetBody().Add<Layout::Paragraph>(document->style).Add<Layout::TextRun>("a\fb\fc", style);
        return FlowPart{document};
      });
  PDFDoc doc = target;
  conversion->ConvertNextPage();
  EXPECT_GT(doc.GetPage(1).GetNumAnnots(), 0u);
  PageIterator first = doc.GetPageIterator(1);
  // Shifts the finished page to number 2, so a conversion that went by page numbers alone would
  // miss its place.
  doc.PageInsert(first, doc.PageCreate({0, 0, 200, 200}));
  conversion->ConvertNextPage();
  conversion->Cancel();
  std::string counts;
  for (uint32_t page = 1; page <= doc.GetPageCount(); ++page) counts += doc.GetPage(page).GetNumAnnots() ? '+' : '-';
  // The inserted page has none, while "a" and "b" have theirs. The cancel came before "c".
  EXPECT_EQ(counts, "-++");
}

}  // namespace
}  // namespace qox::PDF
