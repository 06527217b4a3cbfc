/*
 * Checks FitNumber against a table of numbers, the room for them and the text that should come
 * out, with room counted in characters. The callback only says whether a text fits, so no font is
 * needed. Some results are longer than the room: whole digits, as 1235 in 3, and what is no plain
 * number.
 */
#include "layout/paginate/text/FittedNumber.h"

#include <gtest/gtest.h>

namespace qox::Layout {
namespace {

TEST(FittedNumberTest, ShowsTheDigitsThatFit) {
  const struct {
    const char* number;
    size_t room;  // characters
    const char* shown;
  } cases[] = {
      {"3.14159", 7, "3.14159"},
      {"3.14159265358979", 6, "3.1416"},
      {"3.14159265358979", 20, "3.141592654"},
      {"12345678901.5", 20, "12345678902"},
      {"2.4449", 4, "2.44"},  // and not 2.45, and then 2.5
      {"-9.995", 5, "-10"},
      {"-0.000012345", 9, "-1.23E-05"},
      {"123456789012345", 10, "1.2346E+14"},
      {"999600.4", 5, "1E+06"},
      {"1234.5678", 3, "1235"},
      {"0.00000000000", 2, "0"},
      {"0.04", 1, "0"},
      {"nan", 1, "nan"},
      {"0x1000000000", 3, "0x1000000000"},
      {"12 apples and more", 3, "12 apples and more"},
      {"", 0, ""},
  };
  for (const auto& one : cases) {
    const auto fits = [&](const std::string& text) { return text.size() <= one.room; };
    EXPECT_EQ(FitNumber(one.number, fits), one.shown) << one.number;
  }
}

}  // namespace
}  // namespace qox::Layout
