// Picture files of all formats as one kind of picture. The file's own bytes are kept; they are decoded while the
// samples are read, so that only little of a large picture is in memory.
//
// Decoded samples come in rows from the top: pixels of m_num_comps samples of m_bps bits, the most significant one
// first. Each row begins with a new byte.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "graphics/image/FileBytes.h"

namespace qox::Img {

struct ImportOptions {
  int page = -1;  // of a TIFF file; the first one is 0, and what a negative number stands for
};

class ImageFile {
public:
  enum ColorSpace : uint32_t {
    e_gray,
    e_rgb,
    e_cmyk,
    e_indexed,   // into m_palette
    e_devicen,   // inks with names
    e_iccbased,  // see GetICCProfile
    e_unknown_cs
  };
  enum Type : uint32_t {
    e_jpeg = 0,
    e_jp2 = 1,
    e_png = 2,
    e_tiff = 3,
    e_hdphoto = 4,
    e_gif = 6,
    e_bmp = 7,
    e_dicom = 8,
    e_cal = 9,  // a fax with a text before it; becomes e_tiff
    e_unknown_img = 10
  };
  using Lab = std::array<double, 3>;

  // By the first bytes of a file
  static Type DetectFormat(const unsigned char* data, size_t size);
  static const char* GetTypeExtension(Type type);  // "jpg"; empty for some

  // Null for data of no known format; damaged ones raise an error. The profile, which may be null, stands in for that
  // of a JPEG XR file.
  static std::unique_ptr<ImageFile> Create(std::unique_ptr<Filters::Filter> file,
                                           std::unique_ptr<Filters::Filter> profile = nullptr,
                                           ImportOptions options = {});
  // Of a file, without decoding it. The rotation, clockwise in degrees, is what a photo asks for. False when unknown.
  static bool GetWidthAndHeight(std::unique_ptr<Filters::Filter> file, int& width, int& height, double& rotation,
                                int page = 0);

  virtual ~ImageFile() = default;

  virtual Type GetType() const = 0;
  std::unique_ptr<Filters::Filter> GetEncodedData() const { return m_file.Open(); }
  virtual std::unique_ptr<Filters::Filter> GetDecodedData() const = 0;
  std::unique_ptr<Filters::Filter> GetICCProfile() const;  // raises an error when there is none
  bool IsValid() const noexcept { return m_width != 0; }
  // In bytes, of decoded data
  size_t GetRowSize() const noexcept { return (size_t{m_width} * static_cast<size_t>(m_num_comps * m_bps) + 7) / 8; }
  virtual std::string GetChannelName(size_t index) const;  // empty for one without
  virtual std::optional<Lab> GetChannelLab(size_t) const { return {}; }
  virtual int GetColorTransform() const { return -1; }  // see DCTDecode

  // With it, pixels are transparent that have the colour of m_color_key. Without a key, the palette has four bytes an
  // entry and the last one is the opacity; without a palette, the last sample of each pixel is.
  bool m_has_alpha = false;
  double m_dpi_x = 0;
  double m_dpi_y = 0;
  uint32_t m_width = 0;
  uint32_t m_height = 0;
  int m_bps = 0;
  int m_num_comps = 0;    // with that for the opacity
  int m_orientation = 1;  // 1 to 8 as in EXIF
  ColorSpace m_color_space = e_unknown_cs;
  std::vector<uint8_t> m_palette;  // RGB
  std::vector<uint16_t> m_color_key;

protected:
  ImageFile() = default;
  explicit ImageFile(FileBytes file) : m_file(std::move(file)) {}

  FileBytes m_file;
  std::vector<uint8_t> m_profile;
};

// What a decoder may hold of a picture that it can't decode row by row. Raises an error when that is too little.
void RequireMemoryFor(uint64_t size);
// Likewise for pictures that are worked through row by row: small files can pretend to be large.
void RequireFewPixels(uint64_t width, uint64_t height);

}  // namespace qox::Img
