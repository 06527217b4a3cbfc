// Turns rows of inks into colours for screens through a grid of colours: 17 steps of each ink, as the colour engine has
// it for pictures. Black changes the fastest, then yellow, magenta and cyan.
#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>

#include "graphics/cms/CMS.h"

namespace qox::CMS {

// Through colours that were computed before: the grid is that of BuiltinInkGrid. Both buffers may be the same.
void ConvertInks(const uint16_t* grid, const uint8_t* cmyk, size_t pixels, uint8_t* rgb) noexcept;

// The grid of any two profiles. Pictures need a small part of it, so a colour is computed when a pixel first asks for
// it.
class InkGrid {
public:
  // Null when the profiles aren't for CMYK and RGB
  static std::unique_ptr<const InkGrid> Make(const ColorProfile& inks, const ColorProfile& screen, uint32_t intent);
  InkGrid(const InkGrid&) = delete;
  ~InkGrid();
  void Convert(const uint8_t* cmyk, size_t pixels, uint8_t* rgb) const noexcept;  // both may be the same

private:
  class Reader;
  explicit InkGrid(void* exact);
  uint64_t Compute(uint32_t place) const noexcept;

  void* const m_exact;                                      // converts colours of 16 bits one by one
  const std::unique_ptr<std::atomic<uint64_t>[]> m_colors;  // red, green, blue, and a mark once they are there
};

}  // namespace qox::CMS
