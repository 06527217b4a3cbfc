#include "sdf/doc/SharedResource.h"

#include <utility>

#include "sdf/doc/SDFDoc.h"

namespace qox::SDF {

constexpr size_t kMostEntries = 20;  // beyond that, one that nobody uses goes for each new one

void SharedResourceRef::FindCached(const Obj* object) {
  SDFDoc* doc = object ? object->GetDoc() : nullptr;
  const Obj* direct = doc ? object->GetDirect(false) : nullptr;
  if (!direct) return;
  if (Holder found = doc->GetImpl().resources.Find(direct)) m_held = std::move(found);
}

void SharedResourceRef::AttachCached(std::unique_ptr<SharedResource> resource) {
  const Obj* object = resource->GetSDFObj();
  SDFDoc* doc = object ? object->GetDoc() : nullptr;
  if (!doc) return Own(std::move(resource));
  m_held = doc->GetImpl().resources.FindOrInsert(object->GetDirect(), std::move(resource));
}

void SharedResourceRef::Own(std::unique_ptr<SharedResource> resource) {
  m_held = std::make_shared<std::unique_ptr<SharedResource>>(std::move(resource));
}

SharedResourceRef::Holder SharedResourceCache::Find(const Obj* direct) {
  std::lock_guard lock(m_lock);
  const auto found = m_entries.find(direct);
  if (found == m_entries.end()) return nullptr;
  found->second.age = 0;
  return found->second.resource;
}

// What goes is destroyed behind the lock: its destructor may release other resources.
SharedResourceRef::Holder SharedResourceCache::FindOrInsert(const Obj* direct,
                                                            std::unique_ptr<SharedResource> resource) {
  SharedResourceRef::Holder old;
  std::lock_guard lock(m_lock);
  if (const auto found = m_entries.find(direct); found != m_entries.end()) return found->second.resource;
  if (m_entries.size() > kMostEntries) old = TakeOldestIdle();
  auto holder = std::make_shared<std::unique_ptr<SharedResource>>(std::move(resource));
  m_entries[direct] = {holder};
  return holder;
}

SharedResourceRef::Holder SharedResourceCache::TakeOldestIdle() {
  auto oldest = m_entries.end();
  for (auto entry = m_entries.begin(); entry != m_entries.end(); ++entry) {
    if (entry->second.resource.use_count() > 1) continue;
    ++entry->second.age;
    if (oldest == m_entries.end() || entry->second.age > oldest->second.age) oldest = entry;
  }
  if (oldest == m_entries.end()) return nullptr;
  SharedResourceRef::Holder resource = std::move(oldest->second.resource);
  m_entries.erase(oldest);
  return resource;
}

void SharedResourceCache::Remove(const Obj* direct) {
  SharedResourceRef::Holder old;
  std::lock_guard lock(m_lock);
  if (const auto found = m_entries.find(direct); found != m_entries.end()) {
    old = std::move(found->second.resource);
    m_entries.erase(found);
  }
}

void SharedResourceCache::Forget(const Obj* direct) {
  SharedResourceRef::Holder old;
  {
    std::lock_guard lock(m_lock);
    const auto found = m_entries.find(direct);
    if (found == m_entries.end()) return;
    old = std::move(found->second.resource);
    m_entries.erase(found);
  }
  old->reset();
}

void SharedResourceCache::Clear() {
  std::map<const Obj*, Entry> entries;
  {
    std::lock_guard lock(m_lock);
    entries.swap(m_entries);
  }
  for (auto& [object, entry] : entries) entry.resource->reset();
}

}  // namespace qox::SDF
