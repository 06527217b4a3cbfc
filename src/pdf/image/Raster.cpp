/*
 * Wraps an image in a chain of filters that ends in plain rows for the writers of image files.
 * SamplesOf hands on the decoded samples, ToRGB and ToRGBA put a pixel filter on them, and
 * ApplyDecode puts further filters on a raster by moving its `rows` into the new one. Each filter
 * owns its source, so pixels are worked out when the last one is read. Just an image with a larger
 * mask goes through memory as a whole.
 */
#include "pdf/image/Raster.h"

#include <algorithm>
#include <vector>

#include "base/core/Exception.h"
#include "graphics/image/ImageFile.h"
#include "io/images/ImageResample.h"
#include "io/streams/ExtBufInputFilter.h"
#include "pdf/image/PixelFilters.h"
#include "pdf/image/SampleFilters.h"

namespace qox::PDF {
namespace {

using Filters::Filter;

// A negative width or height counts as 0, where a plain cast would make it a huge unsigned number.
uint32_t GetSize(int size) { return static_cast<uint32_t>(std::max(size, 0)); }

// All rasters start here, so that the limit on pixels is checked before a writer sees them. `rows`
// may be null when the caller sets it afterwards, as ToRGBA does.
Raster MakeRaster(const Image& image, int components, int bits, std::unique_ptr<Filter> rows) {
  const uint32_t width = GetSize(image.GetImageWidth()), height = GetSize(image.GetImageHeight());
  Img::RequireFewPixels(width, height);
  return {width, height, components, bits, std::move(rows)};
}

// Pixels that the filter keeps.
class PixelsInMemory final : public Filters::ExtBufInputFilter {
public:
  // The base class is set up before m_pixels and takes its pointer while the vector still is the
  // parameter. Moving a vector keeps its buffer, so the pointer holds afterwards.
  explicit PixelsInMemory(std::vector<uint8_t> pixels)
      : ExtBufInputFilter(pixels.data(), pixels.size()), m_pixels(std::move(pixels)) {}

private:
  std::vector<uint8_t> m_pixels;
};

// Converts the image to RGB and resamples it to the size of its mask, so that both have a pixel at
// each place. Both buffers are checked against the memory limit before they are allocated, in 64
// bits. If the image's data end early, the rest of the first buffer stays 0, which is black.
ImageSamples Enlarge(const Image& image, uint32_t width, uint32_t height) {
  const Raster rgb = ToRGB(image);
  Img::RequireMemoryFor(uint64_t{rgb.RowSize()} * rgb.height);
  Img::RequireMemoryFor(uint64_t{width} * height * 3);
  std::vector<uint8_t> pixels(rgb.RowSize() * rgb.height), enlarged;
  Filters::FilterReader(*rgb.rows).Read(pixels.data(), pixels.size());
  uint32_t new_width = rgb.width, new_height = rgb.height, bits = 8;
  Common::ImageResample(pixels, new_width, new_height, rgb.RowSize(), 3, bits, width, height, enlarged);
  // The samples below are declared to have the size that was asked for, so a result of another
  // size must not get that far.
  if (new_width != width || new_height != height)
    QOX_FAIL("Error case encountered when resampling image to match soft mask.");
  ImageSamples samples;
  samples.width = width;
  samples.height = height;
  samples.space = ColorSpace::CreateDeviceRGB();
  samples.data = std::make_unique<PixelsInMemory>(std::move(enlarged));
  return samples;
}

}  // namespace

Raster SamplesOf(const Image& image) {
  return MakeRaster(image, image.GetComponentNum(), std::clamp(image.GetBitsPerComponent(), 1, 16),
                    image.GetImageData());
}

Raster ToRGB(const Image& image) { return MakeRaster(image, 3, 8, std::make_unique<Image2RGB>(image)); }

// The soft mask wins over the mask. Where a mask stream is wider or higher than the image, the
// raster takes the mask's size and the image is resampled to it: 1 x 1 with a mask of 2 x 1 gives
// 2 x 1. A colour key is an array without a size and takes the direct way. In both cases hidden
// pixels keep their colours.
Raster ToRGBA(const Image& image) {
  Raster raster = MakeRaster(image, 4, 8, nullptr);
  const SDF::Obj* const soft_mask = image.GetSoftMask();
  const SDF::Obj* const mask = soft_mask ? soft_mask : image.GetMask();
  if (mask && mask->IsStream()) {
    const Image other(const_cast<SDF::Obj*>(mask));
    const uint32_t width = GetSize(other.GetImageWidth()), height = GetSize(other.GetImageHeight());
    if (width > raster.width || height > raster.height) {
      raster.width = width;
      raster.height = height;
      raster.rows = std::make_unique<Image2RGBA>(Enlarge(image, width, height), mask, soft_mask, false);
      return raster;
    }
  }
  raster.rows = std::make_unique<Image2RGBA>(image, false);
  return raster;
}

bool ApplyDecode(Raster& raster, const SDF::Obj* decode, bool widen, bool may_widen) {
  // An array counts when it consists of pairs and has one for each component; PDFImageDecode reads
  // that many without checking. Any other is passed over.
  const bool is_array = decode && decode->IsArray() && decode->Size() % 2 == 0 &&
                        decode->Size() >= 2 * static_cast<size_t>(raster.components);
  // With 0 and 1 alone, packed samples are kept or inverted and need no more bits. Other numbers
  // give values between: [0 0.5] makes 127 of a set bit once it has become 255, but a single bit
  // could not hold that.
  for (size_t i = 0; is_array && may_widen && i < decode->Size(); ++i) {
    const SDF::Obj& number = *decode->GetAt(i);
    widen |= number.IsNumber() && !AlmostEqual(number.GetNumber(), 0) && !AlmostEqual(number.GetNumber(), 1);
  }
  // Widening comes before decoding, and `bits` is updated in between, since the decoder builds its
  // tables for the depth it is given.
  if (widen) {
    raster.rows = std::make_unique<ImageByteNormalizer>(std::move(raster.rows), raster.width, raster.components,
                                                        raster.bits, true);
    raster.bits = 8;
  }
  if (is_array)
    raster.rows =
        std::make_unique<PDFImageDecode>(std::move(raster.rows), raster.width, raster.components, raster.bits, *decode);
  return widen;
}

BlackWithAlpha::BlackWithAlpha(std::unique_ptr<Filter> source, int source_components, int components)
    : ReadingFilter(std::move(source), kPixels * static_cast<size_t>(components)),
      m_source_size(static_cast<size_t>(source_components)),
      m_size(static_cast<size_t>(components)) {}

// Zeroes whole pixels and then sets the last byte of each to the opacity. The weights add up to
// 256 and 128 rounds, so white gives 255 and pure red (77 * 255 + 128) >> 8 = 77. Bytes of an
// incomplete last pixel are dropped by the division.
size_t BlackWithAlpha::Process() {
  uint8_t source[3 * kPixels];
  const size_t pixels = m_reader.Read(source, kPixels * m_source_size) / m_source_size;
  std::fill_n(mp_buf_begin, pixels * m_size, uint8_t{0});
  for (size_t i = 0; i < pixels; ++i) {
    const uint8_t* const pixel = source + i * m_source_size;
    mp_buf_begin[(i + 1) * m_size - 1] =
        m_source_size == 1 ? *pixel : static_cast<uint8_t>((77 * pixel[0] + 150 * pixel[1] + 29 * pixel[2] + 128) >> 8);
  }
  return pixels * m_size;
}

// A stencil is answered first, as grey, without asking for its colour space. A profile without an
// alternate space stays e_icc.
ColorSpace::Type GetColorFamily(const Image& image) {
  if (image.IsImageMask()) return ColorSpace::e_device_gray;
  const ColorSpace space = image.GetImageColorSpace();
  if (space.GetType() != ColorSpace::e_icc) return space.GetType();
  const ColorSpace alternate = space.GetAlternateColorSpace();
  return alternate ? alternate.GetType() : ColorSpace::e_icc;
}

bool GetMaskedImageSize(const ImageBase& image, double& width, double& height) {
  SDF::Obj* const soft_mask = image.GetSoftMask();
  SDF::Obj* const mask = soft_mask ? soft_mask : image.GetMask();
  if (!mask) return false;
  if (mask->IsArray()) return true;
  const Image other(mask);
  const int image_width = image.GetImageWidth(), image_height = image.GetImageHeight();
  const int mask_width = other.GetImageWidth(), mask_height = other.GetImageHeight();
  // One is wider and the other higher, so neither size would do for both: 100 x 50 with a mask of
  // 200 x 40 fails, with 200 x 80 it gives 200 x 80. Equal sides are no obstacle.
  if ((mask_width < image_width && mask_height > image_height) ||
      (mask_width > image_width && mask_height < image_height))
    return false;
  width = std::max(mask_width, image_width);
  height = std::max(mask_height, image_height);
  return true;
}

}  // namespace qox::PDF
