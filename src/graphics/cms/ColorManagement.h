// The process has one colour engine or none. This is its holder.
#pragma once

#include <memory>

#include "graphics/cms/CMS.h"

namespace qox {
class UString;
}

namespace qox::Lumosa {

// Takes another engine, and with it other default profiles. The type stays when the library stops; the same type again
// keeps the engine.
void SetColorManagement(CMS::EngineType type);

// The engine, made on demand; null when none is wanted, as at first. It lives as long as somebody holds it.
std::shared_ptr<CMS::CMSBase> GetColorManagementSystem();

void ReleaseColorManagement() noexcept;

// What the engine converts with between two device spaces; null without an engine, or when it can't. Takes no lock
// while the settings stay as they are. The transform is good until the thread asks again.
const CMS::ColorTransform* GetDeviceTransform(CMS::DeviceTransform which);

// Another number whenever the engine or its profiles changed: what was computed with them is then old.
uint32_t CountColorSettings() noexcept;

// Profiles of the caller's devices, in place of the built-in ones. Without an engine they do nothing.
void SetDefaultDeviceCMYKProfile(const UString& path);
void SetDefaultDeviceRGBProfile(const UString& path);
void SetDefaultDeviceCMYKProfile(std::unique_ptr<Filters::Filter> data);
void SetDefaultDeviceRGBProfile(std::unique_ptr<Filters::Filter> data);

}  // namespace qox::Lumosa
