/*
 * Lays out small documents and compares the text of their pages, with one letter for each line, so
 * that an expected string shows both the order and the number of lines. With twelve lines to a
 * page the breaks can be counted by hand; notes also cost some room between them and the text,
 * which is why eleven letters often fill a page. Positions are checked through the lines and
 * rectangles that the reader has recorded.
 */
#include "layout/elements/boxes/FloatingBox.h"
#include "layout/elements/insets/Insets.h"
#include "layout/elements/insets/Note.h"
#include "layout/paginate/pages/test/PageReader.h"

namespace qox::Layout {
namespace {

using Pages = std::vector<std::string>;

// Twelve lines fit on a page.
class PageBodyTest : public PaginationTest {
protected:
  void SetUp() override {
    PaginationTest::SetUp();
    // An exact height keeps the count of lines independent of the font.
    style->Set<&ResolvedParagraph::height_rule>(LineHeightRule::exactly).Set<&ResolvedParagraph::fixed_height>(260);
  }
  void AddLines(char letter, int count) {
    for (int i = 0; i < count; ++i) Add(std::string(1, letter));
  }
  // Adds a line "x" that refers to a note of the given number of lines. The first of these begins
  // with the note's number, so that a first note "n" of two lines reads "x1" in the text and "1nn"
  // below. The note is returned for tests that set a mark or put more into it.
  Note& AddNote(const std::string& text, int lines) {
    Paragraph& paragraph = document.GetBody().Add<Paragraph>(style);
    paragraph.Add<TextRun>("x", style);
    Note& note = paragraph.Add<Note>(style);
    for (int i = 0; i < lines; ++i) {
      Paragraph& line = note.Add<Paragraph>(style);
      if (i == 0) line.Add<Field>(Field::Shows::note_number, style);
      line.Add<TextRun>(text, style);
    }
    return note;
  }
  Pages MakeLetters() {
    Pages pages = MakePages();
    for (std::string& page : pages) std::erase(page, '\n');
    return pages;
  }
};

TEST_F(PageBodyTest, ColumnsFollowEachOther) {
  document.GetBody().columns = {2, 200};
  AddLines('a', 12);
  AddLines('b', 14);
  EXPECT_EQ(MakeLetters(), (Pages{std::string(12, 'a') + std::string(12, 'b'), "bb"}));
  // The first b opens the second column: 1500 of width and 200 of gap.
  EXPECT_EQ(reader.lines[12].first, 1700);
}

TEST_F(PageBodyTest, TheFirstColumnMayStandOnTheRight) {
  document.GetBody().columns = {.count = 2, .gap = 200, .right_to_left = true};
  AddLines('a', 13);
  MakePages();
  EXPECT_EQ(reader.lines.front().first, 1700);
  EXPECT_EQ(reader.lines.back().first, 0);

  document.GetBody().columns.has_lines = true;
  document.GetBody().columns.own = {{1000, 400}, {1800, 0}};
  MakePages();
  ASSERT_EQ(reader.rects.size(), 1u);
  // Half the line's width of 20 is added to get its middle. The gap reaches from 1000 to 1400
  // counted from the right, so its middle is at 1200.
  EXPECT_EQ(reader.rects[0].x + 10, 3200 - 1200) << "the line stands in the gap";
}

TEST_F(PageBodyTest, NumbersInAParagraphAreThoseOfTheirPages) {
  Paragraph& paragraph = document.GetBody().Add<Paragraph>(style);
  // Each form feed ends a page within the paragraph, so its fields have to be filled in page by
  // page.
  for (const char* end : {"a\f", "b\f", "c"}) {
    paragraph.Add<Field>(Field::Shows::page, style);
    paragraph.Add<TextRun>(end, style);
  }
  EXPECT_EQ(MakeLetters(), (Pages{"1a", "2b", "3c"}));
}

TEST_F(PageBodyTest, LinesAreNumbered) {
  document.GetBody().line_numbers = LineNumbers{.step = 5};
  AddLines('a', 17);
  // A number is read before its line: the fifth and tenth lines have one. The second page counts
  // its five lines anew, while below, without a restart, its third line is the fifteenth.
  EXPECT_EQ(MakeLetters(), (Pages{"aaaa5aaaaa10aaa", "aaaa5a"}));
  document.GetBody().line_numbers->restart = LineNumbers::Restart::never;
  reader.pages.clear();
  EXPECT_EQ(MakeLetters(), (Pages{"aaaa5aaaaa10aaa", "aa15aaa"}));

  auto& frame = AsNode(document.GetBody().First())->Add<FloatingBox>();
  frame.is_text = true;
  frame.wrap = Wrap::none;
  frame.Add<Paragraph>(style).Add<TextRun>("f", style);
  reader.pages.clear();
  EXPECT_EQ(MakeLetters(), (Pages{"aaaa5aaaaa10aaaf", "aa15aaa"})) << "lines in frames don't count";
}

TEST_F(PageBodyTest, SectionsWaitForTheirPage) {
  AddLines('a', 1);
  document.Add<Section>(document.GetBody().page).first_page = Section::FirstPage::odd;
  AddLines('b', 1);
  document.Add<Section>(document.GetBody().page).first_page = Section::FirstPage::even;
  AddLines('c', 1);
  document.mirrors_margins = true;
  document.GetBody().page.margins = {{500, 660, 700, 400}};
  // The section that wants an odd page skips page 2, which stays blank, and c then finds page 4
  // even.
  EXPECT_EQ(MakeLetters(), (Pages{"a", "", "b", "c"}));
  // The side margins of 500 and 700 change places on an even page, so c begins at 700.
  EXPECT_EQ(reader.lines.back().first, 300);  // counted from 400
}

TEST_F(PageBodyTest, BlankPagesBelongToNoSection) {
  AddLines('a', 1);
  document.Add<Section>(document.GetBody().page).first_page = Section::FirstPage::odd;
  document.GetBody().Add<Paragraph>(style).Add<Field>(Field::Shows::section_page_count, style);
  AddLines('b', 12);
  // The thirteen lines of the second section take two pages. The blank one before them isn't
  // counted, or the field would show 3.
  EXPECT_EQ(MakeLetters(), (Pages{"a", "", "2" + std::string(11, 'b'), "b"}));
}

TEST_F(PageBodyTest, HeaderAndFooterLeaveRoom) {
  Section& section = document.GetBody();
  section.page = {.width = 4000, .height = 12000, .margins = {{400, 400, 400, 400}}};
  section.page.header_distance = section.page.footer_distance = 100;
  const auto make = [&](const std::string& letter) {
    auto group = std::make_shared<Group>();
    for (int i = 0; i < 18; ++i) group->Add<Paragraph>(style).Add<TextRun>(letter, style);
    auto& below =
        As<Paragraph>(group->First())->Add<FloatingBox>();  // at the end of the text, whatever the margin says
    below.down = {.from = FloatPlace::From::last_margin, .alignment = Alignment::begin};
    below.wrap = Wrap::none;
    below.Add<Image>(nullptr, Vec{1, 1});
    return group;
  };
  section.header.other = make("h");
  section.footer.other = make("f");
  AddLines('a', 20);
  // All 18 header lines fit and end at 100 + 4680 = 4780. That leaves the footer 9120 - 100 - 4780
  // = 4240, enough for 16 lines. The body gets the 2960 from 4780 to 7740, which hold eleven
  // lines.
  const std::string around = std::string(18, 'h') + std::string(16, 'f');
  EXPECT_EQ(MakeLetters(), (Pages{around + std::string(11, 'a'), around + std::string(9, 'a')}));
  // The images of both header and footer stand at 7740, the final end of the body, less the 400
  // that the reader counts from. The header gets there only because it is placed again once the
  // footer's height is known.
  for (const Area& rect : reader.rects) EXPECT_EQ(rect.y, 12000 - 100 - 16 * 260 - 400);
}

TEST_F(PageBodyTest, SectionsShareAPage) {
  document.GetBody().columns = {2, 200};
  AddLines('a', 6);
  Section& next = document.Add<Section>(document.GetBody().page);
  next.start = Section::Start::below;
  AddLines('b', 10);
  // Three lines in each column leave nine of the twelve for b. Unbalanced, the first column would
  // take six and leave only six.
  EXPECT_EQ(MakeLetters(), (Pages{"aaaaaabbbbbbbbb", "b"})) << "the columns of the first one are balanced";
}

TEST_F(PageBodyTest, BalancedColumnsKeepLinesTogether) {
  style->Set<&ResolvedParagraph::first_lines>(2).Set<&ResolvedParagraph::last_lines>(2);
  document.GetBody().columns = {3, 100};
  // With two lines required on either side of a break, a paragraph of three can't be divided. So
  // a, b and c each get a column, three lines high.
  for (const char* text : {"a\na\na", "b\nb\nb", "c"}) Add(text);
  document.Add<Section>(document.GetBody().page).start = Section::Start::below;
  AddLines('d', 1);
  EXPECT_EQ(MakeLetters(), Pages{"aaabbbcd"});
  EXPECT_EQ(reader.lines[5].first, reader.lines[4].first) << "the last line of b stands in its column";
}

TEST_F(PageBodyTest, BalancedColumnsDivideWhatNoneCanHold) {
  document.GetBody().columns = {2, 100};
  std::string text = "a";
  for (int line = 1; line < 20; ++line) text += "\na";
  Add(text);
  const auto kept = std::make_shared<Style>(*style);
  kept->Set<&ResolvedParagraph::keeps_together>(true);
  As<Paragraph>(document.GetBody().First())->style = kept;
  document.Add<Section>(document.GetBody().page).start = Section::Start::below;
  AddLines('b', 1);
  // Twenty lines are too many for one column and have to be divided although they should stay
  // together. No lower height than the whole one is found for them, so the columns aren't evened
  // out to ten lines each, and b finds no room below.
  EXPECT_EQ(MakeLetters(), (Pages{std::string(20, 'a'), "b"}));
}

TEST_F(PageBodyTest, SectionsBeginInTheNextColumn) {
  document.GetBody().columns = {3, 100};
  AddLines('a', 14);
  for (const char letter : {'b', 'c'}) {
    Section& next = document.Add<Section>(document.GetBody().page);
    next.columns = {3, 100};
    next.start = Section::Start::column;
    AddLines(letter, 2);
  }
  // The a's end in the second column, b takes the third, and c has none left on this page.
  EXPECT_EQ(MakeLetters(), (Pages{"aaaaaaaaaaaaaabb", "cc"}));
  EXPECT_EQ(reader.lines[14].first, 2 * (reader.lines[12].first));
  EXPECT_EQ(reader.lines[16].first, 0);
}

TEST_F(PageBodyTest, NotesStandBelow) {
  AddLines('a', 5);
  AddNote("n", 2);
  AddNote("o", 1);
  AddLines('b', 4);
  // Eight lines of text and three of notes, with the space between them, fill the first page.
  EXPECT_EQ(MakeLetters(), (Pages{"aaaaax1x2b1nn2o", "bbb"}));
}

TEST_F(PageBodyTest, NotesAreNumberedOnEachPage) {
  document.GetBody().notes.begins_on_each_page = true;
  AddNote("n", 1);
  AddNote("o", 1);
  AddLines('a', 10);
  AddNote("p", 1);
  // The note on the second page is the third of the document but gets number 1 again.
  EXPECT_EQ(MakeLetters(), (Pages{"x1x2aaaaaaa1n2o", "aaax11p"}));
}

TEST_F(PageBodyTest, NotesMayStandBelowAllColumns) {
  document.GetBody().columns = {2, 200};
  document.notes_span_columns = true;
  AddNote("n", 4).mark = "*";
  AddLines('a', 20);
  // Each column holds nine lines of text, and the four of the note are divided into two and two
  // below them.
  EXPECT_EQ(MakeLetters(), (Pages{"x*" + std::string(17, 'a') + "*nnnn", "aaa"}));
  EXPECT_EQ(reader.lines[9].first, 1700) << "both columns of text end above the notes";
  EXPECT_EQ(reader.lines[21].first, 1700) << "which take both columns, too";
}

TEST_F(PageBodyTest, SectionsOfAPageShareTheirNotes) {
  AddNote("n", 1);
  document.Add<Section>(document.GetBody().page).start = Section::Start::below;
  AddNote("o", 1);
  AddLines('a', 7);
  AddNote("p", 1);
  // Both sections have one column, so their notes are gathered at the end of the page even though
  // notes_span_columns isn't set.
  EXPECT_EQ(MakeLetters(), (Pages{"x1x2aaaaaaa1n2o", "x33p"})) << "one below the other, and not the other way round";
}

TEST_F(PageBodyTest, NotesMayFollowTheText) {
  AddNote("n", 1);
  MakePages();
  const Unit at_end = reader.last_line;
  document.GetBody().notes.follow_text = true;
  MakePages();
  EXPECT_GT(at_end, reader.last_line + 1000);
}

TEST_F(PageBodyTest, NotesHaveTheSeparatorsOfTheDocument) {
  const auto make = [&](const char* text) {
    const auto group = std::make_shared<Group>();
    Paragraph& paragraph = group->Add<Paragraph>(style);
    paragraph.Add<TextRun>(text, style);
    paragraph.Add<Rule>(5000);
    return group;
  };
  document.note_separator = make("-");
  document.later_note_separator = make("=");
  AddNote("n", 14).mark = "*";
  AddLines('a', 1);
  // The separator takes two lines, its text and the rule. With one line of text, nine of the
  // note's fourteen fit, and five go on below the other separator.
  EXPECT_EQ(MakeLetters(), (Pages{"x*-*nnnnnnnnn", "a=nnnnn"}));
  EXPECT_EQ(reader.rects.front().width, 3200) << "the rule fills a line of its own";
  const auto notice = std::make_shared<Group>();
  notice->Add<Paragraph>(style).Add<TextRun>("+", style);
  document.note_notice = notice;
  reader.pages.clear();
  EXPECT_EQ(MakeLetters(), (Pages{"x*-*nnnnnnnn+", "a=nnnnnn"})) << "only below notes that go on";
  // The notice has ten lines now, too many to leave the note any room, and is left out.
  for (int i = 0; i < 9; ++i) notice->Add<Paragraph>(style).Add<TextRun>("+", style);
  reader.pages.clear();
  EXPECT_EQ(MakeLetters(), (Pages{"x*-*nnnnnnnnn", "a=nnnnn"})) << "nor instead of them";
}

TEST_F(PageBodyTest, TheNoticeStandsInTheLastColumn) {
  const auto notice = std::make_shared<Group>();
  notice->Add<Paragraph>(style).Add<TextRun>("+", style);
  document.note_notice = notice;
  document.GetBody().columns = {2, 200};
  AddNote("n", 30).mark = "*";
  AddLines('a', 1);
  // In the second column the text waits for the rest of the note, so a comes only on the next
  // page. When the notes span the columns, it stands beside x on the first.
  EXPECT_EQ(MakeLetters(), (Pages{"x**" + std::string(20, 'n') + "+", "annnnnnnnnn"}));
  document.notes_span_columns = true;
  reader.pages.clear();
  EXPECT_EQ(MakeLetters(), (Pages{"x*a*" + std::string(15, 'n') + "+", std::string(15, 'n')}));
}

TEST_F(PageBodyTest, NotesOfNotesStandLast) {
  AddLines('a', 5);
  Note& outer = AddNote("n", 1);
  outer.Add<Paragraph>(style).Add<Note>(style).Add<Paragraph>(style).Add<TextRun>("i", style);
  AddNote("o", 1);
  AddLines('b', 4);
  // The inner note is numbered 2 where its reference stands, before o, but its text i follows all
  // notes of the body.
  EXPECT_EQ(MakeLetters(), (Pages{"aaaaax1x31n23oi", "bbbb"}));
}

TEST_F(PageBodyTest, ALineGoesWithItsNote) {
  AddLines('a', 10);
  AddNote("n", 1);
  // Two lines would still be free, but x needs one for itself, one for its note and the space
  // between, so it moves on with the note.
  EXPECT_EQ(MakeLetters(), (Pages{"aaaaaaaaaa", "x11n"}));
}

// Text waits until they end, so that its own notes can stand on the page of their numbers.
TEST_F(PageBodyTest, LongNotesGoOn) {
  AddLines('a', 6);
  AddNote("n", 15).mark = "*";
  AddLines('b', 2);
  const Pages pages = MakeLetters();
  // Below seven lines of text four of the note fit. The other eleven fill the second page, which
  // leaves the b's to a third.
  EXPECT_EQ(pages, (Pages{"aaaaaax**nnnn", "nnnnnnnnnnn", "bb"}));
}

}  // namespace
}  // namespace qox::Layout
