/*
 * Checks the number formats through tables of cases, one for FormatNumber with the stored numbers
 * of the formats and one for the words in their languages. The values are mostly chosen at the
 * edges, where a format runs out of signs, starts anew or falls back to digits or to English.
 */
#include "layout/numbering/Numbering.h"

#include <gtest/gtest.h>

#include "layout/numbering/NumberWords.h"

namespace qox::Layout {
namespace {

// The formats are written as plain numbers, since documents store these, so reordering the enum
// fails here. INT32_MIN checks the negation, and INT32_MAX the fallback of Roman numerals and
// letters to digits. 304 and 305 are the two sides of the point where the Hindi letters start
// anew.
TEST(Numbering, AllFormats) {
  const struct {
    uint32_t format;
    int32_t value;
    const char* text;
  } cases[] = {
      {0, -3, "-"},
      {49, 3, ""},
      {1, 0, "0"},
      {1, INT32_MIN, "-2147483648"},
      {2, -3, "-iii"},
      {3, 3999, "MMMCMXCIX"},
      {3, INT32_MAX, "2147483647"},
      {4, 53, "aaa"},
      {5, 27, "AA"},
      {5, INT32_MAX, "2147483647"},
      {6, 111, "111th"},
      {6, 122, "122nd"},
      {8, 21, "二十一"},
      {8, 105, "一〇五"},
      {8, 12345, "12345"},
      {9, 105, "一百〇五"},
      {9, 12, "十二"},
      {11, 7, "07"},
      {14, 123456, "123456"},
      {15, 29, "\u0623\u200c\u0623"},
      {16, 3, "\u062c"},
      {17, 11, "11"},
      {18, 20, "⑳"},
      {19, 20, "⒛"},
      {20, 1, "⑴"},
      {21, 10, "\uff11\uff10"},
      {23, 0, ""},
      {24, 1010, "一千零一十"},
      {25, 2024, "二千二十四"},
      {25, 10000, "10000"},
      {26, 10, "壱拾"},
      {29, 111, "백십일"},
      {30, 25, "스물다섯"},
      {32, 42, "กก"},
      {34, 1001, "หนึ่งพันเอ็ด"},
      {34, 21, "ยี่สิบเอ็ด"},
      {35, 105, "m\u00f4\u0323t tr\u0103m le\u0309 n\u0103m"},
      {35, 15000, "15 nga\u0300n"},
      {36, 10, "к"},
      {36, 29, "я"},
      {38, 16, "\u05d8\u05d6"},
      {38, 393, "\u05d0"},
      {39, 23, "\u200f\u05ea\u05d0"},
      {40, 304, "जजजजजजजजज"},
      {41, 305, "अ"},
      {43, 1000000, "1000 हजार"},
      {44, 1005, "壹仟零伍"},
      {44, 1050, "壹仟零伍拾"},
      {45, 0, "0"},
      {46, 13, "13"},
      {48, 61, "甲子"},
  };
  for (const auto& [format, value, text] : cases)
    EXPECT_EQ(FormatNumber(value, format, "en"), text) << "format " << format << ", " << value;
}

// A language must match as a whole tag part: "de-CH" is German, but "deu" gets English words. The
// fallback is decided for cardinals and ordinals apart, so 21001 is Spanish as a cardinal and
// English as an ordinal. Zero has no words.
TEST(Numbering, Words) {
  const struct {
    const char* language;
    uint32_t value;
    const char *cardinal, *ordinal;
  } cases[] = {
      {"en-GB", 0, "", ""},
      {"en-GB", 105, "One hundred five", "One hundred fifth"},
      {"en-GB", 45040, "Forty-five thousand forty", "Forty-five thousand fortieth"},
      {"deu", 21, "Twenty-one", "Twenty-first"},
      {"de-CH", 21, "einundzwanzig", "einundzwanzigste"},
      {"de", 200, "zweihundert", "zweihundertste"},
      {"de", 1000000, "eine Million", "millionste"},
      {"fr-FR", 1, "Un", "Premier"},
      {"fr", 71, "Soixante et onze", "Soixante et onzième"},
      {"fr", 80, "Quatre-vingts", "Quatre-vingtième"},
      {"fr", 99, "Quatre-vingt-dix-neuf", "Quatre-vingt-dix-neuvième"},
      {"fr", 205, "Deux cent cinq", "Deux cent cinquième"},
      {"fr", 1000001, "One million one", "One million first"},
      {"es", 600, "Seiscientos", "Sexcentésimo"},
      {"es", 110, "Ciento diez", "Centésimo décimo"},
      {"es", 21001, "Veintiún mil uno", "Twenty-one thousand first"},
  };
  for (const auto& [language, value, cardinal, ordinal] : cases) {
    EXPECT_EQ(FormatCardinalText(value, language), cardinal);
    EXPECT_EQ(FormatOrdinalText(value, language), ordinal);
  }
}

}  // namespace
}  // namespace qox::Layout
