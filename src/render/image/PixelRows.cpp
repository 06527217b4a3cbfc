/*
 * Pads the data of an image without end, so that the filter that converts them can fill each row,
 * and counts the true bytes. PixelRows takes its rows from that filter and changes them on the way
 * out. It compares the rows handed out with the true size to tell when only padding is left.
 */
#include "render/image/PixelRows.h"

#include <cstring>

#include "base/core/Exception.h"

namespace qox::PDF {

namespace {

constexpr uint8_t kMissing = 0xFF, kDamaged = 0xCF;
constexpr uint64_t kMostBytes = 1u << 28;  // of one row

uint8_t Luminance(const uint8_t* rgb) {
  return static_cast<uint8_t>((77 * rgb[0] + 151 * rgb[1] + 28 * rgb[2] + 128) >> 8);
}

}  // namespace

size_t FilledData::Process() {
  size_t done = 0;
  if (!m_ended) {
    try {
      done = m_reader.Read(mp_buf_begin, m_buf_size);
    } catch (const Common::Exception& e) {
      m_error = e.GetMessage();
    }
    m_size += done;
    // A failed read leaves done at 0, so it ends the data as a short one does, and the source is
    // not read again.
    m_ended = done < m_buf_size;
  }
  std::memset(mp_buf_begin + done, m_error.empty() ? kMissing : kDamaged, m_buf_size - done);
  return m_buf_size;
}

PixelRows::PixelRows(std::unique_ptr<Filters::Filter> pixels, const FilledData& data, uint64_t data_row, uint32_t width,
                     int pixel_size, Change change)
    : m_pixels(std::move(pixels)),
      m_reader(*m_pixels),
      m_data(data),
      m_data_row(data_row),
      m_row_size(size_t{width} * static_cast<size_t>(pixel_size)),
      m_pixel_size(static_cast<size_t>(pixel_size)),
      m_change(change) {
  QOX_REQUIRE(uint64_t{m_row_size} <= kMostBytes, "The rows of the image are too long");
  if (change == Change::gray_of_rgb) m_rgb.resize(m_row_size);
}

bool PixelRows::HasEnded() {
  m_reader.Peek();  // reads on, so that an end right here is noticed
  // The filter may have read ahead of the rows, so the end of the data is not enough: 100 bytes at
  // 30 a row end after row 4, as 120 >= 100.
  return m_data.HasEnded() && m_rows * m_data_row >= m_data.DataSize();
}

void PixelRows::Next(uint8_t* row) {
  uint8_t* const pixels = m_rgb.empty() ? row : m_rgb.data();
  m_reader.Read(pixels, m_row_size);
  ++m_rows;
  const uint8_t* const end = pixels + m_row_size;
  switch (m_change) {
    case Change::none:
      break;
    case Change::gray_of_rgb:
      for (const uint8_t* at = pixels; at != end; at += m_pixel_size) {
        *row++ = Luminance(at);
        if (m_pixel_size == 4) *row++ = at[3];
      }
      break;
    case Change::clear_hidden:
      for (uint8_t* at = row; at != end; at += m_pixel_size)
        if (at[m_pixel_size - 1] == 0) std::memset(at, 0, m_pixel_size);
  }
}

}  // namespace qox::PDF
