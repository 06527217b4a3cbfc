/*
 * Checks how CSSStyle splits a style text and writes it back, and which colour notations
 * ParseCSSColor and LookupCSSColorName take. The rows are tables, and a failing row prints its
 * input.
 */
#include "base/values/CSSStyle.h"

#include <gtest/gtest.h>

#include "base/values/WebColor.h"

namespace qox {

// The rows with both a family and a size come back as one font entry; "0pt Arial" leaves no size
// and comes back as font-family alone. Of several families the first one stays.
TEST(CSSStyle, TakesTheFontApartAndWritesItBack) {
  const struct {
    const char *text, *written;
  } cases[] = {
      {"font: 'Times New Roman' 12pt; color: #FF0000", "color:#FF0000;font:'Times New Roman' 12pt;"},
      {"font:Helvetica,sans-serif 12.0pt", "font:Helvetica 12.0pt;"},
      {"font: italic bold 10pt Arial", "font:Arial 10pt;font-style:italic;font-weight:bold;"},
      {"font: Open Sans 9pt", "font:'Open Sans' 9pt;"},
      {"font:Arial 9pt; color:#FF0000 ", "color:#FF0000;font:Arial 9pt;"},
      {"font: 0pt Arial", "font-family:Arial;"},
      {"font: 'Open Sans'", "font-family:Open Sans;"},
      {"font-family: 'Open Sans'; ;nonsense", "font-family:Open Sans;"},
  };
  for (const auto& c : cases) EXPECT_EQ(CSSStyle(StringRef(c.text)).ToString(), c.written) << c.text;
}

// An expected 0 marks a refused text, so valid must be false as well. Accepted colours are opaque
// and thus never 0.
TEST(CSSStyle, ReadsColours) {
  const struct {
    const char* text;
    uint32_t argb;
  } cases[] = {{"#FF8000", 0xFFFF8000},
               {"# 0 0FF", 0xFF0000FF},
               {"rgb( 255, 0 ,1)", 0xFFFF0001},
               {"#F00", 0},
               {"#GG0000", 0},
               {"rgb(1,2)", 0},
               {"rgb(1,2,3,4)", 0},
               {"red", 0},
               {"rgba(1,2,3,0.5)", 0}};
  for (const auto& c : cases) {
    EXPECT_EQ(ParseCSSColor(c.text).argb, c.argb) << c.text;
    EXPECT_EQ(ParseCSSColor(c.text).valid, c.argb != 0) << c.text;
  }
  EXPECT_EQ(LookupCSSColorName("AliceBlue", 1), 0xFFF0F8FF);
  EXPECT_EQ(LookupCSSColorName("yellowgreen", 1), 0xFF9ACD32);
  EXPECT_EQ(LookupCSSColorName("transparent", 1), 1);
}

}  // namespace qox
