/*
 * Checks that a double becomes plain decimal text whatever the global C++ locale says, and that
 * such text can then be rounded in place to a number of significant digits.
 */
#include "base/text/NumberFormat.h"

#include <gtest/gtest.h>

#include <cmath>
#include <locale>

namespace qox {
namespace {

struct GermanNumbers : std::numpunct<char> {
  char do_decimal_point() const override { return ','; }
  char do_thousands_sep() const override { return '.'; }
  std::string do_grouping() const override { return "\3"; }
};

TEST(NumberFormat, SameInEveryLocale) {
  // The locale owns the new facet and deletes it. The global locale is shared by the whole
  // process, so the old one is put back at the end.
  const std::locale host = std::locale::global(std::locale(std::locale(), new GermanNumbers));
  // In binary 1.005 lies just below its spelling, so two decimals give 1.00, shown as 1. The tie
  // 2.5 goes to the even 2.
  const struct {
    double value;
    int decimals;
    const char* text;
  } cases[] = {{0, -1, "0"},
               {1234.5, -1, "1234.5"},
               {0.1, -1, "0.1"},
               {100, -1, "100"},
               {1000, 0, "1000"},
               {2.0 / 3, -1, "0.666666666666667"},
               {1.0 / 3, -1, "0.333333333333333"},
               {-999999999999999.9, -1, "-1000000000000000"},
               {1e16, -1, "10000000000000000"},
               {0.001234, -1, "0.001234"},
               {1.005, 2, "1"},
               {2.5, 0, "2"},
               {1.5, 1 << 30, "1.5"},
               {-INFINITY, -1, "-inf"}};
  for (const auto& c : cases) {
    EXPECT_EQ(FormatDouble(c.value, c.decimals), c.text);
  }
  // At 15 digits this value is 4.94065645841247e-324, written out without an exponent.
  EXPECT_EQ(FormatDouble(5e-324), "0." + std::string(323, '0') + "494065645841247");
  std::locale::global(host);
}

TEST(NumberFormat, SignificantDigits) {
  // With zeros set, leading zeros count too: three digits of 0.0012345 are 0.00, shown as 0.
  const struct {
    const char* text;
    int count;
    bool zeros;
    const char* rounded;
  } cases[] = {{"123456", 3, false, "123000"}, {"0.0012345", 3, false, "0.00123"}, {"1.995", 3, false, "2"},
               {"0.0012345", 3, true, "0"},    {"-99,96", 3, false, "-100"},       {"inf", 15, false, "inf"}};
  for (const auto& c : cases) {
    std::string text = c.text;
    RoundToSignificantDigits(text, c.count, c.zeros);
    EXPECT_EQ(text, c.rounded) << c.text;
  }
}

}  // namespace
}  // namespace qox
