// A picture in a file: rows without gaps of red, green, blue and alpha. It is walked row by row:
//
//   for (bool more = file.Begin(); more; more = file.Next()) {
//     Draw(file.GetRow());
//     file.FlushRow();
//   }
#pragma once

#include <span>
#include <string>
#include <vector>

#include "os/Files.h"

namespace qox::PDF {

class RasterOutputStreamRGBA {
public:
  // Keeps the rows that an existing file has.
  RasterOutputStreamRGBA(const std::string& path, int32_t width, int32_t height);

  bool Begin();  // false when there are no rows
  bool Next();   // false at the end
  bool IsEnd() const noexcept { return m_row >= m_height; }
  // As the file has it; white when it ends before.
  std::span<uint8_t> GetRow() noexcept { return m_buffer; }
  void FlushRow();

private:
  bool Load();

  os::File m_file;
  int32_t m_height, m_row = 0;
  std::vector<uint8_t> m_buffer;
};

}  // namespace qox::PDF
