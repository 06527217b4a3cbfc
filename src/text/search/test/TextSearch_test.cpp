// Searches in small documents, and what they find as highlights
#include "text/search/TextSearch.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "base/text/Unicode.h"
#include "text/search/test/TextPages.h"

namespace qox::PDF::Text {
namespace {

std::string ToUtf8(const UString& text) { return text.ConvertToUtf8(); }

// What all runs give, one after the other: "page:text", "|page" at the end of a page
std::string RunToEnd(TextSearch& search) {
  // Hits and page ends both lead to the next run, so a search that stops at page ends is still
  // walked to its end.
  std::string result;
  TextSearch::Match match;
  Highlights highlights;
  for (;;) {
    const TextSearch::Result code = search.Run(match, highlights);
    if (code == TextSearch::Result::done) return result;
    if (!result.empty()) result += " ";
    result += code == TextSearch::Result::page_end ? "|" + std::to_string(match.page)
                                                   : std::to_string(match.page) + ":" + ToUtf8(match.text);
  }
}

std::string FindAll(const Pages& pages, const char16_t* pattern, uint32_t mode = 0) {
  TextSearch search;
  if (!search.Begin(pages.pdf, pattern, mode, 0, 0)) return "not begun";
  return RunToEnd(search);
}

TEST(TextSearch, FindsWhatReadersSee) {
  const struct {
    const char* name;
    // Octal codes are those of WinAnsi: \222 is the curved apostrophe, \227 a dash, \311 and \351
    // are the capital and the small e with an acute.
    const char* content;
    const char16_t* pattern;
    const char* hits;
    // Left out, it is 0: capitals and small letters are the same, and a hit may be part of a word.
    uint32_t mode = 0;
  } kCases[] = {
      {"a word divided at the end of a line", "(an exam-) Tj T* (ple) Tj", u"example", "1:exam-ple"},
      {"a hyphen of its own", "(an e-mail) Tj", u"email", ""},
      {"the same, looked for", "(an e-mail) Tj", u"e-mail", "1:e-mail"},
      {"a part behind it", "(an e-mail) Tj", u"mail", "1:mail"},
      {"a hit that overlaps what is none", "(a-aa) Tj", u"aa", "1:aa"},
      {"hyphens only", "(a -- b) Tj", u"--", "1:--"},
      {"hyphens in raw text", "(an e-mail) Tj", u"e-mail", "1:e-mail", e_raw_text},
      {"words of two lines", "(first word) Tj T* (next) Tj", u"word  next", "1:word next"},
      {"the same in raw text", "(first word) Tj T* (next) Tj", u"word next", "", e_raw_text},
      {"quotes", "(it\\222s) Tj", u"it's", "1:it\u2019s"},
      {"capitals of all scripts", "(\\311t\\351 \\351T\\311) Tj", u"\u00C9T\u00C9", "1:\u00C9t\u00E9 1:\u00E9T\u00C9"},
      {"only the same case", "(abc Abc) Tj", u"Abc", "1:Abc", e_match_case},
      {"a ligature in the pattern", "(find) Tj", u"\uFB01nd", "1:find"},
      {"whole words", "(concatenate \\(cat\\), cat) Tj", u"cat", "1:cat 1:cat", e_whole_words},
      {"a word before a dash", "(cat\\227dog cats) Tj", u"cat", "1:cat", e_whole_words},
      {"from the end", "(abcabc) Tj T* (abc) Tj", u"abc", "1:abc 1:abc 1:abc", e_backward},
      {"Hebrew, which is drawn from left to right", "/H 10 Tf (CBA) Tj /F 10 Tf ( 12) Tj", u"\u05D0\u05D1",
       "1:\u05D0\u05D1"},
      {"an expression", "(b12 a345) Tj", u"[A-C]\\d+", "1:b12 1:a345", e_expression},
      {"one that sees what stands before", "(aaa) Tj", u"^a", "1:a", e_expression},
      {"one that fits nothing, too", "(ab) Tj", u"b*", "1:b", e_expression},
      {"letters in expressions", "(\\351t\\351) Tj", u"\\bÉ\\w+", "1:\u00E9t\u00E9", e_expression},
      {"a wrong expression", "(a) Tj", u"(", "not begun", e_expression},
      {"nothing", "(a) Tj", u"", "not begun"},
  };
  // Each content is page 1 of its own document. In "exam-ple" the hyphen at the end of the line is
  // passed over in the comparison but stays in the text of the hit, while the one in "e-mail" has
  // to be in the pattern.
  for (const auto& c : kCases) EXPECT_EQ(FindAll({c.content}, c.pattern, c.mode), c.hits) << c.name;
}

TEST(TextSearch, WalksThroughPages) {
  const Pages pages{"(a one) Tj", "", "(a three a) Tj"};
  // An empty page has no hits but an end, hence "|2" right after "|1".
  EXPECT_EQ(FindAll(pages, u"a", e_stop_at_page_end), "1:a |1 |2 3:a 3:a |3");
  EXPECT_EQ(FindAll(pages, u"a", e_stop_at_page_end | e_backward), "3:a 3:a |3 |2 1:a |1");

  TextSearch search;
  EXPECT_EQ(search.GetCurrentPage(), -1);
  EXPECT_FALSE(search.Begin(pages.pdf, u"a", 0, 3, 2));
  EXPECT_FALSE(search.Begin(pages.pdf, u"a", 0, 1, 4));
  EXPECT_TRUE(search.Begin(pages.pdf, u"a", e_stop_at_page_end, 0, 0));
  search.wraps_around = true;
  search.SetCurrentPage(2);
  // The round begins on page 2 and goes by 3 to 1. Page 2 is where it began, so it isn't searched
  // twice and the search is done.
  EXPECT_EQ(RunToEnd(search), "|2 3:a 3:a |3 1:a |1");
}

TEST(TextSearch, ChangesBetweenRuns) {
  const Pages pages{"(a1 a2 a3 B4) Tj"};
  TextSearch search;
  TextSearch::Match match;
  Highlights highlights;
  const auto run = [&] { return search.Run(match, highlights) == TextSearch::Result::found ? ToUtf8(match.text) : ""; };
  ASSERT_TRUE(search.Begin(pages.pdf, u"a.", e_expression, 0, 0));
  EXPECT_EQ(run(), "a1");
  EXPECT_EQ(run(), "a2");
  // The place in the text is kept when the direction changes: the search stands at "a2", so the
  // next hit backwards is "a1", and turning again gives "a2".
  search.SetMode(e_expression | e_backward);
  EXPECT_EQ(run(), "a1");  // not the last one again
  search.SetMode(e_expression);
  EXPECT_EQ(run(), "a2");
  EXPECT_TRUE(search.SetPattern(u"b4"));
  EXPECT_EQ(run(), "B4");
  EXPECT_EQ(run(), "");
  EXPECT_EQ(search.GetCurrentPage(), 0);
  // The search has left the document at its end, which is page 0. Backwards it comes in again from
  // there and meets "B4" first.
  search.SetMode(e_backward);
  EXPECT_EQ(run(), "B4");
}

TEST(TextSearch, GivesTheTextAround) {
  const Pages pages{"(One, two three four five. Then) Tj T* (six seven eight) Tj"};
  TextSearch search;
  TextSearch::Match match;
  Highlights highlights;
  const auto find = [&](const char16_t* pattern, uint32_t mode, const Reach& reach) {
    search.reach = reach;
    search.Begin(pages.pdf, pattern, mode | e_surroundings, 0, 0);
    search.Run(match, highlights);
    return ToUtf8(match.surroundings) + " " + std::to_string(match.first) + "-" + std::to_string(match.last);
  };
  // "two " takes 0 to 3 and the "t" 4, so the hit stands at 5 to 7: the second number is that of
  // its last letter, not the place behind it.
  EXPECT_EQ(find(u"hre", 0, {30, 70, 1, 1}), "two three four 5-7");
  EXPECT_EQ(find(u"ne", 0, {30, 70, 1, 0}), "One, 1-2");
  // Five characters before the hit take in "six" as a whole, while three behind it end within
  // "eight", and a word that would be cut is left out.
  EXPECT_EQ(find(u"seven", 0, {5, 3, 9, 9}), "six seven 4-8");
  EXPECT_EQ(find(u"eight", 0, {70, 70, 3, 3}), "Then six seven eight 15-19");
}

TEST(TextSearch, GoesOnBehindAPageThatTakesTooLong) {
  const Pages pages{"(" + std::string(60, 'a') + "!) Tj", "(aa) Tj"};
  TextSearch search;
  TextSearch::Match match;
  Highlights highlights;
  // The 60 letters can be shared out among the repeated groups in 2^59 ways, and the "!" lets each
  // of them fail, so trying them all has no end in practice.
  ASSERT_TRUE(search.Begin(pages.pdf, u"(a+)+$", e_expression, 0, 0));
  EXPECT_THROW(search.Run(match, highlights), std::runtime_error);
  // The failed page is left behind, so the same search finds "aa" on page 2.
  EXPECT_EQ(search.Run(match, highlights), TextSearch::Result::found);
  EXPECT_EQ(match.page, 2);

  search.wraps_around = true;
  search.SetCurrentPage(2);
  EXPECT_EQ(search.Run(match, highlights), TextSearch::Result::found);
  EXPECT_THROW(search.Run(match, highlights), std::runtime_error);
  EXPECT_EQ(search.Run(match, highlights), TextSearch::Result::done);  // it is back where it began
}

TEST(TextSearch, TellsWhatIsMissing) {
  TextSearch search;
  TextSearch::Match match;
  Highlights highlights;
  EXPECT_THROW(search.Run(match, highlights), Common::Exception);
  search.Begin(Pages{"(a) Tj"}.pdf, u"", 0, 0, 0);
  try {
    search.Run(match, highlights);
    FAIL();
  } catch (const Common::Exception& e) {
    EXPECT_EQ(e.GetMessage(), "Search string is empty.");
  }
}

std::vector<std::string> GetTexts(Highlights& highlights, const PDFDoc& doc) {
  std::vector<std::string> texts;
  for (highlights.Begin(doc); highlights.HasNext(); highlights.Next())
    texts.push_back(ToUtf8(highlights.GetCurrentTextRange().GetText()));
  return texts;
}

TEST(Highlights, GiveTheTextThatWasFound) {
  const std::string two_bytes = "/T 10 Tf <0061 0062 0020 0063 0064> Tj";  // "ab cd"
  const Pages pages{two_bytes + " T* /F 10 Tf (ef gh) Tj", "(x cd ef) Tj"};
  Highlights all;
  {
    TextSearch search;
    TextSearch::Match match;
    Highlights found;
    ASSERT_TRUE(search.Begin(pages.pdf, u"b cd ef", e_highlights, 0, 0));
    ASSERT_EQ(search.Run(match, found), TextSearch::Result::found);
    // The next run puts its own hit into found in place of this one, so both are gathered in all.
    all.Add(found);
    ASSERT_TRUE(search.Begin(pages.pdf, u"cd", e_highlights, 2, 2));
    ASSERT_EQ(search.Run(match, found), TextSearch::Result::found);
    all.Add(found);
    EXPECT_EQ(GetTexts(found, pages.pdf), std::vector<std::string>{"cd"});
  }
  // One hit over two lines makes two highlights. The search is gone by now, so they can't depend
  // on it.
  EXPECT_EQ(GetTexts(all, pages.pdf), (std::vector<std::string>{"b cd", "ef", "cd"}));
  Highlights loaded;
  loaded.Load(all.SaveToString());
  EXPECT_EQ(GetTexts(loaded, pages.pdf), GetTexts(all, pages.pdf));

  loaded.Begin(pages.pdf);
  const std::vector<Quad> quads = loaded.GetCurrentQuads();  // "b cd"
  ASSERT_EQ(quads.size(), 1u);
  // "a" takes 50 to 55, and the four characters of "b cd" take 5 each: 55 to 75.
  EXPECT_NEAR(BoxOf(quads[0]).x1, 55, 0.01);
  EXPECT_NEAR(BoxOf(quads[0]).x2, 75, 0.01);
  const TextRange range = loaded.GetCurrentTextRange();
  EXPECT_EQ(ToUtf8(range.GetTextBefore(100)), "a");
  EXPECT_EQ(ToUtf8(range.GetTextAfter(5)), "ef g");  // from the second byte of "d" on
}

TEST(Highlights, AreReadFromTheirFormat) {
  const struct {
    const char* text;
    // Pages count from 0 in the text and from 1 here, so pg=2 is page 3, and the set puts them in
    // order. A missing pos or len counts as 0.
    std::set<Highlight> entries;
  } kCases[] = {
      {"<Body units=characters>\n<Highlight>", {}},
      {"<loc pg=2 pos=10 len=4><loc  pg= 0 len=1 >", {{1, 0, 1}, {3, 10, 4}}},
      {"<loc pg=\"1\" pos=2><loc pg=-1><loc pg=99999999999><loc pg=1 pos=-5 len=2147483647>", {{2, 0, 2147483647}}},
      {"<loc pg=0></Highlight><loc pg=1>", {{1, 0, 0}}},
      {"<loc pg=0 pos=1", {{1, 1, 0}}},
  };
  // A page that is quoted, negative or too large drops its entry, a negative position becomes 0,
  // and what stands behind the closing Highlight tag isn't read.
  for (const auto& c : kCases) EXPECT_EQ(ReadHighlights(c.text), c.entries) << c.text;
  EXPECT_THROW(ReadHighlights("<Body units=words>"), Common::Exception);
  EXPECT_THROW(ReadHighlights("%PDF-1.7 <<>>"), Common::Exception);
  EXPECT_EQ(WriteHighlights({{0, 1, 1}, {3, 10, 4}}),
            "<XML>\n<Body units=characters version=2>\n<Highlight>\n<loc pg=2 pos=10 len=4>\n</Highlight>\n</Body>\n"
            "</XML>");
  Highlights highlights;
  EXPECT_THROW(highlights.Load(u"/no/such/file"), Common::Exception);
  EXPECT_THROW(highlights.Save(u"/no/such/file"), Common::Exception);
}

// Far more than the page has
TEST(Highlights, EndWithTheirPage) {
  const Pages pages{"(abc) Tj"};
  Highlights highlights;
  highlights.Load(u"<loc pg=0 pos=1 len=2147483647><loc pg=0 pos=2147483647 len=2147483647><loc pg=7 pos=1 len=1>");
  // Position 1 gives the text from "b" to the end of the page. The second entry begins far behind
  // the text, and its position and length add up to more than 32 signed bits hold. The third asks
  // for page 8 of 1. Both still count as highlights, with empty texts.
  EXPECT_EQ(GetTexts(highlights, pages.pdf), (std::vector<std::string>{"bc", "", ""}));
}

}  // namespace
}  // namespace qox::PDF::Text
