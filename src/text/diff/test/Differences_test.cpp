// What is told as a difference between small documents
#include "text/diff/Differences.h"

#include <gtest/gtest.h>

#include "base/text/Unicode.h"
#include "pdf/doc/PageIterator.h"
#include "text/diff/CommonParts.h"
#include "text/diff/Moves.h"
#include "text/search/test/TextPages.h"

namespace qox::PDF::Text {
namespace {

// Checks the comparison from the bottom up: common parts of plain number lists first, then the
// differences of small pages written as content streams, then a move across a page end. The page
// tests go through Read, CompareTexts and Tell, which turns differences into one short string.
TEST(CommonParts, LeaveAsFewChangesAsPossible) {
  const struct {
    std::vector<uint32_t> a, b;
    // Length of the longest common subsequence; in the fourth case it is 4, for instance 2, 1, 2,
    // 1.
    size_t common;
  } kCases[] = {
      {{}, {1}, 0},
      {{1, 2}, {2, 1}, 1},
      {{1, 2, 3}, {1, 2, 3}, 3},
      {{1, 2, 3, 1, 2, 2, 1}, {3, 2, 1, 2, 1, 3}, 4},
      {{1, 9, 2, 3}, {1, 2, 8, 3}, 3},
  };
  for (const auto& c : kCases) {
    size_t common = 0;
    for (const CommonPart& part : FindCommonParts(c.a, c.b)) {
      common += part.length;
      // The sum alone would also accept parts of the right length in the wrong places.
      for (size_t i = 0; i < part.length; ++i) EXPECT_EQ(c.a[part.a + i], c.b[part.b + i]);
    }
    EXPECT_EQ(common, c.common);
  }
}

ComparedText Read(const Pages& pages, const ComparedText::Zones& ignored = {}, StyleNumbers* styles = nullptr) {
  std::vector<Page> list;
  for (PageIterator page = pages.pdf.GetPageIterator(1); !page.AtEnd(); ++page) list.push_back(page.Current());
  return ComparedText(list, {.ignored = ignored, .styles = styles});
}

// One difference reads as sign, "line " for whole lines, gone text, bar, new text. The value of
// the kind picks the sign, so the string has to keep the order of the enumeration.
std::string Tell(const ComparedText& a, const ComparedText& b, const std::vector<Difference>& differences) {
  std::string result;
  for (const Difference& it : differences) {
    if (!result.empty()) result += "; ";
    result += std::string("+-~>s").substr(static_cast<size_t>(it.kind), 1) + (it.has_whole_lines ? "line " : "");
    const std::u16string_view gone = a.GetText(it.a), fresh = b.GetText(it.b);
    result += Uni::FromUTF16Native(gone) + "|" + Uni::FromUTF16Native(fresh);
  }
  return result;
}

TEST(Differences, AreToldInWords) {
  // Each row is one page on either side. Words are told whole, so one changed letter gives
  // "~cat|cut". Where lines break is no difference, though the text of a whole line ends in a
  // blank.
  const struct {
    const char *name, *a, *b, *differences;
  } kCases[] = {
      {"nothing", "(one two) Tj", "(one two) Tj", ""},
      {"a letter", "(the cat sat) Tj", "(the cut sat) Tj", "~cat|cut"},
      {"two words side by side", "(a red cat sat) Tj", "(a big dog sat) Tj", "~red cat|big dog"},
      {"two words apart", "(red cat big) Tj", "(sad cat fat) Tj", "~red|sad; ~big|fat"},
      {"a new word", "(the cat) Tj", "(the big cat) Tj", "+|big "},
      {"a dotted name", "(see a.name.b now) Tj", "(see c.name.d now) Tj", "~a.name.b|c.name.d"},
      {"a new line", "(one) Tj T* (two) Tj", "(one) Tj T* (new) Tj T* (two) Tj", "+line |new "},
      {"the last line", "(one) Tj T* (two) Tj", "(one) Tj", "-line two |"},
      {"lines that end elsewhere", "(one two) Tj T* (three) Tj", "(one) Tj T* (two three) Tj", ""},
      {"an empty page", "", "(one) Tj", "+line |one "},
      {"a sentence gone, one changed, one new",
       "(Fifth line deleted here.) Tj T* (Sixth line with number 12345 inside.) Tj",
       "(Sixth line with number 12346 inside.) Tj T* (A third sentence that was moved to the new file.) Tj",
       "-Fifth line deleted here. |; ~12345|12346; +|A third sentence that was moved to the new file. "},
  };
  for (const auto& c : kCases) {
    const Pages a_pages{c.a}, b_pages{c.b};
    const ComparedText a = Read(a_pages), b = Read(b_pages);
    EXPECT_EQ(Tell(a, b, CompareTexts(a, b, false)), c.differences) << c.name;
  }
}

TEST(Differences, MayBeInLooks) {
  const Pages a_pages{"(one two three) Tj"}, b_pages{"(one ) Tj /F 12 Tf (two) Tj /F 10 Tf ( three) Tj"};
  // Both texts share one list, so that a style has the same number in either.
  StyleNumbers styles;
  const ComparedText a = Read(a_pages, {}, &styles), b = Read(b_pages, {}, &styles);
  EXPECT_EQ(Tell(a, b, CompareTexts(a, b, true)), "stwo|two");
}

// The second line, which lies from 80 to 90 below the upper edge
TEST(Differences, DontCountInIgnoredZones) {
  const Pages a_pages{"(one) Tj T* T* (two) Tj"}, b_pages{"(one) Tj T* T* (2) Tj"};
  const ComparedText::Zones zones{{Rect(0, 115, 600, 130)}};
  const ComparedText a = Read(a_pages, zones), b = Read(b_pages, zones);
  EXPECT_EQ(Tell(a, b, CompareTexts(a, b, false)), "");
  // The ignored line is missing from the text itself, not merely from the differences.
  EXPECT_EQ(a.GetLines().size(), 1u);
}

// A new line pushes the last one of the page over its end, past footer and header.
TEST(Moves, OverTheEndOfAPageAreNoChange) {
  // The header is drawn 50 units higher and the position moved back, so the body starts where it
  // would without it. The footer sets its own matrix and doesn't depend on the lines before it.
  const std::string header = "0 50 Td (Header here) Tj 0 -50 Td ", footer = " 1 0 0 1 50 50 Tm (Footer) Tj";
  const Pages a_pages{header + "(first line) Tj T* (a line that has to move) Tj" + footer,
                      header + "(second page) Tj" + footer};
  const Pages b_pages{header + "(new line) Tj T* (first line) Tj" + footer,
                      header + "(a line that had to move) Tj T* (second page) Tj" + footer};
  const ComparedText a = Read(a_pages), b = Read(b_pages);
  std::vector<Difference> differences = CompareTexts(a, b, false);
  const auto moves = FindMoves(a, b, differences, false);
  ASSERT_EQ(moves.size(), 1u) << Tell(a, b, differences);
  // What changed inside the move is told apart from the differences of the whole text.
  EXPECT_EQ(Tell(a, b, moves[0]), "~has|had");
  // Without both halves of the move, the line that pushed the others down is all that remains.
  std::erase_if(differences, [](const Difference& it) { return it.is_gone_moved || it.is_new_moved; });
  EXPECT_EQ(Tell(a, b, differences), "+line |new line ");
}

}  // namespace
}  // namespace qox::PDF::Text
