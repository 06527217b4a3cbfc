#pragma once

#include <lcms2.h>
#include <lcms2_plugin.h>

namespace qox::CMS {

// From the light of red, green and blue to XYZ; false for a profile without such a matrix.
inline bool ReadMatrix(cmsHPROFILE profile, cmsMAT3& matrix) {
  int column = 0;
  for (const cmsTagSignature tag : {cmsSigRedColorantTag, cmsSigGreenColorantTag, cmsSigBlueColorantTag}) {
    const auto* const color = static_cast<const cmsCIEXYZ*>(cmsReadTag(profile, tag));
    if (!color) return false;
    matrix.v[0].n[column] = color->X;
    matrix.v[1].n[column] = color->Y;
    matrix.v[2].n[column++] = color->Z;
  }
  return true;
}

}  // namespace qox::CMS
