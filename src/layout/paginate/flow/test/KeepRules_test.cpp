/*
 * Sets short documents whose paragraphs are told apart by their letter, and checks which letters
 * land on which page. AddLines builds a paragraph and hands out its style, on which a test then
 * sets the rule in question; MakeLetters leaves one letter for a line, so "aab" is a page of three
 * lines.
 */
#include "layout/paginate/pages/test/PageReader.h"

namespace qox::Layout {
namespace {

// Twelve lines fit on a page.
class KeepRulesTest : public PaginationTest {
protected:
  void SetUp() override {
    PaginationTest::SetUp();
    style->Set<&ResolvedParagraph::height_rule>(LineHeightRule::exactly).Set<&ResolvedParagraph::fixed_height>(260);
  }
  // So many lines, all of them of this letter.
  Style& AddLines(char letter, int count) {
    std::string text(1, letter);
    for (int i = 1; i < count; ++i) text += {'\n', letter};
    // A copy for this paragraph, or a rule set through the returned reference would hold for the
    // others, too.
    auto own = std::make_shared<Style>(*style);
    document.GetBody().Add<Paragraph>(own).Add<TextRun>(text, own);
    return *own;
  }
  std::vector<std::string> MakeLetters() {
    std::vector<std::string> pages = MakePages();
    for (std::string& page : pages) std::erase(page, '\n');
    return pages;
  }
};

using Pages = std::vector<std::string>;

// With 9 lines before and 4 to place, 3 would fit, but the last 2 must stay together, so 2 go on
// each page. With 10 before and 3 to place, no division leaves 2 on both sides, and the paragraph
// moves as a whole.
TEST_F(KeepRulesTest, LinesStayTogetherAtPageEnds) {
  const struct {
    int before, lines;
    uint32_t first, last;
    Pages pages;
  } cases[] = {
      {10, 4, 1, 1, {"aaaaaaaaaabb", "bb"}}, {11, 4, 2, 2, {"aaaaaaaaaaa", "bbbb"}},
      {9, 4, 2, 2, {"aaaaaaaaabb", "bb"}},   {9, 3, 2, 2, {"aaaaaaaaabbb"}},
      {10, 3, 2, 2, {"aaaaaaaaaa", "bbb"}},  {0, 13, 2, 2, {"bbbbbbbbbbb", "bb"}},
  };
  for (const auto& [before, lines, first, last, pages] : cases) {
    // The cases share one fixture, so the pages and paragraphs of the case before must go first.
    reader.pages.clear();
    while (document.GetBody().Last()) document.GetBody().Take(*document.GetBody().Last());
    if (before) AddLines('a', before);
    AddLines('b', lines).Set<&ResolvedParagraph::first_lines>(first).Set<&ResolvedParagraph::last_lines>(last);
    EXPECT_EQ(MakeLetters(), pages) << before << ' ' << lines;
  }
}

// 8 + 1 + 1 + 3 lines are one too many for a page. As d may not be divided, it moves, and takes c
// and b along.
TEST_F(KeepRulesTest, ParagraphsStayTogether) {
  AddLines('a', 8);
  AddLines('b', 1).Set<&ResolvedParagraph::keeps_with_next>(true);
  AddLines('c', 1).Set<&ResolvedParagraph::keeps_with_next>(true);
  AddLines('d', 3).Set<&ResolvedParagraph::keeps_together>(true);
  AddLines('e', 1).Set<&ResolvedParagraph::begins_page>(true);
  EXPECT_EQ(MakeLetters(), (Pages{"aaaaaaaa", "bcddd", "e"}));
}

TEST_F(KeepRulesTest, SpaceAboveCountsOnTopOfAPageOnlyBehindABreak) {
  document.made_for = DocumentKind::text;
  AddLines('a', 12);
  // As high as four lines. Page one is full, so b starts a page without a break of its own and
  // still gets 12 lines; c has one, and 8 lines are left.
  AddLines('b', 12).Set<&ResolvedParagraph::before>(4 * 260);
  AddLines('c', 12).Set<&ResolvedParagraph::before>(4 * 260).Set<&ResolvedParagraph::begins_page>(true);
  EXPECT_EQ(MakeLetters(), (Pages{std::string(12, 'a'), std::string(12, 'b'), std::string(8, 'c'), "cccc"}));
}

// The chain from b to s has 17 + 15 lines, and s alone is longer than a page. Where the pages end
// is left open; no line may be lost, repeated or moved.
TEST_F(KeepRulesTest, WhatIsTooLongForAnyPageIsDivided) {
  AddLines('a', 1);
  for (char letter = 'b'; letter <= 'r'; ++letter) AddLines(letter, 1).Set<&ResolvedParagraph::keeps_with_next>(true);
  AddLines('s', 15).Set<&ResolvedParagraph::keeps_together>(true);
  std::string all;
  for (const std::string& page : MakeLetters()) all += page;
  EXPECT_EQ(all, "abcdefghijklmnopqr" + std::string(15, 's'));
}

}  // namespace
}  // namespace qox::Layout
