// Data derived from a document stays valid until something that it was made from changes. A cache identifier is the
// key of such data; the document's invalidator hears of every change and answers whether an identifier is stale.
#pragma once

#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <utility>

namespace qox::SDF {

class CacheInvalidator;
class Obj;

// The indirect object, and what was modified in it; null: the object as a whole.
using ObjChange = std::pair<Obj*, Obj*>;

class CacheIdentifier {
public:
  explicit CacheIdentifier(Obj& root);
  CacheIdentifier(const CacheIdentifier&) = delete;
  virtual ~CacheIdentifier();

  virtual bool IsChangeIgnored(const ObjChange&) const { return false; }
  // Called for each indirect object that the dependency walk reaches: adds where the walk stops.
  virtual void AddStops(Obj& /*visited*/, std::set<Obj*>& /*stops*/) const {}
  bool IsStale();

private:
  friend class CacheInvalidator;
  Obj* m_root;               // null once it is gone
  std::set<Obj*> m_depends;  // empty until first computed
};

class CacheInvalidator {
public:
  CacheInvalidator();
  ~CacheInvalidator();

  void Register(CacheIdentifier& identifier);
  void Unregister(CacheIdentifier& identifier);
  // On the path of every change: without identifiers there is nothing to tell.
  void NotifyChange(Obj* indirect, Obj* changed) {
    if (m_used.load(std::memory_order_relaxed)) RecordChange(indirect, changed);
  }
  void NotifyRemoved(Obj* object) {
    if (m_used.load(std::memory_order_relaxed)) RecordRemoval(object);
  }
  bool IsInvalidated(CacheIdentifier& identifier);

private:
  struct InvalidationState;
  void RecordChange(Obj* indirect, Obj* changed);
  void RecordRemoval(Obj* object);

  std::mutex m_lock;
  std::atomic<bool> m_used = false;  // an identifier was registered
  std::map<CacheIdentifier*, std::shared_ptr<InvalidationState>> m_identifiers;
  std::set<std::pair<Obj*, CacheIdentifier*>> m_roots;
  std::set<InvalidationState*> m_states;
  std::shared_ptr<InvalidationState> m_current;
};

}  // namespace qox::SDF
