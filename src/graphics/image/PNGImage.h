// PNG files. Samples stay as they are stored.
#pragma once

#include "graphics/image/ImageFile.h"

namespace qox::Img {

class PNGImage final : public ImageFile {
public:
  explicit PNGImage(FileBytes file);
  Type GetType() const override { return e_png; }
  std::unique_ptr<Filters::Filter> GetDecodedData() const override;
};

}  // namespace qox::Img
