// GIF files: the first picture, on a transparent screen.
#pragma once

#include "graphics/image/ImageFile.h"

namespace qox::Img {

class GIFImage final : public ImageFile {
public:
  struct Frame {
    uint32_t left, top, width, height;
    std::vector<uint8_t> indices;
    std::array<uint8_t, 256 * 3> palette;
    int transparent;  // -1: no index is
  };

  explicit GIFImage(FileBytes file);
  Type GetType() const override { return e_gif; }
  std::unique_ptr<Filters::Filter> GetDecodedData() const override;

private:
  std::shared_ptr<const Frame> m_frame;
};

}  // namespace qox::Img
