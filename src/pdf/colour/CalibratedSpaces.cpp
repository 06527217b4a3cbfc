/*
 * Turns the colours of the three CIE-based spaces into device grey, RGB or CMYK. The constructors
 * read the white point and the optional entries from the dictionary at index 1 of the array and
 * prepare tables, so that converting needs no dictionary. A colour goes to XYZ, through
 * WhitePoint::ToRGB to RGB scaled to the white, and through FromRGB to the target. CalRGB leaves
 * this path for grey, and for CMYK when there is a device transform; Lab prefers an engine
 * transform for its own white point and takes this path without one.
 */
#include "pdf/colour/CalibratedSpaces.h"

#include <cmath>

#include "graphics/cms/ColorManagement.h"
#include "pdf/colour/NumberArrays.h"

namespace qox::PDF::Color {
namespace {

constexpr double kFromXYZ[3][3] = {
    {3.240449, -1.537136, -0.498531}, {-0.969265, 1.876011, 0.041556}, {0.055643, -0.204026, 1.057229}};

Triple LinearRGB(const Triple& xyz) noexcept {
  Triple rgb;
  for (int k = 0; k < 3; ++k) rgb[k] = kFromXYZ[k][0] * xyz[0] + kFromXYZ[k][1] * xyz[1] + kFromXYZ[k][2] * xyz[2];
  return rgb;
}

template <size_t size>
std::array<double, size> ReadNumbers(const SDF::Obj& dict, SDF::Key key, const std::array<double, size>& missing) {
  // The default stands in for a missing key as a whole, not for single entries.
  const SDF::Obj* array = dict.FindObj(key);
  if (!array) return missing;
  std::array<double, size> numbers;
  for (size_t i = 0; i < size; ++i) numbers[i] = array->GetAt(i)->GetNumber();
  return numbers;
}

}  // namespace

WhitePoint::WhitePoint(const SDF::Obj& dict) {
  const SDF::Obj& array = *dict.Get("WhitePoint").Value();
  for (int i = 0; i < 3; ++i) m_xyz[i] = array.GetAt(i)->GetNumber();
  // The linear RGB of the white itself, inverted below: a white of (1, 1, 1) has red 1.204782 and
  // so the scale 0.83, with which ToRGB brings it back to 1.
  m_scale = LinearRGB(m_xyz);
  for (double& scale : m_scale) scale = 1 / scale;
}

void WhitePoint::ToRGB(const Triple& xyz, double* rgb) const noexcept {
  const Triple linear = LinearRGB(xyz);
  // Clamped first, as XYZ outside the RGB gamut gives negative components, whose root is NaN. The
  // root acts as a gamma of 2: 0.25 becomes 0.5.
  for (int k = 0; k < 3; ++k) rgb[k] = std::sqrt(Clamp(m_scale[k] * linear[k]));
}

CalGray::CalGray(SDF::Obj& array) : ColorSpaceImpl(array), m_white(*array.GetAt(1)) {
  const SDF::Obj* gamma = array.GetAt(1)->FindObj("Gamma");
  m_gamma = gamma ? gamma->GetNumber() : 1;
}

void CalGray::Convert(Target to, const double* in, double* out) const {
  // A grey is the white point dimmed, so the scaled components come out equal: 0.5 with a gamma of
  // 2 is the level 0.25, and 0.5 again after the root in ToRGB.
  const double level = std::pow(Clamp(*in), m_gamma);
  double rgb[3];
  m_white.ToRGB({level * m_white[0], level * m_white[1], level * m_white[2]}, rgb);
  FromRGB(to, rgb, out);
}

CalRGB::CalRGB(SDF::Obj& array) : ColorSpaceImpl(array), m_white(*array.GetAt(1)) {
  const SDF::Obj& dict = *array.GetAt(1);
  m_matrix = ReadNumbers<9>(dict, "Matrix", {1, 0, 0, 0, 1, 0, 0, 0, 1});
  const Triple gamma = ReadNumbers<3>(dict, "Gamma", {1, 1, 1});
  for (int k = 0; k < 3; ++k) {
    // Entry i stands for the component i / 256: with a gamma of 2, entry 128 is 0.25.
    for (int i = 0; i < 256; ++i) m_curves[k][i] = std::pow(i / 256.0, gamma[k]);
  }
}

Triple CalRGB::ToXYZ(const double* color) const noexcept {
  Triple abc;
  // 1.0 * 256 would be one past the end; the limit makes it entry 255.
  for (int k = 0; k < 3; ++k) abc[k] = m_curves[k][static_cast<int>(std::min(Clamp(color[k]) * 256, 255.0))];
  Triple xyz;
  // The matrix holds the XYZ of the first component, then of the second and third, hence the step
  // of 3.
  for (int k = 0; k < 3; ++k) xyz[k] = abc[0] * m_matrix[k] + abc[1] * m_matrix[k + 3] + abc[2] * m_matrix[k + 6];
  return xyz;
}

void CalRGB::Convert(Target to, const double* in, double* out) const {
  if (to == e_gray) {
    out[0] = Clamp(Luminance(in));
    return;
  }
  const Triple xyz = ToXYZ(in);
  const auto* transform = to == e_cmyk ? Lumosa::GetDeviceTransform(CMS::e_xyz_to_cmyk) : nullptr;
  if (transform) {
    // The profile's unit is 2; its white is that of D50.
    constexpr double kMost[3] = {0.481, 1.0, 0.41245};
    double scaled[3];
    // White divides to 1 on all axes, is halved to 0.5, and ends as 0.481, 0.5 and 0.41245.
    for (int k = 0; k < 3; ++k) scaled[k] = std::min(kMost[k], xyz[k] / m_white[k] * 0.5);
    transform->Transform(scaled, out);
  } else {
    double rgb[3];
    m_white.ToRGB(xyz, rgb);
    FromRGB(to, rgb, out);
  }
}

void CalRGB::DoConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const {
  ConvertPixels(to, in, pixels, out, to != e_gray);
}

Lab::Lab(SDF::Obj& array) : ColorSpaceImpl(array), m_white(*array.GetAt(1)) {
  m_range = ReadNumbers<4>(*array.GetAt(1), "Range", {-100, 100, -100, 100});
  for (int k = 0; k < 2; ++k) {
    // With the range -100 to 100, byte 0 gets the code 28 and byte 255 the code 228. Clamping
    // keeps wider ranges within a byte.
    const double low = m_range[2 * k], range = m_range[2 * k + 1] - low;
    for (int i = 0; i < 256; ++i)
      m_codes[k][i] = static_cast<uint8_t>(std::lround(Clamp((i * range / 255 + low + 128) / 255) * 255));
  }
}

void Lab::InitComponentRanges(std::vector<double>& low, std::vector<double>& range) const {
  low = {0, m_range[0], m_range[2]};
  range = {100, m_range[1] - m_range[0], m_range[3] - m_range[2]};
}

const CMS::ColorTransform* Lab::GetTransform(Target to) const {
  return m_transforms.Get(
      to, [this](const CMS::CMSBase& engine) { return engine.CreateLabProfile(m_white[0], m_white[1], m_white[2]); });
}

Triple Lab::ToXYZ(const double* lab) const noexcept {
  const auto curve = [](double t) { return t >= 6.0 / 29 ? t * t * t : (t - 4.0 / 29) * (108.0 / 841); };
  const double a = std::min(m_range[1], std::max(m_range[0], lab[1]));
  const double b = std::min(m_range[3], std::max(m_range[2], lab[2]));
  // An L* of 100 gives 1, thus the white; 0 gives 4/29, which the straight part of the curve turns
  // into 0.
  const double y = (std::min(100.0, std::max(0.0, lab[0])) + 16) / 116;
  return {curve(y + a / 500) * m_white[0], curve(y) * m_white[1], curve(y - b / 200) * m_white[2]};
}

void Lab::Convert(Target to, const double* in, double* out) const {
  if (const CMS::ColorTransform* transform = GetTransform(to)) {
    // The offset of 128 is that of m_codes, here as a fraction: an a of 0 becomes 128/255.
    const double scaled[3] = {in[0] / 100, (in[1] + 128) / 255, (in[2] + 128) / 255};
    transform->Transform(scaled, out);
  } else {
    double rgb[3];
    m_white.ToRGB(ToXYZ(in), rgb);
    FromRGB(to, rgb, out);
  }
}

void Lab::DoConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const {
  const CMS::ColorTransform* transform = GetTransform(to);
  constexpr size_t kChunk = 256;
  uint8_t lab[3 * kChunk];
  // In place, ConvertRow has already copied the input if 4 bytes a pixel go out, so a chunk's
  // output doesn't reach input still to be read.
  for (; pixels > 0; pixels -= std::min(pixels, kChunk)) {
    const size_t count = std::min(pixels, kChunk);
    if (transform) {
      for (size_t i = 0; i < 3 * count; i += 3) {
        lab[i] = in[i];
        lab[i + 1] = m_codes[0][in[i + 1]];
        lab[i + 2] = m_codes[1][in[i + 2]];
      }
      transform->TransformBytes(lab, 3 * count, out);
    } else {
      for (size_t i = 0; i < count; ++i) {
        const uint8_t* pixel = in + 3 * i;
        // Room for four, as Convert writes CMYK over the Lab values. The factor is 100 / 255.
        double color[4] = {pixel[0] * 0.39215686274509, pixel[1] * (m_range[1] - m_range[0]) / 255 + m_range[0],
                           pixel[2] * (m_range[3] - m_range[2]) / 255 + m_range[2]};
        Convert(to, color, color);
        for (int k = 0; k < to; ++k) out[i * to + k] = ToByte(color[k]);
      }
    }
    in += 3 * count;
    out += to * count;
  }
}

}  // namespace qox::PDF::Color
