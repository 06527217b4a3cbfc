/*
 * Records the changes of a document in states that identifiers share. Identifiers registered with
 * no change in between refer to the same state; after a change the next one gets a fresh state,
 * while the older ones go on recording. An identifier's state thus holds what changed since it
 * registered. The link is cut when the identifier, its root or the invalidator goes.
 */
#include "sdf/CacheIdentifier.h"
#include "sdf/doc/SDFDoc.h"

namespace qox::SDF {

// The changes since the state became current. It lives as long as it is current or an identifier refers to it.
struct CacheInvalidator::InvalidationState {
  explicit InvalidationState(std::set<InvalidationState*>& all) : all(all) { all.insert(this); }
  ~InvalidationState() { all.erase(this); }

  std::set<InvalidationState*>& all;
  std::set<ObjChange> changes;
};

CacheIdentifier::CacheIdentifier(Obj& root) : m_root(&root) { root.GetDoc()->GetImpl().invalidator.Register(*this); }

CacheIdentifier::~CacheIdentifier() {
  if (m_root) m_root->GetDoc()->GetImpl().invalidator.Unregister(*this);
}

CacheInvalidator::CacheInvalidator() : m_current(std::make_shared<InvalidationState>(m_states)) {}

CacheInvalidator::~CacheInvalidator() {
  std::lock_guard lock(m_lock);
  // Identifiers may outlive the invalidator; a null root keeps their destructors from calling it.
  for (auto& [identifier, state] : m_identifiers) identifier->m_root = nullptr;
  // The states go here, as their destructors erase from m_states, which as a member would be
  // destroyed before m_identifiers.
  m_current.reset();
  m_identifiers.clear();
}

void CacheInvalidator::Register(CacheIdentifier& identifier) {
  std::lock_guard lock(m_lock);
  m_used = true;
  if (!m_current->changes.empty()) m_current = std::make_shared<InvalidationState>(m_states);
  m_identifiers[&identifier] = m_current;
  m_roots.emplace(identifier.m_root, &identifier);
}

void CacheInvalidator::Unregister(CacheIdentifier& identifier) {
  std::lock_guard lock(m_lock);
  m_roots.erase({identifier.m_root, &identifier});
  m_identifiers.erase(&identifier);
}

void CacheInvalidator::RecordChange(Obj* indirect, Obj* changed) {
  std::lock_guard lock(m_lock);
  if (m_identifiers.empty()) return;
  for (InvalidationState* state : m_states) state->changes.emplace(indirect, changed);
}

void CacheInvalidator::RecordRemoval(Obj* object) {
  // Comes before the lock, since RecordChange takes the same mutex.
  if (object->IsIndirect()) RecordChange(object, nullptr);
  std::lock_guard lock(m_lock);
  // Null sorts before other pointers, so this finds the first identifier of the object.
  auto first = m_roots.lower_bound({object, nullptr});
  auto last = first;
  for (; last != m_roots.end() && last->first == object; ++last) {
    last->second->m_root = nullptr;
    m_identifiers.erase(last->second);
  }
  m_roots.erase(first, last);
}

}  // namespace qox::SDF
