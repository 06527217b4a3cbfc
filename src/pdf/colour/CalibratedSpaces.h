// CalGray, CalRGB and Lab: colours described by the CIE's XYZ values, without a profile.
#pragma once

#include <array>

#include "pdf/colour/ColorSpaceImpl.h"
#include "pdf/colour/ProfileTransforms.h"

namespace qox::PDF::Color {

using Triple = std::array<double, 3>;

// The way from XYZ to RGB, where the white point becomes white.
class WhitePoint {
public:
  // Takes the dictionary of the space, not its array. WhitePoint has no default here, unlike
  // Gamma, Matrix and Range.
  explicit WhitePoint(const SDF::Obj& dict);
  double operator[](int i) const noexcept { return m_xyz[i]; }
  // Writes three components from 0 to 1, already gamma-encoded; `xyz` is on the scale of the white
  // point.
  void ToRGB(const Triple& xyz, double* rgb) const noexcept;

private:
  Triple m_xyz;
  // For each RGB component, 1 / its linear value at the white point; made from m_xyz, so that has
  // to be set first.
  Triple m_scale;
};

class CalGray final : public ColorSpaceImpl {
public:
  explicit CalGray(SDF::Obj& array);
  ColorSpace::Type GetType() const override { return ColorSpace::e_cal_gray; }
  int GetComponentNum() const override { return 1; }
  void InitColor(ColorPt& color) const override { color[0] = 0; }
  void Convert(Target to, const double* in, double* out) const override;

private:
  WhitePoint m_white;
  // 1 when the dictionary has no Gamma, which leaves the component linear.
  double m_gamma;
};

class CalRGB final : public ColorSpaceImpl {
public:
  explicit CalRGB(SDF::Obj& array);
  ColorSpace::Type GetType() const override { return ColorSpace::e_cal_rgb; }
  int GetComponentNum() const override { return 3; }
  void InitColor(ColorPt& color) const override { color[0] = color[1] = color[2] = 0; }
  void Convert(Target to, const double* in, double* out) const override;

protected:
  // Rounds RGB and CMYK to the nearest byte, but leaves grey to ToByte.
  void DoConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const override;

private:
  Triple ToXYZ(const double* color) const noexcept;

  WhitePoint m_white;
  // Three XYZ triples, one for each component; the identity when Matrix is missing.
  std::array<double, 9> m_matrix;
  // One gamma curve for each component, sampled at i / 256, which saves a pow for each pixel.
  std::array<std::array<double, 256>, 3> m_curves;
};

class Lab final : public ColorSpaceImpl {
public:
  explicit Lab(SDF::Obj& array);
  ColorSpace::Type GetType() const override { return ColorSpace::e_lab; }
  int GetComponentNum() const override { return 3; }
  void InitColor(ColorPt& color) const override { color[0] = color[1] = color[2] = 0; }
  void InitComponentRanges(std::vector<double>& low, std::vector<double>& range) const override;
  void Convert(Target to, const double* in, double* out) const override;

protected:
  void DoConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const override;

private:
  // May be null; both callers then compute through ToXYZ.
  const CMS::ColorTransform* GetTransform(Target to) const;
  // Limits L* to 0 to 100, and a and b to m_range, before computing.
  Triple ToXYZ(const double* lab) const noexcept;

  WhitePoint m_white;
  std::array<double, 4> m_range;                    // of a, then of b
  std::array<std::array<uint8_t, 256>, 2> m_codes;  // what the bytes of a and b are to the engine
  ProfileTransforms m_transforms;
};

}  // namespace qox::PDF::Color
