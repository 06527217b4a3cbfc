/*
 * Checks what short texts are taken for, and how a character map rewrites text, including the case
 * of titles.
 */
#include <gtest/gtest.h>

#include "editor/EditError.h"
#include "editor/formats/CharacterMap.h"
#include "editor/formats/Preferences.h"
#include "editor/formats/TextKinds.h"

namespace qox::PDF::Editor {
namespace {

TEST(TextKinds, TellLabelsAndSentences) {
  for (const char16_t* text : {u"(iv) Scope", u"1.2. Scope", u"a) Scope"}) EXPECT_TRUE(HasListLabel(text));
  // These fail for two letters, five digits, nothing behind the label, no text at all, and no mark
  // behind the number.
  for (const char16_t* text : {u"ab) Scope", u"12345. Scope", u"(iv)", u"", u"4 cats"})
    EXPECT_FALSE(HasListLabel(text));
  // XL is 40 and IX is 9; the full stop doesn't count. One letter that is no numeral, as the y of
  // ivy, makes the whole 0.
  EXPECT_EQ(GetRomanNumber(u"XLIX."), 49);
  EXPECT_EQ(GetRomanNumber(u"ivy"), 0);
  EXPECT_TRUE(EndsSentence(u"Done! "));
  for (const char16_t* text : {u"Wait...", u"word,", u"word", u" "}) EXPECT_FALSE(EndsSentence(text));
  EXPECT_TRUE(BeginsWithSmallLetter(u" \u00E9t\u00E9"));
  EXPECT_FALSE(BeginsWithSmallLetter(u"\u4E2D"));
}

TEST(CharacterMap, WritesCharactersAsTexts) {
  const std::string file = "MIROK PREFS\nOWNER:a\nVERSION:1\n[CHAR MAP]\n";
  // Keys are hexadecimal after x, decimal after d and octal without a letter: d65 is "A", and 102
  // is 66, "B". C has no entry and stays.
  CharacterMap map{Preferences(file + "x1F600=:-);\n'\u00E9=e;\nd65=4;\n102=8;\nEncoding=UTF-8;\n[-- END --]\n")};
  EXPECT_EQ(map.Map("\U0001F600 \u00E9tABC"), ":-) et48C");
  // Octal 101 and hexadecimal 41 are both 65, and a character may have only one text.
  EXPECT_THROW(CharacterMap{Preferences(file + "101=a;\nx41=b;\n[-- END --]\n")}, EditError);
  EXPECT_EQ(CharacterMap::ToPlainText().Map("\u201Co\uFB03ce\u201D"), "\"office\"");
}

TEST(CharacterMap, KnowsTitles) {
  // Small words stay small except at the beginning. A text with a capital only at its start comes
  // back as it was.
  const std::pair<const char*, const char*> kCases[] = {{"THE LORD OF THE RINGS", "The Lord of the Rings"},
                                                        {"the lord", "The Lord"},
                                                        {"The lord", "The lord"},
                                                        {"a-B c&d", "A-b C&D"}};
  for (const auto& [text, expected] : kCases) {
    CharacterMap map;
    map.letter_case = LetterCase::title;
    EXPECT_EQ(map.Map(text), expected);
  }
}

}  // namespace
}  // namespace qox::PDF::Editor
