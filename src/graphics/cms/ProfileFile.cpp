/*
 * Makes two ICC profiles in memory, one for sRGB and a gray one with the same tone curve, and
 * returns them as bytes. Both pass through WriteAndClose, which takes over the handle and closes
 * it on failure too.
 */
#include "graphics/cms/ProfileFile.h"

#include <lcms2.h>

#include <memory>

#include "base/core/Exception.h"

namespace qox::CMS {
namespace {

std::vector<uint8_t> WriteAndClose(cmsHPROFILE handle) {
  const std::unique_ptr<void, cmsBool (*)(cmsHPROFILE)> profile(handle, cmsCloseProfile);
  QOX_REQUIRE(profile, "A colour profile can't be made");
  cmsSetProfileVersion(handle, 2.1);
  cmsUInt32Number size = 0;
  QOX_REQUIRE(cmsSaveProfileToMem(handle, nullptr, &size), "A colour profile can't be written");
  std::vector<uint8_t> file(size);
  QOX_REQUIRE(cmsSaveProfileToMem(handle, file.data(), &size), "A colour profile can't be written");
  return file;
}

}  // namespace

std::vector<uint8_t> MakeScreenProfileFile() { return WriteAndClose(cmsCreate_sRGBProfile()); }

std::vector<uint8_t> MakeGrayProfileFile() {
  // For lcms2's curve type 4: from 0.04045 up the light is ((x + 0.055) / 1.055)^2.4, below that x
  // / 12.92.
  constexpr cmsFloat64Number kScreenCurve[] = {2.4, 1 / 1.055, 0.055 / 1.055, 1 / 12.92, 0.04045};
  const std::unique_ptr<cmsToneCurve, void (*)(cmsToneCurve*)> curve(
      cmsBuildParametricToneCurve(nullptr, 4, kScreenCurve), cmsFreeToneCurve);
  return WriteAndClose(cmsCreateGrayProfile(cmsD50_xyY(), curve.get()));
}

}  // namespace qox::CMS
