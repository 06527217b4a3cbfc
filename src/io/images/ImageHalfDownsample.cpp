// ImageHalfDownsample of ImageCodecs.h: pictures in half their size, as often as wanted.
#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "io/images/ImageCodecs.h"

namespace qox::Filters {
namespace {

size_t Absolute(int n) { return std::abs(static_cast<ptrdiff_t>(n)); }
// Rounds up, so that a partly filled box still gets its pixel: 5 with shift 2 is (5 + 3) >> 2 = 2.
size_t Reduced(int n, int shift) { return (Absolute(n) + (size_t{1} << shift) - 1) >> shift; }

// Averages 2 x 2 boxes, four of them at a time in the 16-bit lanes of a word.
void AverageBoxes(const unsigned char* upper, const unsigned char* lower, size_t n, unsigned char* out) {
  // Four samples of 255 sum to 1020, which fits a 16-bit lane, so no carry reaches the next one.
  constexpr uint64_t kLanes = 0x00FF00FF00FF00FF;
  size_t x = 0;
  for (; x + 4 <= n; x += 4) {
    uint64_t a, b;
    std::memcpy(&a, upper + 2 * x, 8);
    std::memcpy(&b, lower + 2 * x, 8);
    // The shift pushes two bits of a lane into the one below; the last mask removes them.
    uint64_t sum = ((a & kLanes) + (a >> 8 & kLanes) + (b & kLanes) + (b >> 8 & kLanes)) >> 2 & kLanes;
    sum = (sum | sum >> 8) & 0x0000FFFF0000FFFF;
    const uint32_t four = static_cast<uint32_t>(sum | sum >> 16);
    std::memcpy(out + x, &four, 4);
  }
  for (; x < n; ++x) out[x] = (upper[2 * x] + upper[2 * x + 1] + lower[2 * x] + lower[2 * x + 1]) >> 2;
}

}  // namespace

ImageLayout::ImageLayout(uint32_t width, uint32_t height, uint32_t components, int32_t bits_per_component) noexcept
    : height(height), width(width), components(components), bits_per_component(-16) {
  for (int32_t bits : {0, 1, 2, 4, 8, 16}) {
    if (bits == bits_per_component) this->bits_per_component = bits;
  }
}

// m_sums has room for whole boxes, and m_row for all samples even if row_bytes is smaller: 5 RGB
// pixels with shift 1 give 15 samples a row and 18 sums.
ImageHalfDownsample::ImageHalfDownsample(std::unique_ptr<Filter> source, int components, int width, int height,
                                         int row_bytes, int shift)
    : ReadingFilter(std::move(source), Reduced(width, shift) * Absolute(components)),
      m_components(Absolute(components)),
      m_row_samples(Absolute(width) * m_components),
      m_row_bytes(Absolute(row_bytes)),
      m_rows_left(Absolute(height)),
      m_shift(shift),
      m_row(std::max(m_row_bytes, m_row_samples)),
      m_sums(m_buf_size << shift) {}

void ImageHalfDownsample::AddRow(uint32_t times) {
  for (size_t i = 0; i < m_row_samples; ++i) m_sums[i] += m_row[i] * times;
}

size_t ImageHalfDownsample::Process() {
  const uint32_t factor = 1u << m_shift;
  const uint32_t band = m_row_samples ? std::min(factor, m_rows_left) : 0;
  std::fill(m_sums.begin(), m_sums.end(), 0);
  uint32_t rows = 0;
  for (; rows < band && m_reader.Read(m_row.data(), m_row_bytes); ++rows) AddRow(1);
  // A source that ends early leaves no rows to wait for, so the next call gives 0.
  m_rows_left = rows == band ? m_rows_left - band : 0;
  if (rows == 0) return 0;
  // With height 5 and shift 2 the second band has one row, which is added 3 times more, so the
  // divisor below holds for short bands too.
  if (rows < factor) AddRow(factor - rows);  // the last row stands for those that the image lacks

  // Repeats the last pixel to the right: for grey of width 5 and shift 1, m_sums[5] becomes
  // m_sums[4].
  for (size_t i = m_row_samples; i < m_sums.size(); ++i) m_sums[i] = m_sums[i - m_components];
  // Half the divisor, for rounding: with shift 1 a sum of 7 gives (7 + 2) >> 2 = 2.
  const uint64_t half = (uint64_t{1} << 2 * m_shift) / 2;
  const uint32_t* box = m_sums.data();
  for (unsigned char* out = mp_buf_begin; out != mp_buf_end; box += (factor - 1) * m_components) {
    for (size_t k = 0; k < m_components; ++k, ++box) {
      uint64_t sum = half;
      for (uint32_t x = 0; x < factor; ++x) sum += box[x * m_components];
      *out++ = static_cast<unsigned char>(sum >> 2 * m_shift);
    }
  }
  return m_buf_size;
}

ImageHalfDownsampleGrayscale::ImageHalfDownsampleGrayscale(std::unique_ptr<Filter> source, int width, int height,
                                                           int row_bytes)
    : ReadingFilter(std::move(source), Reduced(width, 1)),
      m_width(Absolute(width)),
      m_row_bytes(Absolute(row_bytes)),
      m_rows_left(Absolute(height)),
      m_upper(std::max(m_row_bytes, 2 * m_buf_size)),
      m_lower(m_upper.size()) {}

bool ImageHalfDownsampleGrayscale::ReadRow(std::vector<unsigned char>& row) {
  if (m_rows_left == 0 || m_width == 0 || !m_reader.Read(row.data(), m_row_bytes)) {
    m_rows_left = 0;
    return false;
  }
  // Fills the second column of the last box, for width 5 row[5] from row[4]; the constructor makes
  // the rows at least 2 * m_buf_size long for this.
  if (m_width % 2) row[m_width] = row[m_width - 1];
  --m_rows_left;
  return true;
}

size_t ImageHalfDownsampleGrayscale::Process() {
  if (!ReadRow(m_upper)) return 0;
  // The lower row has a buffer of its own, so when its read fails the upper one is still whole and
  // can stand for it.
  const bool has_lower = ReadRow(m_lower);
  AverageBoxes(m_upper.data(), has_lower ? m_lower.data() : m_upper.data(), m_buf_size, mp_buf_begin);
  return m_buf_size;
}

}  // namespace qox::Filters
