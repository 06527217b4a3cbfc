/*
 * Checks that GetPlainText makes one space of LF CR but two of two CR LF pairs, and drops the byte
 * order mark and the break at the end.
 */
#include "layout/elements/PlainText.h"

#include <gtest/gtest.h>

#include "layout/elements/insets/Insets.h"

namespace qox::Layout {
namespace {

TEST(PlainText, HasOneSpaceForEachTabAndBreak) {
  const auto style = std::make_shared<Style>();
  Paragraph paragraph(style);
  paragraph.Add<TextRun>("Part\tOne\r\nof\n\rtwo\r\n\r\n\xEF\xBB\xBFso far", style);
  paragraph.Add<LineBreak>(true, true);
  paragraph.Add<TextRun>("Begin\n", style);
  EXPECT_EQ(GetPlainText(paragraph), "Part One of two  so far Begin");
}

}  // namespace
}  // namespace qox::Layout
