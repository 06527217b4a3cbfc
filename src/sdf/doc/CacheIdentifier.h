// Data derived from a document stays valid until something that it was made from changes. A cache identifier is the
// key of such data; the document's invalidator hears of every change and answers whether an identifier is stale.
#pragma once

#include <atomic>
#include <cstdint>
#include <deque>
#include <map>
#include <mutex>
#include <set>
#include <utility>

namespace qox::SDF {

class Document;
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
  const Obj* GetRoot() const noexcept { return m_root; }  // null once it is gone
  // Once true, it stays so: new data need a new identifier. Also true when the document can't be read.
  bool IsStale();

private:
  friend class CacheInvalidator;
  Document& m_doc;
  std::atomic<Obj*> m_root;  // null once it is gone
  std::set<Obj*> m_depends;  // empty until first computed
};

// Of a page's thumbnail: its content and resources, not its annotations.
class ThumbCacheIdentifier : public CacheIdentifier {
public:
  using CacheIdentifier::CacheIdentifier;
  bool IsChangeIgnored(const ObjChange& change) const override;
  void AddStops(Obj& visited, std::set<Obj*>& stops) const override;
};

// Of a page's display list: also what the page inherits, but not how it is rotated.
class DispCacheIdentifier : public CacheIdentifier {
public:
  using CacheIdentifier::CacheIdentifier;
  bool IsChangeIgnored(const ObjChange& change) const override;
  void AddStops(Obj& visited, std::set<Obj*>& stops) const override;
};

// Of the order of the pages: the catalog and the page tree's nodes.
class SkipPagesCacheIdentifier : public CacheIdentifier {
public:
  using CacheIdentifier::CacheIdentifier;
  void AddStops(Obj& visited, std::set<Obj*>& stops) const override;
};

// Of the state of the layers: what /OCProperties of the catalog leads to.
class OCGCacheIdentifier : public CacheIdentifier {
public:
  using CacheIdentifier::CacheIdentifier;
  bool IsChangeIgnored(const ObjChange& change) const override;
  void AddStops(Obj& visited, std::set<Obj*>& stops) const override;
};

// Stale only when its object is gone.
class DummyObjectIdentifier : public CacheIdentifier {
public:
  using CacheIdentifier::CacheIdentifier;
  bool IsChangeIgnored(const ObjChange&) const override { return true; }
};

class CacheInvalidator {
public:
  void Register(CacheIdentifier& identifier);
  void Unregister(CacheIdentifier& identifier);
  // Another number after every change, for data that is not worth an identifier.
  uint64_t CountChanges() const noexcept { return m_all_changes.load(std::memory_order_relaxed); }
  // On the path of every change: without identifiers there is nothing to tell.
  void NotifyChange(Obj* indirect, Obj* changed) {
    m_all_changes.fetch_add(1, std::memory_order_relaxed);
    if (m_used.load(std::memory_order_relaxed)) RecordChange(indirect, changed);
  }
  void NotifyRemoved(Obj* object) {
    m_all_changes.fetch_add(1, std::memory_order_relaxed);
    if (m_used.load(std::memory_order_relaxed)) RecordRemoval(object);
  }
  bool IsInvalidated(CacheIdentifier& identifier);
  void Close();  // the document goes, and all identifiers are stale

private:
  // The changes between two moments at which an identifier was valid.
  struct Period {
    std::set<ObjChange> changes;
    size_t num_identifiers = 0;  // valid at its start
  };
  void RecordChange(Obj* indirect, Obj* changed);
  void RecordRemoval(Obj* object);
  void Attach(CacheIdentifier& identifier);
  void Detach(CacheIdentifier& identifier);
  void Leave(uint64_t period);

  std::mutex m_lock;                 // never held while objects are loaded: who unloads them waits for it
  std::atomic<bool> m_used = false;  // there are identifiers
  std::atomic<uint64_t> m_all_changes = 0;
  std::map<CacheIdentifier*, uint64_t> m_identifiers;  // and the periods at whose start they were valid
  std::set<std::pair<Obj*, CacheIdentifier*>> m_roots;
  std::deque<Period> m_periods{1};  // the last one lasts
  uint64_t m_first_period = 0;
  uint64_t m_num_changes = 0;  // ever recorded
};

}  // namespace qox::SDF
