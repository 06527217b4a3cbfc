/*
 * Runs replacements on small pages made in memory and checks what comes out: the text as an
 * extractor reads it, the places of letters, annotations, clips and forms. Replace does a whole
 * round of adding a page, replacing, committing and reading back; tests that need several edits,
 * warnings or annotations take these steps on their own. Many expected numbers are sums of
 * Helvetica widths at size 10, where "cat" is 5 + 5.56 + 2.78 = 13.34 wide.
 */
#include "editor/commands/replace/TextReplacer.h"

#include <gtest/gtest.h>

#include "annots/marks/TextMarkup.h"
#include "base/values/JSONOptionsBase.h"
#include "editor/commands/replace/FindReplace.h"
#include "editor/recognition/Stories.h"
#include "pdf/content/ElementReaderImpl.h"
#include "sdf/objects/Lookup.h"
#include "sdf/test/TextObjects.h"
#include "text/page/TextExtractor.h"
#include "tools/content/ShownText.h"

namespace qox::PDF::Editor {
namespace {

struct TextReplacerTest : testing::Test, TextObjects {
  // Bases are built before members, so doc can be set only here, once pdf exists.
  TextReplacerTest() { doc = pdf.GetHandle(); }

  // Text begins at (50, 300) with 12 between lines, and code 1 shows the Hebrew letter alef. The
  // content goes between BT and ET, so a test that draws anything else starts with ET and ends
  // with BT to keep the pairs whole. The form shows only where the content calls it.
  Page AddPage(const std::string& text) {
    SDF::Obj* const page = Make(
        "<</Type /Page /MediaBox [0 0 400 400] /Resources <</XObject <<>> /Font <</F <</Type /Font /Subtype /Type1 "
        "/BaseFont /Helvetica /Encoding <</BaseEncoding /WinAnsiEncoding /Differences [1 /afii57664]>> >> >> >> >>");
    page->FindObjWithPath("Resources/XObject")
        ->Put("Form", MakeStream("/Type /XObject /Subtype /Form /BBox [0 0 400 400]", "BT /F 10 Tf (A cat) Tj ET"));
    page->Put("Contents", MakeStream("", "BT /F 10 Tf 12 TL 50 300 Td " + text + " ET"));
    pdf.PagePushBack(Page(page));
    return pdf.GetPage(pdf.GetPageCount());
  }

  // Of the last page: lines are divided by "/".
  std::string GetPageText() const {
    Text::TextExtractor extractor;
    extractor.Begin(pdf.GetPage(pdf.GetPageCount()), nullptr, 0);
    std::string text = extractor.GetAsText(false).ConvertToUtf8();
    while (!text.empty() && text.back() == '\n') text.pop_back();
    std::ranges::replace(text, '\n', '/');
    return text;
  }

  EditSession& Session() { return doc->Part<EditSession>(); }

  // Each call adds its own page, so the first one works on page 1 and the next on page 2. Tests
  // that read a page by its number count on that.
  std::string Replace(const std::string& content, const ReplaceRequest& request) {
    AddPage(content);
    TextReplacer(Session(), request).ReplaceOnPage(pdf.GetPageCount());
    Session().Commit();
    return GetPageText();
  }

  PDFDoc pdf;
};

// The operator ' goes to the next line before it shows its text, so the baselines are at 288, 276
// and 264.
constexpr char kParagraph[] =
    "(The quick brown fox jumps over the lazy dog and runs) ' (into the wood, where it sleeps until the next day) ' "
    "(begins and the sun is high above all of the trees.) '";

TEST_F(TextReplacerTest, FindsWhatASearchFinds) {
  // From "cat" to "cats", new text must not be searched again. In the fourth case, "a" is set at
  // 70, just where "c" begins (50 + 6.11 + 5.56 + 5.56 + 2.78 = 70.01), and the word is still
  // found. The case with the euro sign expects a plain blank for the narrow one, and neither the
  // zero-width space nor the soft hyphen.
  const struct {
    const char *text, *from, *to;
    MatchMode mode;
    bool match_case, whole_words;
    const char* expected;
  } cases[] = {
      {"(The cat sat) Tj", "cat", "dog", MatchMode::plain, false, false, "The dog sat"},
      {"(A cat, cats, Cat, CAT) Tj", "cat", "cats", MatchMode::plain, false, false, "A cats, catss, Cats, CATS"},
      {"(A cat, cats, Cat) Tj", "cat", "dog", MatchMode::plain, true, true, "A dog, cats, Cat"},
      {"(The c) Tj 20 0 Td (at) Tj", "c", "k", MatchMode::plain, true, false, "The kat"},
      {"(one bat or a boat) Tj", "b*t", "car", MatchMode::wildcards, false, true, "one car or a car"},
      {"(on 24.12. and 6.1.) Tj", "[0-9]+\\.[0-9]+\\.", "Monday", MatchMode::expression, false, false,
       "on Monday and Monday"},
      {"[(K) 80 (ern) 40 (ed)] TJ", "kerned", "kernel", MatchMode::plain, false, false, "Kernel"},
      {"-1 Tc (cat nap) Tj", "cat", "dog", MatchMode::plain, false, false, "dog nap"},
      {"(\\1 cat \\1\\1\\1 cat \\1) Tj", "cat", "giraffe", MatchMode::plain, true, false,
       "\u05D0 giraffe \u05D0\u05D0\u05D0 giraffe \u05D0"},
      {"(gone today) Tj", " today", "", MatchMode::plain, false, false, "gone"},
      {"(a cat) Tj", "cat", "1\u202F\u20AC\u200B c\u00ADo", MatchMode::plain, false, false, "a 1 \u20AC co"},
      {"(kept) Tj", "ept", "\xE0\xBC\x80\xF0\x90\x8E\xA0", MatchMode::plain, false, false, "kept"},  // no font has it
  };
  for (const auto& test : cases)
    EXPECT_EQ(Replace(test.text, {.from = UString(test.from),
                                  .to = UString(test.to),
                                  .mode = test.mode,
                                  .match_case = test.match_case,
                                  .whole_words = test.whole_words}),
              test.expected);
}

// Readers of tagged text take it as it comes.
TEST_F(TextReplacerTest, ContentKeepsTheBlanksBetweenWords) {
  Replace("(The cat sat with cats ) Tj (and a cat) Tj",
          {.from = UString("cats?"), .to = UString("dog"), .mode = MatchMode::expression});
  std::string content;
  // An extractor can infer a blank from a gap, so the codes themselves are read here. In this
  // encoding they equal the ASCII letters.
  ShownText().Read(pdf.GetPage(pdf.GetPageCount()), [&content](const Element& text, int32_t) {
    for (const uint8_t code : text.GetTextData()) content += static_cast<char>(code);
  });
  EXPECT_EQ(content, "The dog sat with dog and a dog");
}

TEST_F(TextReplacerTest, NewBlanksAreAsWideAsOthers) {
  // Tw widens only the blanks, Tc every character.
  for (const char* const spacing : {"5 Tw ", "4 Tc "}) {
    EXPECT_EQ(Replace(std::string(spacing) + "(The cat sat) Tj", {.from = UString("cat"), .to = UString("big dog")}),
              "The big dog sat");
    const std::shared_ptr<const Text::PageText> text = ReadShownText(pdf.GetPage(pdf.GetPageCount()));
    // In "The big dog sat", the blank at 3 was there before, and the one at 7 is new. The gap runs
    // from the right edge of the letter before it to the left edge of the one behind.
    const auto measure = [&](size_t blank) { return text->quads[blank + 1][0].x - text->quads[blank - 1][1].x; };
    EXPECT_NEAR(measure(3), measure(7), 0.1) << spacing;
  }
}

TEST_F(TextReplacerTest, WordsFlowToOtherLines) {
  EXPECT_EQ(Replace(kParagraph, {.from = UString("lazy"), .to = UString("very old and sleepy")}),
            "The quick brown fox jumps over the very old and/sleepy dog and runs into the wood, where it sleeps/until "
            "the next day begins and the sun is high above all/of the trees.");
  EXPECT_EQ(Replace(kParagraph,
                    {.from = UString("lazy|above"), .to = UString("far away from"), .mode = MatchMode::expression}),
            "The quick brown fox jumps over the far away from/dog and runs into the wood, where it sleeps until "
            "the/next day begins and the sun is high far away from all/of the trees.");
  // In this mode the first line takes all the new words, and the breaks after "runs" and "day"
  // stay.
  EXPECT_EQ(Replace(kParagraph, {.from = UString("lazy"),
                                 .to = UString("very old and sleepy"),
                                 .reflow = {.mode = ReflowMode::line, .fitting = {.smallest = 0.5}}}),
            "The quick brown fox jumps over the very old and sleepy dog and runs/into the wood, where it sleeps until "
            "the next day/begins and the sun is high above all of the trees.");
}

TEST_F(TextReplacerTest, NumbersKeepTheirHyphens) {
  // A hyphen at the end of a line can come from a divided word and has to go when its parts meet
  // again. Between these numbers it belongs to the text.
  EXPECT_NE(
      Replace("(The quick brown fox jumped over the dog in 2026-) ' (2027 and ran into the wood, where it slept and) ' "
              "(did so until the next day began.) '",
              {.from = UString("quick"), .to = UString("quick and very clever")})
          .find("2026-2027"),
      std::string::npos);
}

TEST_F(TextReplacerTest, WordsFlowAtAnyAngle) {
  // The matrix turns the text by 10 degrees (cosine 0.9848, sine 0.1736). The first 52 characters
  // reach just past the first break, which comes after "very old and", as in level text.
  EXPECT_EQ(Replace(std::string("0.9848 0.1736 -0.1736 0.9848 50 200 Tm ") + kParagraph,
                    {.from = UString("lazy"), .to = UString("very old and sleepy")})
                .substr(0, 52),
            "The quick brown fox jumps over the very old and/slee");
}

TEST_F(TextReplacerTest, WhatLiesOverWordsGoesWithThem) {
  // The first baseline is at 288, so the bar begins 1.5 below it, and 17.8 is the width of "lazy".
  Page page = AddPage(std::string(kParagraph) + " ET 210.6 286.5 17.8 0.5 re f BT");  // under "lazy"
  // Reads the page anew on each call: before the commit it gives the old place of a word,
  // afterwards the new one. It takes the first occurrence.
  const auto find = [&](std::u16string_view word) {
    const std::shared_ptr<const Text::PageText> text = ReadShownText(page);
    const size_t at = text->units.find(word);
    EXPECT_NE(at, text->units.npos);
    const Quad &first = text->quads[at], &last = text->quads[at + word.size() - 1];
    return Rect(first[0].x, first[0].y, last[1].x, last[2].y);
  };
  const auto add = [&](Annot::Type type, const Rect& rect) {
    const Annot annot = Annot::Create(*doc, type, rect);
    if (type != Annot::e_link) TextMarkup(annot.GetSDFObj()).SetQuadPoint(0, ToQuad(rect, {}));
    page.AnnotInsert(page.GetNumAnnots(), annot.GetSDFObj());
    return annot;
  };
  const auto expect_near = [](const Rect& a, const Rect& b) {
    for (const auto edge : {&Rect::x1, &Rect::y1, &Rect::x2, &Rect::y2}) EXPECT_NEAR(a.*edge, b.*edge, 1);
  };
  const Annot link = add(Annot::e_link, find(u"dog")), mark = add(Annot::e_highlight, find(u"over the lazy")),
              gone = add(Annot::e_link, find(u"above"));
  const Rect beside(300, 350, 320, 360);  // a picture, which the mark covers, too
  TextMarkup(mark.GetSDFObj()).SetQuadPoint(1, ToQuad(beside, {}));
  // Both edits wait in the same session for one commit. The second has no new text, so it deletes
  // "above" and with it the link on that word.
  TextReplacer(Session(), {.from = UString("lazy"), .to = UString("very old and sleepy")}).ReplaceOnPage(1);
  TextReplacer(Session(), {.from = UString("above ")}).ReplaceOnPage(1);
  Session().Commit();
  const PageItems& items = Session().Items(1);
  EXPECT_EQ(std::ranges::count(items.order, ItemKind::path, &PageItem::kind), 2);  // a line under each line of text
  EXPECT_EQ(page.GetNumAnnots(), 2u);
  EXPECT_EQ(page.FindAnnot(*gone.GetSDFObj()), SIZE_MAX);
  expect_near(link.GetRect(), find(u"dog"));
  // The break before "sleepy" splits the first quad of the mark in two, which moves the one over
  // the picture from index 1 to 2.
  ASSERT_EQ(TextMarkup(mark.GetSDFObj()).GetQuadPointCount(), 3u);
  expect_near(BoxOf(TextMarkup(mark.GetSDFObj()).GetQuadPoint(1)), find(u"sleepy"));
  expect_near(BoxOf(TextMarkup(mark.GetSDFObj()).GetQuadPoint(2)), beside);
}

TEST_F(TextReplacerTest, ShorterWordsGoUp) {
  // "I" is 2.78 wide where "begins" took 29.46, so it fits on the line above, together with "and".
  EXPECT_EQ(Replace(kParagraph, {.from = UString("begins"), .to = UString("I")}),
            "The quick brown fox jumps over the lazy dog and runs/into the wood, where it sleeps until the next day I "
            "and/the sun is high above all of the trees.");
}

TEST_F(TextReplacerTest, FontsThatAreNotInTheFileHaveAllTheirLetters) {
  // The letters of "dog" are not on the page before. Helvetica isn't embedded and can show them
  // all the same, so no second font joins the resources.
  Replace("(cat) Tj", {.from = UString("cat"), .to = UString("dog")});
  EXPECT_EQ(pdf.GetPage(1).GetSDFObj()->FindObjWithPath("Resources/Font")->Size(), 1u);
}

TEST_F(TextReplacerTest, TextOnTheFarSideIsAsLongAsOthers) {
  // The longer name runs from 300 to about 348, still left of 358, where the lower text ends. So
  // it has no reason to break.
  EXPECT_EQ(Replace("100 0 Td (Text that stands below, and goes on up to here) Tj 150 50 Td (Jane Doe) Tj",
                    {.from = UString("Doe"), .to = UString("Miller")}),
            "Jane Miller/Text that stands below, and goes on up to here");
}

TEST_F(TextReplacerTest, DatesGoOnEndingAtTheMargin) {
  const std::string line = " (one good dog and one bad dog and one good dog and one bad dog) Tj";
  // The long lines are 300.24 wide and end at 350.24, as does the short one: 294.64 + 55.6. "one "
  // adds 19.46, so the short line has to begin at 294.64 - 19.46 = 275.18 to keep its end.
  Replace("244.64 50 Td (one bed dog) Tj -244.64 -50 Td" + line + " 0 -12 Td" + line,
          {.from = UString("bed"), .to = UString("one bed")});
  EXPECT_NEAR(ReadShownText(pdf.GetPage(1))->quads[0][0].x, 275.18, 0.5);
}

TEST_F(TextReplacerTest, LinesCanKeepTheirEnds) {
  const ReflowSettings right{.mode = ReflowMode::line, .alignment = Alignment::right};
  Replace("(one cat) Tj", {.from = UString("cat"), .to = UString("tiger"), .reflow = right});
  // "tiger" is 19.45 wide and "cat" 13.34, so the line begins 6.11 further left, at 43.89.
  EXPECT_NEAR(ReadShownText(pdf.GetPage(1))->quads[0][0].x, 43.9, 0.1);  // it began at 50
  // With its end kept, this line would begin left of 0. It stays at 50 instead.
  const UString longer("tiger that would begin beside the page");
  Replace("(one cat) Tj", {.from = UString("cat"), .to = longer, .reflow = right});
  EXPECT_NEAR(ReadShownText(pdf.GetPage(2))->quads[0][0].x, 50, 0.1);
}

// Each commit ends what the session knows of the page: the marks in the content tell the next one.
TEST_F(TextReplacerTest, FramesAndSizesOutliveTheSession) {
  // The bar reaches from 255 to 257, between the third baseline at 264 and the next one at 252.
  // Longer text has to shrink instead of taking a fourth line.
  const Page page = AddPage(std::string(kParagraph) + " ET 0 255 400 2 re f BT");  // no room for more lines
  const std::string more = "lazy but clever and well known old dog who is the friend of this very";
  std::vector<uint32_t> ids;
  std::vector<std::string> names;
  // The rounds make the text longer, put the old words back, and change another word. The size
  // drops below 10 in the first and must be 10 again after the others.
  for (const auto& [from, to] : {std::pair<std::string, std::string>("lazy", more), {more, "lazy"}, {"sun", "moon"}}) {
    const ReplaceRequest request{
        .from = UString(from), .to = UString(to), .match_case = true, .reflow = {.fitting = {.smallest = 0.5}}};
    TextReplacer(Session(), request).ReplaceOnPage(1);
    Session().Commit();
    const std::shared_ptr<const Text::PageText> text = ReadShownText(page);
    if (from == "lazy")
      EXPECT_LT(text->styles[0].size, 10);
    else
      EXPECT_NEAR(text->styles[0].size, 10, 1e-3);
    const Story& story = GetStory(Session(), 1, *text);
    ASSERT_EQ(story.frames.size(), 1u);
    ids.push_back(story.frames[0].id);
    names.push_back(story.paragraphs[0].name);
  }
  // Three zeros would be equal, too, so the first id is checked on its own.
  EXPECT_NE(ids[0], 0u);
  EXPECT_EQ(ids, std::vector(3, ids[0]));
  EXPECT_EQ(names, std::vector(3, names[0]));
}

TEST_F(TextReplacerTest, LeavesPagesAloneThatNobodyHasNamed) {
  AddPage("(A cat) Tj");
  // The document has one page: "7-9" lies wholly beyond it, while "1-9" runs past the end but
  // covers page 1. No commit follows, since FindReplaceText has already changed the page when it
  // returns.
  for (const auto& [pages, expected] : {std::pair("7-9", "A cat"), {"1-9", "A dog"}}) {
    JSONOptionsBase options;
    options.PutString("Pages", pages);
    FindReplace::FindReplaceText(pdf, UString("cat"), UString("dog"), options);
    EXPECT_EQ(GetPageText(), expected);
  }
}

TEST_F(TextReplacerTest, ChoosesTextByItsLook) {
  TextCriteria red{.fill = TextCriteria::Ink{{{255, 0, 0}}}};
  // The second "cat" is red, and 0 g goes back to black, so the criteria leave the first one
  // alone, with or without a text to look for.
  const char kText[] = "(a cat ) Tj 1 0 0 rg (cat ) Tj 0 g (nap) Tj";
  EXPECT_EQ(Replace(kText, {.from = UString("cat"), .to = UString("dog"), .criteria = red}), "a cat dog nap");
  EXPECT_EQ(Replace(kText, {.to = UString("dog"), .criteria = red}), "a cat dog nap");
  EXPECT_EQ(Replace(kText, {.from = UString("nap"), .keeps_text = true, .look = {.size = 20}}), "a cat cat nap");
  const std::shared_ptr<const Text::PageText> text = ReadShownText(pdf.GetPage(pdf.GetPageCount()));
  EXPECT_EQ(text->styles[text->style_of[text->units.find(u"nap")]].size, 20);
}

TEST_F(TextReplacerTest, PropertiesChangeWithTheCommit) {
  SDF::Obj& info = *doc->GetObj(0)->PutDict("Info");
  info.PutText("Title", UString("Colour and colours"));
  // "color and" is found only in what the first replacer left in the session, "Color and colors".
  // Its one capital then gives both words of "shade of" theirs.
  for (const auto& [from, to] : {std::pair("colour", "color"), {"color and", "shade of"}})
    TextReplacer(Session(), {.from = UString(from), .to = UString(to)}).ReplaceInProperties();
  EXPECT_EQ(SDF::FindText(&info, "Title").ConvertToUtf8(), "Colour and colours");
  Session().Commit();
  EXPECT_EQ(SDF::FindText(&info, "Title").ConvertToUtf8(), "Shade Of colors");
}

TEST_F(TextReplacerTest, LaterEditsSeeEarlierOnes) {
  AddPage("(A cat) Tj");
  TextReplacer(Session(), {.from = UString("cat"), .to = UString("small dog")}).ReplaceOnPage(1);
  // "small" is only in the session's story so far; the page keeps "A cat" up to the commit.
  TextReplacer(Session(), {.from = UString("small"), .to = UString("big")}).ReplaceOnPage(1);
  EXPECT_EQ(GetPageText(), "A cat");
  Session().Commit();
  EXPECT_EQ(GetPageText(), "A big dog");
}

// That of scans: the picture would still show the old word.
TEST_F(TextReplacerTest, TellsOfTextWithoutInk) {
  // 3 Tr neither fills nor strokes the text. So there are two hits in all but one shown, which
  // makes one replacement and one warning.
  AddPage("(A cat) Tj 3 Tr 0 -50 Td (A cat) Tj");
  std::vector<std::string> warnings;
  const auto warn = [&warnings](EditCode, const std::string& text) { warnings.push_back(text); };
  const ReplaceRequest request{.from = UString("cat"), .to = UString("dog")};
  EXPECT_EQ(TextReplacer(Session(), request, warn).ReplaceOnPage(1).replaced, 1u);
  EXPECT_EQ(warnings, std::vector<std::string>{"Text 'cat' on page 1 is invisible and stays as it is"});
}

TEST_F(TextReplacerTest, DigitsTellNoDirection) {
  // The line begins with a number and has nine digits against five letters, but only the letters
  // have a direction.
  AddPage("(12,500 \\1\\1 2026 \\1\\1\\1) Tj");
  EXPECT_TRUE(GetStory(Session(), 1).lines[0].runs_from_right);
}

// The first edit divides "communica-tion".
TEST_F(TextReplacerTest, DividedWordsStayWholeForLaterEdits) {
  doc->GetRoot()->PutText("Lang", UString("en-US"));
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"quick", "quick and clever", "communication and runs"}, {"communication", "cat", "the lazy cat"}};
  // Both edits of a case come before the commit. In the first, "and clever" pushes the divided
  // word on, and it must be whole again without its hyphen. In the second, the word is looked for
  // while it is divided.
  for (const auto& [from, to, expected] : cases) {
    AddPage(kParagraph);
    for (const auto& [old, text] : {std::pair("dog", "communication"), std::pair(from, to)})
      TextReplacer(
          Session(),
          {.from = UString(old), .to = UString(text), .match_case = true, .reflow = {.alignment = Alignment::full}})
          .ReplaceOnPage(pdf.GetPageCount());
    Session().Commit();
    EXPECT_NE(GetPageText().find(expected), std::string::npos) << GetPageText();
  }
}

TEST_F(TextReplacerTest, ClipsGrowWithTheirText) {
  // A clip of 20 is enough for "cat" at 13.34, but "small tiger" needs 23.33 + 2.78 + 19.45 =
  // 45.56.
  Replace("ET q 50 290 20 20 re W n BT /F 10 Tf 50 300 Td (cat) Tj ET Q BT",
          {.from = UString("cat"), .to = UString("small tiger")});
  ElementReaderImpl reader;
  const IPDFElementReader::Scope content = reader.ScopedBegin(pdf.GetPage(1));
  // The third number of a rectangle is its width. If no clip is found, this stays 0 and the check
  // fails.
  double width = 0;
  while (const Element* const element = reader.Next())
    if (element->IsClippingPath()) width = element->GetPathPoints()[2];
  EXPECT_NEAR(width, 45.5, 0.5);
}

// The first line stands in the middle of the second one by chance. The link is over the raised number.
TEST_F(TextReplacerTest, IndentsAndFootnotesStay) {
  Page page = AddPage(
      "(Words that are set with an indent at the begin of a text) Tj /F 6 Tf 4 Ts (12) Tj /F 10 Tf 0 Ts ( and go) Tj "
      "-20 -12 Td (on in a second line which is longer than the first one of all these lines, so) Tj T* "
      "(that there is a third line.) Tj");
  const Annot link = Annot::Create(*doc, Annot::e_link, Rect(292, 303, 300, 309.5));
  page.AnnotInsert(0, link.GetSDFObj());
  TextReplacer(Session(), {.from = UString("Words"), .to = UString("Wordings")}).ReplaceOnPage(1);
  Session().Commit();
  // The first line keeps its indent of 20 against the others, which begin at 30. "ing" adds 2.22 +
  // 5.56 + 5.56 = 13.34, and the raised number moves right by that much, with its link.
  EXPECT_NEAR(ReadShownText(page)->quads[0][0].x, 50, 0.01);
  EXPECT_NEAR(link.GetRect().x1, 292 + 13.34, 0.01);
}

TEST_F(TextReplacerTest, FormsGrowWithTheirText) {
  const Page page = AddPage("ET /Form Do BT");
  // "A cat" takes 22.79 of these 30, while "A small tiger" needs 55.01.
  page.GetSDFObj()->FindObjWithPath("Resources/XObject/Form")->PutRect("BBox", 0, -3, 30, 9);
  TextReplacer(Session(), {.from = UString("cat"), .to = UString("small tiger")}).ReplaceOnPage(1);
  Session().Commit();
  ElementReaderImpl reader;
  const IPDFElementReader::Scope content = reader.ScopedBegin(page);
  const Element* element = reader.Next();
  while (element && element->GetType() != Element::e_form) element = reader.Next();
  ASSERT_TRUE(element);
  EXPECT_NEAR(element->GetXObject()->FindObj("BBox")->GetAt(2)->GetNumber(), 55, 2);
}

TEST_F(TextReplacerTest, LeadersOfDotsFillTheirRoom) {
  // "Small " adds 27.78, as much as ten dots of 2.78, so 6 of 16 remain. The way back frees 25.56,
  // room for nine whole dots, and 7 + 9 makes 16 again.
  EXPECT_EQ(Replace("(Cats ................ 12) Tj", {.from = UString("Cats"), .to = UString("Small cats")}),
            "Small Cats ...... 12");
  EXPECT_EQ(Replace("(Small cats ....... 12) Tj", {.from = UString("Small cats"), .to = UString("Cats")}),
            "Cats ................ 12");
}

// The form is drawn twice; its copies change with it. What the words said for reading aloud is no longer true.
TEST_F(TextReplacerTest, TextInFormsAndMarksChanges) {
  // Read from the top: the page's own text is at 150, as the shift by 100 still holds for it, and
  // the forms are at 100 and 0. An ActualText left in place would still give "cat" to the
  // extractor.
  EXPECT_EQ(Replace("ET /Form Do 1 0 0 1 0 100 cm /Form Do BT 0 50 Td /Span <</ActualText (cat)>> BDC (cat) Tj EMC",
                    {.from = UString("cat"), .to = UString("dog")}),
            "dog/A dog/A dog");
}

}  // namespace
}  // namespace qox::PDF::Editor
