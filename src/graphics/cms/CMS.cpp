/*
 * Opens colour profiles with Little CMS and converts colours between them, singly or in runs of
 * pixels. The engine looks among the profiles and transforms made last before it makes new ones,
 * and builds its device profiles when they are first asked for. A transform holds both its
 * profiles, so it still works after the engine has changed to others. Single colours go through an
 * exact transform with a small cache in front, while runs use tables or a grid.
 */
#include "graphics/cms/CMS.h"

#include <lcms2.h>

#include <algorithm>
#include <cstring>
#include <utility>

#include "base/core/BuiltinData.h"
#include "base/values/Sha2.h"
#include "graphics/cms/InkGrid.h"
#include "graphics/cms/ScreenColors.h"
#include "graphics/cms/ScreenProfile.h"
#include "io/streams/ReadAllBytes.h"

namespace qox::CMS {
namespace {

// From XYZ to the form that Little CMS takes for white points. The white 0.9642, 1, 0.8249 has the
// sum 2.7891 and gives x = 0.3457, y = 0.3585 with a luminance of 1.
cmsCIExyY Chromaticity(double x, double y, double z) {
  const double sum = x + y + z;
  return {x / sum, y / sum, y};
}

// The profile closes the handle when its last owner goes. A null handle, which Little CMS returns
// on failure, becomes a null reference.
ProfileRef TakeProfile(cmsHPROFILE handle) { return handle ? std::make_shared<ColorProfile>(handle) : nullptr; }

// Both channels of a profile's colours, as bytes without padding.
cmsUInt32Number ByteFormat(const ColorProfile& profile) {
  // The format needs Little CMS's own number for the colour space, not the signature in the
  // profile. RGB becomes three channels of one byte, so a pixel has as many bytes as components.
  const int space = _cmsLCMScolorSpace(cmsGetColorSpace(profile.GetHandle()));
  return COLORSPACE_SH(space) | CHANNELS_SH(profile.GetComponentNum()) | BYTES_SH(1);
}

cmsHTRANSFORM MakeTransform(const ColorProfile& from, const ColorProfile& to, uint32_t intent, uint32_t flags) {
  return cmsCreateTransform(from.GetHandle(), ByteFormat(from), to.GetHandle(), ByteFormat(to), intent, flags);
}

enum class End { Gray, RGB, CMYK, XYZ };
// The rows follow the order of DeviceTransform, whose values are the index here. A change to one
// needs the same change to the other.
constexpr End kEnds[kNumDeviceTransforms][2] = {{End::RGB, End::CMYK},  {End::CMYK, End::RGB}, {End::Gray, End::RGB},
                                                {End::Gray, End::CMYK}, {End::XYZ, End::RGB},  {End::XYZ, End::CMYK}};

constexpr int kKnownBits = 13;

// The product wraps at 32 bits and its top 13 bits are the place, from 0 to 8191. Color 0 goes to
// place 0 and color 1 to place 5062.
size_t GetPlace(uint32_t color) { return color * 2654435769u >> (32 - kKnownBits); }

// A place without a colour holds black, which must not be found: that of black begins with another colour.
std::unique_ptr<std::atomic<uint64_t>[]> MakeKnownColors(int inputs, int outputs) {
  // One entry packs the color and its result into 32 bits each, so neither may have more than four
  // bytes.
  if (inputs > 4 || outputs > 4) return nullptr;
  auto known = std::make_unique<std::atomic<uint64_t>[]>(size_t{1} << kKnownBits);
  // Entries start as zero, which reads as "color 0 gives 0". Color 0 is looked up at place 0
  // alone, so that place starts with color 1 instead. Color 1 itself belongs to place 5062 and
  // never meets this entry.
  known[GetPlace(0)] = uint64_t{1} << 32;
  return known;
}

}  // namespace

ColorProfile::~ColorProfile() { cmsCloseProfile(m_handle); }

int ColorProfile::GetComponentNum() const { return static_cast<int>(cmsChannelsOf(cmsGetColorSpace(m_handle))); }

// The major version is the top byte of the encoded number: 0x04300000 gives 4.
int ColorProfile::GetMajorVersion() const { return static_cast<int>(cmsGetEncodedICCversion(m_handle) >> 24); }

ColorProfile::Class ColorProfile::GetProfileClass() const {
  switch (cmsGetDeviceClass(m_handle)) {
    case cmsSigInputClass:
      return e_input;
    case cmsSigDisplayClass:
      return e_display;
    case cmsSigOutputClass:
      return e_output;
    case cmsSigColorSpaceClass:
      return e_color_space;
    case cmsSigLinkClass:
      return e_link;
    case cmsSigAbstractClass:
      return e_abstract;
    case cmsSigNamedColorClass:
      return e_named_color;
    default:
      return e_other_class;
  }
}

ColorProfile::Space ColorProfile::GetColorSpace() const {
  switch (cmsGetColorSpace(m_handle)) {
    case cmsSigGrayData:
      return e_gray;
    case cmsSigRgbData:
      return e_rgb;
    case cmsSigCmykData:
      return e_cmyk;
    case cmsSigLabData:
      return e_lab;
    default:
      return e_other_space;
  }
}

// The component counts are taken from the members, since the parameters have been moved from by
// then. This relies on m_from and m_to being declared before the counts, and the counts before
// m_known.
ColorTransform::ColorTransform(void* handle, ProfileRef from, ProfileRef to, uint32_t intent,
                               const uint16_t* ink_grid) noexcept
    : m_exact(handle),
      m_from(std::move(from)),
      m_to(std::move(to)),
      m_intent(intent),
      m_ink_grid(ink_grid),
      m_inputs(m_from->GetComponentNum()),
      m_outputs(m_to->GetComponentNum()),
      m_known(MakeKnownColors(m_inputs, m_outputs)) {}

// Only the address of the table is kept, so the table must outlive the transform. There is no
// handle here; both ways of converting test m_grays before they would use one.
ColorTransform::ColorTransform(const std::array<uint8_t, 256>& grays) noexcept
    : m_grays(grays.data()), m_inputs(1), m_outputs(3) {}

ColorTransform::~ColorTransform() {
  if (m_exact) cmsDeleteTransform(m_exact);
  if (m_grid) cmsDeleteTransform(m_grid);
}

// Pages use few colours, but ask for them again and again.
void ColorTransform::ConvertExactly(const uint8_t* in, uint8_t* out) const {
  if (!m_known) return cmsDoTransform(m_exact, in, out, 1);
  // Starting from zero keeps the bytes beyond the last component at zero, so that equal colors
  // give equal keys.
  uint32_t color = 0, result = 0;
  std::memcpy(&color, in, m_inputs);
  std::atomic<uint64_t>& place = m_known[GetPlace(color)];
  // Relaxed order is enough because color and result share one atomic word: a thread sees both
  // from the same store or neither. Two colors with the same place just replace each other.
  const uint64_t known = place.load(std::memory_order_relaxed);
  if (known >> 32 == color) {
    result = static_cast<uint32_t>(known);
  } else {
    cmsDoTransform(m_exact, in, &result, 1);
    place.store(uint64_t{color} << 32 | result, std::memory_order_relaxed);
  }
  std::memcpy(out, &result, m_outputs);
}

void ColorTransform::Transform(const double* in, double* out) const {
  uint8_t from[cmsMAXCHANNELS], to[cmsMAXCHANNELS];
  // The fraction is cut off, not rounded: 0.5 becomes 127 and would come back as 127/255, about
  // 0.498. All of the input is read before any output is written, so the arrays may be the same.
  for (int i = 0; i < m_inputs; ++i) from[i] = static_cast<uint8_t>(std::clamp(in[i], 0.0, 1.0) * 255);
  m_grays ? void(std::memset(to, m_grays[from[0]], 3)) : ConvertExactly(from, to);
  for (int i = 0; i < m_outputs; ++i) out[i] = to[i] / 255.0;
}

void ColorTransform::TransformBytes(const uint8_t* in, size_t size, uint8_t* out) const {
  if (m_ink_grid) return ConvertInks(m_ink_grid, in, size / 4, out);
  if (m_grays) {
    // Goes from the end to the start so that a run can grow to three times its size in its own
    // buffer: byte i is read before anything is written at or below it.
    for (size_t i = size; i-- > 0;) std::memset(out + 3 * i, m_grays[in[i]], 3);
    return;
  }
  // The first run chooses the way for all later ones, and threads that come meanwhile wait. Screen
  // tables are tried first if the target is the screen profile, then an ink grid, then a Little
  // CMS transform that may be optimized, as the flags are 0.
  std::call_once(m_is_prepared, [this] {
    if (m_to->IsScreen()) m_screen_colors = ScreenColors::Make(*m_from, *m_to);
    if (!m_screen_colors) m_ink_colors = InkGrid::Make(*m_from, *m_to, m_intent);
    if (!m_screen_colors && !m_ink_colors) m_grid = MakeTransform(*m_from, *m_to, m_intent, 0);
  });
  if (m_screen_colors) return m_screen_colors->Convert(in, size / 3, out);
  if (m_ink_colors) return m_ink_colors->Convert(in, size / 4, out);
  // If the optimized transform could not be made, the exact one does the work. The division drops
  // an incomplete pixel at the end.
  cmsDoTransform(m_grid ? m_grid : m_exact, in, out, static_cast<cmsUInt32Number>(size / m_inputs));
}

ProfileRef CMSBase::CreateProfile(std::unique_ptr<Filters::Filter> data) const {
  constexpr size_t kMostBytes = 64 << 20;
  const std::vector<unsigned char> bytes = Filters::ReadAll(*data, kMostBytes);
  return CreateProfile(bytes.data(), bytes.size());
}

ProfileRef CMSBase::CreateProfile(const void* data, size_t size) const {
  // Little CMS takes the size as 32 bits, so a larger one would be cut short by the cast.
  if (size == 0 || size > UINT32_MAX) return nullptr;
  Sha256Context context;
  Digest digest;
  Sha256Init(&context);
  Sha256Update(&context, static_cast<const uint8_t*>(data), size);
  Sha256Final(&context, digest.data());
  // Equal bytes give the same profile object while it is remembered. That matters for transforms
  // too, which are found by the addresses of their profiles.
  if (ProfileRef known = m_last_profiles.Find(digest)) return known;
  // Little CMS copies the block that it opens, so the caller's bytes may go after this call, as
  // those of the other overload do.
  ProfileRef profile = TakeProfile(cmsOpenProfileFromMem(data, static_cast<cmsUInt32Number>(size)));
  if (profile) m_last_profiles.Put(digest, profile);
  return profile;
}

ProfileRef CMSBase::CreateLabProfile(double white_x, double white_y, double white_z) const {
  if (m_type != e_lcms) return nullptr;
  const cmsCIExyY white = Chromaticity(white_x, white_y, white_z);
  return TakeProfile(cmsCreateLab2Profile(&white));
}

TransformRef CMSBase::CreateTransform(const ProfileRef& from, const ProfileRef& to, const uint16_t* ink_grid) const {
  if (!from || !to) return nullptr;
  // Addresses can serve as a key because a transform owns both profiles: while it lives, no other
  // profile can have the same address.
  const Way way(from.get(), to.get(), ink_grid);
  if (TransformRef known = m_last_transforms.Find(way)) return known;
  const cmsUInt32Number intent = m_type == e_lcms ? INTENT_PERCEPTUAL : INTENT_RELATIVE_COLORIMETRIC;
  // Without optimization Little CMS computes each color through the full pipeline instead of
  // interpolating in a precalculated table.
  cmsHTRANSFORM exact = MakeTransform(*from, *to, intent, cmsFLAGS_NOOPTIMIZE);
  if (!exact) return nullptr;
  TransformRef transform = std::make_shared<ColorTransform>(exact, from, to, intent, ink_grid);
  m_last_transforms.Put(way, transform);
  return transform;
}

ProfileRef CMSBase::GetGrayProfile() {
  std::lock_guard lock(m_profile_lock);
  if (!m_gray && m_type == e_lcms) {
    const cmsCIExyY white = Chromaticity(0.9642, 1.0, 0.8249);
    const double gamma = 2.2;
    // Type 1 is a plain power curve: a gray of 0.5 has a luminance of about 0.218. The profile
    // gets a copy of the curve, which is therefore freed here.
    cmsToneCurve* curve = cmsBuildParametricToneCurve(nullptr, 1, &gamma);
    m_gray = TakeProfile(cmsCreateGrayProfile(&white, curve));
    cmsFreeToneCurve(curve);
  }
  return m_gray;
}

ProfileRef CMSBase::GetXYZProfile() {
  std::lock_guard lock(m_profile_lock);
  if (!m_xyz && m_type == e_lcms) m_xyz = TakeProfile(cmsCreateXYZProfile());
  return m_xyz;
}

ProfileRef CMSBase::GetRGBProfile() {
  std::lock_guard lock(m_profile_lock);
  if (!m_rgb) m_rgb = MakeScreenProfile();
  return m_rgb;
}

ProfileRef CMSBase::GetCMYKProfile() {
  std::lock_guard lock(m_profile_lock);
  // Called with the profile lock held, which works because CreateProfile does not take that lock.
  if (!m_cmyk) m_cmyk = CreateProfile(BuiltinCMYKProfile().data(), BuiltinCMYKProfile().size());
  return m_cmyk;
}

void CMSBase::SetRGBProfile(ProfileRef profile) { ReplaceProfile(m_rgb, std::move(profile)); }

void CMSBase::SetCMYKProfile(ProfileRef profile) { ReplaceProfile(m_cmyk, std::move(profile)); }

// Whoever still holds a transform converts with the old profile.
void CMSBase::ReplaceProfile(ProfileRef& place, ProfileRef profile) {
  // GetDeviceTransform holds the transform lock while the getters take the profile lock, so the
  // opposite order here could end in a deadlock. Holding the first lock throughout also keeps a
  // transform with the old profile from being stored after the array is cleared.
  std::lock_guard transform_lock(m_transform_lock);
  std::lock_guard profile_lock(m_profile_lock);
  // Null is allowed: the getter then makes the built-in profile again at its next call.
  place = std::move(profile);
  m_has_callers_profile = true;
  m_transforms.fill(nullptr);
}

TransformRef CMSBase::GetDeviceTransform(DeviceTransform which) {
  const auto profile = [this](End end) {
    switch (end) {
      case End::Gray:
        return GetGrayProfile();
      case End::RGB:
        return GetRGBProfile();
      case End::CMYK:
        return GetCMYKProfile();
      default:
        return GetXYZProfile();
    }
  };
  std::lock_guard lock(m_transform_lock);
  TransformRef& transform = m_transforms[which];
  if (transform) return transform;
  // The ready-made tables for gray and ink belong to the built-in profiles, so they are left aside
  // once a caller has set a profile.
  const bool is_known = m_type == e_lcms && !m_has_callers_profile;
  if (is_known && which == e_gray_to_rgb) return transform = std::make_shared<ColorTransform>(GetScreenGrays());
  // If an end is null, so is the result; nothing is kept then, and the next call tries again.
  return transform = CreateTransform(profile(kEnds[which][0]), profile(kEnds[which][1]),
                                     is_known && which == e_cmyk_to_rgb ? BuiltinInkGrid() : nullptr);
}

}  // namespace qox::CMS
