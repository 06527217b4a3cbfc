// CCITTFaxEncode of Codecs.h.
#include <algorithm>
#include <bit>
#include <cstring>

#include "io/codecs/Codecs.h"
#include "io/codecs/FaxCodes.h"

namespace qox::Filters {
namespace {

constexpr FaxCode kPass{1, 4}, kHorizontal{1, 3};
constexpr FaxCode kVertical[] = {{2, 7}, {2, 6}, {2, 3}, {1, 1}, {3, 3}, {3, 6}, {3, 7}};  // 3 left to 3 right

size_t RowSize(uint32_t width) { return (size_t{width} + 7) / 8; }

}  // namespace

// The buffer holds whole rows, so that they are encoded where they lie.
CCITTFaxEncode::CCITTFaxEncode(std::unique_ptr<Filter> sink, uint32_t width, size_t buffer_size)
    : WritingFilter(std::move(sink),
                    std::max<size_t>(buffer_size / std::max<size_t>(RowSize(width), 1), 1) * RowSize(width)),
      m_width(width),
      m_reference(4, width) {}

void CCITTFaxEncode::AttachFilter(std::unique_ptr<Filter> sink) {
  WritingFilter::AttachFilter(std::move(sink));
  m_reference.assign(4, m_width);
  m_num_bits = 0;
}

size_t CCITTFaxEncode::Process() {
  if (m_finished) return 0;
  const size_t row_size = RowSize(m_width);
  for (const unsigned char* row = mp_buf_begin; row_size && row + row_size <= mp_pos; row += row_size) {
    FindChanges(row);
    EncodeRow();
    m_changes.swap(m_reference);
  }
  return m_buf_size;
}

void CCITTFaxEncode::Flush() {
  if (m_finished) return;
  Process();
  if (m_num_bits) m_writer.WriteUChar(static_cast<unsigned char>(m_bits << (8 - m_num_bits)));
  m_writer.Flush();
  m_finished = true;
  m_avail = 0;
}

// 64 pixels at a time: a bit differs from the one before it exactly where the colour changes.
void CCITTFaxEncode::FindChanges(const unsigned char* row) {
  m_changes.clear();
  uint64_t before = 0;
  for (uint32_t from = 0; from < m_width;) {
    const uint32_t count = std::min(m_width - from, 64u);
    uint64_t pixels = 0;
    std::memcpy(&pixels, row + from / 8, (count + 7) / 8);
    pixels = __builtin_bswap64(pixels);
    uint64_t changes = pixels ^ (pixels >> 1 | before << 63);
    before = pixels & 1;
    while (changes) {
      const int at = std::countl_zero(changes);
      if (at >= static_cast<int>(count)) break;
      m_changes.push_back(from + at);
      changes &= ~(uint64_t{1} << (63 - at));
    }
    from += count;
  }
  m_changes.insert(m_changes.end(), 4, m_width);
}

// a and b are the indices of a1 and b1 of the standard: the next changes after `position` in this row and, to the same
// colour, in the row before.
void CCITTFaxEncode::EncodeRow() {
  uint32_t position = 0;
  size_t a = 0, b = 0;
  do {
    const int64_t distance = int64_t{m_changes[a]} - m_reference[b];
    if (m_reference[b + 1] < m_changes[a]) {
      Put(kPass);
      position = m_reference[b + 1];
    } else if (distance >= -3 && distance <= 3) {
      Put(kVertical[distance + 3]);
      position = m_changes[a++];
      b = b ? b - 1 : 1;
    } else {
      Put(kHorizontal);
      PutRun(m_changes[a] - position, a & 1);
      PutRun(m_changes[a + 1] - m_changes[a], !(a & 1));
      position = m_changes[a + 1];
      a += 2;
    }
    while (m_reference[b] <= position && m_reference[b] < m_width) b += 2;
  } while (position < m_width);
}

void CCITTFaxEncode::PutRun(uint32_t length, bool black) {
  const FaxCode* codes = kFaxCodes[black];
  constexpr uint32_t kLongest = FaxRun(kNumFaxCodes - 1);
  for (; length >= kLongest + 64; length -= kLongest) Put(codes[kNumFaxCodes - 1]);
  if (length >= 64) Put(codes[63 + length / 64]);
  Put(codes[length % 64]);
}

void CCITTFaxEncode::Put(FaxCode code) {
  m_bits = m_bits << code.length | code.bits;
  for (m_num_bits += code.length; m_num_bits >= 8;) {
    m_num_bits -= 8;
    m_writer.WriteUChar(static_cast<unsigned char>(m_bits >> m_num_bits));
  }
}

}  // namespace qox::Filters
