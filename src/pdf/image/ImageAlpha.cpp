/*
 * Turns a mask of any bit depth into a sequence of bytes, one for each pixel of the image that it
 * belongs to. The constructor chains filters, first to 8 bits and then through the Decode array,
 * and m_reader takes from the end of that chain. When the sizes differ, Scale() empties the chain
 * and puts the resampled pixels in its place. Read() goes on where the last call ended, so the
 * rows have to be fetched in order.
 */
#include "pdf/image/ImageAlpha.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "graphics/image/ImageFile.h"
#include "io/images/ImageResample.h"
#include "io/streams/ExtBufInputFilter.h"
#include "pdf/image/Image.h"
#include "pdf/image/SampleFilters.h"

namespace qox::PDF {

ImageAlpha::ImageAlpha(const SDF::Obj& mask, bool is_stencil, uint32_t width, uint32_t height)
    : m_is_stencil(is_stencil) {
  const Image image(const_cast<SDF::Obj*>(&mask));
  QOX_REQUIRE_AS("smask_comps_num == 1", image.GetComponentNum() == 1, "Soft mask must have one component.");
  const auto mask_width = static_cast<uint32_t>(std::max(image.GetImageWidth(), 0));
  const auto mask_height = static_cast<uint32_t>(std::max(image.GetImageHeight(), 0));
  m_data = image.GetImageData();
  if (const int bits = image.GetBitsPerComponent(); bits != 8)
    m_data = std::make_unique<ImageByteNormalizer>(std::move(m_data), mask_width, 1, bits, true);
  const SDF::Obj* const decode = image.GetDecodeArray();
  // An array such as [1 0] turns the mask over; one without whole pairs is ignored. This step
  // follows the one to 8 bits, since the filter is set up for such samples.
  if (decode && decode->IsArray() && decode->Size() >= 2 && decode->Size() % 2 == 0)
    m_data = std::make_unique<PDFImageDecode>(std::move(m_data), mask_width, 1, 8, *decode);
  m_reader.AttachFilter(*m_data);
  if (mask_width != width || mask_height != height) Scale(mask_width, mask_height, width, height);
}

void ImageAlpha::Scale(uint32_t mask_width, uint32_t mask_height, uint32_t width, uint32_t height) {
  Img::RequireMemoryFor(uint64_t{mask_width} * mask_height);
  Img::RequireMemoryFor(uint64_t{width} * height);
  std::vector<uint8_t> mask(size_t{mask_width} * mask_height);
  m_reader.Read(mask.data(), mask.size());
  uint32_t bits = 8;
  // The call sets mask_width and mask_height to the size that it has made, which is what the check
  // below compares.
  Common::ImageResample(mask, mask_width, mask_height, mask_width, 1, bits, width, height, m_scaled);
  QOX_REQUIRE_AS("smask_w == static_cast<UInt32>(width) && smask_h == static_cast<UInt32>(height)",
                 mask_width == width && mask_height == height,
                 "Error case encountered when resampling soft mask to match image.");
  m_data = std::make_unique<Filters::ExtBufInputFilter>(m_scaled.data(), m_scaled.size());
  // The reader still refers to the filter that has just been replaced, so it must be attached
  // anew. The pixels are in a member because they have to live as long as the filter over them.
  m_reader.AttachFilter(*m_data);
}

void ImageAlpha::Read(uint8_t* alpha, size_t count) {
  // Missing bytes become 0 before the values are turned over. If 7 of 10 are there, the last 3 end
  // as 0 for a soft mask but as 255 for a stencil.
  std::fill(alpha + m_reader.Read(alpha, count), alpha + count, uint8_t{0});
  if (m_is_stencil)
    std::transform(alpha, alpha + count, alpha, [](uint8_t a) { return static_cast<uint8_t>(255 - a); });
}

}  // namespace qox::PDF
