/*
 * Two filters that pull packed samples from a source they own and change them a buffer at a time.
 * Their constructors work out tables for samples of up to 8 bits where values change, so that
 * Process mostly looks things up; 16 bits are handled directly. Buffers end anywhere in a row, so
 * the place in the row, and for decoding the component, is kept from one call to the next.
 */
#include "pdf/image/SampleFilters.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "base/core/Exception.h"

namespace qox::PDF {
namespace {

// An even number, so that a full buffer never splits a sample of 16 bits.
constexpr size_t kBufferSize = 4096;

bool IsPacked(int bits) { return bits == 1 || bits == 2 || bits == 4; }

size_t RowSize(uint32_t width, int components) { return size_t{width} * static_cast<size_t>(std::max(components, 0)); }

}  // namespace

ImageByteNormalizer::ImageByteNormalizer(std::unique_ptr<Filters::Filter> source, uint32_t width, int components,
                                         int bits, bool widen)
    : ReadingFilter(std::move(source), kBufferSize),
      m_bits(bits),
      m_row_size(RowSize(width, components)),
      m_left_in_row(m_row_size) {
  // An empty row or an unknown depth ends the data before anything is read.
  m_ended = m_row_size == 0 || !(IsPacked(bits) || bits == 8 || bits == 16);
  if (m_ended || !IsPacked(bits)) return;
  // The factor is exact for each packed depth: 255, 85 and 17 for 1, 2 and 4 bits. The byte 0x1B
  // holds the 2-bit samples 0, 1, 2, 3, which become 0, 85, 170, 255 when widened.
  const unsigned largest = (1u << bits) - 1, factor = widen ? 255 / largest : 1;
  m_per_byte = 8 / static_cast<size_t>(bits);
  m_expanded.resize(256);
  for (unsigned byte = 0; byte < 256; ++byte)
    for (size_t i = 0; i < m_per_byte; ++i)
      m_expanded[byte][i] = static_cast<uint8_t>((byte >> (8 - (i + 1) * bits) & largest) * factor);
}

size_t ImageByteNormalizer::Process() {
  if (m_ended) return 0;
  if (m_bits == 8) return m_reader.Read(mp_buf_begin, m_buf_size);
  if (m_bits == 16) return TakeUpperBytes();
  uint8_t* out = mp_buf_begin;
  // Each round copies 8 bytes, however few of them count, so it needs room for 8. The next round
  // overwrites the surplus.
  for (const uint8_t* const last = mp_buf_end - kMostPerByte; out <= last;) {
    const int byte = m_reader.Get();
    if (byte < 0) {
      m_ended = true;
      break;
    }
    std::memcpy(out, m_expanded[static_cast<size_t>(byte)].data(), kMostPerByte);
    // The end of a row cuts off the padding: of 10 samples of 1 bit, the first byte gives 8 and
    // the second 2, and its other six bits are dropped.
    const size_t count = std::min(m_per_byte, m_left_in_row);
    out += count;
    m_left_in_row -= count;
    if (m_left_in_row == 0) m_left_in_row = m_row_size;
  }
  return static_cast<size_t>(out - mp_buf_begin);
}

// Works in place: the byte read at 2 * i is never behind the one written at i, so nothing is
// overwritten before it is used. A single byte left at the end is dropped.
size_t ImageByteNormalizer::TakeUpperBytes() {
  const size_t count = m_reader.Read(mp_buf_begin, m_buf_size & ~size_t{1}) / 2;
  for (size_t i = 0; i < count; ++i) mp_buf_begin[i] = mp_buf_begin[2 * i];
  return count;
}

// `decode` must have two numbers for each component, which ApplyDecode checks beforehand. Each
// pair is kept as its start and its extent, which is negative when the pair inverts.
PDFImageDecode::PDFImageDecode(std::unique_ptr<Filters::Filter> source, uint32_t width, int components, int bits,
                               const SDF::Obj& decode)
    : ReadingFilter(std::move(source), kBufferSize),
      m_bits(bits),
      m_row_size(RowSize(width, components)),
      m_left_in_row(m_row_size) {
  QOX_REQUIRE(IsPacked(bits) || bits == 8 || bits == 16, "Disallowed bit depth");
  for (size_t k = 0; k < static_cast<size_t>(std::max(components, 0)); ++k) {
    const double low = decode.GetAt(2 * k)->GetNumber();
    m_ranges.push_back({low, decode.GetAt(2 * k + 1)->GetNumber() - low});
  }
  m_ended = m_row_size == 0;
  if (bits == 16) return;
  m_tables.resize(m_ranges.size());
  for (size_t k = 0; k < m_tables.size(); ++k)
    for (uint32_t sample = 0; sample < 1u << bits; ++sample)
      m_tables[k][sample] = static_cast<uint8_t>(Map(sample, m_ranges[k]));
  // A single bit is kept or turned round, whatever the second number says.
  if (bits == 1 && components == 1) {
    // The general formula cuts off fractions, so [0 0.5] would turn both values of a bit into 0.
    // Going by the first number alone keeps them apart.
    const bool inverts = m_ranges[0].low != 0;
    m_tables[0][0] = inverts;
    m_tables[0][1] = !inverts;
  }
}

// Inverting 8 bits by [1 0] makes 255 - 200 = 55 of 200. With [0 2] the same sample gives 400, of
// which the lower 8 bits, 144, remain.
uint32_t PDFImageDecode::Map(uint32_t sample, const Range& range) const {
  const uint32_t largest = (1u << m_bits) - 1;
  const double mapped = largest * range.low + sample * range.size;
  // Converting a double that int64_t cannot hold is undefined, so such results, and NaN, which
  // fails the comparison, become 0.
  return std::abs(mapped) < 9e18 ? static_cast<uint32_t>(static_cast<int64_t>(mapped)) & largest : 0;
}

size_t PDFImageDecode::Process() {
  if (m_ended) return 0;
  const size_t size = m_reader.Read(mp_buf_begin, m_buf_size);
  if (m_bits == 16) {
    // An odd count would leave half a sample, and MapWords steps by two until it meets the end
    // exactly.
    if (size % 2) QOX_FAIL("BitsPerSample per sample is not valid.");
    MapWords(size);
  } else {
    MapPacked(size);
  }
  return size;
}

// Rows of 16-bit samples have no padding, so only the component has to be followed, from one
// buffer into the next.
void PDFImageDecode::MapWords(size_t size) {
  for (uint8_t* at = mp_buf_begin; at != mp_buf_begin + size; at += 2) {
    const uint32_t mapped = Map(static_cast<uint32_t>(at[0] << 8 | at[1]), m_ranges[m_component]);
    at[0] = static_cast<uint8_t>(mapped >> 8);
    at[1] = static_cast<uint8_t>(mapped);
    if (++m_component == m_ranges.size()) m_component = 0;
  }
}

// Takes each byte apart and puts it together again with the mapped samples in their old places.
// Padding becomes 0 instead of being mapped: three 2-bit samples 0, 1, 2 in 0x18, inverted, give
// 3, 2, 1 and 0xE4. A row holds whole pixels, so m_component is back at 0 when it ends.
void PDFImageDecode::MapPacked(size_t size) {
  const unsigned largest = (1u << m_bits) - 1;
  for (uint8_t* at = mp_buf_begin; at != mp_buf_begin + size; ++at) {
    unsigned mapped = 0;
    for (int shift = 8 - m_bits; shift >= 0 && m_left_in_row; shift -= m_bits, --m_left_in_row) {
      mapped |= static_cast<unsigned>(m_tables[m_component][*at >> shift & largest]) << shift;
      if (++m_component == m_ranges.size()) m_component = 0;
    }
    *at = static_cast<uint8_t>(mapped);
    if (m_left_in_row == 0) m_left_in_row = m_row_size;
  }
}

}  // namespace qox::PDF
