// Something that was computed with the colour engine, for as long as the engine and its profiles stay the same. Threads
// read it without waiting for one another.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

#include "graphics/cms/ColorManagement.h"

namespace qox::PDF::Color {

template <class Value>
class KeptWithEngine {
public:
  // The value stays where it is as long as this object lives.
  template <class Compute>
  const Value& Get(Compute&& compute) const {
    const uint32_t settings = Lumosa::CountColorSettings();
    const Entry* entry = m_current.load(std::memory_order_acquire);
    if (!entry || entry->settings != settings) {
      auto made = std::make_unique<const Entry>(Entry{settings, compute()});
      entry = made.get();
      std::lock_guard lock(m_lock);
      m_entries.push_back(std::move(made));
      m_current.store(entry, std::memory_order_release);
    }
    return entry->value;
  }
  void Drop() noexcept { m_current.store(nullptr, std::memory_order_release); }

private:
  struct Entry {
    uint32_t settings;
    Value value;
  };
  mutable std::atomic<const Entry*> m_current{nullptr};
  mutable std::mutex m_lock;
  mutable std::vector<std::unique_ptr<const Entry>> m_entries;  // old ones may still be read; there are few
};

}  // namespace qox::PDF::Color
