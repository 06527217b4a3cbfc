// The bytes of one record of a metafile. All numbers are little-endian; what lies beyond its end is 0.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <span>

#include "base/values/Point.h"

namespace qox::Meta {

using Bytes = std::span<const uint8_t>;

class Record {
public:
  explicit Record(Bytes bytes) : m_bytes(bytes) {}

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
  Bytes GetPart(size_t offset, size_t size = SIZE_MAX) const noexcept {
    if (offset >= m_bytes.size()) return {};
    return m_bytes.subspan(offset, std::min(size, m_bytes.size() - offset));
  }

private:
  Bytes m_bytes;
};

}  // namespace qox::Meta
