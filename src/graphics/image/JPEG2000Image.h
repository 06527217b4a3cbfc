// JPEG 2000 files
#pragma once

#include "graphics/image/ImageFile.h"

namespace qox::Img {

class JPEG2000Image final : public ImageFile {
public:
  explicit JPEG2000Image(FileBytes file);
  Type GetType() const override { return e_jp2; }
  std::unique_ptr<Filters::Filter> GetDecodedData() const override;
  // False for a file that is cut off before there is anything to see. Decodes it if it is cut off at all.
  bool HasPicture() const;
};

}  // namespace qox::Img
