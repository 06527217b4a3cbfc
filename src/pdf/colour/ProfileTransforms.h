// What a colour space with a profile of its own converts with. Each transform is made when it is first needed, and
// tried once.
#pragma once

#include <array>
#include <mutex>

#include "graphics/cms/ColorManagement.h"
#include "pdf/colour/ColorSpaceImpl.h"

namespace qox::PDF::Color {

class ProfileTransforms {
public:
  // Null without an engine, or when the engine can't. `profile` makes the profile of the space from the engine.
  template <class Profile>
  const CMS::ColorTransform* Get(Target to, Profile&& profile) const {
    Entry& entry = m_entries[to];
    std::call_once(entry.made, [&] {
      const auto engine = Lumosa::GetColorManagementSystem();
      if (!engine) return;
      const CMS::ProfileRef target = to == e_gray  ? engine->GetGrayProfile()
                                     : to == e_rgb ? engine->GetRGBProfile()
                                                   : engine->GetCMYKProfile();
      entry.transform = engine->CreateTransform(profile(*engine), target);
    });
    return entry.transform.get();
  }

private:
  struct Entry {
    std::once_flag made;
    CMS::TransformRef transform;
  };
  mutable std::array<Entry, e_cmyk + 1> m_entries;
};

}  // namespace qox::PDF::Color
