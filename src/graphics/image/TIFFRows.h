// How the samples of a TIFF page are stored and what is made of them, and the filter that does it row by row.
#pragma once

#include "graphics/image/TIFFImage.h"
#include "graphics/image/TIFFReader.h"

namespace qox::Img {

struct TIFFImage::Layout {
  FileBytes file;
  int page = 0;
  uint32_t width = 0, height = 0;
  bool is_only_page = false;

  int bits = 1;     // as stored
  int samples = 1;  // of a pixel
  bool is_planar = false;
  bool is_tiled = false;
  bool is_jpeg_ycc = false;   // the codec converts them
  bool is_other_ycc = false;  // libtiff does, and gives RGB of 8 bits

  std::vector<int> picked;       // the samples that are wanted, in their order
  std::vector<int> inverted;     // which of these are stored the other way round, by their place there
  bool is_indexed = false;       // samples stay numbers, whatever their depth
  bool expands_palette = false;  // of 16 bits, or with opacity: the index becomes three samples
  std::array<std::vector<uint16_t>, 3> palette;
  bool is_premultiplied = false;  // the colours by the last sample, unless one is lighter than that allows
  int out_bits = 1;

  bool KeepsRows() const noexcept;                                    // but for bits that are all inverted
  int Depth() const noexcept { return expands_palette ? 16 : bits; }  // of samples before they are packed
  size_t OutSamples() const noexcept { return picked.size() + (expands_palette ? 2 : 0); }
};

// Rows as they are stored, of one plane. Call it for one row after the other.
class TIFFPlane {
public:
  TIFFPlane(const TIFFImage::Layout& layout, int plane);
  const uint8_t* Next();
  bool HasData() const noexcept { return m_has_data; }  // whether any of these rows could be read

private:
  bool Read(uint32_t y);
  bool ReadTiles(uint32_t y);
  bool ReadStripAsRGB(uint32_t y);

  const TIFFImage::Layout& m_layout;
  TIFFReader m_reader;
  uint16_t m_plane;
  uint32_t m_y = 0;
  uint32_t m_rows_at_once = 1;
  size_t m_row_size;
  bool m_is_damaged = false;
  bool m_has_data = false;
  std::vector<uint8_t> m_rows, m_tile;
  std::vector<uint32_t> m_rgba;
};

class TIFFRows final : public Filters::BufFilter {
public:
  explicit TIFFRows(std::shared_ptr<const TIFFImage::Layout> layout);
  const char* GetName() const override { return "TIFFRows"; }
  void Flush() override {}

private:
  TIFFRows(std::shared_ptr<const TIFFImage::Layout> layout, bool takes_alpha_out);

  size_t Process() override;
  void ReadSamples();
  void PickSamples(const uint32_t* stored, uint32_t* out) const;
  void ExpandPalette(uint32_t* samples) const;
  bool IsPremultiplied() const;
  void TakeAlphaOut(uint32_t* samples) const;
  void Pack();

  std::shared_ptr<const TIFFImage::Layout> m_layout;
  std::vector<std::unique_ptr<TIFFPlane>> m_planes;
  bool m_takes_alpha_out;
  uint32_t m_y = 0;
  std::vector<uint32_t> m_stored, m_samples;
};

}  // namespace qox::Img
