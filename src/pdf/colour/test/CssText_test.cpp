/*
 * Checks the CSS text of colours, whose components become whole numbers up to 255.
 */
#include "pdf/colour/CssText.h"

#include <gtest/gtest.h>

namespace qox::PDF {

TEST(CssText, ColorsAndNames) {
  ColorPt color;
  color.SetColorantNum(3);
  color[1] = 1;
  EXPECT_EQ(ColorToCSSString(color, ColorSpace::CreateDeviceRGB(), true), "green");
  EXPECT_EQ(ColorToCSSStringByComponentCount(color, 3), "rgb(0,255,0)");
  color[0] = 0.999;  // cut, not rounded
  // 0.999 * 255 is about 254.7, which leaves 254.
  EXPECT_EQ(ColorToCSSString(color, ColorSpace::CreateDeviceRGB(), true), "rgb(254,255,0)");
  // A single component is repeated for all three.
  EXPECT_EQ(ColorToCSSStringByComponentCount(color, 1), "rgb(254,254,254)");
}

}  // namespace qox::PDF
