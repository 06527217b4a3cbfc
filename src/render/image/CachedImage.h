// An image as it is drawn: what its dictionary says was read once, and its rows come a byte a component.
//
//   masks and stencils   opacities
//   grey pictures        greys of GraySpace(), whatever the page: they become colours when they are painted
//   others               grey, RGB or CMYK as the page has them, or the amounts of the image's own inks; then alpha, if
//                        a colour key makes parts transparent: these are all 0
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "pdf/colour/ColorSpace.h"
#include "sdf/objects/Obj.h"

namespace qox::SDF {
class Document;
}

namespace qox::PDF {

class Image;
class ImageBase;
struct ImageSamples;

// The rows of an image from top to bottom.
class ImageRows {
public:
  virtual ~ImageRows() = default;
  virtual void Next(uint8_t* row) = 0;           // what is missing in the data is filled up
  virtual bool HasEnded() = 0;                   // there are no data for a further row
  virtual const std::string& Error() const = 0;  // why they ended; empty for no error
};

// All that the rows of an image depend on. The addresses are good as long as nothing changes there.
struct PictureKey {
  SDF::Document* document = nullptr;
  uint64_t changes = 0;  // of the document, up to the last one that may concern the image
  const SDF::Obj *image = nullptr, *space = nullptr;
  uint32_t color_settings = 0;
  int components = 0, inks = 0;
  uint32_t halvings = 0, narrowings = 0;
  auto operator<=>(const PictureKey&) const = default;
};

class CachedImage {
public:
  // `components` are those of the page's pixels: 1, 3 or 4. With `inks`, the image gives the amounts of that many inks.
  // `transfer` is that of the graphics state, or null.
  CachedImage(const ImageBase& image, int components, int inks = 0, SDF::Obj* transfer = nullptr);
  explicit CachedImage(const Image& mask);  // of another image
  static CachedImage Black();               // of one pixel
  CachedImage(CachedImage&&) noexcept;
  ~CachedImage();

  uint32_t Width() const noexcept { return m_width; }
  uint32_t Height() const noexcept { return m_height; }
  int SampleSize() const noexcept { return m_components + HasAlpha(); }  // in bytes
  bool HasInks() const noexcept { return m_inks > 0; }
  bool HasAlpha() const noexcept { return m_color_key; }
  bool IsGray() const noexcept { return m_is_gray; }
  const ColorSpace& GraySpace() const noexcept { return m_gray_space; }
  bool IsBilevel() const noexcept;  // black and white, one bit a pixel
  bool IsInterpolated() const noexcept { return m_is_interpolated; }
  bool IsInvisible() const noexcept { return m_is_invisible; }  // all its ink is None

  // Some pictures come much faster when they are small: halved up to so many times.
  uint32_t MostHalvings() const;
  std::unique_ptr<ImageRows> TakeRows(uint32_t halvings = 0);  // once
  // Of the rows at their own size. Without a document, no other use has the same ones.
  const PictureKey& Key() const noexcept { return m_key; }

private:
  CachedImage();
  void Open(const ImageBase& image, std::unique_ptr<ImageSamples> samples);
  void SetKey(const ImageBase& image);
  ColorSpace WithTransfer(const ColorSpace& space, SDF::Obj* transfer);
  bool ComesAsBits() const noexcept;
  std::unique_ptr<ImageRows> TakeBits(uint32_t halvings);
  std::unique_ptr<ImageRows> TakeColors();

  uint32_t m_width = 0, m_height = 0;
  int m_components = 1, m_inks = 0;
  bool m_is_gray = false, m_is_interpolated = false, m_is_invisible = false;
  bool m_is_stencil = false;  // a 0 is painted
  const SDF::Obj* m_color_key = nullptr;
  SDF::ObjHolder m_transfer_key;  // colour spaces with the transfer function refer to it
  ColorSpace m_gray_space;
  std::unique_ptr<ImageSamples> m_samples;
  PictureKey m_key;
};

}  // namespace qox::PDF
