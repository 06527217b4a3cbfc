// Tells caches whether the objects that they were made from have changed: see CacheIdentifier.h.
#include <algorithm>
#include <shared_mutex>

#include "base/core/Exception.h"
#include "sdf/doc/CacheIdentifier.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Visitors.h"

namespace qox::SDF {

CacheIdentifier::CacheIdentifier(Obj& root) : m_doc(root.RequireDoc()), m_root(&root) {
  // From here on the identifier counts as valid, and earlier changes are not held against it. So
  // it has to be made before the data are read from the objects, or a change in between goes
  // unnoticed.
  m_doc.invalidator.Register(*this);
}

CacheIdentifier::~CacheIdentifier() {
  // A null root means that Close or the removal of the object has already taken the identifier
  // out. The document may be gone by then, so m_doc must not be used.
  if (m_root) m_doc.invalidator.Unregister(*this);
}

bool CacheIdentifier::IsStale() {
  if (!m_root) return true;
  try {
    return m_doc.invalidator.IsInvalidated(*this);
  } catch (const Common::Exception&) {
    return true;
  }
}

void CacheInvalidator::Close() {
  std::lock_guard lock(m_lock);
  for (auto& [identifier, period] : m_identifiers) identifier->m_root = nullptr;
  m_identifiers.clear();
  m_roots.clear();
  m_used = false;
}

void CacheInvalidator::Register(CacheIdentifier& identifier) {
  std::lock_guard lock(m_lock);
  m_used = true;
  Attach(identifier);
  m_roots.emplace(identifier.m_root, &identifier);
}

void CacheInvalidator::Unregister(CacheIdentifier& identifier) {
  std::lock_guard lock(m_lock);
  m_roots.erase({identifier.m_root, &identifier});
  Detach(identifier);
}

// The identifier is valid now.
void CacheInvalidator::Attach(CacheIdentifier& identifier) {
  // A new period begins only when the last one has changes, so identifiers with none between them
  // share one. Example: A registers in period 0, a change is recorded, B registers in period 1. A
  // is judged by periods 0 and 1, B by 1 alone. Once A is found valid it moves to period 1, and
  // period 0 is dropped.
  if (!m_periods.back().changes.empty()) m_periods.emplace_back();
  ++m_periods.back().num_identifiers;
  const uint64_t now = m_first_period + m_periods.size() - 1;
  const auto [place, is_new] = m_identifiers.try_emplace(&identifier, now);
  if (!is_new) Leave(std::exchange(place->second, now));
}

void CacheInvalidator::Detach(CacheIdentifier& identifier) {
  const auto found = m_identifiers.find(&identifier);
  if (found == m_identifiers.end()) return;
  const uint64_t period = found->second;
  m_identifiers.erase(found);
  Leave(period);
  m_used = !m_identifiers.empty();
}

// Nobody asks any more for what changed before the first period that has identifiers.
void CacheInvalidator::Leave(uint64_t period) {
  // Periods keep their numbers when older ones are dropped, hence the subtraction: with
  // m_first_period 3, period 5 is at index 2.
  --m_periods[period - m_first_period].num_identifiers;
  for (; m_periods.size() > 1 && m_periods.front().num_identifiers == 0; ++m_first_period) m_periods.pop_front();
}

void CacheInvalidator::RecordChange(Obj* indirect, Obj* changed) {
  std::lock_guard lock(m_lock);
  // NotifyChange read m_used without the lock, so the last identifier may have left since.
  if (m_identifiers.empty()) return;
  m_periods.back().changes.emplace(indirect, changed);
  ++m_num_changes;
}

void CacheInvalidator::RecordRemoval(Obj* object) {
  // This comes before the lock, since RecordChange takes it too and one thread can't lock a
  // std::mutex twice.
  if (object->IsIndirect()) RecordChange(object, nullptr);
  std::lock_guard lock(m_lock);
  const auto first = m_roots.lower_bound({object, nullptr});
  auto last = first;
  for (; last != m_roots.end() && last->first == object; ++last) {
    Detach(*last->second);
    last->second->m_root = nullptr;
  }
  m_roots.erase(first, last);
}

// What was modified as a whole needs no closer look. It comes before its parts.
static std::set<Obj*> FindChanged(const CacheIdentifier& identifier, const std::set<ObjChange>& changes) {
  std::set<Obj*> changed;
  const Obj* whole = nullptr;
  for (const ObjChange& change : changes) {
    if (!change.second) {
      whole = change.first;
    } else if (change.first == whole) {
      continue;
    }
    if (!identifier.IsChangeIgnored(change)) changed.insert(change.first);
  }
  return changed;
}

bool CacheInvalidator::IsInvalidated(CacheIdentifier& identifier) {
  std::shared_lock reading(identifier.m_doc.lock);
  std::unique_lock lock(m_lock);
  const auto found = m_identifiers.find(&identifier);
  if (found == m_identifiers.end()) return true;
  std::set<ObjChange> changes;
  for (uint64_t i = found->second - m_first_period; i < m_periods.size(); ++i) {
    changes.insert(m_periods[i].changes.begin(), m_periods[i].changes.end());
  }
  const uint64_t num_changes = m_num_changes;
  Obj& root = *identifier.m_root;
  const bool knows_dependencies = !identifier.m_depends.empty();
  lock.unlock();

  const std::set<Obj*> changed = FindChanged(identifier, changes);
  std::set<Obj*> depends;
  // Without a change that counts, the walk is spared and the dependencies stay unknown until one
  // comes.
  if (!changed.empty() && !knows_dependencies) {
    DependencyVisitor visitor(identifier, depends);
    root.Accept(visitor);
  }

  lock.lock();
  if (!identifier.m_root) return true;
  if (identifier.m_depends.empty()) identifier.m_depends = std::move(depends);
  const auto matters = [&](Obj* object) { return identifier.m_depends.contains(object); };
  if (std::any_of(changed.begin(), changed.end(), matters)) return true;
  // The older changes need no second look now. If something was recorded during the walk, the
  // identifier keeps its old period and the next question covers it. A stale one is not moved,
  // which is why it stays stale.
  if (num_changes == m_num_changes) Attach(identifier);
  return false;
}

}  // namespace qox::SDF
