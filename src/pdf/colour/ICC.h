// Colours with a profile that the document brings. When the engine can't use it, the alternate space converts.
#pragma once

#include <mutex>

#include "pdf/colour/ColorSpaceImpl.h"
#include "pdf/colour/ProfileTransforms.h"

namespace qox::PDF::Color {

class ICC final : public ColorSpaceImpl {
public:
  explicit ICC(SDF::Obj& object);  // an array with the profile's stream, or that stream
  ColorSpace::Type GetType() const override { return ColorSpace::e_icc; }
  int GetComponentNum() const override { return m_components; }
  void InitColor(ColorPt& color) const override;
  void InitComponentRanges(std::vector<double>& low, std::vector<double>& range) const override;
  void Convert(Target to, const double* in, double* out) const override;
  ColorSpace GetAlternateColorSpace() const override { return m_alternate; }

  static bool IsSupported(const CMS::ColorProfile& profile);
  CMS::ProfileRef GetProfile() const;  // null when it can't be used

protected:
  void DoConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const override;

private:
  const CMS::ColorTransform* GetTransform(Target to) const;
  CMS::ProfileRef ReadProfile(const CMS::CMSBase& engine) const;

  SDF::Obj& m_stream;
  int m_components;
  ColorSpace m_alternate;
  std::vector<double> m_low, m_range;

  mutable std::mutex m_lock;  // of the profile
  mutable CMS::ProfileRef m_profile;
  mutable bool m_is_lab = false;  // settled before the first transform is there
  ProfileTransforms m_transforms;
};

}  // namespace qox::PDF::Color
