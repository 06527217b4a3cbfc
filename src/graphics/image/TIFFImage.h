// One page of a TIFF file. Its samples are brought into the form that other formats have: 1, 2, 4, 8 or 16 bits, 0 is
// black, RGB instead of YCbCr, the samples of a pixel together, opacity last and not mixed into the colours.
#pragma once

#include "graphics/image/ImageFile.h"

namespace qox::Img {

class TIFFImage final : public ImageFile {
public:
  struct Layout;

  explicit TIFFImage(FileBytes file, int page = 0);  // the first one is 0
  Type GetType() const override { return e_tiff; }
  std::unique_ptr<Filters::Filter> GetDecodedData() const override;
  std::string GetChannelName(size_t index) const override;
  std::optional<Lab> GetChannelLab(size_t index) const override;

  const std::string& GetCompression() const noexcept { return m_compression; }  // "CCITT Group 4", "LZW", ...

  static int CountPages(const FileBytes& file);
  static bool GetWidthAndHeight(const FileBytes& file, int page, int& width, int& height, int& orientation);

private:
  struct Ink {
    std::string name;
    std::optional<Lab> lab;
  };

  void ReadSeparated(Layout& layout);

  std::shared_ptr<const Layout> m_layout;
  std::string m_compression;
  std::vector<Ink> m_inks;  // of separated pages
};

}  // namespace qox::Img
