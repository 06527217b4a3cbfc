/*
 * Finds the picture behind a name and measures it. Depending on how the name begins,
 * FindPictureFile makes a function that opens a data URI, downloaded bytes or a file. GetSize
 * calls it to read the dimensions, and the same function then goes into the source for later
 * reading, so every call has to give a new stream from the start.
 */
#include "layout/input/images/PictureFile.h"

#include <cmath>
#include <filesystem>

#include "base/core/Ascii.h"
#include "base/core/Exception.h"
#include "base/sys/Path.h"
#include "graphics/image/ImageFile.h"
#include "graphics/image/SvgDrawing.h"
#include "io/net/URIUtil.h"
#include "io/net/WebResource.h"
#include "io/streams/MemoryFilter.h"
#include "io/streams/StdFile.h"

namespace qox::Layout {
namespace {

constexpr uintmax_t kLargestFile = 256 << 20;

using Open = std::function<std::unique_ptr<Filters::Filter>()>;

Open Download(const std::string& address) {
  FlexVector<unsigned char, 0> bytes;
  if (!TryFetchWebResource(address.c_str(), bytes)) return nullptr;
  const auto file = std::make_shared<Filters::MemoryFilter>(bytes.size(), true);
  std::copy(bytes.begin(), bytes.end(), file->GetBuffer());
  // The lambda shares the bytes, so opening the picture again needs no second download.
  return [file] { return file->CreateInputIterator(); };
}

// Devices and pipes could be read without end.
bool IsReadable(const std::string& path) {
  std::error_code error;
  // When the size can't be read, file_size returns the highest number, which fails the comparison
  // as well.
  return std::filesystem::is_regular_file(path, error) && std::filesystem::file_size(path, error) <= kLargestFile;
}

// Names may be written as in addresses, with "%20" for a space.
std::string FindPath(StringRef name, StringRef folder) {
  name.ConsumePrefix("file://");
  FlexStringStream<128> decoded;
  // The name as written comes first: a file really called "a%20b.png" wins over "a b.png".
  for (const std::string& plain : {name.ToStdString(), name.PercentDecoded(decoded).ToStdString()}) {
    const std::string beside = JoinPath(folder, plain).GetStringRef().ToStdString();
    if (!plain.starts_with('/') && !folder.empty() && IsReadable(beside)) return beside;
    if (IsReadable(plain)) return plain;
  }
  return {};
}

Vec GetSize(const Open& open) {
  if (const std::string svg = Img::ReadSvg(*open()); !svg.empty()) {
    const Img::SvgDrawing drawing(svg);
    const auto round = [](double length) { return static_cast<Unit>(std::max(std::lround(length), 1L)); };
    return {round(drawing.GetWidth()), round(drawing.GetHeight())};
  }
  int width = 0, height = 0;
  double rotation = 0;
  if (!Img::ImageFile::GetWidthAndHeight(open(), width, height, rotation)) return {};
  // A photo of 4000 x 3000 that is turned by 90 or 270 degrees measures 3000 x 4000.
  return std::lround(rotation) % 180 == 0 ? Vec{width, height} : Vec{height, width};
}

}  // namespace

PictureFile FindPictureFile(StringRef name, StringRef folder, bool may_download) {
  PictureFile found;
  std::string key = name.ToStdString();
  Open open;
  if (name.StartsWith("data:")) {
    open = [key] { return URIDataProvider().GetDataForPath(key.c_str()); };
  } else if (name.StartsWith("http://") || name.StartsWith("https://")) {
    // Without permission `open` stays empty, and the address is not tried as a path either.
    if (may_download) open = Download(key);
  } else if (key = FindPath(name, folder); !key.empty()) {
    open = [key] { return std::make_unique<Filters::StdFile>(UString(key), Filters::StdFile::e_read_mode); };
  }
  if (!open) return found;
  try {
    found.pixels = GetSize(open);
    if (found.pixels.x < 1 || found.pixels.y < 1) return found;
    // The lambda in `open` has its own copy of the key, so the key can be moved. Callers must test
    // the source, as pixels may be set without it.
    found.source = std::make_shared<const ImageSource>(ImageSource{std::move(key), std::move(open)});
  } catch (const Common::Exception&) {  // a damaged one is no picture
  }
  return found;
}

}  // namespace qox::Layout
