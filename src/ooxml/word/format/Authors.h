// Those who have changed or commented a text, each with a colour of their own.
#pragma once

#include <map>
#include <string>

#include "base/core/StringRef.h"

namespace qox::OOXML {

class Authors {
public:
  uint32_t GetColor(StringRef name) {
    constexpr uint32_t kColors[] = {0xFFD13438, 0xFF0078D4, 0xFF5C2E91, 0xFF498205, 0xFFCC3595, 0xFF7160E8, 0xFF038387,
                                    0xFF6D5700, 0xFFCF0F1F, 0xFF4E6AED, 0xFFB146C2, 0xFF394146, 0xFF0B6A0B, 0xFFCA5010,
                                    0xFF750B1C, 0xFF5D5A58, 0xFF881798, 0xFF69797E, 0xFF005B70, 0xFF8E562E};
    const size_t index = m_indices.try_emplace(name.ToStdString(), m_indices.size()).first->second;
    return kColors[index % std::size(kColors)];
  }

private:
  std::map<std::string, size_t> m_indices;  // in the order in which they are met
};

}  // namespace qox::OOXML
