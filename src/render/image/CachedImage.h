// An image as it is drawn: its dictionary was read once, and its rows come in the layout of the page's pixels.
//
//   grey pictures, stencils and masks   1 byte, whatever the page; grey becomes a colour when it is painted
//   others                              the components of the page's pixels, premultiplied, and alpha if a colour key
//                                       makes parts transparent
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "pdf/colour/ColorSpace.h"

namespace qox::PDF {

class ImageBase;
struct SampleFormat;

// The rows of an image from top to bottom.
class ImageRows {
public:
  virtual ~ImageRows() = default;
  virtual void Next(uint8_t* row) = 0;           // what is missing in the data is filled up
  virtual bool HasEnded() = 0;                   // there are no data for a further row
  virtual const std::string& Error() const = 0;  // why they ended; empty for no error
};

class CachedImage {
public:
  // `components` are those of the page's pixels: 1, 3 or 4. With `inks`, the samples are the amounts of that many inks
  // instead, as the image has them.
  CachedImage(const ImageBase& image, int components, int inks = 0);
  // An image that serves as the mask of another one. Its samples are opacities.
  explicit CachedImage(const SDF::Obj& mask);
  static CachedImage Black();  // of one pixel

  uint32_t Width() const noexcept { return m_width; }
  uint32_t Height() const noexcept { return m_height; }
  int SampleSize() const noexcept;                          // in bytes
  bool IsStencil() const noexcept { return m_is_stencil; }  // the samples are opacities of the fill colour
  bool IsGray() const noexcept { return m_is_gray; }        // the samples are greys of GraySpace
  const ColorSpace& GraySpace() const noexcept { return m_space; }
  bool IsBilevel() const noexcept { return m_bits == 1 && m_is_gray; }
  bool HasAlpha() const noexcept;
  bool IsInterpolated() const noexcept { return m_is_interpolated; }
  bool IsInvisible() const noexcept { return m_is_invisible; }  // all its ink is None

  std::unique_ptr<ImageRows> TakeRows();  // once

private:
  CachedImage() = default;
  void ReadColors(const ImageBase& image, SampleFormat& format);
  void ReadStencil(const SDF::Obj* decode, SampleFormat& format);

  uint32_t m_width = 0, m_height = 0;
  int m_bits = 1;
  bool m_is_stencil = false, m_is_gray = false, m_is_interpolated = false, m_is_invisible = false;
  ColorSpace m_space;
  std::shared_ptr<const SampleFormat> m_format;
  std::unique_ptr<Filters::Filter> m_data;
};

}  // namespace qox::PDF
