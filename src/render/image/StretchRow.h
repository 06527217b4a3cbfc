// Rows of a picture stretched to the columns of a page, the sum of two neighbours for each
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace qox::PDF {

class StretchedColumns {
public:
  // What may be read behind the last sample of a row, and written behind the last column
  static constexpr size_t kSpare = 64;

  explicit StretchedColumns(int sample_size = 1) : m_sample_size(sample_size) {}

  // The next column lies between a sample and the one behind it, whose weight is in 1/256.
  void Add(uint32_t sample, uint32_t weight);
  void Finish();
  // The samples are taken as they are, one after the other, from this byte on.
  bool IsCopy() const noexcept { return m_is_copy; }
  uint32_t FirstByte() const noexcept { return m_begins.front(); }

  void Stretch(const uint8_t* in, uint8_t* out) const;

private:
  template <int N>
  void StretchEach(const uint8_t* in, uint8_t* out) const;
  void StretchGrays(const uint8_t* in, uint8_t* out) const;
  template <int N>
  void StretchColors(const uint8_t* in, uint8_t* out) const;

  int m_sample_size;
  bool m_is_copy = true;
  std::vector<uint32_t> m_begins;   // in bytes
  std::vector<uint16_t> m_weights;  // each as often as there are lanes for a sample
};

}  // namespace qox::PDF
