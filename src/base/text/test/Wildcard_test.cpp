#include "base/text/Wildcard.h"

#include <gtest/gtest.h>

namespace qox {
namespace {

TEST(Wildcard, ExpressionsAndBack) {
  for (const auto& [pattern, expression] :
       {std::pair{"*.pdf", ".*\\.pdf"}, {"a?c", "a.c"}, {"x+y", "x\\+y"}, {"[]", "\\[]"}, {"a\\*", "a\\\\.*"}}) {
    EXPECT_EQ(WildcardToRegex(pattern).Expression(), expression);
    EXPECT_EQ(RegexToWildcard(WildcardToRegex(pattern)), pattern);
  }
  EXPECT_EQ(WildcardToRegex("a*b?c", true).Expression(), "a *b c");
}

TEST(Wildcard, Match) {
  const struct {
    const char* pattern;
    const char* text;
    bool match;
  } cases[] = {{"", "", true},
               {"", "a", false},
               {"*", "", true},
               {"*", "a/b\n", true},
               {"a?c", "a\u00e9c", true},
               {"a?c",
                "a\xff"
                "c",
                true},
               {"*??", "\u00e9", false},
               {"*.PDF", "report.pdf", false},
               {"*.pdf", "a.pdf.pdf", true},
               {"*a*b*c", "xaybzbc", true},
               {"*a*b*c", "xaybzbcd", false},
               {"a.c", "abc", false}};
  for (const auto& c : cases)
    EXPECT_EQ(WildcardMatch(WildcardToRegex(c.pattern), c.text), c.match) << c.pattern << " " << c.text;
  EXPECT_TRUE(WildcardMatch(WildcardToRegex("a* *b", true), "a   b"));
  EXPECT_FALSE(WildcardMatch(WildcardToRegex("a*b", true), "a - b"));
}

TEST(Wildcard, ManyStarsStayQuick) {
  std::string pattern;
  for (int i = 0; i < 100; ++i) pattern += "*a";
  EXPECT_FALSE(WildcardMatch(WildcardToRegex(pattern), std::string(100000, 'a') + "b"));
}

}  // namespace
}  // namespace qox
