/*
 * Finds the pictures in a file, a folder or an archive, and reads them one by one. Listing gives
 * names with functions that open the data later, so that a long list costs little memory. The
 * reader walks through this list and stays at a TIFF file until its pages are done. It moves on
 * even when a picture fails, so its caller can catch the error and go on.
 */
#include "convert/files/PictureFiles.h"

#include <algorithm>
#include <filesystem>

#include "base/core/Ascii.h"
#include "base/core/Exception.h"
#include "base/sys/Path.h"
#include "convert/flow/InputFile.h"
#include "graphics/image/TIFFImage.h"
#include "io/packages/PartsMergerFilter.h"
#include "io/packages/ZipFile.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/ReadAllBytes.h"

namespace qox::PDF {
namespace {

constexpr StringRef kArchives[] = {".cbz", ".zip"};
constexpr StringRef kPictures[] = {".bmp", ".gif", ".jpe", ".jpg",  ".jfif", ".jpeg",
                                   ".jp2", ".jpc", ".tif", ".tiff", ".png"};

bool IsPictureName(StringRef name) {
  return std::ranges::find(kPictures, StringRef(ToLower(SplitFileExtension(name).second.ToStdString()))) !=
         std::end(kPictures);
}

PictureSource MakeSource(const std::string& path) {
  return {path, [path] { return OpenInputFile(UString(path)); }};
}

// Goes by the first two bytes and not by the name, so any ZIP package counts, whatever is in it.
bool IsArchive(Filters::Filter& file) {
  const auto reader = file.CreateInputIterator();
  return reader->Size() >= 3 && StringRef(reader->Begin(), 2) == "PK";
}

std::unique_ptr<Filters::Filter> JoinPieces(Filters::AbstractPackage& archive, const std::string& name) {
  const std::vector<unsigned char> bytes = Filters::ReadAll(*opc::OpenEntry(archive, name));
  return Filters::ExtSharedBufInputFilter::CreateFromCopy(bytes.data(), bytes.size());
}

}  // namespace

bool IsPictureExtension(StringRef extension) {
  return std::ranges::find(kArchives, extension) != std::end(kArchives) ||
         std::ranges::find(kPictures, extension) != std::end(kPictures);
}

bool HoldsPictures(Filters::Filter& file) {
  const auto reader = file.CreateInputIterator();
  return IsArchive(file) ||
         Img::ImageFile::DetectFormat(reader->Begin(), reader->Size()) != Img::ImageFile::e_unknown_img;
}

std::vector<PictureSource> ListPictures(const UString& path) {
  const std::filesystem::path given = path.ConvertToUtf8();
  if (std::filesystem::is_regular_file(given)) {
    std::vector<PictureSource> pictures = ListPictures(MakeSource(given).open());
    // An empty name marks a file that is no archive. It gets its path here, so that an error can
    // name it. Pictures in archives have names already.
    if (pictures.size() == 1 && pictures[0].name.empty()) pictures[0].name = given;
    return pictures;
  }
  QOX_REQUIRE(std::filesystem::is_directory(given), "Unsupported input file!");
  std::vector<PictureSource> pictures;
  // Folders within this one are not searched.
  for (const auto& entry : std::filesystem::directory_iterator(given))
    if (entry.is_regular_file() && IsPictureName(entry.path().string())) pictures.push_back(MakeSource(entry.path()));
  // The file system promises no order, so the pages would follow one by chance.
  std::ranges::sort(pictures, {}, &PictureSource::name);
  return pictures;
}

std::vector<PictureSource> ListPictures(std::shared_ptr<Filters::Filter> file) {
  // Whether this is a picture at all shows only when it is read.
  if (!IsArchive(*file)) return {{"", [file] { return file->CreateInputIterator(); }}};
  // The functions below share the archive, which thus lives as long as one of them.
  const auto archive = std::make_shared<Filters::zip::ZipFile>(file->CreateInputIterator());
  std::vector<PictureSource> pictures;
  for (const Filters::FileEntry& entry : archive->GetEntries()) {
    StringRef name = entry.name;
    // A package may store a part in pieces. "a.jpg/[0].piece" stands for the whole "a.jpg", while
    // "a.jpg/[1].piece" has no ending of a picture and is skipped, so that the picture is listed
    // once.
    const bool is_in_pieces = name.ConsumeSuffix("/[0].piece");
    if (!IsPictureName(name)) continue;
    const std::string whole = name.ToStdString();
    if (is_in_pieces)
      pictures.push_back({whole, [=] { return JoinPieces(*archive, whole); }});
    else
      pictures.push_back({whole, [=] { return archive->GetEntryStream(entry); }});
  }
  std::ranges::sort(pictures, {}, &PictureSource::name);
  return pictures;
}

double PictureReader::GetProgress() const noexcept {
  // With one of four sources done and one of two pages of the next, this is (1 + 0.5) / 4 = 0.375.
  const double part = static_cast<double>(m_page) / m_page_count;
  return m_sources.empty() ? 1 : (static_cast<double>(m_source) + part) / static_cast<double>(m_sources.size());
}

// Must not be called at the end, where there is no source to take.
std::unique_ptr<const Img::ImageFile> PictureReader::Read() {
  const PictureSource source = m_sources[m_source];
  std::unique_ptr<const Img::ImageFile> picture;
  std::string error;
  try {
    // The old TIFF file goes before the next source is opened, so that both aren't in memory
    // together. Pages after the first come from the bytes that are kept.
    if (m_page == 0) m_tiff = {};
    picture = m_page == 0 ? ReadFile(source.open()) : std::make_unique<const Img::TIFFImage>(m_tiff, m_page);
  } catch (const Common::Exception& thrown) {
    error = thrown.GetMessage();
  }
  // Moves on before the error is raised. Otherwise a caller that catches it would get the same
  // broken picture again and never reach the end.
  if (++m_page >= m_page_count) {
    ++m_source;
    m_page = 0;
    m_page_count = 1;
  }
  QOX_REQUIRE(picture, "%s%s%s", source.name.c_str(), source.name.empty() ? "" : ": ", error.c_str());
  return picture;
}

std::unique_ptr<const Img::ImageFile> PictureReader::ReadFile(std::unique_ptr<Filters::Filter> file) {
  if (Img::ImageFile::DetectFormat(file->Begin(), file->Size()) == Img::ImageFile::e_tiff) {
    // Bytes and count are set before the first page is decoded: if that one is damaged, the next
    // call still goes on to the second.
    m_tiff = Img::FileBytes(*file);
    m_page_count = Img::TIFFImage::CountPages(m_tiff);
    return std::make_unique<const Img::TIFFImage>(m_tiff);
  }
  auto picture = Img::ImageFile::Create(std::move(file));
  QOX_REQUIRE(picture && picture->IsValid(),
              "Image format not recognized. It is likely that the file is corrupt or has the wrong extension.");
  return picture;
}

}  // namespace qox::PDF
