/*
 * Decodes a row at a time through a fixed chain: packed bytes are read and padded, split into one
 * byte a sample, tested against the colour key, sent through the tables of the components and
 * converted to the colours that are drawn. Steps that would change nothing are left out. The first
 * error is kept; from then on the source is left alone, and rows are made of padding.
 */
#include "render/image/SampleRows.h"

#include <cstring>

#include "base/core/Exception.h"
#include "pdf/colour/ColorSpaceImpl.h"

namespace qox::PDF {

namespace {

constexpr uint64_t kMostBytes = 1u << 28;  // of one row
constexpr uint8_t kMissing = 0xFF, kDamaged = 0xCF;

// The highest bits come first: with 2 bits, 0xB4 gives 2, 3, 1, 0. The last loop takes the rest
// from one partly used byte, and reads nothing when count is 0.
template <int bits>
void UnpackBits(const uint8_t* in, size_t count, uint8_t* out) {
  constexpr int kMask = (1 << bits) - 1;
  constexpr size_t kInByte = 8 / bits;
  for (; count >= kInByte; count -= kInByte, ++in)
    for (int shift = 8 - bits; shift >= 0; shift -= bits) *out++ = static_cast<uint8_t>(*in >> shift & kMask);
  for (int shift = 8 - bits; count--; shift -= bits) *out++ = static_cast<uint8_t>(*in >> shift & kMask);
}

}  // namespace

// Two bytes a sample is the most that any depth needs. Rows take whole bytes: 10 samples of 1 bit
// need (10 + 7) / 8 = 2. m_samples stays empty when the packed bytes can serve as they are, and
// Next and IsHidden go by that.
SampleRows::SampleRows(std::shared_ptr<const SampleFormat> format, std::unique_ptr<Filters::Filter> data)
    : m_format(std::move(format)), m_data(std::move(data)), m_reader(*m_data) {
  const uint64_t samples = uint64_t{m_format->width} * m_format->tables.size();
  QOX_REQUIRE(samples * 2 <= kMostBytes, "The rows of the image are too long");
  m_packed.resize((samples * static_cast<uint64_t>(m_format->bits) + 7) / 8);
  if (!m_format->keeps_bytes || m_format->bits != 8) m_samples.resize(samples);
  if (m_format->space) m_colors.resize(size_t{m_format->width} * static_cast<size_t>(m_format->components));
}

bool SampleRows::HasEnded() {
  if (m_error.empty()) {
    try {
      return m_reader.Peek() < 0;
    } catch (const Common::Exception& e) {
      m_error = e.GetMessage();
    }
  }
  return true;
}

void SampleRows::Read() {
  size_t done = 0;
  if (m_error.empty()) {
    try {
      done = m_reader.Read(m_packed.data(), m_packed.size());
    } catch (const Common::Exception& e) {
      m_error = e.GetMessage();
    }
  }
  // An exception leaves done at 0, so the row in which it came is padded whole. The padding stands
  // for undecoded samples: its colour on the page depends on the tables and the space.
  std::memset(m_packed.data() + done, m_error.empty() ? kMissing : kDamaged, m_packed.size() - done);
}

void SampleRows::Unpack() {
  const size_t count = m_samples.size();
  switch (m_format->bits) {
    case 1:
      UnpackBits<1>(m_packed.data(), count, m_samples.data());
      break;
    case 2:
      UnpackBits<2>(m_packed.data(), count, m_samples.data());
      break;
    case 4:
      UnpackBits<4>(m_packed.data(), count, m_samples.data());
      break;
    case 8:
      std::memcpy(m_samples.data(), m_packed.data(), count);
      break;
    case 16:
      for (size_t i = 0; i < count; ++i) m_samples[i] = m_packed[2 * i];
  }
}

// The default range of a table, from 1 to 0, holds no value, so one such component keeps the pixel
// visible.
bool SampleRows::IsHidden(uint32_t pixel) const {
  const auto& tables = m_format->tables;
  const uint8_t* const samples = (m_samples.empty() ? m_packed : m_samples).data() + size_t{pixel} * tables.size();
  for (size_t k = 0; k < tables.size(); ++k)
    if (samples[k] < tables[k].first_hidden || samples[k] > tables[k].last_hidden) return false;
  return true;
}

void SampleRows::ConvertColors(const uint8_t* bytes) {
  const SampleFormat& format = *m_format;
  const size_t size = size_t{format.width} * format.tables.size();
  uint8_t* const colors = m_colors.data();
  if (format.keeps_inks) {
    if (format.space.GetType() != ColorSpace::e_indexed) {
      // Needs as many drawn components as there are samples in a pixel, since m_colors was sized
      // by the former.
      std::memcpy(colors, bytes, size);
      return;
    }
    const uint8_t* const palette = format.space.GetLookupTable();
    const auto inks = static_cast<size_t>(format.components);
    for (size_t i = 0; i < size; ++i) std::memcpy(colors + i * inks, palette + bytes[i] * inks, inks);
    return;
  }
  format.space.GetImpl().ConvertRow(static_cast<Color::Target>(format.components), bytes, size, colors);
  if (format.components == 3) {
    for (size_t i = 0; i < m_colors.size(); i += 3) std::swap(colors[i], colors[i + 2]);
  } else if (format.components == 4) {
    for (uint8_t& ink : m_colors) ink = static_cast<uint8_t>(255 - ink);
  }
}

void SampleRows::Next(uint8_t* row) {
  Read();
  if (!m_samples.empty()) Unpack();
  const SampleFormat& format = *m_format;
  const uint32_t width = format.width;
  std::vector<bool> hidden;
  // This has to come before the tables, which overwrite m_samples: the ranges of the key are
  // compared with the samples as they were stored.
  if (format.has_color_key) {
    hidden.resize(width);
    for (uint32_t x = 0; x < width; ++x) hidden[x] = IsHidden(x);
  }
  const uint8_t* bytes = m_packed.data();
  if (!m_samples.empty()) {
    const size_t components = format.tables.size();
    if (!format.keeps_bytes)
      for (size_t k = 0; k < components; ++k)
        for (size_t i = k; i < m_samples.size(); i += components) m_samples[i] = format.tables[k].bytes[m_samples[i]];
    bytes = m_samples.data();
  }
  if (!format.space) {
    std::memcpy(row, bytes, width);
    return;
  }

  ConvertColors(bytes);
  const uint8_t* color = m_colors.data();
  if (!format.has_color_key) {
    std::memcpy(row, color, m_colors.size());
    return;
  }
  const auto components = static_cast<size_t>(format.components);
  for (uint32_t x = 0; x < width; ++x, color += components, row += components + 1) {
    if (hidden[x]) {
      std::memset(row, 0, components + 1);
    } else {
      std::memcpy(row, color, components);
      row[components] = 255;
    }
  }
}

}  // namespace qox::PDF
