// Filters that give an image's pixels in one layout, whatever its samples are: 8 bits a component, rows from the top
// without padding. They read a few thousand pixels at a time and never hold more, but for a mask of another size than
// the image's. When the samples end early, so do the pixels.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "io/codecs/Codecs.h"
#include "pdf/colour/ColorSpace.h"
#include "pdf/content/ImageBase.h"
#include "pdf/image/ImageAlpha.h"

namespace qox::PDF {

struct ImageSamples {
  ImageSamples() = default;
  explicit ImageSamples(const ImageBase& image);

  uint32_t width = 0;
  uint32_t height = 0;
  int bits = 8;             // per component
  bool is_stencil = false;  // the samples are grey, whatever the colour space
  ColorSpace space;
  const SDF::Obj* decode = nullptr;
  std::unique_ptr<Filters::Filter> data;  // decoded, rows begin with a new byte
};

// What all of them share.
class PixelFilter : public Filters::ReadingFilter {
public:
  const char* GetName() const override { return m_layout.name; }
  void SetStreamLength(size_t size) override { m_left = size; }

protected:
  enum Colors : uint8_t { e_colorants = 0, e_rgb = 3, e_cmyk = 4 };

  struct Layout {
    const char* name;
    Colors colors;
    bool has_alpha = false;
    bool blue_first = false;
    bool red_only = false;
    bool clears_hidden = true;  // pixels of opacity 0 have no colour
  };

  PixelFilter(ImageSamples samples, const Layout& layout, const SDF::Obj* mask = nullptr,
              const SDF::Obj* soft_mask = nullptr);

private:
  PixelFilter(ColorSpace space, ImageSamples& samples, const Layout& layout);

  struct Range {
    int low, high;
  };
  using Table = std::array<uint8_t, 256>;

  size_t Process() override;
  static size_t ColorSize(const ColorSpace& space, const Layout& layout);  // in bytes
  void ReadMasks(const SDF::Obj* mask, const SDF::Obj* soft_mask, const ImageSamples& samples);
  void ReadColorKey(const SDF::Obj& key, int bits);
  bool HasBlackMatte(const SDF::Obj& mask) const;
  bool CopiesSamples(const ImageSamples& samples) const;
  void MakeTables(const ImageSamples& samples);
  Table MakeIndexTable(const ImageSamples& samples) const;

  void ReadAlpha(size_t pixels);
  void ConvertColors(size_t pixels, uint8_t* colors);
  void ConvertRow(const uint8_t* samples, size_t pixels, uint8_t* colors) const;
  void AddAlpha(size_t pixels);

  Layout m_layout;
  ColorSpace m_space;
  size_t m_components;
  size_t m_color_size;      // in bytes, as converted
  size_t m_pixel_size = 0;  // as delivered
  size_t m_slice;           // pixels that are converted at once
  size_t m_left = 0;        // bytes to deliver
  bool m_copies = false;
  bool m_has_black_matte = false;

  std::vector<Table> m_tables;         // for each component: the decoded sample. Empty when that changes nothing
  std::vector<uint8_t> m_pixel_table;  // of images of one component: the colour of each sample
  std::vector<Range> m_color_key;      // in units of the samples; empty when there is none
  std::unique_ptr<ImageAlpha> m_mask;

  std::vector<uint8_t> m_samples, m_colors, m_alpha;  // of a slice
};

class Image2RGB : public PixelFilter {
public:
  explicit Image2RGB(ImageSamples samples) : Image2RGB(std::move(samples), {.name = "Image2RGB", .colors = e_rgb}) {}
  explicit Image2RGB(const ImageBase& image) : Image2RGB(ImageSamples(image)) {}

protected:
  Image2RGB(ImageSamples samples, const Layout& layout) : PixelFilter(std::move(samples), layout) {}
};

class Image2BGR final : public Image2RGB {
public:
  explicit Image2BGR(ImageSamples samples)
      : Image2RGB(std::move(samples), {.name = "Image2RGB", .colors = e_rgb, .blue_first = true}) {}
};

// The red of each pixel.
class Image2Gray final : public Image2RGB {
public:
  explicit Image2Gray(ImageSamples samples)
      : Image2RGB(std::move(samples), {.name = "Image2RGB", .colors = e_rgb, .red_only = true}) {}
  explicit Image2Gray(const ImageBase& image) : Image2Gray(ImageSamples(image)) {}
};

// The opacity comes from the soft mask, or else from the mask: a stencil, or the array of a colour key. RGB images,
// with a profile or without, keep their bytes, unless they are decoded.
class Image2RGBA final : public PixelFilter {
public:
  Image2RGBA(ImageSamples samples, const SDF::Obj* mask, const SDF::Obj* soft_mask = nullptr, bool clears_hidden = true,
             bool blue_first = false)
      : PixelFilter(std::move(samples),
                    {.name = "Image2RGBA",
                     .colors = e_rgb,
                     .has_alpha = true,
                     .blue_first = blue_first,
                     .clears_hidden = clears_hidden},
                    mask, soft_mask) {}
  Image2RGBA(const ImageBase& image, bool clears_hidden, bool blue_first = false)
      : Image2RGBA(ImageSamples(image), image.GetMask(), image.GetSoftMask(), clears_hidden, blue_first) {}
};

class Image2CMYK final : public PixelFilter {
public:
  explicit Image2CMYK(ImageSamples samples)
      : PixelFilter(std::move(samples), {.name = "Image2CMYK", .colors = e_cmyk}) {}
  explicit Image2CMYK(const ImageBase& image) : Image2CMYK(ImageSamples(image)) {}
};

// Only a colour key makes pixels transparent. CMYK images keep their bytes as above.
class Image2CMYKA final : public PixelFilter {
public:
  Image2CMYKA(ImageSamples samples, const SDF::Obj* mask)
      : PixelFilter(std::move(samples), {.name = "Image2CMYKA", .colors = e_cmyk, .has_alpha = true}, mask) {}
};

// The image's own inks, and its opacity if it has a colour key. Samples that end early raise an error, unless they are
// handed on as they are.
class Image2DeviceN final : public PixelFilter {
public:
  Image2DeviceN(ImageSamples samples, const SDF::Obj* mask)
      : PixelFilter(std::move(samples), {.name = "Image2DeviceN", .colors = e_colorants}, mask) {}
  explicit Image2DeviceN(const ImageBase& image) : Image2DeviceN(ImageSamples(image), image.GetMask()) {}
};

}  // namespace qox::PDF
