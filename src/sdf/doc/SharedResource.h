// What is expensive to make from a PDF object (fonts, colour spaces, functions, shadings) and is shared by all who need
// it: a handle finds what was made for its object before.
#pragma once

#include <map>
#include <memory>
#include <mutex>

namespace qox::SDF {

class Obj;
class SDFDoc;

class SharedResource {
public:
  virtual ~SharedResource() = default;
  virtual Obj* GetSDFObj() const = 0;
  virtual SDFDoc* GetDoc() const = 0;  // may be null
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
  void Remove(const Obj* direct);  // the object goes
  // Also for those who still have handles: what it was made from changes.
  void Forget(const Obj* direct);
  void Clear();

private:
  struct Entry {
    SharedResourceRef::Holder resource;
    int age = 0;  // insertions since it was last asked for
  };
  SharedResourceRef::Holder TakeOldestIdle();

  std::recursive_mutex m_lock;  // making a resource makes others
  std::map<const Obj*, Entry> m_entries;
};

}  // namespace qox::SDF
