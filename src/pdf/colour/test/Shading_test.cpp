/*
 * Checks that a shading answers for the properties of its own kind and throws for others.
 * Dictionaries are parsed from text, wrapped in a Shading and asked for coordinates, extents,
 * background, domain and colours. An axial shading with one function for each component and a
 * plane one with a two-input program cover both forms of GetColor.
 */
#include "pdf/colour/Shading.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

struct ShadingTest : testing::Test, TextObjects {};

// Without C0 and C1 the function runs from 0 to 1, so it returns its input.
constexpr char kRamp[] = "<</FunctionType 2 /Domain [0 1] /N 1>>";

TEST_F(ShadingTest, AnswersWhatItsKindHas) {
  const std::string ramp = kRamp;
  // A fractional type is cut to its whole part: 2.9 means 2, axial.
  const Shading axial{
      Make("<</ShadingType 2.9 /ColorSpace /DeviceRGB /Coords [1 2 3 4] /Extend [false true] "
           "/Background [0 .5 1] /Function [" +
           ramp + ramp + ramp + "]>>")};
  EXPECT_EQ(axial->GetType(), ShadingKind::Axial);
  EXPECT_EQ(axial->GetAxialCoords().y1, 4);
  EXPECT_EQ(axial->GetParamEnd(), 1);
  EXPECT_FALSE(axial->IsExtendStart());
  EXPECT_TRUE(axial->IsExtendEnd());
  EXPECT_EQ(axial->GetBackground()[1], .5);
  EXPECT_FALSE(axial->HasBBox());
  ColorPt color;
  axial->GetColor(.25, color);
  // Three ramps at .25 add up to .75, which is exact in binary.
  EXPECT_EQ(color[0] + color[1] + color[2], .75);
  EXPECT_THROW(axial->GetRadialCoords(), Common::Exception);

  SDF::Obj* dict = Make("<</ShadingType 1 /ColorSpace /DeviceGray /Matrix [2 0 0 2 5 6] /Background [1 1]>>");
  dict->Put("Function", MakeStream("/FunctionType 4 /Domain [0 1 0 1] /Range [0 1]", "{ mul }"));
  const Shading plane{dict};
  plane->GetColor(.5, .5, color);
  EXPECT_EQ(color[0], .25);
  EXPECT_EQ(plane->GetDomain().ymax, 1);
  EXPECT_EQ(plane->GetMatrix().m_v, 6);
  // Two background values do not fit the single component of DeviceGray.
  EXPECT_THROW(plane->GetBackground(), Common::Exception);
  EXPECT_THROW(Shading{Make("<</ShadingType 8>>")}, Common::Exception);
}

}  // namespace
}  // namespace qox::PDF
