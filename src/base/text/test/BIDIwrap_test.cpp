/*
 * Checks the conversion between stored and displayed order for Hebrew, Arabic and mixed text. Most
 * cases compare whole strings, with right-to-left letters written as escapes so that an editor
 * does not reorder them. The last ones drive BidiConverter directly, where SetText has to come
 * before the runs are calculated and state carries over from one stretch to the next.
 */
#include "base/text/BIDIwrap.h"

#include <gtest/gtest.h>

namespace qox::ICU {
namespace {

std::string Visual(const char16_t* text, uint8_t level = 0) { return LogicalToVisual(text, level).ConvertToUtf8(); }

TEST(Bidi, WholeTexts) {
  EXPECT_EQ(Visual(u"ab\n\ncd"), "ab\n\ncd");
  EXPECT_EQ(Visual(u"\ra\vb"), "\ra\vb");
  EXPECT_EQ(Visual(u"a (\u05d0\u05d1) 12", 0), "a (\u05d1\u05d0) 12");
  // The bracket is mirrored as its side changes, and the text on each side of the line break is
  // reversed by itself.
  EXPECT_EQ(Visual(u"\u05d0(\u05d1\r\u05d2\u05d3", 1), "\u05d1)\u05d0\r\u05d3\u05d2");
  EXPECT_EQ(Visual(u"\u0633\u0644\u0627\u0645", 1),
            "\ufee1\ufefc\ufeb3");  // seen, lam-alef, meem, drawn from the right
  // Going back must also split the joined lam-alef and restore the plain letters.
  EXPECT_EQ(VisualToLogical(LogicalToVisual(u"\u0633\u0644\u0627\u0645", 1), 1), UString(u"\u0633\u0644\u0627\u0645"));
  EXPECT_EQ(ToLogicalOrder(u"\u05d1\u05d0 x", 0), UString(u"\u05d0\u05d1 x"));
  EXPECT_TRUE(ToLogicalOrder({}, 0).Empty() && VisualToLogical(UString(), 0).Empty());
}

TEST(Bidi, KnowsTextOfOneDirection) {
  EXPECT_TRUE(IsLeftToRightOnly(u"a \u201Cb\u201D \u4E00 \U0001D4B3"));
  for (const char16_t* text : {u"a\u05D0", u"a\u200F", u"a\U00010900", u"a\uFEDF"})
    EXPECT_FALSE(IsLeftToRightOnly(text));
}

TEST(Bidi, TheFirstLetterTurnsAParagraph) {
  for (const char16_t* text : {u"12 \u05d0 a", u"\u0627\u0431", u"\U0001F600 \U00010900"})
    EXPECT_TRUE(RunsFromRight(text));
  for (const char16_t* text : {u"", u"12", u"\u0431\u05d0", u"\u4e00 \u0627"}) EXPECT_FALSE(RunsFromRight(text));
}

TEST(Bidi, TellsWhereUnitsWere) {
  std::vector<uint32_t> places;
  EXPECT_EQ(VisualToLogical(u"ab \u05d2(\u05d1\u05d0 c", 0, false, places), u"ab \u05d0\u05d1)\u05d2 c");
  // Entry k is the index in the input of unit k of the result: the letter at 3 came from 6, and
  // the mirrored bracket at 5 from 4.
  EXPECT_EQ(places, (std::vector<uint32_t>{0, 1, 2, 6, 5, 4, 3, 7, 8}));
  EXPECT_EQ(VisualToLogical(u"21 \u05d1\u05d0 43", 0, false, places), u"43 \u05d0\u05d1 21");  // no Latin letter
  EXPECT_EQ(VisualToLogical(u"21 \U0001F600 \u05d1\u05d0 43", 0, false, places), u"43 \u05d0\u05d1 \U0001F600 21");
  const std::u16string line = u"321 \u05d0\u05d1 cba";  // as it is stored when it is read from right to left
  const std::vector<char16_t> whole = VisualToLogical({line.begin(), line.end()}, 1, true);
  EXPECT_EQ(VisualToLogical(line, 1, true, places), std::u16string(whole.begin(), whole.end()));
}

TEST(Bidi, VowelMarksGetTheirPlainForms) {
  EXPECT_EQ(Visual(u"\ufe72a"), "\u064ca");
  EXPECT_EQ(Visual(u"a\ufe7e"), "a");
  EXPECT_EQ(Visual(u"a\ufe7e\n"), "a\u0652\n");
}

TEST(Bidi, DirectionClass) {
  for (const auto& [code_point, direction] :
       {std::pair{0x41, 0}, {0x31, 0}, {0x5D0, 1}, {0x627, 1}, {0x660, 2}, {0x20, 2}, {0x2067, 1}})
    EXPECT_EQ(GetDirectionClass(code_point), direction);
}

// Writes each run as a direction sign, its start and its length, so "<18+4" is four units from 18
// running right to left.
std::string Runs(const BidiConverter& converter) {
  std::string text;
  for (const auto& run : converter.m_visual_runs)
    text += (run.m_direction ? "<" : ">") + std::to_string(run.m_start) + "+" + std::to_string(run.m_length) + " ";
  return text;
}

TEST(Bidi, RunsOfALine) {
  BidiConverter converter;
  converter.SetText(u"a   b", 0, 5);
  converter.CalculateAndAppendVisualRuns(10, 0);
  EXPECT_EQ(Runs(converter), ">10+5 ");
  converter.SetText(u"--c  \u05d0  \u05d1 d", 2, 9);
  // Starts at 15, where the run 10+5 ends, so "c" and two spaces extend that run to 10+8. The two
  // letters with the spaces between them make 18+4, and " d" makes 22+2.
  converter.CalculateAndAppendVisualRuns(15, 0);  // touches the run before
  EXPECT_EQ(Runs(converter), ">10+8 <18+4 >22+2 ");
}

TEST(Bidi, OpenEmbeddingGoesOnInTheNextStretch) {
  BidiConverter converter;
  // U+202E is left open here, so the Latin letters of the next text run from the right until
  // U+202C closes it.
  converter.SetText(u"a\u202e", 0, 2);
  converter.SetText(u"bc", 0, 2);
  converter.CalculateAndAppendVisualRuns(0, 0);
  EXPECT_EQ(Runs(converter), "<0+2 ");
  converter.SetText(u"\u202c", 0, 1);
  EXPECT_TRUE(converter.m_open_controls.empty());
}

}  // namespace
}  // namespace qox::ICU
