#include "graphics/cms/ColorManagement.h"

#include "base/sys/Settings.h"

namespace qox::Lumosa {
namespace {

struct Holder {  // guarded by the globals lock
  EngineFactory factory = nullptr;
  CMS::EngineType type = CMS::e_no_engine;
  std::shared_ptr<CMS::CMSBase> engine;
};

Holder& GetHolder() {
  static Holder holder;
  return holder;
}

}  // namespace

void SetEngineFactory(EngineFactory factory) {
  std::lock_guard lock(GetGlobalsLock());
  GetHolder().factory = factory;
}

void SetColorManagement(CMS::EngineType type) {
  std::lock_guard lock(GetGlobalsLock());
  GetHolder().type = type;
  GetColorManagementSystem();
}

std::shared_ptr<CMS::CMSBase> GetColorManagementSystem() {
  std::lock_guard lock(GetGlobalsLock());
  Holder& holder = GetHolder();
  if (holder.engine && holder.engine->GetEngineType() != holder.type) holder.engine.reset();
  if (!holder.engine && holder.type != CMS::e_no_engine && holder.factory) {
    holder.engine = holder.factory(holder.type);
    if (holder.engine) holder.engine->PrepareDeviceTransforms();
  }
  return holder.engine;
}

void ReleaseColorManagement() noexcept {
  std::lock_guard lock(GetGlobalsLock());
  GetHolder().engine.reset();
}

}  // namespace qox::Lumosa
