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
  const auto found = m_entries.find(direct);
  if (found == m_entries.end()) return nullptr;
  found->second.age = 0;
  return found->second.resource;
}

namespace {

// The indirect objects that a resource is made from: those that its object leads to, as far as they are loaded, and the
// one that it lies in.
class PartFinder final : public ReferenceFollower {
public:
  explicit PartFinder(const Obj& object) : m_parts{object.GetIndirect()} { const_cast<Obj&>(object).Accept(*this); }
  const std::set<const Indirect*>& Parts() const noexcept { return m_parts; }

private:
  bool Enter(Indirect& object) override { return m_parts.insert(&object).second && object.Loaded(); }

  std::set<const Indirect*> m_parts;
};

}  // namespace

// What goes is destroyed behind the lock: its destructor may release other resources.
SharedResourceRef::Holder SharedResourceCache::FindOrInsert(const Obj* direct,
                                                            std::unique_ptr<SharedResource> resource) {
  const PartFinder made_from(*direct);
  Holder old;
  std::lock_guard lock(m_lock);
  if (const auto found = m_entries.find(direct); found != m_entries.end()) return found->second.resource;
  if (m_entries.size() > kMostEntries) old = TakeOldestIdle();
  auto holder = std::make_shared<std::unique_ptr<SharedResource>>(std::move(resource));
  m_entries[direct] = {holder};
  for (const Indirect* part : made_from.Parts()) m_parts.emplace(part, direct);
  m_is_used = true;
  return holder;
}

SharedResourceRef::Holder SharedResourceCache::Take(Entries::iterator entry) {
  std::erase_if(m_parts, [entry](const auto& part) { return part.second == entry->first; });
  Holder resource = std::move(entry->second.resource);
  m_entries.erase(entry);
  return resource;
}

SharedResourceRef::Holder SharedResourceCache::TakeOldestIdle() {
  auto oldest = m_entries.end();
  for (auto entry = m_entries.begin(); entry != m_entries.end(); ++entry) {
    if (entry->second.resource.use_count() > 1) continue;
    ++entry->second.age;
    if (oldest == m_entries.end() || entry->second.age > oldest->second.age) oldest = entry;
  }
  return oldest == m_entries.end() ? nullptr : Take(oldest);
}

void SharedResourceCache::Drop(const Indirect& changed) {
  std::vector<Holder> old;
  std::lock_guard lock(m_lock);
  for (auto part = m_parts.lower_bound({&changed, nullptr}); part != m_parts.end() && part->first == &changed;
       part = m_parts.lower_bound({&changed, nullptr})) {
    const Obj* const direct = part->second;
    old.push_back(Take(m_entries.find(direct)));
    std::erase_if(m_dropped, [](const auto& dropped) { return dropped.second.expired(); });
    if (old.back().use_count() > 1) m_dropped.emplace_back(direct, old.back());
  }
}

void SharedResourceCache::Forget(const Obj* direct) {
  std::vector<Holder> old;
  {
    std::lock_guard lock(m_lock);
    if (const auto found = m_entries.find(direct); found != m_entries.end()) old.push_back(Take(found));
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
    m_parts.clear();
    entries.swap(m_entries);
    dropped.swap(m_dropped);
  }
  for (auto& [object, entry] : entries) entry.resource->reset();
  for (auto& [object, resource] : dropped)
    if (const Holder held = resource.lock()) held->reset();
}

}  // namespace qox::SDF
