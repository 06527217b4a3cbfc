/*
 * Small documents are turned into pages through the fixture, and what the reader saw is compared:
 * texts with their line breaks, ends of lines, rectangles and shapes. Most numbers follow from the
 * room of 3200 between the margins and a font size of 480. Widths depend on the installed fonts,
 * so tests measure a piece of text first or compare two results rather than name a width. As
 * reader, document and style live on within a test, those that make pages more than once clear
 * them in between. The last test goes back to kept pages and compares them with fresh ones.
 */
#include "layout/paginate/pages/Pagination.h"

#include "base/core/Exception.h"
#include "layout/elements/insets/Insets.h"
#include "layout/paginate/pages/test/PageReader.h"

namespace qox::Layout {
namespace {

// The body's section is there before anything is added, and it alone begins a page.
TEST_F(PaginationTest, AnEmptyDocumentHasAPage) { EXPECT_EQ(MakePages().size(), 1u); }

TEST_F(PaginationTest, SectionsBeginPagesOfTheirOwnSize) {
  Add("a");
  // The empty margins leave the second page whole, and the reader keeps the size of the last page
  // it saw.
  document.Add<Section>(PageFormat{2000, 3000, {}});
  Add("b");
  EXPECT_EQ(MakePages(), (std::vector<std::string>{"\na", "\nb"}));
  EXPECT_EQ(reader.size, (Vec{2000, 3000}));
}

TEST_F(PaginationTest, NothingIsLostBetweenLinesAndPages) {
  std::string text, letters(9000, 'x');
  for (int i = 0; i < 3000; ++i) text += std::to_string(i) + ' ';
  Add(text);
  Add(letters);  // one word of several portions and pages
  std::string all;
  for (const std::string& page : MakePages()) all += page;
  // Line breaks and blanks depend on where lines end. Without them, the text must come back whole
  // and in order.
  std::erase(all, '\n');
  std::erase(all, ' ');
  std::erase(text, ' ');
  EXPECT_EQ(all, text + letters);
  EXPECT_GT(reader.pages.size(), 5u);
}

TEST_F(PaginationTest, LinesBreakWhereTheyMay) {
  // At 480 each, six of the wide letters take 2880 of the 3200 and a seventh would need 3360. The
  // soft hyphen is seen only where a line breaks at it, and a tab is read as a blank.
  const struct {
    const char *text, *drawn;
  } cases[] = {
      {"mmmmmm mmmmmm", "\nmmmmmm \nmmmmmm"},
      {"mmmmmm-mmmmmm", "\nmmmmmm-\nmmmmmm"},
      {"mmmmmm\u00admmmmmm", "\nmmmmmm-\nmmmmmm"},
      {"漢字漢字漢字漢字。", "\n漢字漢字漢字\n漢字。"},
      {"a\tb\nc", "\na b\nc"},
  };
  for (const auto& [text, drawn] : cases) {
    reader.pages.clear();
    while (document.GetBody().Last()) document.GetBody().Take(*document.GetBody().Last());
    Add(text);
    EXPECT_EQ(MakePages()[0], drawn) << text;
  }
}

TEST_F(PaginationTest, WordsAreDividedWhereTheirParagraphWantsIt) {
  style->Set<&ResolvedFormat::language>("en-GB");
  const std::string text = "mm (dictionary)";  // eight letters and more fit
  Add(text);
  EXPECT_EQ(MakePages()[0], "\nmm \n(dictionary)");
  // With a zone of 0, the word is divided to fill the line. With 3000, which is more than what is
  // free behind "mm", it moves down whole, as it does when no zone is set.
  style->Set<&ResolvedParagraph::hyphen_zone>(0);
  reader.pages.clear();
  EXPECT_EQ(MakePages()[0], "\nmm (diction-\nary)");
  style->Set<&ResolvedParagraph::hyphen_zone>(3000);  // more than the line leaves free
  reader.pages.clear();
  EXPECT_EQ(MakePages()[0], "\nmm \n(dictionary)");
}

TEST_F(PaginationTest, LettersStayJoinedWhereTheFormatChanges) {
  const auto get_width = [&](std::vector<std::string> parts) {
    while (document.GetBody().Last()) document.GetBody().Take(*document.GetBody().Last());
    auto& paragraph = document.GetBody().Add<Paragraph>(style);
    for (size_t i = 0; i < parts.size(); ++i) {
      auto own = std::make_shared<Style>(*style);
      // Neighbours differ in color, so they can't be merged into one run. Letters shaped each on
      // its own would lose their joined forms and with them the common width.
      own->Set<&ResolvedFormat::color>(i % 2 ? 0xFFFF0000 : 0xFF000000);
      paragraph.Add<TextRun>(parts[i], own);
    }
    MakePages();
    const auto [from, to] = reader.lines.back();
    return to - from;
  };
  EXPECT_NEAR(get_width({"\u0633\u0633\u0633"}), get_width({"\u0633", "\u0633", "\u0633"}), 1);
}

TEST_F(PaginationTest, ParagraphsFromRightToLeftAreMirrored) {
  document.made_for = DocumentKind::text;
  style->Set<&ResolvedParagraph::right_to_left>(true).Set<&ResolvedParagraph::start_indent>(200);
  style->Set<&ResolvedParagraph::first_indent>(100);
  Add("\u05d0\u05d1 \u05d0\u05d1 \u05d0\u05d1 \u05d0\u05d1 \u05d0\u05d1 \u05d0\u05d1 \u05d0\u05d1 \u05d0\u05d1");
  MakePages();
  ASSERT_GT(reader.lines.size(), 1u);
  // Start is on the right here. The first line is indented by 200 + 100 and the others by 200,
  // both measured back from 3200.
  EXPECT_NEAR(reader.lines[0].second, 3200 - 300, 1);
  EXPECT_NEAR(reader.lines[1].second, 3200 - 200, 1);
}

TEST_F(PaginationTest, HeadersShowTheTextOfTheirPage) {
  const auto add = [&](const std::string& title, bool begins_page) {
    // Each paragraph gets a style of its own, as begins_page would otherwise be set for those that
    // share it.
    auto& paragraph = document.GetBody().Add<Paragraph>(std::make_shared<Style>(*style));
    paragraph.style->Set<&ResolvedParagraph::begins_page>(begins_page);
    if (!title.empty()) paragraph.Add<RunningText>("name", title);
    paragraph.Add<TextRun>(".", style);
  };
  add("a", false);
  add("b", false);
  add("", true);
  add("c", true);
  const auto header = std::make_shared<Group>();
  header->Add<Paragraph>(style).Add<Field>(Field::Shows::running_text, style).anchor = "name";
  document.GetBody().header.other = header;
  // A page shows the first text that was set on it, so "a" and not "b". The second page sets none
  // and shows the last one before it, "b".
  EXPECT_EQ(MakePages(), (std::vector<std::string>{"\na\n.\n.", "\nb\n.", "\nc\n."}));

  const auto numbers = std::make_shared<Group>();  // those of pages follow that of their chapter
  numbers->Add<Paragraph>(style).Add<Field>(Field::Shows::page, style);
  document.GetBody().header.other = numbers;
  document.GetBody().chapter = "name";
  reader.pages.clear();
  // The chapter is found like the running text above, while the numbers run on from 1 to 3.
  EXPECT_EQ(MakePages(), (std::vector<std::string>{"\na-1\n.\n.", "\nb-2\n.", "\nc-3\n."}));
}

// The number needs room, and that room may push its own target to the next page. Whichever page
// the anchor ends up on, the reference must name that one.
TEST_F(PaginationTest, ReferencesNameTheirPage) {
  Paragraph& first = document.GetBody().Add<Paragraph>(style);
  first.Add<TextRun>("mmmmmmm ", style);
  Field& field = first.Add<Field>(Field::Shows::page_of_anchor, style);
  field.anchor = "here";
  field.format = NumberFormat::decimal_zero;
  Paragraph& second = document.GetBody().Add<Paragraph>(style);
  second.Add<Anchor>("here");
  second.Add<TextRun>("x", style);
  for (int lines = 0; lines < 6; ++lines) {  // the number takes a line of its own, which moves the place in question
    reader.pages.clear();
    const std::string page = MakePages()[0];
    EXPECT_NE(page.find(page.find("@here") != page.npos ? "01" : "02"), page.npos) << page;
    // One more empty paragraph above the anchor moves it down, so the rounds try it at several
    // heights around the end of the page.
    document.GetBody().Insert(std::make_unique<Paragraph>(style), &second);
  }
}

TEST_F(PaginationTest, LinesStandWhereTheirParagraphWantsThem) {
  const Unit room = 3200;
  const auto place = [&](const char* text) {  // the left end of the first line, and its right one, from the margin
    // The reader opens a new line only where the height changes or it has none. One-line texts
    // stand at the same height each time, so without this the result would be that of an earlier
    // call.
    reader.lines.clear();
    while (document.GetBody().Last()) document.GetBody().Take(*document.GetBody().Last());
    Add(text);
    MakePages();
    return reader.lines[0];
  };
  const auto [left, width] = place("abc");
  EXPECT_EQ(left, 0);
  style->Set<&ResolvedParagraph::justification>(Justification::end);
  // The blank at the end isn't measured, so the letters themselves must reach the margin.
  EXPECT_NEAR(place("abc ").second, room, 1);
  style->Set<&ResolvedParagraph::justification>(Justification::center);
  EXPECT_NEAR(place("abc").first, (room - width) / 2, 1);
  style->Set<&ResolvedParagraph::justification>(Justification::distribute);
  EXPECT_NEAR(place("a b").second, room, 1);
  EXPECT_NEAR(place("abc").first, (room - width) / 2, 1) << "nothing in it can take the room";
  style->Set<&ResolvedParagraph::justification>(Justification::justify);
  // The last line of a paragraph keeps its width. The longer text fills more than one line, so its
  // first is stretched.
  EXPECT_EQ(place("abc").second, width);
  EXPECT_NEAR(place("abc abc abc abc abc abc abc").second, room, 1);
  document.stretches_ended_lines = true;
  EXPECT_NEAR(place("a b\nabc").second, room, 1);
  EXPECT_LT(place("a b\n").second, room) << "nothing follows";
  // No blanks are needed: six letters take 2880, and the 320 left over go between them.
  EXPECT_NEAR(place("漢字漢字漢字漢字漢字").second, room, 1);
  style->Set<&ResolvedParagraph::letter_grid>(500);
  // Six cells of 500 make 3000. A seventh would end at 3500, beyond the room, and the grid isn't
  // stretched to fill the rest.
  EXPECT_NEAR(place("漢字漢字漢字漢字漢字").second, 3000, 1) << "six letters of the grid";
  style->Set<&ResolvedParagraph::letter_grid>(0);
  EXPECT_NEAR(place("\u05d0\u05d1\u05d2 \u05d0\u05d1\u05d2 \u05d0\u05d1\u05d2 \u05d0\u05d1\u05d2 \u05d0\u05d1\u05d2 "
                    "\u05d0\u05d1\u05d2")
                  .second,
              room, 1);

  style->Set<&ResolvedParagraph::justification>(Justification::start);
  const Unit joined = place("漢a字1").second;
  style->Set<&ResolvedParagraph::sets_letters_apart>(true);
  // The room goes on both sides of the "a", 120 each and 240 together. The digit behind the last
  // wide letter adds none.
  EXPECT_NEAR(place("漢a字1").second, joined + 2 * 480 / 4, 1) << "a quarter of the font's size on both sides";
  style->Set<&ResolvedParagraph::start_indent>(400);
  style->Set<&ResolvedParagraph::first_indent>(-300);
  // The first line begins at 400 - 300.
  EXPECT_EQ(place("abc").first, 100);
  style->Set<&ResolvedParagraph::tabs>(
      std::vector<TabStop>{{2000, TabAlignment::end, "."}, {2800, TabAlignment::decimal, ""}});
  // The indent at 400 works as a stop for the first tab, so the second leads to 2000, where "abc"
  // ends.
  EXPECT_NEAR(place("a\t\tabc").second, 2000, 1) << "the first tab leads to the indent";
  style->Set<&ResolvedParagraph::start_indent>(0).Set<&ResolvedParagraph::first_indent>(0);
  // A digit's width is measured as "1." less ".", for use in the mirrored case further down.
  const Unit point = place(".").second;
  const Unit one = place("1.").second - point;
  // The point begins at the stop, so the text ends one point's width behind 2800.
  EXPECT_NEAR(place("\t\t10.").second, 2800 + point, 1);
  EXPECT_NEAR(place("\t\t10a").second, 2800 + place("a").second, 1) << "a whole number has it where its digits end";
  document.has_decimal_comma = true;
  // With a decimal comma, the point in "1.2," is passed over and the comma stands at the stop.
  EXPECT_NEAR(place("\t\t1.2,").second, 2800 + place(",").second, 1);
  document.has_decimal_comma = false;
  EXPECT_NEAR(place("a\t").second, 2000, 1) << "a line to be filled in";

  document.made_for = DocumentKind::text;
  // This leaves lines of 1500 for words, yet the stop at 2000 can still be reached.
  style->Set<&ResolvedParagraph::end_indent>(room - 1500);
  EXPECT_NEAR(place("a\tb").second, 2000, 1) << "the end of a line counts for words, but not for tabs";
  const std::vector<TabStop> tabs = style->Get<&ResolvedParagraph::tabs>();
  style->Set<&ResolvedParagraph::tabs>(std::vector<TabStop>{{2000, TabAlignment::start, ""}});
  EXPECT_GT(place("a\tbcd").second, 2400) << "nor for what stands behind them";
  style->Set<&ResolvedParagraph::tabs>(tabs);
  style->Set<&ResolvedParagraph::end_indent>(0).Set<&ResolvedParagraph::right_to_left>(true);
  EXPECT_NEAR(place("abc").second, room, 1);
  // Stops are counted from the right, so 2800 lies at 400 from the left. The point begins there,
  // and the digit before it starts its own width further left.
  EXPECT_NEAR(place("\t\t1.").first, room - 2800 - one, 1) << "numbers run from left to right all the same";
  document.made_for = DocumentKind::plain;
  EXPECT_NEAR(place("abc").first, 0, 1) << "start is left for all who aren't word processors";
}

TEST_F(PaginationTest, TabStopsMayHangOnTheMargins) {
  // The fourth value is the share of the line in percent, to which the first is added: 50 gives
  // the middle at 1600, and 100 with -200 gives 3000.
  style->Set<&ResolvedParagraph::tabs>(
      std::vector<TabStop>{{0, TabAlignment::center, "", 50}, {-200, TabAlignment::end, "", 100}});
  Add("a\t\tb");
  Add("abc abc abc abc\t\tb");
  MakePages();
  // The first paragraph takes one line. The text of the second already ends past 1600, so its tab
  // opens another, and "b" still ends at 3000.
  ASSERT_EQ(reader.lines.size(), 3u) << "behind the middle, the tab that leads there begins a new line";
  EXPECT_NEAR(reader.lines[0].second, 3000, 1);
  EXPECT_NEAR(reader.lines[2].second, 3000, 1);

  style->Set<&ResolvedParagraph::tabs>(std::vector<TabStop>{{0, TabAlignment::end, ".", 100, 2}});
  reader.pages.clear();
  while (document.GetBody().Last()) document.GetBody().Take(*document.GetBody().Last());
  Add("a\tb\tc");
  EXPECT_EQ(MakePages()[0].find('\n', 1), std::string::npos) << "the first tab doesn't take the stop of the second";
}

TEST_F(PaginationTest, TabsWithoutStopsBeginLines) {
  document.made_for = DocumentKind::text;
  // A hundred tabs need far more than one line. They must open new ones instead of running past
  // the margin.
  Add(std::string(100, '\t') + "a");
  MakePages();
  ASSERT_GT(reader.lines.size(), 2u);
  for (const auto& line : reader.lines) EXPECT_LE(line.second, 3200);
}

TEST_F(PaginationTest, MarkersStandAroundWhereTheirLineBegins) {
  // The first line begins at 1200 - 400 = 800, the point that the markers are set around.
  style->Set<&ResolvedParagraph::start_indent>(1200).Set<&ResolvedParagraph::first_indent>(-400);
  const auto list = std::make_shared<ListStyle>();
  const auto place = [&](Alignment marker, std::optional<ListLevel::MarkerRoom> room = {}) {
    list->GetLevel(0) = {.marker = {{-1, "abc"}}, .marker_room = room, .marker_place = marker, .style = nullptr};
    reader.lines.clear();
    while (document.GetBody().Last()) document.GetBody().Take(*document.GetBody().Last());
    Add("x");
    As<Paragraph>(document.GetBody().First())->item = ListItem{.list = 1, .style = list};
    MakePages();
    return reader.lines[0];
  };
  const auto [begin, pushed_end] = place(Alignment::begin);
  EXPECT_EQ(begin, 800);
  const auto [before, end] = place(Alignment::end);
  EXPECT_LT(before, 800 - 400) << "three letters are so wide";
  // A marker that begins at 800 and is wider than 400 reaches past the indent at 1200 and pushes
  // the text on. One that ends at 800 doesn't.
  EXPECT_LT(end, pushed_end) << "the text begins at its indent once the marker leaves room for that";
  EXPECT_NEAR(place(Alignment::middle).first, (800 + before) / 2, 1);
  // The "x" stands at its indent here, so what lies beyond 1200 is its width.
  const Unit letter = end - 1200;
  EXPECT_EQ(place(Alignment::begin, {{2000, 100}}).second, 800 + 2000 + letter);
  // 800 - before is the width of the marker. As that is more than the room of 400, the text
  // follows the marker itself, 100 behind it.
  EXPECT_NEAR(place(Alignment::begin, {{400, 100}}).second, 800 + (800 - before) + 100 + letter, 1)
      << "the marker is wider than its room";
}

TEST_F(PaginationTest, TextMayNotBreakThoughItHasNoRoom) {
  const std::string text = "mmmmmm mmmmmm";
  style->Set<&ResolvedParagraph::overflow>(Overflow::hashes);
  Add(text);
  // A text too wide for its line shows hashes instead of breaking.
  EXPECT_EQ(MakePages()[0].substr(0, 4), "\n###");
  Add("mm");
  auto& number = document.GetBody().Add<Paragraph>(style).Add<Field>(Field::Shows::fitted_number, style);
  number.otherwise = "0.3333333333333333333333333333";
  reader.pages.clear();
  const std::string page = MakePages()[0];
  // This field is shortened to the digits that fit, though its paragraph has hashes set as well.
  EXPECT_NE(page.find("\nmm\n0.333333333"), page.npos) << page;
}

TEST_F(PaginationTest, PicturesMarkItemsAsHighAsTheirText) {
  style->Set<&ResolvedFormat::size>(400);
  const auto list = std::make_shared<ListStyle>();
  list->GetLevel(0).picture = std::make_shared<const Picture>(Picture{.source = nullptr, .area = {0, 0, 3000, 1000}});
  Add("x");
  As<Paragraph>(document.GetBody().First())->item = ListItem{.list = 1, .style = list};
  MakePages();
  ASSERT_EQ(reader.rects.size(), 1u);
  EXPECT_EQ(reader.rects[0].height, 378);
  // The picture is three times as wide as high, and that is kept when its height is brought down
  // to that of the text.
  EXPECT_EQ(reader.rects[0].width, 1133);
}

TEST_F(PaginationTest, LettersOfSeveralFormats) {
  const auto small = std::make_shared<Style>(*style), raised = std::make_shared<Style>(*style);
  small->SetFlags(e_small_capitals, true);
  raised->SetFlags(e_superscript, true);
  Paragraph& paragraph = document.GetBody().Add<Paragraph>(style);
  paragraph.Add<TextRun>("a", style);
  paragraph.Add<TextRun>("Bß c", small);
  paragraph.Add<TextRun>("2", raised);
  // The sharp s stays one letter and isn't turned into two capitals.
  EXPECT_EQ(MakePages()[0], "\naBß C2");
  EXPECT_LT(reader.highest, -50);
}

TEST_F(PaginationTest, LinesHoldMoreThanText) {
  style->Set<&ResolvedParagraph::outline_level>(1);
  const auto link = std::make_shared<Style>(*style);
  link->Set<&ResolvedFormat::link>("@there").Set<&ResolvedFormat::underline>(Underline::plain);
  Paragraph& paragraph = document.GetBody().Add<Paragraph>(style);
  paragraph.Add<TextRun>("ab", style);
  paragraph.Add<Anchor>("here");
  paragraph.Add<TextRun>("cd", link);
  paragraph.Add<Image>(nullptr, Vec{2900, 1000}).raise = -200;
  paragraph.Add<TextRun>("e", style);
  // The title is gathered from the three texts, without anchor and picture, and comes before the
  // line. At 2900 wide, the picture has no room beside "abcd", but the "e" fits behind it.
  EXPECT_EQ(MakePages()[0], "1[abcde]\nab@herecd<@there>\ne") << "the line breaks around the picture";
  ASSERT_EQ(reader.rects.size(), 2u);
  const Area line = reader.rects[0], picture = reader.rects[1];
  EXPECT_GT(line.x, 0);
  // Only "cd" has the underline, so it begins behind "ab" and ends with the line.
  EXPECT_EQ(line.x + line.width, reader.lines[0].second);
  EXPECT_EQ(picture.width, 2900);
  // A negative raise lowers the picture: its lower edge is 200 below the baseline.
  EXPECT_EQ(picture.y + picture.height, reader.baselines[1] + 200);
}

TEST_F(PaginationTest, MarksStressEachLetter) {
  style->Set<&ResolvedFormat::emphasis>(Emphasis::dot);
  Add("a b漢");
  MakePages();
  // The blank gets no mark.
  EXPECT_EQ(reader.shapes.size(), 3u);
}

TEST_F(PaginationTest, BackgroundsOfTextEndAtTheMargin) {
  style->Set<&ResolvedFormat::background>(0xFFFFFF00);
  Add("mmmmmm mmmmmm");
  MakePages();
  ASSERT_EQ(reader.rects.size(), 2u);
  // The first line ends with a blank that the second doesn't have. Equal widths show that it adds
  // nothing to the background.
  EXPECT_EQ(reader.rects[0].width, reader.rects[1].width);
}

TEST_F(PaginationTest, TabsAreUnderlinedAtTheEndOfALineToo) {
  style->Set<&ResolvedFormat::underline>(Underline::plain).Set<&ResolvedParagraph::tab_width>(2000);
  Add("m\t");
  MakePages();
  ASSERT_EQ(reader.rects.size(), 1u);
  // One rectangle reaches from the "m" to the stop at 2000, though nothing follows the tab.
  EXPECT_EQ(reader.rects[0].width, 2000);
}

// Forms have them underlined, to be filled in.
TEST_F(PaginationTest, BlanksAreUnderlinedUpToTheMargin) {
  const Unit em = 200;
  style->Set<&ResolvedFormat::underline>(Underline::plain).Set<&ResolvedFormat::size>(em);
  for (const bool underlines_blanks : {false, true}) {
    document.underlines_blanks = underlines_blanks;
    std::string blanks;
    // The first round uses wide and narrow blanks, which are underlined without the option. The
    // second uses plain ones, which need it. Both make far more than a line can hold.
    for (int i = 0; i < 120; ++i) blanks += underlines_blanks ? " " : "\u2003\u2006";
    Add("m" + blanks + blanks);
    MakePages();
    ASSERT_FALSE(reader.rects.empty());
    EXPECT_NEAR(reader.rects.back().x + reader.rects.back().width, 3200, 2 * em);
    document.GetBody().Take(*document.GetBody().First());
    // A whole new reader, as rects left from the first round could hide that the second drew none.
    reader = {};
  }
}

TEST_F(PaginationTest, NeighboursShareTheirBorder) {
  style->Set<&ResolvedFormat::border>(Border{40, 0, 0xFF000000});
  auto bold = std::make_shared<Style>(*style);
  bold->SetFlags(e_bold, true);
  auto& paragraph = document.GetBody().Add<Paragraph>(style);
  paragraph.Add<TextRun>("mm", style);
  paragraph.Add<TextRun>("mm", bold);
  MakePages();
  // One frame has four sides, and two frames would have eight. The border of 40 on both ends makes
  // the upper one 80 wider than the text.
  ASSERT_EQ(reader.rects.size(), 4u);
  EXPECT_NEAR(reader.rects[1].width, reader.lines[0].second + 80, 2) << "above";
}

TEST_F(PaginationTest, RightToLeftTextIsDrawnFromTheRight) {
  Add("\u05d0\u05d1 12 ab.");
  // No direction is set, and the text begins with Hebrew, so the line runs from the right. The
  // reader gets it from left to right: the full stop first, "ab" and "12" in their own order, the
  // Hebrew letters reversed.
  EXPECT_EQ(MakePages()[0], "\n.ab 12 \u05d1\u05d0");
}

TEST_F(PaginationTest, WhatIsLargerThanLifeTakesMoreRoom) {
  // Twelve lines of 260 take 3120 of 3200. At twice the height only 1600 are left, enough for six
  // lines, so the rest needs a second page.
  style->Set<&ResolvedParagraph::height_rule>(LineHeightRule::exactly).Set<&ResolvedParagraph::fixed_height>(260);
  for (int i = 0; i < 12; ++i) Add("x");
  EXPECT_EQ(MakePages().size(), 1u);
  document.GetBody().page.scale_down = 2;
  reader.pages.clear();
  EXPECT_EQ(MakePages().size(), 2u);
}

TEST_F(PaginationTest, ProblemsEndIt) {
  Add("a");
  info.cancelled = true;
  EXPECT_THROW(MakePages(), Cancelled);
  // The margins take the full 800. The constructor finds that before any content is placed, so
  // this error comes first although the run is still cancelled.
  document.GetBody().page.width = 800;
  EXPECT_THROW(MakePages(), Common::Exception);
}

// Whoever goes back gets the same pages again, and after a change those of the changed document.
TEST_F(PaginationTest, PagesAreMadeOnceMore) {
  const auto list = std::make_shared<ListStyle>();
  list->GetLevel(0).marker = {{0, ". "}};
  list->GetLevel(0).is_numbered = true;
  const auto add_item = [&](int i) {
    Add("item " + std::to_string(i));
    As<Paragraph>(document.GetBody().Last())->item = ListItem{.list = 1, .style = list};
  };
  for (int i = 0; i < 30; ++i) add_item(i);
  // The long note and the numbered items make pages depend on what came before them, so a start
  // that forgets part of the state gives other pages.
  As<Paragraph>(document.GetBody().Last())
      ->Add<Note>(style)
      .Add<Paragraph>(style)
      .Add<TextRun>(std::string(900, 'n'), style);
  for (int i = 30; i < 40; ++i) add_item(i);
  const std::vector<std::string> all = MakePages();
  ASSERT_GT(all.size(), 4u);

  const PageTotals totals;
  Pagination pages(document, reader, info, totals);
  pages.KeepStarts();
  const auto make_pages = [&] {
    reader.pages.clear();
    while (pages.PaginateNextPage()) {
    }
    return reader.pages;
  };
  EXPECT_EQ(make_pages(), all);
  // Beyond the end, the last page is the nearest one with a start. From each, the pages must match
  // the first run up to the end.
  for (const uint32_t page : {1000u, 3u, 1u}) {
    const uint32_t first = pages.GoBackTo(page);
    EXPECT_EQ(first, std::min<uint32_t>(page, all.size()));
    EXPECT_EQ(make_pages(), std::vector(all.begin() + first - 1, all.end())) << page;
  }

  Element* item = document.GetBody().First();
  // Each item has one "m", and neither markers nor the note have any, so this is the number of
  // items on the first two pages.
  const uint32_t items_on_two_pages = std::ranges::count(all[0] + all[1], 'm');
  for (uint32_t i = 0; i < items_on_two_pages; ++i) item = item->Next();
  document.GetBody().Take(*item);  // the first one on the third page
  // The start of page 3 refers to the item that was taken away and is dropped, which leaves page 2
  // as the nearest.
  EXPECT_EQ(pages.ContentChanged(3), 2u);
  const std::vector<std::string> changed = make_pages();
  reader.pages.clear();
  const std::vector<std::string> fresh = MakePages();
  // These begin with page 2, so the first fresh page is left out. The line after it makes sure
  // that the change could be seen at all.
  EXPECT_EQ(changed, std::vector(fresh.begin() + 1, fresh.end()));
  EXPECT_NE(changed, std::vector(all.begin() + 1, all.end()));
  // A change on the first page drops the starts altogether, and the run begins anew from the
  // document.
  EXPECT_EQ(pages.ContentChanged(1), 1u);
  EXPECT_EQ(make_pages(), fresh);
}

}  // namespace
}  // namespace qox::Layout
