/*
 * Writes a small TeX file, reads its patterns and exceptions, and compares the divided words. The
 * file also names itself in \input, so reading must come to an end despite that.
 */
#include "editor/formats/TexHyphens.h"

#include <gtest/gtest.h>

#include "editor/EditError.h"
#include "io/streams/TempFile.h"
#include "layout/hyphen/Hyphenator.h"

namespace qox::PDF::Editor {
namespace {

TEST(TexHyphens, DivideWordsAsTheFileSays) {
  SDF::TempFile file;
  const UString path = file.MakeUniquePath(".tex");
  const std::string name = path.ConvertToUtf8();
  const std::string text = "% \\patterns{ x1x }\n\\input " +
                           name.substr(name.rfind('/') + 1, name.size() - name.rfind('/') - 5) +
                           "\n\\patterns{ % begins here\n1na a1^^e9t\n\\\"u1b }\nx1x\n\\hyphenation{\nba-nana\n}\n";
  ASSERT_TRUE(Filters::WriteBufferToFile(path, reinterpret_cast<const unsigned char*>(text.data()), text.size()));
  const Layout::Hyphenator hyphenator(ReadTexHyphens(name));
  // 1na would also part a-nana, but one letter isn't left alone. The exception overrules the
  // patterns for banana. Were x1x read from the comment or from outside the braces, axxa would be
  // divided.
  const std::pair<std::u16string, std::u16string> kCases[] = {{u"anana", u"ana-na"},
                                                              {u"banana", u"ba-nana"},
                                                              {u"baété", u"ba-été"},
                                                              {u"drübber", u"drü-bber"},
                                                              {u"axxa", u"axxa"}};
  for (const auto& [word, expected] : kCases) {
    std::u16string divided;
    const std::vector<bool> hyphens = hyphenator.FindHyphens(word);
    // A hyphen at i stands behind letter i.
    for (size_t i = 0; i < word.size(); ++i) (divided += word[i]) += hyphens[i] ? u"-" : u"";
    EXPECT_EQ(divided, expected);
  }
  EXPECT_THROW(ReadTexHyphens("/missing.tex"), EditError);
}

}  // namespace
}  // namespace qox::PDF::Editor
