// The opacity that an image has from another one: a soft mask, or a stencil whose 1 hides.
#pragma once

#include <memory>
#include <vector>

#include "io/streams/FilterRW.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

class ImageAlpha {
public:
  // A mask of another size is scaled to that of the image.
  ImageAlpha(const SDF::Obj& mask, bool is_stencil, uint32_t width, uint32_t height);

  void Read(uint8_t* alpha, size_t count);  // what the data don't have is as a 0 of the mask

private:
  void Scale(uint32_t mask_width, uint32_t mask_height, uint32_t width, uint32_t height);

  bool m_is_stencil;
  std::unique_ptr<Filters::Filter> m_data;  // a byte a pixel
  Filters::FilterReader m_reader;
  std::vector<uint8_t> m_scaled;
};

}  // namespace qox::PDF
