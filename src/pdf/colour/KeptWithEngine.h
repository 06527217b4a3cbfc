// Something that was computed with the colour engine, kept until the engine or its profiles change. Threads read it
// without waiting for one another; two that miss it both compute it.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <utility>

#include "graphics/cms/ColorManagement.h"

namespace qox::PDF::Color {

template <class Value>
class KeptWithEngine {
public:
  template <class Compute>
  std::shared_ptr<const Value> Get(Compute&& compute) const {
    const uint32_t settings = Lumosa::CountColorSettings();
    std::shared_ptr<const Entry> entry = m_entry.load();
    if (!entry || entry->settings != settings) {
      entry = std::make_shared<const Entry>(Entry{settings, compute()});
      m_entry.store(entry);
    }
    return {entry, &entry->value};
  }
  void Drop() { m_entry.store(nullptr); }

private:
  struct Entry {
    uint32_t settings;
    Value value;
  };
  mutable std::atomic<std::shared_ptr<const Entry>> m_entry;
};

}  // namespace qox::PDF::Color
