// Rows stored as differences to a prediction: the PNG row filters and TIFF's horizontal differencing.
#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "base/core/Exception.h"
#include "io/codecs/BitStreamWriter.h"
#include "io/codecs/Codecs.h"

namespace qox::Filters {
namespace {

enum RowFilter : unsigned char { kSub = 1, kUp, kAverage, kPaeth };

// row[i] += other[i], 16 bytes at a time
void AddBytes(unsigned char* row, const unsigned char* other, size_t n) {
  using Lanes = unsigned char __attribute__((vector_size(16)));
  size_t i = 0;
  for (; i + sizeof(Lanes) <= n; i += sizeof(Lanes)) {
    Lanes a, b;
    std::memcpy(&a, row + i, sizeof a);
    std::memcpy(&b, other + i, sizeof b);
    a += b;
    std::memcpy(row + i, &a, sizeof a);
  }
  for (; i < n; ++i) row[i] += other[i];
}

unsigned char Paeth(int a, int b, int c) {
  const int pa = std::abs(b - c), pb = std::abs(a - c), pc = std::abs(a + b - 2 * c);
  return static_cast<unsigned char>(pa <= pb && pa <= pc ? a : pb <= pc ? b : c);
}

void UndoRowFilter(int filter, unsigned char* row, const unsigned char* prior, size_t n, size_t pixel) {
  const size_t first = std::min(n, pixel);
  switch (filter) {
    case kSub:
      for (size_t i = first; i < n; ++i) row[i] += row[i - pixel];
      break;
    case kUp:
      AddBytes(row, prior, n);
      break;
    case kAverage:
      for (size_t i = 0; i < first; ++i) row[i] += prior[i] / 2;
      for (size_t i = first; i < n; ++i) row[i] += (row[i - pixel] + prior[i]) / 2;
      break;
    case kPaeth:
      AddBytes(row, prior, first);
      for (size_t i = first; i < n; ++i) row[i] += Paeth(row[i - pixel], prior[i], prior[i - pixel]);
      break;
    default:  // 0, and whatever else there is: as it stands
      break;
  }
}

// The sizes come from files. Throws when they make no row, or one that no image has.
size_t RowSize(int bits, int colors, int columns) {
  constexpr int64_t kMaxBytes = 1 << 26;
  const bool sane = bits >= 1 && bits <= 32 && colors >= 1 && colors <= kMaxBytes && columns >= 1;
  const int64_t size = sane ? (int64_t{bits} * colors * columns + 7) / 8 : 0;
  if (!sane || size > kMaxBytes)
    QOX_FAIL("Predictor parameters are not valid: %d columns, %d colors, %d bits", columns, colors, bits);
  return size;
}

// Short rows are decoded many at a time.
size_t FillSize(size_t row_size) { return std::max<size_t>(4096 / row_size, 1) * row_size; }

}  // namespace

PNGPredictorDecode::PNGPredictorDecode(std::unique_ptr<Filter> source, int bits_per_component, int colors, int columns)
    : ReadingFilter(std::move(source), FillSize(RowSize(bits_per_component, colors, columns))),
      m_pixel_bytes(RowSize(bits_per_component, colors, 1)),
      m_prior(RowSize(bits_per_component, colors, columns)) {}

size_t PNGPredictorDecode::Process() {
  unsigned char* row = mp_buf_begin;
  const unsigned char* prior = m_prior.data();
  while (row != mp_buf_end && !m_ended) {
    const int filter = m_reader.Get();
    const size_t n = m_reader.Read(row, m_prior.size());
    UndoRowFilter(filter, row, prior, n, m_pixel_bytes);
    m_ended = n < m_prior.size();
    prior = row;
    row += n;
  }
  if (!m_ended) std::memcpy(m_prior.data(), prior, m_prior.size());
  return row - mp_buf_begin;
}

TIFFPredictorDecode::TIFFPredictorDecode(std::unique_ptr<Filter> source, int bits_per_component, int colors,
                                         int columns)
    : ReadingFilter(std::move(source), FillSize(RowSize(bits_per_component, colors, columns))),
      m_bits(bits_per_component),
      m_columns(columns),
      m_row_size(RowSize(bits_per_component, colors, columns)),
      m_samples(colors) {}

size_t TIFFPredictorDecode::Process() {
  if (m_ended) return 0;
  const size_t n = m_reader.Read(mp_buf_begin, m_buf_size);
  m_ended = n < m_buf_size;
  const size_t whole = (n + m_row_size - 1) / m_row_size * m_row_size;  // a short row is delivered at full length
  std::memset(mp_buf_begin + n, 0, whole - n);
  for (unsigned char* row = mp_buf_begin; row != mp_buf_begin + whole; row += m_row_size) UndoRow(row);
  return whole;
}

void TIFFPredictorDecode::UndoRow(unsigned char* row) {
  const size_t colors = m_samples.size();
  if (m_bits == 8) {
    for (size_t i = colors; i < m_row_size; ++i) row[i] += row[i - colors];
    return;
  }
  std::fill(m_samples.begin(), m_samples.end(), 0);
  BitStreamBufWriter writer(row, m_bits);  // stays behind what is read
  const unsigned char* next = row;
  uint64_t bits = 0;
  int num_bits = 0;
  for (size_t column = 0; column < m_columns; ++column) {
    for (uint32_t& sample : m_samples) {
      for (; num_bits < m_bits; num_bits += 8) bits = bits << 8 | *next++;
      num_bits -= m_bits;
      sample += static_cast<uint32_t>(bits >> num_bits);  // the writer masks it
      writer.PutSample(sample);
    }
  }
  writer.Flush();
}

PNGPredictorEncode::PNGPredictorEncode(std::unique_ptr<Filter> sink, int columns)
    : WritingFilter(std::move(sink), FillSize(RowSize(8, 1, columns))), m_prior(columns), m_filtered(columns) {}

// Runs on whole rows: the buffer holds some, and Flush takes care of the rest.
size_t PNGPredictorEncode::Process() {
  const size_t columns = m_prior.size();
  for (const unsigned char* row = mp_buf_begin; row + columns <= mp_pos; row += columns) {
    for (size_t i = 0; i < columns; ++i) m_filtered[i] = row[i] - m_prior[i];
    std::memcpy(m_prior.data(), row, columns);
    m_writer.WriteUChar(kUp);
    m_writer.WriteBuffer(m_filtered.data(), columns);
  }
  return m_buf_size;
}

void PNGPredictorEncode::Flush() {
  const size_t rest = Pending() % m_prior.size();
  Process();
  std::memmove(mp_buf_begin, mp_pos - rest, rest);
  mp_pos = mp_buf_begin + rest;
  m_avail = m_buf_size - rest;
  m_writer.Flush();
}

}  // namespace qox::Filters
