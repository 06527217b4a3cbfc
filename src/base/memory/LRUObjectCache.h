// Shared objects by name, within a budget of bytes: the least recently used go first. An object may have several
// names and counts once. Who took an object keeps it after the cache has dropped it. The owner serialises all calls.
#pragma once

#include <cstdint>
#include <list>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/core/StringRef.h"

namespace qox {

class iSizedObject {
public:
  virtual ~iSizedObject() = default;
  virtual uint32_t GetSizeInBytes() const = 0;
};

class LRUObjectCache {
public:
  explicit LRUObjectCache(uint64_t budget) noexcept : m_budget(budget) {}

  // An object that is larger than the budget empties the cache and is kept all the same.
  void Put(StringRef name, std::shared_ptr<iSizedObject> object);
  std::shared_ptr<iSizedObject> Get(StringRef name);
  uint64_t GetUsed() const noexcept { return m_used; }

private:
  struct Slot {
    std::shared_ptr<iSizedObject> object;
    uint32_t size;
    std::vector<std::string> names;
  };
  using Slots = std::list<Slot>;  // the most recently used first

  void Touch(Slots::iterator slot) { m_slots.splice(m_slots.begin(), m_slots, slot); }
  void DropName(const std::string& name);
  void EvictFor(uint64_t needed);

  Slots m_slots;
  std::map<std::string, Slots::iterator, std::less<>> m_by_name;
  std::map<const iSizedObject*, Slots::iterator> m_by_object;
  uint64_t m_budget;
  uint64_t m_used = 0;
};

}  // namespace qox
