// The pictures that a file holds, or a folder or an archive of them.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/text/UString.h"
#include "graphics/image/ImageFile.h"

namespace qox::PDF {

bool IsPictureExtension(StringRef extension);  // also of archives; in small letters, with its "."

struct PictureSource {
  std::string name;
  std::function<std::unique_ptr<Filters::Filter>()> open;
};

bool HoldsPictures(Filters::Filter& file);  // or is an archive, which may

// In the order of their names. Those of folders and archives are known by their extensions.
std::vector<PictureSource> ListPictures(const UString& path);
std::vector<PictureSource> ListPictures(std::shared_ptr<Filters::Filter> file);

// One picture after the other, and each page of a TIFF file. Only the one in hand is in memory.
class PictureReader {
public:
  explicit PictureReader(std::vector<PictureSource> sources) : m_sources(std::move(sources)) {}

  bool IsAtEnd() const noexcept { return m_source == m_sources.size(); }
  double GetProgress() const noexcept;           // up to 1
  std::unique_ptr<const Img::ImageFile> Read();  // raises an error that names what can't be read, and passes it

private:
  std::unique_ptr<const Img::ImageFile> ReadFile(std::unique_ptr<Filters::Filter> file);

  std::vector<PictureSource> m_sources;
  size_t m_source = 0;  // the next one
  Img::FileBytes m_tiff;
  int m_page = 0, m_page_count = 1;  // of the file in hand
};

}  // namespace qox::PDF
