/*
 * Checks four independent text helpers: fuzzy matching of names, page ranges as typed by users,
 * language numbers from locale names, and the text form of a GUID. The first three run through
 * tables of inputs and expected results.
 */
#include <gtest/gtest.h>

#include "base/text/FuzzyMatch.h"
#include "base/text/GUIDText.h"
#include "base/text/Language.h"
#include "base/text/PageRange.h"

namespace qox {

TEST(FuzzyMatch, FindsLettersInOrder) {
  const struct {
    const char *pattern, *text;
    bool found;
    int run;
  } cases[] = {{"Helvetica", "HELVETICA", true, 9},
               {"ArialBold", "Arial_Bold", true, 5},
               {"Arial Black", "Arial", false, 5},
               {"xyz", "Arial", false, 0}};
  for (const auto& c : cases) {
    // The weights are made anew in each round because the matcher also writes longest_run into
    // them. A failed match still reports it: Arial gives 5 against Arial Black.
    FuzzyMatchWeights weights{5, 10, 10, -3, -9, -1};
    int32_t score = 0;
    EXPECT_EQ(FuzzyMatch(weights, c.pattern, c.text, &score), c.found) << c.pattern;
    EXPECT_EQ(weights.longest_run, c.run) << c.pattern;
    EXPECT_TRUE(score > 0 || !c.found) << c.pattern;
  }
}

TEST(PageRange, ReadsWhatPeopleType) {
  // The document has 10 pages. Spans that overlap or touch are merged, an open end runs to the
  // first or last page, and numbers past the end become 10, even one too large for an integer.
  const struct {
    const char* text;
    std::vector<PageSpan> ranges;  // empty: refused
  } cases[] = {{"", {{1, 10}}},
               {"1, 4-6, 9", {{1, 1}, {4, 6}, {9, 9}}},
               {"4-6,2-5", {{2, 6}}},
               {"1-2,3", {{1, 3}}},
               {"1-9,2-3", {{1, 9}}},
               {"8-", {{8, 10}}},
               {"12", {{10, 10}}},
               {"-4", {{1, 4}}},
               {"2 \x97 3", {{2, 3}}},
               {"1,,2", {}},
               {"1,", {}},
               {"5-3", {}},
               {"3x", {}},
               {",1", {}},
               {"99999999999999999999", {{10, 10}}}};
  for (const auto& c : cases) {
    std::vector<PageSpan> ranges;
    EXPECT_EQ(ParsePageRanges(10, c.text, &ranges), !c.ranges.empty()) << c.text;
    // A refused text leaves the list empty, also when earlier parts were good, as in "1,,2".
    EXPECT_EQ(ranges, c.ranges) << c.text;
  }
  int32_t first = 0, last = 0;
  EXPECT_TRUE(ParsePageRange(10, " 2 - 5 ", &first, &last));
  EXPECT_EQ(PageSpan(first, last), PageSpan(2, 5));
  EXPECT_FALSE(ParsePageRange(10, "1,2", &first, &last));
}

TEST(Language, KnowsRegionsThatMatter) {
  // Some languages need their region: ca alone gives 0 but ca-ES gives 23, while en alone gives
  // 32. Case and the choice of hyphen or underscore don't matter.
  const struct {
    const char* locale;
    int id;
  } cases[] = {{"en", 32},        {"en_uk", 33}, {"en-au", 5}, {"english", 32}, {"zh-TW", 35},
               {"zh-Hant-TW", 2}, {"ca-ES", 23}, {"ca", 0},    {"rm-CH", 29},   {"rm", 0},
               {"in-ID", 12},     {"x", 0},      {"", 0}};
  for (const auto& c : cases) EXPECT_EQ(Common::LanguageFromLocale(c.locale), c.id) << c.locale;
}

TEST(GUIDText, KeepsTheByteOrder) {
  unsigned char guid[16];
  for (int i = 0; i < 16; ++i) guid[i] = static_cast<unsigned char>(i);
  // 32 digits, 4 hyphens and 2 braces fill the buffer, with no room for a terminating zero.
  char buffer[38];
  EXPECT_EQ(FormatGUID(guid, buffer), "{00010203-0405-0607-0809-0A0B0C0D0E0F}");
}

}  // namespace qox
