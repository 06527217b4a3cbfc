// What is expensive to make from a PDF object (fonts, colour spaces, functions, shadings) and is shared by all who need
// it: a handle finds what was made for its object before.
#pragma once

#include <atomic>
#include <list>
#include <memory>
#include <mutex>
#include <set>
#include <unordered_map>
#include <utility>
#include <vector>

namespace qox::SDF {

class Indirect;
class Obj;
class Document;

class SharedResource {
public:
  virtual ~SharedResource() = default;
  virtual Obj* GetSDFObj() const = 0;
  virtual Document* GetDoc() const = 0;  // may be null
};

class SharedResourceRef {
public:
  SharedResource* get() const noexcept { return m_held ? m_held->get() : nullptr; }
  explicit operator bool() const noexcept { return get(); }

  // Takes what the object's document has cached for it; otherwise the handle stays as it is.
  void FindCached(const Obj* object);
  // Puts a new resource into the cache of its document. When another one was made for the object meanwhile, that is
  // taken, and the new one goes. Without a document, the handle and its copies own the resource.
  void AttachCached(std::unique_ptr<SharedResource> resource);
  // The handle and its copies own the resource, and nobody else finds it.
  void Own(std::unique_ptr<SharedResource> resource);
  void Release() noexcept { m_held.reset(); }

private:
  friend class SharedResourceCache;
  // Emptied when the document closes, whoever still has a handle.
  using Holder = std::shared_ptr<std::unique_ptr<SharedResource>>;
  Holder m_held;
};

// Keeps what is in use, and the last few that are not. All calls lock.
class SharedResourceCache {
public:
  ~SharedResourceCache() { Clear(); }
  SharedResourceRef::Holder Find(const Obj* direct);
  SharedResourceRef::Holder FindOrInsert(const Obj* direct, std::unique_ptr<SharedResource> resource);
  // The object changes or goes: what was made from it is made anew for the next who asks. Those who have a handle keep
  // what they have. On the path of every change: without resources there is nothing to do.
  void NotifyChange(const Indirect& object) {
    if (m_is_used.load(std::memory_order_relaxed)) Drop(object);
  }
  void Forget(const Obj* direct);  // also for those who still have handles
  void Clear();

private:
  using Holder = SharedResourceRef::Holder;
  struct Entry {
    const Obj* object;
    Holder resource;
    std::set<const Indirect*> parts;  // what it was made from
  };
  using Entries = std::list<Entry>;

  Holder Take(Entries::iterator entry);
  Holder TakeOldestIdle();
  void Drop(const Indirect& changed);

  std::recursive_mutex m_lock;  // making a resource makes others
  Entries m_entries;  // the last one was asked for last
  std::unordered_map<const Obj*, Entries::iterator> m_places;
  std::set<std::pair<const Indirect*, const Obj*>> m_users;  // of each part
  std::vector<std::pair<const Obj*, std::weak_ptr<Holder::element_type>>> m_dropped;  // but still in use
  std::atomic<bool> m_is_used = false;
};

}  // namespace qox::SDF
