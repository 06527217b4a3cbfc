// The boxes of a font's glyphs that were measured already. All threads share them.
#pragma once

#include <cstdint>
#include <mutex>
#include <optional>
#include <unordered_map>

#include "base/values/Rect.h"

namespace qox::PDF {

class OutlineBoxes {
public:
  using Box = std::optional<Rect>;  // none for a glyph that paints nothing

  // Several threads may measure the same glyph at once, and all find the same.
  template <typename Measure>
  Box Get(uint32_t code, const Measure& measure) {
    {
      const std::lock_guard lock(m_lock);
      if (const auto known = m_boxes.find(code); known != m_boxes.end()) return known->second;
    }
    const Box box = measure();
    const std::lock_guard lock(m_lock);
    return m_boxes.try_emplace(code, box).first->second;
  }

private:
  std::mutex m_lock;
  std::unordered_map<uint32_t, Box> m_boxes;
};

}  // namespace qox::PDF
