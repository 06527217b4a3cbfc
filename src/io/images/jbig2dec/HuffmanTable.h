// Numbers of JBIG2 as bits of varying length (ITU-T T.88, annex B).
#pragma once

#include <optional>
#include <vector>

#include "io/images/NumberReader.h"

namespace qox::Filters::JBIG2 {

// Zeros stand behind the end of the data.
class BitReader {
public:
  explicit BitReader(Bytes data = {}) noexcept : m_data(data) {}
  uint32_t Get(int num_bits) noexcept;
  void SkipToByte() noexcept { m_at = (m_at + 7) / 8 * 8; }
  Bytes Rest() const noexcept;              // from the next whole byte on
  Bytes GetBytes(uint64_t count) noexcept;  // the same, and goes behind them
  bool AtEnd() const noexcept { return m_at >= uint64_t{8} * m_data.size(); }

private:
  Bytes m_data;
  uint64_t m_at = 0;  // in bits
};

class HuffmanTable {
public:
  enum Kind : uint8_t { e_upwards, e_downwards, e_end_of_list };  // from `first`
  struct Line {
    uint8_t code_bits;  // 0: not in use
    uint8_t value_bits;
    int32_t first;
    Kind kind = e_upwards;
  };
  explicit HuffmanTable(std::vector<Line> lines);
  explicit HuffmanTable(Bytes segment);             // one that the data bring along
  static const HuffmanTable& Standard(int number);  // 1 to 15

  std::optional<int64_t> Decode(BitReader& bits) const;  // nothing: the end of a list

private:
  static std::vector<Line> ReadLines(Bytes segment);

  struct Length {
    uint32_t first_code = 0, count = 0, first_line = 0;
  };
  std::vector<Line> m_lines;  // the shorter codes first; codes of one length follow each other
  Length m_lengths[33];
};

}  // namespace qox::Filters::JBIG2
