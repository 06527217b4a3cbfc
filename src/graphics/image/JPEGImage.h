// JPEG files, and where photos note their resolution and which side is up.
#pragma once

#include "graphics/image/ImageFile.h"

namespace qox::Img {

class JPEGImage final : public ImageFile {
public:
  explicit JPEGImage(FileBytes file);
  Type GetType() const override { return e_jpeg; }
  std::unique_ptr<Filters::Filter> GetDecodedData() const override;
  int GetColorTransform() const override { return m_color_transform; }

private:
  void ReadResolution(int density_unit, int density_x, int density_y);

  int m_color_transform = -1;
};

// What a camera notes. Resolutions are in dots per inch, 0 when unknown.
struct Exif {
  int orientation = 1;
  double dpi_x = 0;
  double dpi_y = 0;

  // Only the first APP1 segment counts.
  static Exif FromJPEG(std::span<const unsigned char> file);
  static Exif FromTIFF(std::span<const unsigned char> data);  // nothing of data that are damaged
};

}  // namespace qox::Img
