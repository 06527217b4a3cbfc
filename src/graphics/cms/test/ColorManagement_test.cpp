/*
 * Checks the colour engine of the process: how it is chosen and exchanged, and that its quick ways
 * give the same numbers as a slower one, be it plain lcms2, an unprepared profile or a transform
 * between two profiles. Both ways get the same made-up colours, and the results must be equal
 * without tolerance. The engine setting outlives a test, so the fixture takes it back at the end.
 */
#include "graphics/cms/ColorManagement.h"

#include <gtest/gtest.h>
#include <lcms2.h>

#include "base/core/BuiltinData.h"
#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "io/streams/ExtBufInputFilter.h"

namespace qox::Lumosa {
namespace {

// Makes a new stream on each call, since whoever reads the profile takes the stream over.
std::unique_ptr<Filters::Filter> ProfileOf(std::span<const unsigned char> bytes) {
  return std::make_unique<Filters::ExtBufInputFilter>(bytes.data(), bytes.size());
}

struct ColorManagement : testing::Test {
  void TearDown() override {
    // Releasing alone keeps the chosen type, so the type is reset as well. Otherwise the first
    // expectations of KeepsOneEngineOfTheWantedType would depend on which test ran before it.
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

  // This thread has just got a gray transform from the former engine. The null below shows that
  // the change of engine reaches it on the next call.
  SetColorManagement(CMS::e_icm);
  EXPECT_EQ(GetColorManagementSystem()->GetEngineType(), CMS::e_icm);
  EXPECT_EQ(GetDeviceTransform(CMS::e_gray_to_rgb), nullptr);  // that engine has no gray profile
  EXPECT_NE(GetDeviceTransform(CMS::e_cmyk_to_rgb), nullptr);
}

TEST_F(ColorManagement, ConvertsWithTheProfilesOfTheCaller) {
  SetColorManagement(CMS::e_lcms);
  // No ink must give exactly 1 + 1 + 1 = 3. The last amount of black lies above 1, so numbers out
  // of range must be borne too.
  const double white[4] = {}, black[4] = {1, 1, 1, 1.01};
  double rgb[3];
  // Held as a shared reference, because it is used again after the profile has been replaced.
  const CMS::TransformRef before = GetColorManagementSystem()->GetDeviceTransform(CMS::e_cmyk_to_rgb);
  before->Transform(white, rgb);
  EXPECT_EQ(rgb[0] + rgb[1] + rgb[2], 3);
  before->Transform(black, rgb);
  EXPECT_LT(rgb[0] + rgb[1] + rgb[2], 0.2);

  // The same profile, but with a grid of its own instead of the one that is built in. Both have the engine's colours.
  SetDefaultDeviceCMYKProfile(ProfileOf(BuiltinCMYKProfile()));
  // A bare pointer, good until this thread asks for a device transform again; nothing does so
  // before its last use below.
  const CMS::ColorTransform* const after = GetDeviceTransform(CMS::e_cmyk_to_rgb);
  EXPECT_NE(after, before.get());
  std::vector<uint8_t> inks;
  // The top byte of a product modulo 2^32 scatters the values, yet they are the same in each run:
  // i = 1 gives 158, i = 2 gives 60. The 40000 bytes are 10000 pixels, and the loop below adds one
  // without ink and one with all inks full.
  for (uint32_t i = 0; i < 40000; ++i) inks.push_back(static_cast<uint8_t>(i * 2654435769u >> 24));
  for (const uint8_t ink : {0, 255})
    for (int i = 0; i < 4; ++i) inks.push_back(ink);
  std::vector<uint8_t> built_in(inks.size() / 4 * 3), own(built_in.size());
  before->TransformBytes(inks.data(), inks.size(), built_in.data());
  after->TransformBytes(inks.data(), inks.size(), own.data());
  std::vector<uint8_t> expected(own.size());
  const cmsHPROFILE cmyk = cmsOpenProfileFromMem(BuiltinCMYKProfile().data(), BuiltinCMYKProfile().size()),
                    screen = cmsCreate_sRGBProfile();
  const cmsHTRANSFORM transform = cmsCreateTransform(cmyk, TYPE_CMYK_8, screen, TYPE_RGB_8, INTENT_PERCEPTUAL, 0);
  cmsDoTransform(transform, inks.data(), expected.data(), static_cast<cmsUInt32Number>(inks.size() / 4));
  cmsDeleteTransform(transform);
  cmsCloseProfile(cmyk);
  cmsCloseProfile(screen);
  EXPECT_EQ(built_in, expected);
  EXPECT_EQ(own, expected);

  // Whoever has the same profile shares its colours.
  const auto engine = GetColorManagementSystem();
  const auto make = [&] {
    return engine->CreateTransform(engine->CreateProfile(ProfileOf(BuiltinCMYKProfile())), engine->GetRGBProfile());
  };
  // Each call opens the profile anew, so equal pointers mean that its contents were recognised.
  // Holding the first transform keeps its address from being used again for the second.
  const CMS::TransformRef mine = make();
  EXPECT_EQ(mine, make());
  // Three ways to fail, and each must throw: a profile for the wrong colour space, one cut off
  // after 1000 bytes, and a file that doesn't exist.
  EXPECT_THROW(SetDefaultDeviceRGBProfile(ProfileOf(BuiltinCMYKProfile())), Common::Exception);
  EXPECT_THROW(SetDefaultDeviceRGBProfile(ProfileOf(BuiltinCMYKProfile().first(1000))), Common::Exception);
  EXPECT_THROW(SetDefaultDeviceRGBProfile(UString("/missing.icc")), Common::Exception);
}

// Ours is prepared. Colours come out as with the plain one.
TEST_F(ColorManagement, ScreenProfileIsPlainSRGB) {
  SetColorManagement(CMS::e_lcms);
  const auto engine = GetColorManagementSystem();
  const auto plain = std::make_shared<CMS::ColorProfile>(cmsCreate_sRGBProfile());
  std::vector<uint8_t> colors;
  for (uint32_t i = 0; i < 60000; ++i) colors.push_back(static_cast<uint8_t>(i * 2654435769u >> 24));
  // Each colour has four numbers, enough for CMYK; gray needs only the first and XYZ the first
  // three.
  for (const CMS::ProfileRef& from : {engine->GetGrayProfile(), engine->GetCMYKProfile(), engine->GetXYZProfile()}) {
    const auto ours = engine->CreateTransform(from, engine->GetRGBProfile()),
               other = engine->CreateTransform(from, plain);
    for (size_t i = 0; i + 4 <= colors.size(); i += 4) {
      const double color[] = {colors[i] / 255., colors[i + 1] / 255., colors[i + 2] / 255., colors[i + 3] / 255.};
      double a[3], b[3];
      ours->Transform(color, a);
      other->Transform(color, b);
      ASSERT_TRUE(std::equal(a, a + 3, b)) << i;
    }
  }
}

// Profiles of curves and a matrix have a quicker way to the screen. It leads to the same bytes.
TEST_F(ColorManagement, PicturesComeOutAsTheEngineHasThem) {
  SetColorManagement(CMS::e_lcms);
  const auto engine = GetColorManagementSystem();
  const cmsCIExyY white{0.3127, 0.329, 1};
  // The second set has the primaries of sRGB itself. The matrix then changes nothing, and
  // ScreenColors::Make returns null, so that case checks the way without it.
  const cmsCIExyYTRIPLE wide{{0.64, 0.33, 1}, {0.21, 0.71, 1}, {0.15, 0.06, 1}},
      screen{{0.64, 0.33, 1}, {0.3, 0.6, 1}, {0.15, 0.06, 1}};
  const double iec[]{2.4, 1 / 1.055, 0.055 / 1.055, 1 / 12.92, 0.04045};
  // With the raised curve, level 0 has 900 / 65535 of the light, which is 225 in 1/16384.
  // ScreenColors::Make accepts only 0 there and returns null.
  const cmsUInt16Number points[]{0, 9000, 30000, 65535}, raised[]{900, 65535};  // the last one has no black
  cmsToneCurve* const curves[]{cmsBuildGamma(nullptr, 1.8), cmsBuildParametricToneCurve(nullptr, 4, iec),
                               cmsBuildTabulatedToneCurve16(nullptr, 4, points),
                               cmsBuildTabulatedToneCurve16(nullptr, 2, raised)};
  std::vector<uint8_t> colors;
  for (uint32_t i = 0; i < 150000; ++i) colors.push_back(static_cast<uint8_t>(i * 2654435769u >> 24));
  const cmsHPROFILE plain = cmsCreate_sRGBProfile();
  for (const cmsCIExyYTRIPLE& primaries : {wide, screen}) {
    for (cmsToneCurve* const curve : curves) {
      // Green keeps the gamma of 1.8 while red and blue change, so that tables taken for the wrong
      // channel would show.
      cmsToneCurve* const all[]{curve, curves[0], curve};
      const auto from = std::make_shared<CMS::ColorProfile>(cmsCreateRGBProfile(&white, &primaries, all));
      std::vector<uint8_t> ours = colors, expected(colors.size());
      // Converts in place: input and output are the same buffer, which ScreenColors::Convert
      // allows.
      engine->CreateTransform(from, engine->GetRGBProfile())->TransformBytes(ours.data(), ours.size(), ours.data());
      const cmsHTRANSFORM transform = cmsCreateTransform(from->GetHandle(), TYPE_RGB_8, plain, TYPE_RGB_8, 0, 0);
      cmsDoTransform(transform, colors.data(), expected.data(), static_cast<cmsUInt32Number>(colors.size() / 3));
      EXPECT_EQ(ours, expected);
      cmsDeleteTransform(transform);
    }
  }
  cmsCloseProfile(plain);
  for (cmsToneCurve* const curve : curves) cmsFreeToneCurve(curve);
}

TEST_F(ColorManagement, GraysNeedNoEngine) {
  SetColorManagement(CMS::e_lcms);
  const auto engine = GetColorManagementSystem();
  const auto slow = engine->CreateTransform(engine->GetGrayProfile(), engine->GetRGBProfile());
  for (int i = 0; i < 256; ++i) {
    // Halfway between two levels, yet it must come out like the lower byte: 10.5 / 255 like byte
    // 10. The last one, 255.5 / 255, lies above 1 and must still match byte 255.
    const double gray = (i + 0.5) / 255;
    const auto byte = static_cast<uint8_t>(i);
    double rgb[3], expected[3];
    uint8_t bytes[3];
    GetDeviceTransform(CMS::e_gray_to_rgb)->Transform(&gray, rgb);
    GetDeviceTransform(CMS::e_gray_to_rgb)->TransformBytes(&byte, 1, bytes);
    slow->Transform(&gray, expected);
    for (int k = 0; k < 3; ++k) {
      EXPECT_EQ(rgb[k], expected[k]) << i;
      EXPECT_EQ(bytes[k], std::lround(255 * expected[k])) << i;
    }
  }
}

}  // namespace
}  // namespace qox::Lumosa
