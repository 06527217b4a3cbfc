/*
 * Tests reflow from the content of a page to the text that is read back from it. A test makes
 * pages with text at known positions, replaces a part of it in the story of the session, and lets
 * Reflow set the lines. Replace also commits, so that the next edit has to recognize the page from
 * what was written. The expected positions follow from the widths of Helvetica at 10 points and
 * from the start of the text at 50, 300. Some pages have marks that tell their frames, chains and
 * styles; on the others these have to be found from positions alone.
 */
#include "editor/reflow/PageChains.h"

#include <gtest/gtest.h>

#include "editor/recognition/Stories.h"
#include "editor/session/PagePreviews.h"
#include "editor/story/edit/LetterEdits.h"
#include "pdf/content/ElementReaderImpl.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF::Editor {
namespace {

// All pages of a test are in one document. Edits and reads refer to page_number, which is the page
// added last unless a test sets it.
struct ReflowTest : testing::Test, TextObjects {
  ReflowTest() { doc = pdf.GetHandle(); }

  void AddPage(const std::string& text) {
    SDF::Obj* const page = Make(
        "<</Type /Page /MediaBox [0 0 400 400] /Resources <</Font <</F <</Type /Font /Subtype /Type1 /BaseFont "
        "/Helvetica /Encoding /WinAnsiEncoding>> >> >> >>");
    // The text stands between BT and ET. To draw something, a test ends it with its own ET and
    // leaves a BT open for the one that follows here.
    page->Put("Contents", MakeStream("", "BT /F 10 Tf 12 TL 50 300 Td " + text + " ET"));
    pdf.PagePushBack(Page(page));
    page_number = pdf.GetPageCount();
  }

  EditSession& Session() { return doc->Part<EditSession>(); }

  // In a session of its own, as another program would
  bool Replace(std::u32string_view old, const std::u32string& text, const ReflowSettings& settings = {}) {
    const bool fits = Edit(old, text, settings);
    Session().Commit();
    return fits;
  }

  // Changes the first place in the story where the old text stands within one line, and doesn't
  // commit. The result is that of Reflow.
  bool Edit(std::u32string_view old, const std::u32string& text, const ReflowSettings& settings = {}) {
    Story& story = GetStory(Session(), page_number);
    FontChoice fonts(*doc);
    WordDivider divider(*doc, fonts);
    for (uint32_t i = 0; i < story.lines.size(); ++i) {
      std::u32string letters;
      // One unit for each letter, so that a position in the string is also the number of a letter.
      for (const Letter& letter : story.lines[i].letters) letters += letter.unit;
      const size_t at = letters.find(old);
      if (at == letters.npos) continue;
      const Letter* const model = FindModel(story, {i, at, at + old.size()});
      const LetterFont* const font = fonts.Find(story.FindLook(model->position)->font, text);
      Editor::Replace(story, {{i, at, at + old.size()}}, {text, font});
      break;
    }
    return Reflow(story, settings, divider);
  }

  struct Word {
    std::string text;
    double begin, end, y;
  };
  // Blanks and gaps divide words, from the top down.
  std::vector<Word> ReadWords() const {
    const std::shared_ptr<const Text::PageText> text = ReadShownText(pdf.GetPage(page_number));
    std::vector<Word> words;
    for (size_t begin = 0; begin < text->units.size();) {
      const size_t end = text->units.find_first_of(u" \n", begin);
      if (end > begin)
        words.push_back({UString(text->units.substr(begin, end - begin)).ConvertToUtf8(), text->quads[begin][0].x,
                         text->quads[end - 1][1].x, text->quads[begin][0].y});
      begin = end + 1;
    }
    return words;
  }
  // Compares whole words and takes the first that is equal. If there is none, the test fails with
  // a list of all words, but goes on with an empty one.
  Word Find(std::string_view text) const {
    std::string all;
    for (const Word& word : ReadWords()) {
      if (word.text == text) return word;
      all += word.text + ' ';
    }
    ADD_FAILURE() << text << " isn't in " << all;
    return {};
  }

  PDFDoc pdf;
  uint32_t page_number = 0;
};

TEST_F(ReflowTest, TextBehindTabsStaysAtItsStop) {
  // Without marks, the stops come from the positions: "fresh" and "old" begin at 150, while both
  // numbers end at 266.68, as 50 + 205.56 + 11.12 and 50 + 194.44 + 22.24.
  AddPage(
      "(Apples) Tj 100 0 Td (fresh) Tj 105.56 0 Td (50) Tj -205.56 -12 Td (Nuts) Tj 100 0 Td (old) Tj 94.44 0 Td "
      "(1250) Tj");
  Replace(U"Apples", U"Red apples");
  EXPECT_NEAR(Find("fresh").begin, 150, 0.01);
  const double end = Find("50").end;
  EXPECT_NEAR(end, Find("1250").end, 0.1);
  // The number has two more digits and has to grow to the left.
  Replace(U"50", U"1750");
  EXPECT_NEAR(Find("1750").end, end, 0.1);
  // Text that was pushed along goes back to its stop.
  AddPage("(Name) Tj 44 0 Td (John) Tj");
  // "Whole name" ends at about 106, behind the 94 at which "John" begins, and so pushes it along.
  Replace(U"Name", U"Whole name");
  EXPECT_GT(Find("John").begin, 104);
  Replace(U"Whole name", U"Name");
  EXPECT_NEAR(Find("John").begin, 94, 0.01);
}

// As the style of the paragraph says
TEST_F(ReflowTest, TextBehindTabsStaysAroundItsStop) {
  // Stops count from the left edge of the frame, at 50. The one at 100 is 150 on the page, where
  // the point of "1.5" stands: 144.44 + 5.56. The "i" has its middle at 200.
  AddPage(
      "/MirokObject <</Type /Galley /ID 7 /Quad [50 310 50 286 350 310 350 286]>> DP /MirokObject <</Type /Para /Name "
      "/P>> DP (Apples) Tj 94.44 0 Td (1.5) Tj 54.45 0 Td (i) Tj");
  pdf.GetPage(page_number)
      .GetSDFObj()
      ->FindObjWithPath("Resources")
      ->Put("Para", Make("<</P <</Type /Para /StartIndent 0 /EndIndent 0 /Tabs [<</Type /Decimal /Pos 100>> <</Type "
                         "/Center /Pos 150>>]>> >>"));
  Replace(U"1.5", U"1234.75");
  // Four digits of 5.56 stand before the point, which stays at 150.
  EXPECT_NEAR(Find("1234.75").begin, 150 - 4 * 5.56, 0.1);
  Replace(U"i", U"cats");
  // Begin and end add up to twice the middle.
  EXPECT_NEAR(Find("cats").begin + Find("cats").end, 2 * 200, 0.1);
}

TEST_F(ReflowTest, CellsStayAlignedWithTheirColumn) {
  // In the second column the points stand below each other at 150, in the third the middles at
  // 230. No style says so: the other rows have to show it.
  AddPage(
      "(Apples) Tj 94.44 0 Td (1.5) Tj 84.45 0 Td (i) Tj -178.89 -12 Td (Nuts) Tj 88.88 0 Td (12.25) Tj 82.79 0 Td "
      "(mm) Tj -171.67 -12 Td (Pears) Tj 83.32 0 Td (100.75) Tj 85.56 0 Td (oooo) Tj");
  const double end = Find("1.5").end, middle = Find("mm").begin + Find("mm").end;
  Replace(U"1.5", U"1234.5");
  // Old and new number have one digit behind the point, so the end stays where it was when the
  // point does.
  EXPECT_NEAR(Find("1234.5").end, end, 0.1);
  Replace(U"mm", U"mmmmmm");
  EXPECT_NEAR(Find("mmmmmm").begin + Find("mmmmmm").end, middle, 0.1);
}

TEST_F(ReflowTest, FindsParagraphs) {
  // The text of a page, and how many paragraphs it has. In the index, "44" is set in by 9 and
  // belongs to the entry above: five lines, but four entries.
  const std::pair<const char*, size_t> cases[] = {
      // An index
      {"(Adams, 12) Tj T* (Baker, John, 7, 9n) Tj T* (Clark, 13-15, 20, 31,) Tj 9 -12 Td (44) Tj -9 -12 Td (Dean, 5) "
       "Tj",
       4},
      // Short ones, further apart than the lines of one
      {"(All cats that live in the house like) Tj 0 -12 Td (the old garden.) Tj 0 -22 Td (One.) Tj 0 -22 Td (All dogs "
       "that live in the house like) Tj 0 -12 Td (the old garden.) Tj 0 -22 Td (Two.) Tj",
       4},
      // The number of a page, and the next title
      {"280 0 Td (2) Tj -270 -12 Td (3.1 All of the cats that live in the house and in the old garden) Tj", 2},
      // Several blanks between sentences
      {"2 Tw (All of the cats like it.   They live in the house and in the old) Tj T* (garden, and know all of the "
       "dogs "
       "that live there with the) Tj T* (others.) Tj",
       1},
      // Beside a box, and below it
      {"(all of the cats that live) Tj T* (here like the old and the) Tj T* (new garden, and so do) Tj T* (dogs, which "
       "know the cats) Tj T* (who live in the old house with the red door and windows) Tj T* (near the street.) Tj",
       1},
      // A word that had no room in the first line
      {"(All of the cats that live in the old) Tj T* (Neighbourhoodinitiative like the old dogs and cows) Tj T* (who "
       "live there, too, and know all of the others now.) Tj",
       1},
      // An initial at the begin of a line
      {"(They gave it to the old and famous printer John) Tj T* (B. Miller, who kept it.) Tj", 1},
      // The last line ends before the first one begins.
      {"20 0 Td (\\(C\\) all of the land that nobody has asked for;) Tj -20 -12 Td (or) Tj", 1}};
  for (const auto& [text, count] : cases) {
    // Each case gets its own page, and the text is shown when the count is wrong.
    AddPage(text);
    EXPECT_EQ(GetStory(Session(), page_number).paragraphs.size(), count) << text;
  }
}

// As old fonts have them: "signi(fi)ed"
TEST_F(ReflowTest, GlyphsWithoutNamesGoWithTheirWord) {
  // Octal 020 is code 16, which the font below calls "a16". That name tells no character, so the
  // glyph is read as U+FFFD.
  AddPage("(A signi) Tj /T 10 Tf (\\020) Tj /F 10 Tf (ed cat) Tj");
  SDF::Obj* const font = Make(
      "<</Type /Font /Subtype /Type3 /FontMatrix [0.001 0 0 0.001 0 0] /FontBBox [0 0 500 500] /CharProcs <<>> "
      "/Encoding <</Differences [16 /a16]>> /FirstChar 16 /LastChar 16 /Widths [500]>>");
  font->FindObj("CharProcs")->Put("a16", MakeStream("", "500 0 0 0 500 500 d1 0 0 500 500 re f"));
  // The page knows no font T until here, so this has to happen before its story is first asked
  // for.
  pdf.GetPage(1).GetSDFObj()->FindObjWithPath("Resources/Font")->Put("T", font);
  const auto read = [this] {
    std::u32string text;
    for (const Letter& letter : GetStory(Session(), 1).lines[0].letters) text += letter.unit;
    return text;
  };
  EXPECT_EQ(read(), U"A signi\uFFFDed cat");
  // The glyph has to move along between "signi" and "ed". As the edit is committed, the second
  // read sees what was written to the page.
  Replace(U"A", U"The second");
  EXPECT_EQ(read(), U"The second signi\uFFFDed cat");
}

TEST_F(ReflowTest, LinesHangBelowTheTextBehindTheirMark) {
  // The mark stands at 50, the text behind it and the second line begin at 80.
  AddPage("(1.2) Tj 30 0 Td (Of cats that live in houses with a garden and a pond) Tj 0 -12 Td (and like it) Tj");
  Replace(U"houses", U"very old and large houses");
  EXPECT_LT(Find("pond").y, 290);
  EXPECT_NEAR(Find("Of").begin, 80, 0.01);
  // The leftmost word below the first line, as 290 lies between the lines at 300 and 288. It has
  // to stand below "Of", not below the mark.
  double left = 400;
  for (const Word& word : ReadWords())
    if (word.y < 290) left = std::min(left, word.begin);
  EXPECT_NEAR(left, 80, 0.01);
}

TEST_F(ReflowTest, LongTitlesTakeTheirDotsAlong) {
  // The new title is too long for one line. Its number has to go to the next one with the dots,
  // and still end where it ended before.
  AddPage(
      "(Cats ............................................................................ 12) Tj "
      "0 -12 Td (Dogs ........................................................................... 127) Tj");
  const double end = Find("12").end;
  Replace(U"Cats", U"All that is known of cats, of their habits, their homes, their friends and their food today");
  const Word number = Find("12");
  EXPECT_NEAR(number.end, end, 1);
  EXPECT_LT(number.y, 290);
}

TEST_F(ReflowTest, DividedWordsBecomeWholeInLaterSessions) {
  // WordDivider reads the language when it is made, and without one there would be no hyphens. So
  // this comes before the first edit.
  doc->GetRoot()->PutText("Lang", UString("en-US"));
  AddPage(
      "(The quick brown fox jumps over the lazy dog and runs) ' (into the wood, where it sleeps until the next day) ' "
      "(begins and the sun is high above all of the trees.) '");
  const ReflowSettings full{.alignment = Alignment::full};
  // The longer word no longer fits in its line and is divided, which shows as a hyphen before the
  // end of a line.
  Replace(U"dog", U"communication", full);
  const std::string text = ReadShownText(pdf.GetPage(1))->units.find(u"-\n") == std::u16string::npos ? "" : "divided";
  EXPECT_EQ(text, "divided");
  // More text before it moves the word away from the end of the line. Its parts come from the
  // committed page, and the hyphen has to go when they meet: Find fails unless the word is whole.
  Replace(U"quick", U"quick and clever", full);
  Find("communication");
}

// Ends the text, fills a box from 60, 200 to 160, 220 and begins text anew, so that a Td behind it
// counts from the origin of the page.
constexpr char kBox[] = " ET 60 200 100 20 re f BT";

// A frame that may grow stands above a picture.
TEST_F(ReflowTest, FramesGrowWithTheirText) {
  const std::string settings = "/MinHeight 20 /MoveObjects true /CanGrow ";
  // The same page and edit twice: only the frame that may grow pushes the box and the text below
  // it down.
  for (const bool grows : {false, true}) {
    AddPage("/MirokObject <</Type /Galley /ID 7 " + settings + (grows ? "true" : "false") +
            " /Quad [50 310 50 286 250 310 250 286]>> DP /MirokObject <</Type /Para /Name /Para1-1>> DP "
            "(The quick brown fox jumps over the lazy dog) Tj 0 -12 Td (and runs into the wood.) Tj" +
            kBox +
            " /MirokObject <</Type /Galley /ID 8>> DP /MirokObject <</Type /Para /Name /Para1-2>> DP 50 188 Td (Below) "
            "Tj");
    std::u32string more;
    for (int i = 0; i < 60; ++i) more += U"word ";
    Edit(U"lazy", more + U"lazy");
    // Asked before the commit: the preview has to show the larger page already.
    EXPECT_EQ(Rect(PagePreviews(Session()).Show(page_number).GetCropBox()).y1 < -10, grows);
    Session().Commit();
    const Word last = Find("wood.");
    const PageItems& items = Session().Items(page_number);
    const auto box = std::ranges::find(items.order, ItemKind::path, &PageItem::kind);
    const double bottom = Rect(pdf.GetPage(page_number).GetCropBox()).y1;
    // The lower edge of the box was at 200.
    EXPECT_EQ((*box)->quad[0].y < 190, grows);
    EXPECT_EQ(bottom < -10, grows);
    if (!grows) continue;
    EXPECT_GT(last.y, (*box)->quad[2].y);
    // The page grows at its lower edge by as much as "Below" goes down. If bottom is -96, the word
    // is expected at 90.
    EXPECT_NEAR(Find("Below").y, 186 + bottom, 0.1);
  }
}

TEST_F(ReflowTest, TextGoesOnInTheNextFrame) {
  // Two frames side by side, from 50 to 180 and from 210 to 340. The first names the second as its
  // next one, and next says where the second leads.
  const auto add = [this](const std::string& next) {
    AddPage(
        "/MirokObject <</Type /Galley /ID 7 /NextID 8 /Quad [50 310 50 286 180 310 180 286]>> DP "
        "/MirokObject <</Type /Para /Name /Para1-1>> DP (The quick brown fox jumps) Tj 0 -12 Td (over the lazy "
        "dog.) Tj /MirokObject <</Type /Galley /ID 8 /NextID " +
        next +
        " /Quad [210 310 210 220 340 310 340 220]>> DP /MirokObject <</Type /Para /Name /Para1-2>> DP 160 12 Td "
        "(Cats sleep all day long) Tj 0 -12 Td (and eat at night.) Tj ET 200 205 150 2 re f BT");
  };
  // The words that begin between two positions: 200 lies between the frames, so both calls
  // together give the text in the order of the chain.
  const auto read = [this](double from, double to) {
    std::string all;
    for (const Word& word : ReadWords())
      if (word.begin > from && word.begin < to) all += word.text + ' ';
    return all;
  };
  // With 7 the second frame leads back to the first. The passes have to end nevertheless, with the
  // same text.
  for (const std::string next : {"0", "7"}) {  // also in a circle
    add(next);
    EXPECT_TRUE(Replace(U"quick", U"quick and clever and very old"));
    EXPECT_EQ(read(0, 200) + read(200, 400),
              "The quick and clever and very old brown fox jumps over the lazy dog. Cats sleep all day long and eat at "
              "night. ");
    // "Cats" is a paragraph of its own and begins a line, also when the end of the one before it
    // has come into its frame.
    EXPECT_NEAR(Find("Cats").begin, 210, 0.01);
    EXPECT_GT(Find("fox").y, 285);
    // In a later session, both parts are still one paragraph.
    EXPECT_TRUE(Replace(U"clever", U"clever and sly"));
    EXPECT_EQ(read(0, 200) + read(200, 400),
              "The quick and clever and sly and very old brown fox jumps over the lazy dog. Cats sleep all day long "
              "and eat at night. ");
    // The last frame keeps what has no room.
    std::u32string more;
    for (int i = 0; i < 90; ++i) more += U"word ";
    EXPECT_FALSE(Replace(U"sly", more + U"sly"));
    const std::vector<Word> words = ReadWords();
    // None of them may get lost, though Replace says that they don't fit.
    EXPECT_EQ(std::ranges::count(words, "word", &Word::text), 90);
    EXPECT_GT(Find("night.").begin, 200);
  }
}

// The second frame has no text for a while.
TEST_F(ReflowTest, ShorterTextGoesBackToTheFrameBefore) {
  // Both frames hold parts of one paragraph, as their marks name the same one.
  AddPage(
      "/MirokObject <</Type /Galley /ID 7 /NextID 8 /Quad [50 310 50 286 180 310 180 286]>> DP "
      "/MirokObject <</Type /Para /Name /Para1-1>> DP (The quick brown fox jumps) Tj 0 -12 Td (over the lazy dog) Tj "
      "/MirokObject <</Type /Galley /ID 8 /Quad [210 310 210 280 340 310 340 280]>> DP /MirokObject <</Type /Para "
      "/Name /Para1-1>> DP 160 12 Td (and sleeps.) Tj ET 200 275 150 2 re f BT");
  // Each call commits. After the second, the first frame has room for all that is left, and
  // "sleeps." stands within its right edge at 180 and above its lower one.
  Replace(U"jumps", U"");
  Replace(U"over the lazy", U"");
  EXPECT_LT(Find("sleeps.").end, 180);
  EXPECT_GT(Find("sleeps.").y, 285);
  // The second frame was left without text by the last commit, and has to be found again to take
  // the end of the paragraph.
  Replace(U"dog", U"does not jump over any dog but only lies there");
  EXPECT_GT(Find("sleeps.").begin, 205);
  EXPECT_NEAR(Find("sleeps.").y, 300, 15);
  // When both are full, all their text becomes smaller.
  std::u32string more;
  for (int i = 0; i < 8; ++i) more += U"quick ";
  EXPECT_TRUE(Replace(U"quick", more + U"quick", {.fitting = {.smallest = 0.5}}));
  const std::shared_ptr<const Text::PageText> text = ReadShownText(pdf.GetPage(page_number));
  // A chain has one size for all its frames: smaller than the 10 points of the page, and the same
  // in each piece of text.
  for (const Text::Style& style : text->styles) EXPECT_NEAR(style.size, text->styles[0].size, 0.01);
  EXPECT_LT(text->styles[0].size, 9.9);
}

TEST_F(ReflowTest, TextGoesOnOnTheNextPage) {
  AddPage(
      "/MirokObject <</Type /Galley /ID 7 /NextID 8 /NextPg 1 /Quad [50 310 50 286 180 310 180 283]>> DP /MirokObject "
      "<</Type /Para /Name /Para1-1>> DP (The quick brown fox jumps) Tj 0 -12 Td (over the lazy dog) Tj");
  AddPage(
      "/MirokObject <</Type /Galley /ID 8 /Quad [50 310 50 220 180 310 180 220]>> DP /MirokObject <</Type /Para /Name "
      "/Para1-1>> DP (and sleeps) Tj 0 -12 Td (until the next day.) Tj");
  // Edits the first page, lets PageChains carry text between the pages, and commits only then, so
  // that both pages are written together.
  const auto edit = [this](std::u32string_view from, const std::u32string& to) {
    page_number = 1;
    Edit(from, to);
    FontChoice fonts(*doc);
    WordDivider divider(*doc, fonts);
    EXPECT_TRUE(PageChains(Session(), fonts, divider).Flow({}, {1}).empty());
    Session().Commit();
    std::string text;
    // ReadWords reads the page that page_number names, so the member itself counts. It ends at 3,
    // and the next edit sets it back to 1.
    for (page_number = 1; page_number <= 2; ++page_number) {
      for (const Word& word : ReadWords()) text += word.text + ' ';
      text += '/';
    }
    return text;
  };
  EXPECT_EQ(edit(U"quick", U"quick and clever red and"),
            "The quick and clever red and brown fox jumps over /the lazy dog and sleeps until the next day. /");
  // With less text on the first page, words come back from the second.
  EXPECT_EQ(edit(U"quick and clever red", U""),
            "The and brown fox jumps over the lazy dog and /sleeps until the next day. /");
}

TEST_F(ReflowTest, TextFillsItsFrameAsAsked) {
  // The lines stand at 288, 276 and 264. The bar from 255 to 257 leaves no room for a fourth one
  // at 252.
  constexpr char kText[] =
      "(The quick brown fox jumps over the lazy dog and runs) ' (into the wood, where it sleeps until the next day) ' "
      "(begins and the sun is high above all of the trees.) ' ET 0 255 400 2 re f BT";
  // What may change, and whether that is enough. Three lines need 24 points from first to last;
  // four at 0.9 of their distance need 32.4 and would reach the bar, at 0.4 only 14.4.
  const struct {
    Fitting fitting;
    bool fits;
  } cases[] = {{{}, false},
               {{.closest = -0.2}, true},
               {{.least_leading = 0.9, .narrowest_blank = -0.15}, false},
               {{.least_leading = 0.4}, true},
               {{.smallest = 0.5}, true}};
  for (const auto& [fitting, fits] : cases) {
    AddPage(kText);
    EXPECT_EQ(Replace(U"lazy", U"lazy but clever and well known old dog who is the friend of this very",
                      {.fitting = fitting}),
              fits);
  }
  // Text that is smaller already stays so, though nobody asks for it again.
  AddPage(
      "/MirokObject <</Type /Galley /ID 9 /TS 0.5 /Quad [50 310 50 286 180 310 180 286]>> DP (The quick brown fox "
      "jumps) ' (over the lazy dog) ' ET 0 255 400 2 re f BT");
  // The settings allow no smaller letters. It fits because StorySetter::Flow lowers the limit to
  // the scale that the frame already has.
  EXPECT_TRUE(Replace(U"quick", U"quiet"));
  // Letters that moved closer to each other go back when there is room again.
  AddPage(kText);
  // A word in the edited line that the edits leave alone, so its width changes only with the
  // distance of its letters.
  const auto measure = [this] { return Find("jumps").end - Find("jumps").begin; };
  const double width = measure();
  // At 10 points, -0.2 lets letters stand up to 2 points closer.
  const ReflowSettings closer{.fitting = {.closest = -0.2}};
  Replace(U"lazy", U"lazy but clever", closer);
  EXPECT_LT(measure(), width - 3);
  // Lines with closer letters flow anew from the begin of their paragraph, which gives the word
  // its old width back.
  Replace(U"lazy but clever", U"old", closer);
  EXPECT_NEAR(measure(), width, 0.05);
  // Short text stands where its frame wants it, also for later edits.
  AddPage("/MirokObject <</Type /Galley /ID 9 /VAlign /Bottom /Quad [50 360 50 280 250 360 250 280]>> DP (A cat) Tj");
  // The lower edge of the frame is at 280, so the line goes down from 300, though only one word
  // has changed.
  Replace(U"cat", U"dog");
  EXPECT_NEAR(Find("dog").y, 282, 1);
}

TEST_F(ReflowTest, MarksOfFramesMayLeadBackToThemselves) {
  // Here DP names its dictionary, which stands in the Properties of the page's resources, instead
  // of holding it.
  AddPage("/MirokObject /Mark DP (Text) Tj");
  SDF::Obj* const mark = Make("<</Type /Galley /ID 7 /Quad [50 310 50 286 180 310 180 286]>>");
  // The entry holds the mark once more. Whoever follows it has to come to an end, and find one
  // frame.
  mark->PutCopy("EmptyNext", *mark);
  pdf.GetPage(page_number).GetSDFObj()->FindObjWithPath("Resources")->PutDict("Properties")->PutCopy("Mark", *mark);
  const Story& story = GetStory(Session(), page_number);
  ASSERT_EQ(story.frames.size(), 1u);
  EXPECT_EQ(story.frames[0].id, 7u);
}

}  // namespace
}  // namespace qox::PDF::Editor
