// Packs samples of 1 to 32 bits into bytes, most significant bit first.
#pragma once

#include <cstdint>

namespace qox::Filters {

// Sink has WriteByte(unsigned char), which takes the complete bytes.
template <class Sink>
class BitStreamWriterBase {
public:
  explicit BitStreamWriterBase(int width) noexcept : m_width(width) {}

  void PutSample(uint32_t value) {
    m_bits = m_bits << m_width | (value & ((uint64_t{1} << m_width) - 1));
    for (m_pending += m_width; m_pending >= 8;) {
      m_pending -= 8;
      Emit(m_bits >> m_pending);
    }
  }

  // Pads the last byte with zero bits.
  void Flush() {
    if (m_pending) Emit(m_bits << (8 - m_pending));
    m_pending = 0;
  }

private:
  void Emit(uint64_t bits) { static_cast<Sink*>(this)->WriteByte(static_cast<unsigned char>(bits)); }

  uint64_t m_bits = 0;
  int m_pending = 0;  // bits that wait for a complete byte
  int m_width;
};

// Into memory of the caller, who sees to the room.
class BitStreamBufWriter : public BitStreamWriterBase<BitStreamBufWriter> {
public:
  BitStreamBufWriter(unsigned char* to, int width) noexcept : BitStreamWriterBase(width), m_to(to) {}
  void WriteByte(unsigned char byte) { *m_to++ = byte; }

private:
  unsigned char* m_to;
};

}  // namespace qox::Filters
