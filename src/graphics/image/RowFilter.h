// Makes rows of one length from rows of another.
#pragma once

#include <functional>
#include <vector>

#include "io/codecs/Codecs.h"

namespace qox::Img {

// Reads rows of a fixed size from a source, has a function convert each one and gives out what it
// wrote. The result is zeroed before each call, because PutSample only sets bits and can't clear
// any. An incomplete last row is dropped and ends the data; so does a row size of 0, which would
// otherwise give rows without end.
class RowFilter final : public Filters::ReadingFilter {
public:
  using Convert = std::function<void(const uint8_t* row, uint8_t* result)>;

  RowFilter(std::unique_ptr<Filters::Filter> source, size_t row_size, size_t result_size, Convert convert)
      : ReadingFilter(std::move(source), result_size), m_convert(std::move(convert)), m_row(row_size) {}
  const char* GetName() const override { return "RowFilter"; }

private:
  size_t Process() override {
    if (m_row.empty() || m_reader.Read(m_row.data(), m_row.size()) < m_row.size()) return 0;
    std::fill_n(mp_buf_begin, m_buf_size, uint8_t{0});
    m_convert(m_row.data(), mp_buf_begin);
    return m_buf_size;
  }

  Convert m_convert;
  std::vector<uint8_t> m_row;
};

// Samples of 1, 2, 4, 8 or 16 bits in a row
inline uint32_t GetSample(const uint8_t* row, size_t index, int bits) noexcept {
  if (bits == 8) return row[index];
  if (bits == 16) return static_cast<uint32_t>(row[2 * index] << 8 | row[2 * index + 1]);
  const size_t at = index * static_cast<size_t>(bits);
  // The first sample lies in the highest bits. Sample 5 of 2 bits starts at bit 10, so byte 1 is
  // shifted right by 8 - 2 - 2 = 4 and masked with 3.
  return row[at / 8] >> (8 - static_cast<size_t>(bits) - at % 8) & ((1u << bits) - 1);
}
// Into a row of zeros
inline void PutSample(uint8_t* row, size_t index, int bits, uint32_t sample) noexcept {
  if (bits == 16) {
    row[2 * index] = static_cast<uint8_t>(sample >> 8);
    row[2 * index + 1] = static_cast<uint8_t>(sample);
  } else {
    const size_t at = index * static_cast<size_t>(bits);
    // The sample must fit into its bits, or it would spill into the samples before it.
    row[at / 8] |= static_cast<uint8_t>(sample << (8 - static_cast<size_t>(bits) - at % 8));
  }
}

}  // namespace qox::Img
