// Reads the bytes of old office files one after the other. Numbers are little-endian, and 0 beyond the end: loops ask
// AtEnd, and counts that a file states are cut to what is left.
//
//   ByteReader reader(stream);
//   for (uint32_t n = reader.ReadCount(8); n > 0; --n) entries.push_back({reader.Read<uint32_t>(),
//   reader.Read<int32_t>()});
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <span>

#include "base/core/StringRef.h"
#include "base/values/ByteFields.h"

namespace qox::Legacy {

using Bytes = std::span<const unsigned char>;

class ByteReader {
public:
  explicit ByteReader(Bytes bytes, size_t position = 0) noexcept : m_bytes(bytes) { Seek(position); }

  template <class Number>
  Number Read() noexcept {
    const Number number = Peek<Number>();
    Skip(sizeof number);
    return number;
  }
  template <class Number>
  Number Peek(size_t ahead = 0) const noexcept {
    return ByteFields(m_bytes).Get<Number>(m_position + ahead);
  }

  // The number of entries that follow, each of at least `size` bytes: no more than there is room for.
  template <class Number = uint32_t>
  size_t ReadCount(size_t size) noexcept {
    const Number stated = Read<Number>();
    return std::min<size_t>(stated, GetLeft() / std::max<size_t>(size, 1));
  }

  // As many as there are
  Bytes ReadBytes(size_t count) noexcept {
    const Bytes part = m_bytes.subspan(m_position, std::min(count, GetLeft()));
    m_position += part.size();
    return part;
  }
  Bytes ReadRest() noexcept { return ReadBytes(GetLeft()); }

  void Skip(size_t count) noexcept { m_position += std::min(count, GetLeft()); }
  void Seek(size_t position) noexcept { m_position = std::min(position, m_bytes.size()); }
  size_t Tell() const noexcept { return m_position; }
  size_t GetSize() const noexcept { return m_bytes.size(); }
  size_t GetLeft() const noexcept { return m_bytes.size() - m_position; }
  bool AtEnd() const noexcept { return GetLeft() == 0; }

private:
  Bytes m_bytes;
  size_t m_position = 0;
};

inline StringRef AsText(Bytes bytes) noexcept { return {bytes.data(), bytes.size()}; }

}  // namespace qox::Legacy
