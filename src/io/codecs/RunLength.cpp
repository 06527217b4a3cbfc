// Runs of up to 128 bytes, each led by a length byte n: n + 1 bytes as they stand, or one byte 257 - n times; 128
// ends the data.
#include <cstring>

#include "io/codecs/Codecs.h"

namespace qox::Filters {

size_t RunLengthDecode::Process() {
  constexpr int kLongest = 128, kEndOfData = 128, kMissing = 0xFF;
  unsigned char* to = mp_buf_begin;
  while (!m_ended && mp_buf_end - to >= kLongest) {
    const int n = m_reader.Get();
    if (n < 0 || n == kEndOfData) {
      m_ended = true;
    } else if (n < kEndOfData) {
      const size_t length = n + 1;
      const size_t there = m_reader.Read(to, length);
      std::memset(to + there, kMissing, length - there);
      to += length;
    } else {
      const size_t length = 257 - n;
      std::memset(to, m_reader.Get(), length);  // -1 is kMissing, too
      to += length;
    }
  }
  return to - mp_buf_begin;
}

}  // namespace qox::Filters
