#include "graphics/cms/ColorManagement.h"

#include <gtest/gtest.h>

#include "base/core/BuiltinData.h"
#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "io/streams/ExtBufInputFilter.h"

namespace qox::Lumosa {
namespace {

std::unique_ptr<Filters::Filter> ProfileOf(std::span<const unsigned char> bytes) {
  return std::make_unique<Filters::ExtBufInputFilter>(bytes.data(), bytes.size());
}

struct ColorManagement : testing::Test {
  void TearDown() override {
    ReleaseColorManagement();
    SetColorManagement(CMS::e_no_engine);
  }
};

TEST_F(ColorManagement, KeepsOneEngineOfTheWantedType) {
  EXPECT_EQ(GetColorManagementSystem(), nullptr);
  EXPECT_EQ(GetDeviceTransform(CMS::e_cmyk_to_rgb), nullptr);

  SetColorManagement(CMS::e_lcms);
  const auto first = GetColorManagementSystem();
  SetColorManagement(CMS::e_lcms);
  EXPECT_EQ(GetColorManagementSystem(), first);
  EXPECT_NE(GetDeviceTransform(CMS::e_gray_to_rgb), nullptr);

  SetColorManagement(CMS::e_icm);
  EXPECT_EQ(GetColorManagementSystem()->GetEngineType(), CMS::e_icm);
  EXPECT_EQ(GetDeviceTransform(CMS::e_gray_to_rgb), nullptr);  // that engine has no gray profile
  EXPECT_NE(GetDeviceTransform(CMS::e_cmyk_to_rgb), nullptr);
}

TEST_F(ColorManagement, ConvertsWithTheProfilesOfTheCaller) {
  SetColorManagement(CMS::e_lcms);
  const double white[4] = {}, black[4] = {1, 1, 1, 1.01};
  double rgb[3];
  const CMS::TransformRef before = GetColorManagementSystem()->GetDeviceTransform(CMS::e_cmyk_to_rgb);
  before->Transform(white, rgb);
  EXPECT_EQ(rgb[0] + rgb[1] + rgb[2], 3);
  before->Transform(black, rgb);
  EXPECT_LT(rgb[0] + rgb[1] + rgb[2], 0.2);

  SetDefaultDeviceCMYKProfile(ProfileOf(BuiltinCMYKProfile()));
  EXPECT_NE(GetDeviceTransform(CMS::e_cmyk_to_rgb), before.get());
  EXPECT_THROW(SetDefaultDeviceRGBProfile(ProfileOf(BuiltinCMYKProfile())), Common::Exception);
  EXPECT_THROW(SetDefaultDeviceRGBProfile(ProfileOf(BuiltinCMYKProfile().first(1000))), Common::Exception);
  EXPECT_THROW(SetDefaultDeviceRGBProfile(UString("/missing.icc")), Common::Exception);
}

}  // namespace
}  // namespace qox::Lumosa
