#include "sdf/doc/SharedResource.h"

#include <utility>

#include "sdf/doc/Document.h"
#include "sdf/objects/Visitors.h"
#include "sdf/streams/Indirect.h"

namespace qox::SDF {

constexpr size_t kMostEntries = 20;  // beyond that, one that nobody uses goes for each new one

void SharedResourceRef::FindCached(const Obj* object) {
  Document* doc = object ? object->GetDoc() : nullptr;
  const Obj* direct = doc ? object->GetDirect(false) : nullptr;
  if (!direct) return;
  if (Holder found = doc->resources.Find(direct)) m_held = std::move(found);
}

void SharedResourceRef::AttachCached(std::unique_ptr<SharedResource> resource) {
  const Obj* object = resource->GetSDFObj();
  Document* doc = object ? object->GetDoc() : nullptr;
  if (!doc) return Own(std::move(resource));
  m_held = doc->resources.FindOrInsert(object->GetDirect(), std::move(resource));
}

void SharedResourceRef::Own(std::unique_ptr<SharedResource> resource) {
  m_held = std::make_shared<std::unique_ptr<SharedResource>>(std::move(resource));
}

SharedResourceRef::Holder SharedResourceCache::Find(const Obj* direct) {
  std::lock_guard lock(m_lock);
  const auto found = m_places.find(direct);
  if (found == m_places.end()) return nullptr;
  m_entries.splice(m_entries.end(), m_entries, found->second);
  return found->second->resource;
}

namespace {

// The indirect objects that a resource is made from: those that its object leads to, as far as they are loaded, and the
// one that it lies in.
class PartFinder final : public ReferenceFollower {
public:
  explicit PartFinder(const Obj& object) : m_parts{object.GetIndirect()} { const_cast<Obj&>(object).Accept(*this); }
  std::set<const Indirect*> TakeParts() noexcept { return std::move(m_parts); }

private:
  bool Enter(Indirect& object) override { return m_parts.insert(&object).second && object.Loaded(); }

  std::set<const Indirect*> m_parts;
};

}  // namespace

// What goes is destroyed behind the lock: its destructor may release other resources.
SharedResourceRef::Holder SharedResourceCache::FindOrInsert(const Obj* direct,
                                                            std::unique_ptr<SharedResource> resource) {
  PartFinder made_from(*direct);
  Holder old;
  std::lock_guard lock(m_lock);
  if (const auto found = m_places.find(direct); found != m_places.end()) return found->second->resource;
  if (m_entries.size() > kMostEntries) old = TakeOldestIdle();
  auto holder = std::make_shared<std::unique_ptr<SharedResource>>(std::move(resource));
  const auto entry = m_entries.insert(m_entries.end(), {direct, holder, made_from.TakeParts()});
  m_places.emplace(direct, entry);
  for (const Indirect* part : entry->parts) m_users.emplace(part, direct);
  m_is_used = true;
  return holder;
}

SharedResourceRef::Holder SharedResourceCache::Take(Entries::iterator entry) {
  for (const Indirect* part : entry->parts) m_users.erase({part, entry->object});
  Holder resource = std::move(entry->resource);
  m_places.erase(entry->object);
  m_entries.erase(entry);
  return resource;
}

// Looks at a few only: there may be thousands in use. Those go behind the others.
SharedResourceRef::Holder SharedResourceCache::TakeOldestIdle() {
  for (size_t i = 0; i < kMostEntries; ++i) {
    const auto entry = m_entries.begin();
    if (entry->resource.use_count() == 1) return Take(entry);
    m_entries.splice(m_entries.end(), m_entries, entry);
  }
  return nullptr;
}

void SharedResourceCache::Drop(const Indirect& changed) {
  std::vector<Holder> old;
  std::lock_guard lock(m_lock);
  for (auto user = m_users.lower_bound({&changed, nullptr}); user != m_users.end() && user->first == &changed;
       user = m_users.lower_bound({&changed, nullptr})) {
    const Obj* const direct = user->second;
    old.push_back(Take(m_places.at(direct)));
    std::erase_if(m_dropped, [](const auto& dropped) { return dropped.second.expired(); });
    if (old.back().use_count() > 1) m_dropped.emplace_back(direct, old.back());
  }
}

void SharedResourceCache::Forget(const Obj* direct) {
  std::vector<Holder> old;
  {
    std::lock_guard lock(m_lock);
    if (const auto found = m_places.find(direct); found != m_places.end()) old.push_back(Take(found->second));
    for (const auto& [object, dropped] : m_dropped)
      if (object == direct) old.push_back(dropped.lock());
  }
  for (const Holder& resource : old)
    if (resource) resource->reset();
}

void SharedResourceCache::Clear() {
  Entries entries;
  decltype(m_dropped) dropped;
  {
    std::lock_guard lock(m_lock);
    m_is_used = false;
    m_users.clear();
    m_places.clear();
    entries.swap(m_entries);
    dropped.swap(m_dropped);
  }
  for (const Entry& entry : entries) entry.resource->reset();
  for (auto& [object, resource] : dropped)
    if (const Holder held = resource.lock()) held->reset();
}

}  // namespace qox::SDF
