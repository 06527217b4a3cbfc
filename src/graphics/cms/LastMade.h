// What was made last and is still in use: whoever wants the same shares it. Documents often hold one colour profile
// many times, once for each picture.
#pragma once

#include <array>
#include <memory>
#include <mutex>

namespace qox::CMS {

template <class Key, class Value>
class LastMade {
public:
  std::shared_ptr<const Value> Find(const Key& key) {
    std::lock_guard lock(m_lock);
    for (const Entry& entry : m_entries)
      if (std::shared_ptr<const Value> value = entry.key == key ? entry.value.lock() : nullptr) return value;
    return nullptr;
  }
  void Put(const Key& key, const std::shared_ptr<const Value>& value) {
    std::lock_guard lock(m_lock);
    m_entries[m_next++ % m_entries.size()] = {key, value};
  }

private:
  struct Entry {
    Key key{};
    std::weak_ptr<const Value> value;
  };
  std::mutex m_lock;
  std::array<Entry, 16> m_entries;
  size_t m_next = 0;
};

}  // namespace qox::CMS
