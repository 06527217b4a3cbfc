// BMP files
//
//    0  "BM"; at 10 the offset of the pixels
//   14  the header: its size, then width and height. A negative height: the first row is the top one.
//       12 bytes: sizes of 16 bits, planes, bits a pixel
//       40 and more: sizes of 32 bits, planes, bits a pixel, compression, ..., at 32 the number of colours, and from 40
//       on the masks of red, green, blue and opacity, which may also follow the header
//       the palette: blue, green, red and, but for the short header, a fourth byte
#pragma once

#include "graphics/image/ImageFile.h"

namespace qox::Img {

class BMPImage final : public ImageFile {
public:
  struct Layout {
    FileBytes file;
    uint32_t width = 0, height = 0;
    int bits = 0;
    size_t pixels = 0;  // their offset
    bool is_top_down = false;
    std::array<uint32_t, 4> masks = {};  // red, green, blue, opacity
    std::vector<uint8_t> palette;        // RGB
    std::vector<uint8_t> indices;        // of compressed pictures, from the bottom up
  };

  explicit BMPImage(FileBytes file);
  Type GetType() const override { return e_bmp; }
  std::unique_ptr<Filters::Filter> GetDecodedData() const override;

  // By the first bytes of a file
  static bool GetWidthAndHeight(std::span<const unsigned char> file, int& width, int& height);

private:
  std::shared_ptr<const Layout> m_layout;
};

}  // namespace qox::Img
