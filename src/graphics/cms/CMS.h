// Colour profiles, the transforms between them, and the engine that makes both and keeps those of the device colour
// spaces. Little CMS does the work. Profiles and transforms never change, so threads share them without locks.
#pragma once

#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <mutex>
#include <tuple>

#include "graphics/cms/LastMade.h"

namespace qox::Filters {
class Filter;
}

namespace qox::CMS {

enum EngineType : int32_t { e_lcms = 0, e_icm = 1, e_no_engine = 2 };

class InkGrid;
class ScreenColors;

class ColorProfile {
public:
  enum Class : int32_t {
    e_input,
    e_display,
    e_output,
    e_color_space,
    e_link,
    e_abstract,
    e_named_color,
    e_other_class
  };
  enum Space : int32_t { e_gray, e_rgb, e_cmyk, e_lab, e_other_space };

  explicit ColorProfile(void* handle, bool is_screen = false) noexcept  // takes it
      : m_handle(handle), m_is_screen(is_screen) {}
  ColorProfile(const ColorProfile&) = delete;
  ~ColorProfile();

  int GetComponentNum() const;
  int GetMajorVersion() const;
  Class GetProfileClass() const;
  Space GetColorSpace() const;
  void* GetHandle() const noexcept { return m_handle; }
  bool IsScreen() const noexcept { return m_is_screen; }  // the one that engines have for RGB

private:
  void* const m_handle;
  const bool m_is_screen;
};
using ProfileRef = std::shared_ptr<const ColorProfile>;

// Between colours whose components are 0 to 1 (Lab: L/100, (a+128)/255, (b+128)/255), or bytes.
class ColorTransform {
public:
  // The handle, which it takes, converts colours one by one, exactly. The grid is one for ConvertInks, or null.
  ColorTransform(void* handle, ProfileRef from, ProfileRef to, uint32_t intent, const uint16_t* ink_grid) noexcept;
  explicit ColorTransform(const std::array<uint8_t, 256>& grays) noexcept;  // from grey to the neutral colours of RGB
  ColorTransform(const ColorTransform&) = delete;
  ~ColorTransform();

  // One colour, in steps of 1/255. Both arrays may be the same.
  void Transform(const double* in, double* out) const;
  // The whole pixels of a run, through a grid of colours computed before. Both buffers may be the same when the result
  // has no more components.
  void TransformBytes(const uint8_t* in, size_t size, uint8_t* out) const;

private:
  void ConvertExactly(const uint8_t* in, uint8_t* out) const;

  void* const m_exact = nullptr;
  const ProfileRef m_from, m_to;
  const uint32_t m_intent = 0;
  const uint16_t* const m_ink_grid = nullptr;
  const uint8_t* const m_grays = nullptr;
  const int m_inputs, m_outputs;
  // The colours converted last, each at the place that its bytes lead to: four bytes of it above four of the result.
  const std::unique_ptr<std::atomic<uint64_t>[]> m_known;
  // For pictures; many documents have none.
  mutable std::once_flag m_is_prepared;
  mutable std::unique_ptr<const ScreenColors> m_screen_colors;
  mutable std::unique_ptr<const InkGrid> m_ink_colors;
  mutable void* m_grid = nullptr;
};
using TransformRef = std::shared_ptr<const ColorTransform>;

// The transforms that an engine keeps.
enum DeviceTransform { e_rgb_to_cmyk, e_cmyk_to_rgb, e_gray_to_rgb, e_gray_to_cmyk, e_xyz_to_rgb, e_xyz_to_cmyk };
constexpr size_t kNumDeviceTransforms = 6;

// Whatever an engine can't make is null. Engines of type e_icm have no gray, XYZ and Lab profiles.
class CMSBase {
public:
  explicit CMSBase(EngineType type) noexcept : m_type(type) {}
  EngineType GetEngineType() const noexcept { return m_type; }

  ProfileRef CreateProfile(std::unique_ptr<Filters::Filter> data) const;  // reads it to its end
  ProfileRef CreateProfile(const void* data, size_t size) const;
  ProfileRef CreateLabProfile(double white_x, double white_y, double white_z) const;
  TransformRef CreateTransform(const ProfileRef& from, const ProfileRef& to, const uint16_t* ink_grid = nullptr) const;

  ProfileRef GetGrayProfile();
  ProfileRef GetXYZProfile();
  ProfileRef GetRGBProfile();   // sRGB, until another one is set
  ProfileRef GetCMYKProfile();  // the built-in one of coated offset printing, until another one is set
  void SetRGBProfile(ProfileRef profile);
  void SetCMYKProfile(ProfileRef profile);

  TransformRef GetDeviceTransform(DeviceTransform which);

private:
  void ReplaceProfile(ProfileRef& place, ProfileRef profile);

  // Profiles by the digest of their bytes, transforms by both ends, which live as long as they do, and the grid
  using Digest = std::array<uint8_t, 32>;
  using Way = std::tuple<const ColorProfile*, const ColorProfile*, const uint16_t*>;
  mutable LastMade<Digest, ColorProfile> m_last_profiles;
  mutable LastMade<Way, ColorTransform> m_last_transforms;

  const EngineType m_type;
  std::mutex m_transform_lock;  // taken before the other one
  std::mutex m_profile_lock;
  std::array<TransformRef, kNumDeviceTransforms> m_transforms;
  ProfileRef m_rgb, m_cmyk, m_gray, m_xyz;
  bool m_has_callers_profile = false;
};

}  // namespace qox::CMS
