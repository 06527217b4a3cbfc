/*
 * Keeps the one color engine of the process and gives threads its device transforms. The engine is
 * made when it is first needed and replaced when its type no longer fits the setting. A counter
 * moves with each change of the engine or its profiles; threads compare it with the number they
 * remember and so reuse their transforms without a lock.
 */
#include "graphics/cms/ColorManagement.h"

#include <array>
#include <atomic>
#include <utility>

#include "base/core/Exception.h"
#include "base/sys/Settings.h"
#include "io/streams/StdFile.h"

namespace qox::Lumosa {
namespace {

struct Holder {  // guarded by the globals lock
  CMS::EngineType type = CMS::e_no_engine;
  std::shared_ptr<CMS::CMSBase> engine;
};

Holder& GetHolder() {
  static Holder holder;
  return holder;
}

// Counts the changes of the engine and its profiles. Threads keep their transforms until it moves.
std::atomic<uint32_t> g_settings{1};

void SetDefaultProfile(CMS::ColorProfile::Space space, std::unique_ptr<Filters::Filter> data) {
  const auto engine = GetColorManagementSystem();
  if (!engine) return;
  std::lock_guard lock(GetGlobalsLock());
  const CMS::ProfileRef prof = engine->CreateProfile(std::move(data));
  // Checked before the engine is touched: unreadable data or a profile of another color space
  // throws and leaves the old profile in use.
  QOX_REQUIRE(prof.get() && prof->GetColorSpace() == space, "Bad profile");
  space == CMS::ColorProfile::e_rgb ? engine->SetRGBProfile(prof) : engine->SetCMYKProfile(prof);
  // Comes after the change. Were it counted earlier, a thread could fetch the old transform and
  // remember it under the new number.
  ++g_settings;
}

void SetDefaultProfile(CMS::ColorProfile::Space space, const UString& path) {
  // Without an engine the path is not even opened, so a wrong one raises no error.
  if (!GetColorManagementSystem()) return;
  std::unique_ptr<Filters::Filter> file;
  try {
    file = std::make_unique<Filters::StdFile>(path, Filters::StdFile::e_read_mode);
  } catch (const Common::Exception&) {
    QOX_FAIL("Unable to open file");
  }
  SetDefaultProfile(space, std::move(file));
}

}  // namespace

void SetColorManagement(CMS::EngineType type) {
  std::lock_guard lock(GetGlobalsLock());
  // Only the wish is noted; GetColorManagementSystem replaces the engine at its next call.
  // Profiles set on the old engine go with it.
  GetHolder().type = type;
  ++g_settings;
}

std::shared_ptr<CMS::CMSBase> GetColorManagementSystem() {
  std::lock_guard lock(GetGlobalsLock());
  Holder& holder = GetHolder();
  // Drops this reference only. Callers that still hold the old engine can finish with it.
  if (holder.engine && holder.engine->GetEngineType() != holder.type) holder.engine.reset();
  if (!holder.engine && holder.type != CMS::e_no_engine) holder.engine = std::make_shared<CMS::CMSBase>(holder.type);
  return holder.engine;
}

void ReleaseColorManagement() noexcept {
  std::lock_guard lock(GetGlobalsLock());
  // The type stays, so the next request makes a fresh engine with the built-in profiles.
  GetHolder().engine.reset();
  ++g_settings;
}

uint32_t CountColorSettings() noexcept { return g_settings.load(std::memory_order_acquire); }

// The pointer belongs to a slot of the calling thread. It holds until this thread asks for the
// same transform again after a change of settings, so it should not be stored or handed to other
// threads.
const CMS::ColorTransform* GetDeviceTransform(CMS::DeviceTransform which) {
  struct Seen {
    uint32_t settings = 0;
    CMS::TransformRef transform;
  };
  thread_local std::array<Seen, CMS::kNumDeviceTransforms> all_seen;
  Seen& seen = all_seen[which];
  // The number is read before the transform is fetched. A change in between leaves an older number
  // in the slot, which costs one more fetch at the next call but never hides the change. Null
  // results are remembered in the same way.
  if (const uint32_t settings = CountColorSettings(); seen.settings != settings) {
    const auto engine = GetColorManagementSystem();
    seen.transform = engine ? engine->GetDeviceTransform(which) : nullptr;
    seen.settings = settings;
  }
  return seen.transform.get();
}

// The profile must match the color space in the name: an RGB profile given here fails with "Bad
// profile".
void SetDefaultDeviceCMYKProfile(const UString& path) { SetDefaultProfile(CMS::ColorProfile::e_cmyk, path); }
void SetDefaultDeviceRGBProfile(const UString& path) { SetDefaultProfile(CMS::ColorProfile::e_rgb, path); }
void SetDefaultDeviceCMYKProfile(std::unique_ptr<Filters::Filter> data) {
  SetDefaultProfile(CMS::ColorProfile::e_cmyk, std::move(data));
}
void SetDefaultDeviceRGBProfile(std::unique_ptr<Filters::Filter> data) {
  SetDefaultProfile(CMS::ColorProfile::e_rgb, std::move(data));
}

}  // namespace qox::Lumosa
