// RGB pictures of few colours as indices into a palette.
#pragma once

#include <array>
#include <optional>
#include <unordered_map>

#include "io/codecs/Codecs.h"

namespace qox::PDF {

// The colours of a picture, numbered as they come.
class PaletteColors {
public:
  // Reads the picture to its end; none when it has more than 256 colours.
  static std::optional<PaletteColors> Collect(Filters::FilterReader& rgb);

  // What a file needs for its indices: 1, 4 or 8 bits
  int Bits() const noexcept { return m_indices.size() < 3 ? 1 : m_indices.size() < 17 ? 4 : 8; }
  int Size() const noexcept { return 1 << Bits(); }
  const uint8_t* Entries() const noexcept { return m_entries.data(); }  // RGB; what isn't used is black
  uint8_t IndexOf(uint32_t rgb) const { return m_indices.at(rgb); }

private:
  bool Add(uint32_t rgb);

  std::unordered_map<uint32_t, uint8_t> m_indices;
  std::array<uint8_t, 256 * 3> m_entries = {};
};

// Rows of indices for the rows of a picture whose colours were collected.
class PaletteRows final : public Filters::ReadingFilter {
public:
  PaletteRows(std::unique_ptr<Filters::Filter> rgb, PaletteColors colors, uint32_t width);
  const char* GetName() const override { return "PaletteRows"; }

  size_t RowSize() const noexcept { return m_buf_size; }

private:
  size_t Process() override;

  PaletteColors m_colors;
  std::vector<uint8_t> m_row;
};

}  // namespace qox::PDF
