// A profile of a screen says how light its colours are. For each transform to it the engine turns that round: an
// inverse matrix, then inverse curves with thousands of powers. Here they are made once and put into the profile, as
// the stages that lead from XYZ to its colours.
#include "graphics/cms/ScreenProfile.h"

#include <cmath>

#include "graphics/cms/ProfileMatrix.h"

namespace qox::CMS {
namespace {

// Number 1 means 1 + 32767/32768 in XYZ that is written with 16 bits.
constexpr double kLargestXYZ = 1 + 32767. / 32768;

void AddStagesFromXYZ(cmsHPROFILE profile) {
  cmsMAT3 to_xyz, matrix;
  const auto* const curve = static_cast<const cmsToneCurve*>(cmsReadTag(profile, cmsSigRedTRCTag));  // of all three
  if (!curve || !ReadMatrix(profile, to_xyz) || !_cmsMAT3inverse(&to_xyz, &matrix)) return;
  for (cmsVEC3& row : matrix.v)
    for (double& number : row.n) number *= kLargestXYZ;
  cmsToneCurve* const inverse = cmsReverseToneCurve(curve);
  cmsToneCurve* const curves[] = {inverse, inverse, inverse};
  cmsPipeline* const stages = cmsPipelineAlloc(nullptr, 3, 3);
  if (inverse && stages &&
      cmsPipelineInsertStage(stages, cmsAT_END, cmsStageAllocMatrix(nullptr, 3, 3, matrix.v[0].n, nullptr)) &&
      cmsPipelineInsertStage(stages, cmsAT_END, cmsStageAllocToneCurves(nullptr, 3, curves))) {
    cmsWriteTag(profile, cmsSigBToA0Tag, stages);
  }
  cmsPipelineFree(stages);
  cmsFreeToneCurve(inverse);
}

}  // namespace

ProfileRef MakeScreenProfile() {
  const cmsHPROFILE profile = cmsCreate_sRGBProfile();
  if (!profile) return nullptr;
  AddStagesFromXYZ(profile);
  return std::make_shared<ColorProfile>(profile, true);
}

double LightOfScreen(double level) noexcept {
  return level <= 0.04045 ? level / 12.92 : std::pow((level + 0.055) / 1.055, 2.4);
}

const std::array<uint8_t, 256>& GetScreenGrays() {
  static const auto levels = [] {
    std::array<uint8_t, 256> all;
    for (int i = 0; i < 256; ++i) {
      const double light = std::pow(i / 255., 2.2);
      const double level = light <= 0.0031308 ? 12.92 * light : 1.055 * std::pow(light, 1 / 2.4) - 0.055;
      all[static_cast<size_t>(i)] = static_cast<uint8_t>(255 * level + 0.5);
    }
    return all;
  }();
  return levels;
}

}  // namespace qox::CMS
