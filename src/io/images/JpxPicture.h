// The picture that a JPEG 2000 file describes, as sRGB: palettes, colour spaces, opacity, compositing layers.
#pragma once

#include <memory>
#include <vector>

#include "io/images/Codestream.h"
#include "io/images/Jp2Boxes.h"

namespace qox::Filters::JPX {

// Samples of a codestream to bytes.
class SampleTable {
public:
  // With `widen`, samples of fewer than 8 bits go on to the whole range of a byte.
  SampleTable(uint32_t from_bits, uint32_t to_bits, bool widen);
  explicit SampleTable(std::vector<unsigned char> palette_column) : m_values(std::move(palette_column)) {}

  // Puts a row into every `step`-th byte.
  void Apply(const int32_t* row, uint32_t width, unsigned char* out, size_t step) const;

private:
  uint32_t m_shift = 0;
  std::vector<unsigned char> m_values;
};

// Interleaved samples of the colour space that a file states to RGB.
class ColorConverter {
public:
  ColorConverter(const Header& header, size_t num_channels);
  uint32_t NumColors() const { return m_num_colors; }
  void ToRGB(unsigned char* colors, uint32_t width, unsigned char* rgb) const;  // may change `colors`

private:
  struct Release {
    void operator()(void* transform) const;
  };

  int64_t m_space;
  uint32_t m_num_colors;
  std::unique_ptr<void, Release> m_transform;  // of Lab or of a profile
};

class Picture {
public:
  virtual ~Picture() = default;
  virtual uint32_t Width() const = 0;
  virtual uint32_t Height() const = 0;
  virtual void Row(uint32_t y, unsigned char* rgb, unsigned char* alpha) = 0;  // `alpha` may be null
};

// The first frame of the file's composition, or its first layer when it has none.
std::unique_ptr<Picture> MakePicture(const File& file);

}  // namespace qox::Filters::JPX
