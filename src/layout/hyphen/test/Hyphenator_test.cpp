/*
 * Checks the built-in English patterns, the reading of a small pattern file and languages that
 * have none. Divide writes the result of FindHyphens into the word, so that the expected values
 * can be read.
 */
#include "layout/hyphen/Hyphenator.h"

#include <gtest/gtest.h>

#include "base/text/Unicode.h"

namespace qox::Layout {
namespace {

std::string Divide(const Hyphenator& hyphenator, StringRef word) {
  const std::u16string letters = Uni::ToUTF16Native(word);
  const std::vector<bool> hyphens = hyphenator.FindHyphens(letters);
  std::u16string divided;
  for (size_t i = 0; i < letters.size(); ++i) {
    divided += letters[i];
    if (hyphens[i]) divided += u'-';
  }
  return Uni::FromUTF16Native(divided);
}

TEST(Hyphenator, DividesEnglishWords) {
  const Hyphenator* english = Hyphenator::Find("en-US");
  ASSERT_TRUE(english);
  EXPECT_EQ(Divide(*english, "University"), "Uni-ver-sity");  // an exception
  EXPECT_EQ(Divide(*english, "something"), "some-thing");
  EXPECT_EQ(Divide(*english, "hyphenation"), "hy-phen-a-tion");
  EXPECT_EQ(Divide(*english, "table"), "table");  // not behind one letter
  EXPECT_EQ(Divide(*english, "count"), "count");  // nor before two
  EXPECT_EQ(Divide(*english, ""), "");
}

TEST(Hyphenator, ReadsPatternFiles) {
  const Hyphenator hyphenator(
      "ISO8859-1\r\nLEFTHYPHENMIN 1\r\n% a note\r\nNEXTLEVEL\r\na1\xE4\r\n\xE4"
      "2b1c/c=,1,1\r\nb1c\r\n");
  // The file leaves one letter in front, but says nothing of those behind, so the default of 2
  // holds: "CD" stays whole.
  EXPECT_EQ(Divide(hyphenator, "AÄBCD"), "A-ÄB-CD");
  // Without a known encoding no pattern is read; otherwise this would be "aa-bb".
  EXPECT_EQ(Divide(Hyphenator("no such encoding\na1b\n"), "aabb"), "aabb");
}

TEST(Hyphenator, KnowsNoStrangeLanguages) {
  // Dots and slashes become underscores in the file name, so the path stays in the pattern folder.
  for (const char* language : {"", "e", "../../../etc/passwd", "tlh"}) EXPECT_FALSE(Hyphenator::Find(language));
}

}  // namespace
}  // namespace qox::Layout
