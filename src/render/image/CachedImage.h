// An image as it is drawn: what its dictionary says was read once, and its rows come in the layout of the page's
// pixels.
//
//   grey pictures and masks   1 byte, whatever the page: they become colours when they are painted
//   others                    the components of the page's pixels, premultiplied, and alpha if a colour key asks for it
#pragma once

#include <cstdint>
#include <memory>

#include "pdf/colour/ColorSpace.h"

namespace qox::PDF {

class ImageBase;

// The rows of an image from top to bottom.
class ImageRows {
public:
  virtual ~ImageRows() = default;
  virtual bool Next(uint8_t* row) = 0;  // false: no more
};

class CachedImage {
public:
  enum class Use : uint8_t { picture, stencil, mask };

  // `components` are those of the page's pixels: 1, 3 or 4. The image must outlive this.
  CachedImage(const ImageBase& image, Use use, int components);

  uint32_t Width() const noexcept { return m_width; }
  uint32_t Height() const noexcept { return m_height; }
  int SampleSize() const noexcept { return m_sample_size; }  // in bytes
  bool IsGray() const noexcept { return m_is_gray; }
  bool HasAlpha() const noexcept { return m_has_color_key; }
  bool IsBilevel() const noexcept { return m_is_bilevel; }  // one bit a sample, black and white or a stencil
  bool IsInterpolated() const noexcept { return m_is_interpolated; }
  bool IsInvisible() const noexcept { return m_is_invisible; }  // all its ink is None
  // What the bytes of a grey picture mean; else the space of the image.
  const ColorSpace& Space() const noexcept { return m_space; }

  std::unique_ptr<ImageRows> OpenRows() const;

private:
  void ReadColors();

  const ImageBase& m_image;
  Use m_use;
  int m_components, m_sample_size = 1;
  uint32_t m_width = 0, m_height = 0, m_bits = 0;
  bool m_is_gray = false, m_has_color_key = false, m_is_bilevel = false, m_is_interpolated = false;
  bool m_is_invisible = false;
  ColorSpace m_space;
};

}  // namespace qox::PDF
