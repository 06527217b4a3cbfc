/*
 * Keeps one list of slots in order of use, and two maps that lead into it by name and by object.
 * Moving a slot to the front leaves its list iterator valid, so the maps need no update on use.
 * Whatever removes a slot must also clear both maps and lower the byte count.
 */
#include "base/memory/LRUObjectCache.h"

namespace qox {

void LRUObjectCache::Put(StringRef name_view, std::shared_ptr<iSizedObject> object) {
  if (!object || name_view.empty()) return;
  const std::string name = name_view.ToStdString();
  if (const auto named = m_by_name.find(name); named != m_by_name.end()) {
    if (named->second->object == object) return Touch(named->second);
    DropName(name);
  }
  auto known = m_by_object.find(object.get());
  if (known == m_by_object.end()) {
    // The size is asked for once and kept in the slot, so the same amount is subtracted later.
    const uint32_t size = object->GetSizeInBytes();
    // Room is made before the insertion, so the new object can't evict itself.
    EvictFor(size);
    m_slots.push_front({std::move(object), size, {}});
    m_used += size;
    // The pointer comes from the slot, because object has been moved from.
    known = m_by_object.emplace(m_slots.front().object.get(), m_slots.begin()).first;
  }
  Touch(known->second);
  known->second->names.push_back(name);
  m_by_name.emplace(name, known->second);
}

std::shared_ptr<iSizedObject> LRUObjectCache::Get(StringRef name) {
  const auto named = m_by_name.find(name.View());
  if (named == m_by_name.end()) return nullptr;
  Touch(named->second);
  return named->second->object;
}

// An object without a name can't be found any more and goes.
void LRUObjectCache::DropName(const std::string& name) {
  const auto named = m_by_name.find(name);
  const Slots::iterator slot = named->second;
  m_by_name.erase(named);
  std::erase(slot->names, name);
  if (!slot->names.empty()) return;
  m_used -= slot->size;
  m_by_object.erase(slot->object.get());
  m_slots.erase(slot);
}

void LRUObjectCache::EvictFor(uint64_t needed) {
  while (!m_slots.empty() && m_used + needed > m_budget) {
    const Slot& oldest = m_slots.back();
    for (const std::string& name : oldest.names) m_by_name.erase(name);
    m_by_object.erase(oldest.object.get());
    m_used -= oldest.size;
    // The slot goes last, as oldest refers to it.
    m_slots.pop_back();
  }
}

}  // namespace qox
