// A file that was read into memory, shared by all who decode it.
#pragma once

#include <memory>
#include <span>

#include "base/core/RefCountedBuffer.h"
#include "io/streams/Filter.h"

namespace qox::Img {

// Copies of this object share one block, whose bytes are written only while a constructor runs. A
// default object has no block: its data are null and its size is 0.
class FileBytes {
public:
  FileBytes() = default;
  // Reading starts where the filter stands, not at its beginning.
  explicit FileBytes(Filters::Filter& file);  // to its end
  explicit FileBytes(std::span<const unsigned char> copied);

  const unsigned char* data() const noexcept { return m_block ? m_block->data() : nullptr; }
  size_t size() const noexcept { return m_size; }
  std::span<const unsigned char> View() const noexcept { return {data(), m_size}; }
  std::unique_ptr<Filters::Filter> Open() const;

private:
  RefPtr<RefCountedLargeBuffer> m_block;
  size_t m_size = 0;
};

// Numbers of files. Beyond the end there are zeros.
class ByteOrder {
public:
  // Keeps a view, not a copy, so the bytes must outlive this object.
  constexpr ByteOrder(std::span<const unsigned char> bytes, bool is_big_endian) noexcept
      : m_bytes(bytes), m_is_big_endian(is_big_endian) {}

  // Takes the most significant byte first, whichever end it is at: the bytes 12 34 (hexadecimal)
  // give 0x1234 as big endian and 0x3412 as little endian. A size above 4 would push the first
  // bytes out of the value. A number that is cut off can't be told from one with real zeros, so
  // compare sizes where that matters.
  constexpr uint32_t Get(size_t at, int size) const noexcept {
    uint32_t value = 0;
    for (int i = 0; i < size; ++i) {
      const size_t place = at + static_cast<size_t>(m_is_big_endian ? i : size - 1 - i);
      value = value << 8 | (place < m_bytes.size() ? m_bytes[place] : 0u);
    }
    return value;
  }
  constexpr uint32_t Get16(size_t at) const noexcept { return Get(at, 2); }
  constexpr uint32_t Get32(size_t at) const noexcept { return Get(at, 4); }

private:
  std::span<const unsigned char> m_bytes;
  bool m_is_big_endian;
};

constexpr ByteOrder BigEndian(std::span<const unsigned char> bytes) noexcept { return {bytes, true}; }
constexpr ByteOrder LittleEndian(std::span<const unsigned char> bytes) noexcept { return {bytes, false}; }

}  // namespace qox::Img
