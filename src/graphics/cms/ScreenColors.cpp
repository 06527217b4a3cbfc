// The way is that of the colour engine, number for number: curves lead from levels to light, a matrix from the light of
// one device to that of the other, and a curve back to levels. Light is counted in 1/16384 on it. The engine would take
// as long for its tables as for a million pixels.
#include "graphics/cms/ScreenColors.h"

#include <cmath>

#include "graphics/cms/ProfileMatrix.h"
#include "graphics/cms/ScreenProfile.h"

namespace qox::CMS {
namespace {

constexpr int kShift = 14, kFull = 1 << kShift;

int32_t ToFixed(double v) { return static_cast<int32_t>(std::floor(v * kFull + 0.5)); }

// The level of sRGB for each amount of light
const std::array<uint8_t, kFull + 1>& GetLevels() {
  static const auto levels = [] {
    std::array<uint8_t, kFull + 1> all;
    auto next = all.begin();
    for (int level = 0; level < 256; ++level) {
      const double end = std::ceil(kFull * LightOfScreen((level + 0.5) / 255));
      const auto last = level == 255 ? all.end() : all.begin() + static_cast<ptrdiff_t>(end);
      std::fill(next, last, static_cast<uint8_t>(level));
      next = last;
    }
    return all;
  }();
  return levels;
}

// False for a matrix that changes nothing: the engine has a shorter way then. And for one whose sums could leave 32
// bits.
bool IsUseful(const cmsMAT3& matrix) {
  bool is_identity = true;
  for (int i = 0; i < 3; ++i) {
    double sum = 0;
    for (int k = 0; k < 3; ++k) {
      const double number = matrix.v[i].n[k];
      if (!(std::abs(number - (i == k)) < 1 / 65535.)) is_identity = false;
      sum += std::abs(number);
    }
    if (!(sum < 7)) return false;
  }
  return !is_identity;
}

}  // namespace

std::unique_ptr<const ScreenColors> ScreenColors::Make(const ColorProfile& from, const ColorProfile& screen) {
  const cmsHPROFILE profile = from.GetHandle();
  cmsMAT3 to_xyz, screen_to_xyz, from_xyz, matrix;
  if (from.GetColorSpace() != ColorProfile::e_rgb || !cmsIsMatrixShaper(profile) || !ReadMatrix(profile, to_xyz) ||
      !ReadMatrix(screen.GetHandle(), screen_to_xyz) || !_cmsMAT3inverse(&screen_to_xyz, &from_xyz)) {
    return nullptr;
  }
  _cmsMAT3per(&matrix, &from_xyz, &to_xyz);
  if (!IsUseful(matrix)) return nullptr;

  std::unique_ptr<ScreenColors> colors(new ScreenColors);
  constexpr cmsTagSignature kCurves[] = {cmsSigRedTRCTag, cmsSigGreenTRCTag, cmsSigBlueTRCTag};
  for (size_t k = 0; k < 3; ++k) {
    const auto* const curve = static_cast<const cmsToneCurve*>(cmsReadTag(profile, kCurves[k]));
    if (!curve) return nullptr;
    for (size_t i = 0; i < 256; ++i) {
      const int32_t light = ToFixed(cmsEvalToneCurveFloat(curve, static_cast<float>(static_cast<double>(i) / 255)));
      const bool is_end = i == 0 || i == 255;  // black that isn't black would be compensated
      if (light < 0 || light > kFull || (is_end && light != (i ? kFull : 0))) return nullptr;
      for (int to = 0; to < 3; ++to) colors->m_light[k][i][to] = light * ToFixed(matrix.v[to].n[k]);
    }
  }
  return colors;
}

void ScreenColors::Convert(const uint8_t* in, size_t pixels, uint8_t* out) const noexcept {
  const uint8_t* const levels = GetLevels().data();
  for (const uint8_t* const end = in + 3 * pixels; in != end; in += 3, out += 3) {
    Light light = (m_light[0][in[0]] + m_light[1][in[1]] + m_light[2][in[2]] + kFull / 2) >> kShift;
    light = light < 0 ? Light{} : light;
    light = light > kFull ? Light{} + kFull : light;
    for (int k = 0; k < 3; ++k) out[k] = levels[light[k]];
  }
}

}  // namespace qox::CMS
