// A profile of a screen says how light its colours are. For each transform to it the engine turns that round: an
// inverse matrix, then inverse curves with thousands of powers. Here they are made once and put into the profile, as
// the stages that lead from XYZ to its colours.
#include "graphics/cms/ScreenProfile.h"

#include <lcms2.h>
#include <lcms2_plugin.h>

#include <cmath>

namespace qox::CMS {
namespace {

// Number 1 means 1 + 32767/32768 in XYZ that is written with 16 bits.
constexpr double kLargestXYZ = 1 + 32767. / 32768;

bool FindMatrixFromXYZ(cmsHPROFILE profile, cmsMAT3& matrix) {
  cmsMAT3 to_xyz;
  int column = 0;
  for (const cmsTagSignature tag : {cmsSigRedColorantTag, cmsSigGreenColorantTag, cmsSigBlueColorantTag}) {
    const auto* const color = static_cast<const cmsCIEXYZ*>(cmsReadTag(profile, tag));
    if (!color) return false;
    to_xyz.v[0].n[column] = color->X;
    to_xyz.v[1].n[column] = color->Y;
    to_xyz.v[2].n[column++] = color->Z;
  }
  if (!_cmsMAT3inverse(&to_xyz, &matrix)) return false;
  for (cmsVEC3& row : matrix.v)
    for (double& number : row.n) number *= kLargestXYZ;
  return true;
}

void AddStagesFromXYZ(cmsHPROFILE profile) {
  cmsMAT3 matrix;
  const auto* const curve = static_cast<const cmsToneCurve*>(cmsReadTag(profile, cmsSigRedTRCTag));  // of all three
  if (!curve || !FindMatrixFromXYZ(profile, matrix)) return;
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
  return std::make_shared<ColorProfile>(profile);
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
