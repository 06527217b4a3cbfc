// JPEG 2000 files
#pragma once

#include "graphics/image/ImageFile.h"

namespace qox::Img {

class JPEG2000Image final : public ImageFile {
public:
  explicit JPEG2000Image(FileBytes file);
  Type GetType() const override { return e_jp2; }
  std::unique_ptr<Filters::Filter> GetDecodedData() const override;
};

}  // namespace qox::Img
