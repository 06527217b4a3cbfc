// JPEG XR files, which were called HD Photo. Samples keep 8 or 16 bits; packed, fixed-point and floating ones get 8.
#pragma once

#include "graphics/image/ImageFile.h"

namespace qox::Img {

class HDPhotoImage final : public ImageFile {
public:
  struct Layout;

  // The profile, which may be null, is used in place of the file's own.
  HDPhotoImage(FileBytes file, std::unique_ptr<Filters::Filter> profile);
  Type GetType() const override { return e_hdphoto; }
  std::unique_ptr<Filters::Filter> GetDecodedData() const override;

private:
  std::shared_ptr<const Layout> m_layout;
};

}  // namespace qox::Img
