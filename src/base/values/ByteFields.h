// Numbers at places in bytes, as records of binary files have them. All are little-endian; what lies beyond the end
// is 0.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <span>

#include "base/values/Point.h"

namespace qox {

class ByteFields {
public:
  explicit ByteFields(std::span<const uint8_t> bytes) : m_bytes(bytes) {}

  size_t GetSize() const noexcept { return m_bytes.size(); }

  template <class Number>
  Number Get(size_t offset) const noexcept {
    Number number{};
    if (offset <= m_bytes.size() && m_bytes.size() - offset >= sizeof number)
      std::memcpy(&number, m_bytes.data() + offset, sizeof number);
    return number;
  }
  template <class Number>
  Point GetPoint(size_t offset) const noexcept {  // x before y
    return {double(Get<Number>(offset)), double(Get<Number>(offset + sizeof(Number)))};
  }

  // As much of the part as there is
  std::span<const uint8_t> GetPart(size_t offset, size_t size = SIZE_MAX) const noexcept {
    if (offset >= m_bytes.size()) return {};
    return m_bytes.subspan(offset, std::min(size, m_bytes.size() - offset));
  }

private:
  std::span<const uint8_t> m_bytes;
};

}  // namespace qox
