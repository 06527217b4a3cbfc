// Search in views of UTF-16 units.
#include "base/core/UStringRef.h"

#include <algorithm>

#include "base/core/FlexVector.h"

namespace qox {

// Answers whether a unit belongs to a set. Small sets are compared one by one, larger ones looked up in a sorted copy.
class UStringRef::UnitSet {
public:
  explicit UnitSet(UStringRef set) : m_set(set) {
    if (set.size() <= 8) return;
    m_sorted.Append(set.data(), set.size());
    std::sort(m_sorted.begin(), m_sorted.end());
    for (const char16_t unit : set) m_mask |= unit;
  }

  bool Contains(char16_t unit) const {
    if (m_sorted.empty()) return m_set.View().find(unit) != std::u16string_view::npos;
    return (unit & m_mask) == unit && std::binary_search(m_sorted.begin(), m_sorted.end(), unit);
  }

private:
  UStringRef m_set;
  char16_t m_mask = 0;
  FlexVector<char16_t, 128> m_sorted;
};

uint32_t UStringRef::FindFirstOf(UStringRef set, uint32_t from) const {
  const UnitSet wanted(set);
  for (uint32_t i = from; i < m_size; ++i) {
    if (wanted.Contains(m_data[i])) return i;
  }
  return kNotFound;
}

UStringRef UStringRef::TrimStart(UStringRef set) const {
  const UnitSet unwanted(set);
  uint32_t n = 0;
  while (n < m_size && unwanted.Contains(m_data[n])) ++n;
  return {m_data + n, m_size - n};
}

}  // namespace qox
