// Reads samples of 0 to 32 bits, most significant bit first, as images, meshes and hint tables store them.
#pragma once

#include <cstdint>

#include "io/streams/FilterRW.h"

namespace qox::Filters {

class BitStreamReader {
public:
  BitStreamReader(Filter& source, int width) noexcept : m_reader(source), m_width(width) {}

  void SetWidth(int width) noexcept { m_width = width; }  // at any time, also inside a byte
  uint32_t GetSample();                                   // raises when the source ends inside a sample
  void SkipToByte() noexcept { m_num_bits = 0; }
  bool IsAtEnd() { return m_num_bits == 0 && m_reader.Peek() < 0; }

private:
  FilterReader m_reader;
  int m_width;
  uint64_t m_bits = 0;
  int m_num_bits = 0;  // unread ones of the byte last taken
};

}  // namespace qox::Filters
