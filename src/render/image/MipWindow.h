// The last rows of a picture at the sizes in which it is drawn: level L is the picture halved L times, each pixel the
// mean of four. Rows go in one by one; what has been halved and drawn is overwritten, so a picture of any height needs
// the memory of a few rows.
//
//   MipWindow window(width, height, 3, {fine, coarse}, 64);
//   do read(window.NextRow()), window.Commit(); while (...);
#pragma once

#include <vector>

#include "render/image/ImageSlice.h"

namespace qox::PDF {

class MipWindow {
public:
  // Of level `fine`, at least the last `kept_rows` rows can be read; of `coarse`, which may be the same or the next
  // one, half as many.
  MipWindow(uint32_t width, uint32_t height, int sample_size, uint32_t fine, uint32_t coarse, uint32_t kept_rows);

  uint8_t* NextRow() { return m_levels[0].Slot(m_levels[0].done); }  // of the picture at its own size
  void Commit() { Finish(0); }

  uint32_t RowsDone(uint32_t level) const { return m_levels[level].done; }
  std::span<const uint8_t> LastRow(uint32_t level) const;  // there is one
  // The rows from `first` to before `end`, as far as they exist. `rows` keeps their addresses.
  ImageSliceLevel View(uint32_t level, int64_t first, int64_t end, std::vector<const uint8_t*>& rows) const;

private:
  struct Level {
    uint32_t width, height, capacity, done = 0;
    size_t stride;
    std::vector<uint8_t> data;
    uint8_t* Slot(uint32_t row) { return data.data() + row % capacity * stride; }
  };
  void Finish(uint32_t level);

  std::vector<Level> m_levels;
  std::vector<uint8_t> m_pair;
  int m_sample_size;
};

}  // namespace qox::PDF
