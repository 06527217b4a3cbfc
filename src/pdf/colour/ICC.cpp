/*
 * Converts colours of a space defined by an embedded ICC profile, through a transform of the
 * colour engine or, where there is none, through an alternate space. The constructor settles the
 * component count, the alternate and the ranges, but reads the profile only if the document has a
 * conformance log; otherwise the first demand reads it. Convert and DoConvertRow both start at
 * GetTransform, which gets the profile through GetProfile.
 */
#include "pdf/colour/ICC.h"

#include <cstring>
#include <string_view>

#include "base/core/Exception.h"
#include "io/streams/FilterRW.h"
#include "pdf/colour/NumberArrays.h"
#include "sdf/doc/Document.h"
#include "sdf/read/PDFAComplianceImpl.h"

namespace qox::PDF::Color {
namespace {

constexpr int32_t kUnusableProfile = 232;  // in the log of PDF/A conformance
constexpr int32_t kWrongComponents = 233;

SDF::Obj& ProfileStream(SDF::Obj& object) { return object.IsArray() ? *object.GetAt(1) : object; }

// How many components the colours have that the header of the profile names
int ComponentsOfHeader(const SDF::Obj& stream) {
  QOX_REQUIRE(stream.IsStream(), "ICCBased color profile is malformed");
  const auto data = stream.GetDecodedStream();
  // Forty bytes end just after the signature "acsp" at offset 36; the colour space lies at offset
  // 16, four letters padded with spaces.
  char header[40];
  const size_t size = Filters::FilterReader(*data).Read(reinterpret_cast<unsigned char*>(header), sizeof header);
  QOX_REQUIRE(size == sizeof header && std::memcmp(header + 36, "acsp", 4) == 0, "ICCBased color profile is malformed");
  const std::string_view space(header + 16, 4);
  if (space == "GRAY") return 1;
  if (space == "CMYK" || space == "4CLR") return 4;
  for (const char* three : {"RGB ", "CMY ", "XYZ ", "Lab ", "Luv ", "YCbr", "Yxy ", "HSV ", "HLS ", "3CLR"})
    if (space == three) return 3;
  QOX_FAIL("ICCBased color profile is malformed");
}

// An Alternate that is unfit or raises an error gives way to the device space with as many
// components. There is none for 2, so such a profile needs a usable Alternate.
ColorSpace AlternateOf(const SDF::Obj& stream, int components) {
  try {
    const ColorSpace alternate{stream.FindObj("Alternate")};
    if (alternate && alternate.GetComponentNum() == components && components <= kMostComponents) return alternate;
  } catch (const Common::Exception&) {  // the profile does without
  }
  switch (components) {
    case 1:
      return ColorSpace::CreateDeviceGray();
    case 3:
      return ColorSpace::CreateDeviceRGB();
    case 4:
      return ColorSpace::CreateDeviceCMYK();
    default:
      QOX_FAIL("N in ICC must be 1, 3, or 4");
  }
}

}  // namespace

ICC::ICC(SDF::Obj& object) : ColorSpaceImpl(object), m_stream(ProfileStream(object)) {
  const SDF::Obj* components = m_stream.FindObj("N");
  m_components = components ? ToInt32(components->GetNumber()) : ComponentsOfHeader(m_stream);
  m_alternate = AlternateOf(m_stream, m_components);
  // Names the base class, since the override here would only copy the two vectors onto themselves.
  ColorSpaceImpl::InitComponentRanges(m_low, m_range);
  if (const SDF::Obj* range = m_stream.FindObj("Range")) {
    for (int k = 0; k < std::min(m_components, 4); ++k) {
      m_low[k] = range->GetAt(2 * k)->GetNumber();
      // Holds the width, not the upper end: the pair -128 and 127 becomes low -128 and range 255.
      m_range[k] = range->GetAt(2 * k + 1)->GetNumber() - m_low[k];
    }
  }
  if (SDF::Document* doc = GetDoc(); doc && PDFA::FindLog(doc)) GetProfile();  // for what it finds
}

void ICC::InitColor(ColorPt& color) const {
  if (m_components <= 4) std::fill_n(color.Components(), m_components, 0.0);
}

void ICC::InitComponentRanges(std::vector<double>& low, std::vector<double>& range) const {
  low = m_low;
  range = m_range;
}

CMS::ProfileRef ICC::GetProfile() const {
  std::lock_guard lock(m_lock);
  // The engine is asked for only while no profile is kept, so a read that gave null is tried again
  // at the next call.
  const auto engine = m_profile ? nullptr : Lumosa::GetColorManagementSystem();
  if (engine && m_stream.IsStream()) {
    m_profile = ReadProfile(*engine);
    m_is_lab = m_profile && m_profile->GetColorSpace() == CMS::ColorProfile::e_lab;
  }
  return m_profile;
}

bool ICC::IsSupported(const CMS::ColorProfile& profile) {
  return profile.GetColorSpace() <= CMS::ColorProfile::e_lab &&
         profile.GetProfileClass() <= CMS::ColorProfile::e_color_space;
}

CMS::ProfileRef ICC::ReadProfile(const CMS::CMSBase& engine) const {
  CMS::ProfileRef profile = engine.CreateProfile(m_stream.GetDecodedStream());
  // Dropped before the checks below, so an unsupported profile is logged like one that can't be
  // read. The other findings are only logged, and the profile is still returned.
  if (profile && !IsSupported(*profile)) profile = nullptr;
  SDF::Document* doc = GetDoc();
  if (PDFA::PDFAComplianceImpl* log = PDFA::FindLog(doc, 11)) {
    if (!profile || (log->level <= 2 && profile->GetMajorVersion() > 2)) log->AddError(kUnusableProfile, GetSDFObj());
    if (profile && profile->GetComponentNum() != m_components) log->AddError(kWrongComponents, GetSDFObj());
  }
  return profile;
}

const CMS::ColorTransform* ICC::GetTransform(Target to) const {
  return m_transforms.Get(to, [this](const CMS::CMSBase&) {
    CMS::ProfileRef profile = GetProfile();
    // With N 3 and a profile of four components, the engine would take the wrong numbers for a
    // colour, so the profile is withheld here, though GetProfile still returns it.
    return profile && profile->GetComponentNum() == m_components ? profile : nullptr;
  });
}

void ICC::Convert(Target to, const double* in, double* out) const {
  const CMS::ColorTransform* transform = GetTransform(to);
  if (!transform) {
    m_alternate.GetImpl().Convert(to, in, out);
  } else if (m_is_lab) {
    // The transform takes fractions from 0 to 1: (50, -128, 127) becomes (0.5, 0, 1).
    const double scaled[3] = {in[0] / 100, (in[1] + 128) / 255, (in[2] + 128) / 255};
    transform->Transform(scaled, out);
  } else {
    transform->Transform(in, out);
  }
}

void ICC::DoConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const {
  // Both branches pass a count of components, not of pixels: 10 pixels with N 3 give 30.
  if (const CMS::ColorTransform* transform = GetTransform(to))
    transform->TransformBytes(in, pixels * m_components, out);
  else
    m_alternate.GetImpl().ConvertRow(to, in, pixels * m_components, out);
}

}  // namespace qox::PDF::Color
