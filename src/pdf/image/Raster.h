// Rows of samples as the writers of image files take them.
#pragma once

#include <memory>

#include "io/codecs/Codecs.h"
#include "pdf/colour/ColorSpace.h"
#include "pdf/image/Image.h"

namespace qox::PDF {

struct Raster {
  uint32_t width = 0;
  uint32_t height = 0;
  int components = 1;
  int bits = 8;
  std::unique_ptr<Filters::Filter> rows;

  size_t RowSize() const noexcept { return (size_t{width} * static_cast<size_t>(components * bits) + 7) / 8; }
};

Raster SamplesOf(const Image& image);
Raster ToRGB(const Image& image);
// RGB and the opacity that the masks of the image give. A mask that is larger makes the image as large.
Raster ToRGBA(const Image& image);

// Applies a /Decode array, which may be null. Samples get a byte each when `widen` is set, or when the array needs it
// and `may_widen` allows it; the result tells whether they did.
bool ApplyDecode(Raster& raster, const SDF::Obj* decode, bool widen, bool may_widen = true);

// Black pixels, as opaque as the pixels of an RGB or grey raster of bytes are light.
class BlackWithAlpha final : public Filters::ReadingFilter {
public:
  // `components`: those of the source, 1 or 3, and of the result, 2 or 4
  BlackWithAlpha(std::unique_ptr<Filters::Filter> source, int source_components, int components);
  const char* GetName() const override { return "BlackWithAlpha"; }

private:
  static constexpr size_t kPixels = 1024;

  size_t Process() override;

  size_t m_source_size;
  size_t m_size;
};

// The family of an image's colours; profiles count as what they stand in for.
ColorSpace::Type GetColorFamily(const Image& image);

// The size at which an image and its mask are combined. False without a mask, and when neither covers the other; of a
// colour key, the size is left alone.
bool GetMaskedImageSize(const ImageBase& image, double& width, double& height);

}  // namespace qox::PDF
