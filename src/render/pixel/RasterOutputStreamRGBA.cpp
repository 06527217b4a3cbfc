/*
 * Moves one row at a time between a file and m_buffer: Begin and Next load the row at m_row, and
 * FlushRow writes the buffer back to the same place. It has to be called before Next, which
 * overwrites the buffer.
 */
#include "render/pixel/RasterOutputStreamRGBA.h"

#include <algorithm>

#include "base/core/Exception.h"

namespace qox::PDF {

RasterOutputStreamRGBA::RasterOutputStreamRGBA(const std::string& path, int32_t width, int32_t height)
    : m_height(height), m_buffer(static_cast<size_t>(width) * 4) {
  std::error_code error;
  m_file = os::File(path, os::OpenMode::kAppend, error);
  QOX_REQUIRE_AS("fstream", m_file.IsOpen(), "Unable to open file for raster output");
}

bool RasterOutputStreamRGBA::Begin() {
  m_row = 0;
  return Load();
}

bool RasterOutputStreamRGBA::Next() {
  // m_row stops at m_height, so further calls keep returning false.
  if (!IsEnd()) ++m_row;
  return Load();
}

bool RasterOutputStreamRGBA::Load() {
  if (IsEnd()) return false;
  const uint64_t offset = static_cast<uint64_t>(m_row) * m_buffer.size();
  // A row that is only partly there becomes white as a whole.
  if (m_file.ReadAt(offset, m_buffer.data(), m_buffer.size()) < m_buffer.size())
    std::fill(m_buffer.begin(), m_buffer.end(), uint8_t{255});
  return true;
}

void RasterOutputStreamRGBA::FlushRow() {
  try {
    m_file.WriteAt(static_cast<uint64_t>(m_row) * m_buffer.size(), m_buffer.data(), m_buffer.size());
  } catch (const std::system_error&) {
    QOX_REQUIRE_AS("actually_written == m_width", false, "Write of %u bytes to raster file failed",
                   static_cast<unsigned>(m_buffer.size()));
  }
}

}  // namespace qox::PDF
