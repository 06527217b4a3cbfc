/*
 * Checks whole-text matching, searching with groups, replacing through a callback, and the
 * exceptions for a broken pattern or too deep a match.
 */
#include "base/text/Regex.h"

#include <gtest/gtest.h>

namespace qox {

TEST(Regex, MatchSearchReplace) {
  Regex::Groups groups;
  const Regex number("(-)?(\\d+)(?=px)");
  EXPECT_FALSE(number.Matches("12px"));
  ASSERT_TRUE(number.Search("a 12px", &groups));
  // The optional minus takes no part, so its group is empty; the lookahead keeps px out of group
  // 0.
  EXPECT_EQ(groups, (Regex::Groups{"12", "", "12"}));
  EXPECT_EQ(number.Replace("a 12px -3px 4", [](const auto& g) { return "<" + std::string(g[2]) + ">"; }),
            "a <12>px <3>px 4");
  EXPECT_TRUE(Regex("red|green", true).Matches("Green"));
  EXPECT_THROW(Regex("(a"), std::runtime_error);
  EXPECT_TRUE(Regex("[ab]*b?").Matches(std::string(300000, 'a')));
  EXPECT_THROW(Regex("(?:a|b)*").Matches(std::string(3000000, 'a')), std::runtime_error);  // and no crash
}

}  // namespace qox
