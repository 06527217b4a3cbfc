// Cursors over memory for translating metafiles. Neither fails: they tell how far they got.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <span>

namespace qox::PDF::EMF {

class ByteReader {
public:
  explicit ByteReader(std::span<const unsigned char> data) noexcept : m_data(data) {}

  // Returns how many bytes there were: fewer than asked for only at the end.
  uint64_t Read(void* to, uint64_t count) noexcept {
    const size_t n = std::min<uint64_t>(count, Remaining());
    if (n) std::memcpy(to, m_data.data() + m_position, n);
    m_position += n;
    return n;
  }
  uint64_t Position() const noexcept { return m_position; }
  uint64_t Remaining() const noexcept { return m_data.size() - m_position; }

private:
  std::span<const unsigned char> m_data;
  size_t m_position = 0;
};

class ByteWriter {
public:
  explicit ByteWriter(std::span<unsigned char> buffer) noexcept : m_buffer(buffer) {}

  // False, and nothing changes, unless there is more room than that: the last byte of a buffer stays free. The caller
  // then goes on in a larger one.
  bool Write(const void* from, uint64_t count) noexcept {
    if (m_buffer.size() - m_written <= count) return false;
    if (count) std::memcpy(m_buffer.data() + m_written, from, count);
    m_written += count;
    return true;
  }
  void MoveTo(std::span<unsigned char> larger) noexcept { m_buffer = larger; }  // which holds what was written
  uint64_t Written() const noexcept { return m_written; }

private:
  std::span<unsigned char> m_buffer;
  size_t m_written = 0;
};

}  // namespace qox::PDF::EMF
