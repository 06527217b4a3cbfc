// Turns the decoded samples of an image, of any depth and colour space, into the bytes that are drawn: see
// CachedImage.h for their layout.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "io/streams/FilterRW.h"
#include "pdf/colour/ColorSpace.h"
#include "render/image/CachedImage.h"

namespace qox::PDF {

// What becomes of each sample on its own. A sample of 16 bits counts with its upper 8.
struct SampleTable {
  std::array<uint8_t, 256> bytes;             // the decoded value, as rows are given to the colour space
  uint8_t first_hidden = 1, last_hidden = 0;  // a colour is transparent when all its samples lie within
};

struct SampleFormat {
  uint32_t width = 0;
  int bits = 8;                     // 1, 2, 4, 8 or 16
  std::vector<SampleTable> tables;  // for each component
  bool keeps_bytes = false;         // no table changes anything
  bool has_color_key = false;
  ColorSpace space;         // empty: the bytes of the only component are drawn as they are
  int components = 3;       // of what is drawn
  bool keeps_inks = false;  // the components are the inks of the space, or of its palette

  int SampleSize() const noexcept { return space ? components + (has_color_key ? 1 : 0) : 1; }
};

class SampleRows final : public ImageRows {
public:
  SampleRows(std::shared_ptr<const SampleFormat> format, std::unique_ptr<Filters::Filter> data);

  void Next(uint8_t* row) override;
  bool HasEnded() override;
  const std::string& Error() const override { return m_error; }

private:
  void Read();
  void Unpack();
  void ConvertColors(const uint8_t* bytes);
  bool IsHidden(uint32_t pixel) const;

  std::shared_ptr<const SampleFormat> m_format;
  std::unique_ptr<Filters::Filter> m_data;
  Filters::FilterReader m_reader;
  std::string m_error;
  std::vector<uint8_t> m_packed, m_samples, m_colors;
};

}  // namespace qox::PDF
