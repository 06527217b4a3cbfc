/*
 * Turns RGB pixels into packed palette indices in two passes. The first collects the colours and
 * gives up at the 257th; the second reads the same picture again and writes one row of indices at
 * a time. Both remember the last colour, so runs of equal pixels cost no lookup.
 */
#include "pdf/image/Palette.h"

#include <cstring>

namespace qox::PDF {
namespace {

// Colours have 24 bits, so the first pixel never equals this.
constexpr uint32_t kNoColor = UINT32_MAX;

uint32_t ColorAt(const uint8_t* rgb) { return static_cast<uint32_t>(rgb[0] << 16 | rgb[1] << 8 | rgb[2]); }

size_t PackedSize(uint32_t width, int bits) { return (size_t{width} * static_cast<size_t>(bits) + 7) / 8; }

}  // namespace

std::optional<PaletteColors> PaletteColors::Collect(Filters::FilterReader& rgb) {
  PaletteColors colors;
  uint8_t pixels[3 * 1024];
  uint32_t last = kNoColor;
  while (const size_t size = rgb.Read(pixels, sizeof pixels)) {
    for (size_t i = 0; i + 3 <= size; i += 3) {
      const uint32_t color = ColorAt(pixels + i);
      if (color != last && !colors.Add(color)) return std::nullopt;
      last = color;
    }
  }
  return colors;
}

bool PaletteColors::Add(uint32_t rgb) {
  const size_t count = m_indices.size();
  // Asked before the limit, so a full palette still accepts its own colours.
  if (m_indices.contains(rgb)) return true;
  if (count == 256) return false;
  m_indices.emplace(rgb, static_cast<uint8_t>(count));
  for (size_t k = 0; k < 3; ++k) m_entries[3 * count + k] = static_cast<uint8_t>(rgb >> (16 - 8 * k));
  return true;
}

PaletteRows::PaletteRows(std::unique_ptr<Filters::Filter> rgb, PaletteColors colors, uint32_t width)
    : ReadingFilter(std::move(rgb), PackedSize(width, colors.Bits())),
      m_colors(std::move(colors)),
      m_row(size_t{width} * 3) {}

size_t PaletteRows::Process() {
  // An incomplete last row is dropped and ends the output.
  if (m_reader.Read(m_row.data(), m_row.size()) < m_row.size() || m_row.empty()) return 0;
  // The indices are added with OR and need zeros beneath them.
  std::memset(mp_buf_begin, 0, m_buf_size);
  const size_t bits = static_cast<size_t>(m_colors.Bits());
  uint32_t last = kNoColor;
  unsigned index = 0;
  for (size_t i = 0, at = 0; i < m_row.size(); i += 3, at += bits) {
    if (const uint32_t color = ColorAt(&m_row[i]); color != last) index = m_colors.IndexOf(last = color);
    // The first pixel takes the highest bits: with 4 bits, the second one is shifted by 0 into the
    // lower half.
    mp_buf_begin[at / 8] |= static_cast<uint8_t>(index << (8 - bits - at % 8));
  }
  return m_buf_size;
}

}  // namespace qox::PDF
