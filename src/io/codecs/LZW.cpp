// LZWDecode of Codecs.h.
#include "io/codecs/Codecs.h"

namespace qox::Filters {
namespace {

constexpr size_t kFillSize = 16384;

}  // namespace

LZWDecode::LZWDecode(std::unique_ptr<Filter> source, int early_change)
    : ReadingFilter(std::move(source), kFillSize), m_early_change(early_change != 0) {
  for (int code = 0; code < kClear; ++code) {
    const auto byte = static_cast<unsigned char>(code);
    m_table[code] = {1, 0, byte, byte};
  }
}

int LZWDecode::NextCode() {
  for (; m_num_bits < m_width; m_num_bits += 8) {
    const int byte = m_reader.Get();
    if (byte < 0) return kEndOfData;
    m_bits = m_bits << 8 | static_cast<unsigned>(byte);
  }
  m_num_bits -= m_width;
  return m_bits >> m_num_bits & ((1 << m_width) - 1);
}

void LZWDecode::Clear() {
  m_next = kFirstFree;
  m_width = 9;
  m_previous = kClear;
}

// A string is never longer than the table, so that the buffer is left before one could be cut.
size_t LZWDecode::Process() {
  unsigned char* to = mp_buf_begin;
  while (!m_ended && mp_buf_end - to >= kTableSize) {
    const int code = NextCode();
    if (code == kClear) {
      Clear();
      continue;
    }
    if (m_next == kTableSize) Clear();  // full, and the stream goes on without one
    const bool is_first = m_previous == kClear;
    if (code == kEndOfData || code > (is_first ? kClear : m_next)) {
      m_ended = true;
      break;
    }
    if (!is_first) {
      // The new string is the previous one and the first byte of this one, which may be the new string itself.
      const Entry& previous = m_table[m_previous];
      m_table[m_next] = {static_cast<uint16_t>(previous.length + 1), static_cast<uint16_t>(m_previous), previous.first,
                         code == m_next ? previous.first : m_table[code].first};
      ++m_next;
      if (m_next + m_early_change >= 1 << m_width && m_width < 12) ++m_width;
    }
    to += m_table[code].length;
    unsigned char* at = to;
    for (int c = code, n = m_table[code].length; n; --n, c = m_table[c].prefix) *--at = m_table[c].last;
    m_previous = code;
  }
  return to - mp_buf_begin;
}

}  // namespace qox::Filters
