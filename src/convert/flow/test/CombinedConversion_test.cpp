/*
 * Tests that conversions joined into one run in turn, count their pages together and stop at the
 * first failure or at a cancel. The inputs are short texts in memory, where each form feed starts
 * a new page.
 */
#include "convert/flow/CombinedConversion.h"

#include <gtest/gtest.h>

#include "convert/flow/PageFunction.h"
#include "convert/flow/TextConversion.h"
#include "io/streams/ExtBufInputFilter.h"

namespace qox::PDF {
namespace {

RefPtr<DocumentConversion> Convert(const PDFDoc& doc, StringRef text) {
  return CreateTextConversion(doc, Filters::ExtSharedBufInputFilter::CreateFromCopy(text.data(), text.size()), ".txt",
                              nullptr);
}

TEST(CombinedConversion, GoesOnWithTheNextFile) {
  const PDFDoc doc;
  const RefPtr<DocumentConversion> first = Convert(doc, "a\fb\fc");
  first->ConvertNextPage();
  const RefPtr<DocumentConversion> all = CombineConversions(first, Convert(doc, "d"));
  // Adding to a combined conversion extends it and returns the same object.
  EXPECT_EQ(CombineConversions(all, Convert(doc, "e\ff")), all);
  EXPECT_EQ(all->TryConvert(), ConversionStatus::finished);
  EXPECT_EQ(doc.GetPageCount(), 6u);
  // One less than the document has: "a" was made before the two were combined. Left are b, c, d, e
  // and f.
  EXPECT_EQ(all->GetPageCount(), 5u);
}

TEST(CombinedConversion, TakesPagesOfFunctions) {
  const PDFDoc doc;
  int calls = 0;
  // The calls add 0, 1 and 2 pages, and the third one ends it. The first must count as a wait, not
  // as the end.
  const auto add = [&](PDFDoc& target) {
    for (int i = 0; i < calls; ++i) target.PagePushBack(target.PageCreate({0, 0, 612, 792}));
    return ++calls < 3;
  };
  const RefPtr<DocumentConversion> all = CombineConversions(CreateConversion(doc, add), Convert(doc, "a"));
  all->Convert();
  EXPECT_EQ(doc.GetPageCount(), 4u);
  EXPECT_EQ(all->GetPageCount(), 4u);
}

TEST(CombinedConversion, EndsWithAFailureOrACancel) {
  const PDFDoc doc;
  // The empty text can't be laid out, but "a" has already become a page by then.
  const RefPtr<DocumentConversion> failing = CombineConversions(Convert(doc, "a"), Convert(doc, ""));
  EXPECT_THROW(failing->Convert(), ConversionFailure);
  EXPECT_NE(failing->GetError().find("Unrecognized text encoding"), std::string::npos);
  EXPECT_NE(failing->DescribeRun().find(R"("msg":"document layout failed: Unrec)"), std::string::npos);

  const RefPtr<DocumentConversion> cancelled = CombineConversions(Convert(doc, "a"), Convert(doc, "b"));
  cancelled->ConvertNextPage();
  cancelled->Cancel();
  EXPECT_EQ(cancelled->TryConvert(), ConversionStatus::incomplete);
  // One page is from the failed run and one from the cancelled run, which never got to "b".
  EXPECT_EQ(doc.GetPageCount(), 2u);
}

}  // namespace
}  // namespace qox::PDF
