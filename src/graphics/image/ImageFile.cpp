/*
 * Recognises a picture by its first bytes and hands the file to the class for that format, whose
 * constructor fills in the common fields. Create and GetWidthAndHeight both begin with
 * DetectFormat. Create then goes through Import and raises an error if the new object has no
 * width. GetWidthAndHeight asks the headers directly for PNG, GIF, BMP and TIFF, and builds an
 * object through Import for JPEG, JPEG 2000 and JPEG XR. The two Require functions hold the size
 * limits, which decoders of single formats use too.
 */
#include "graphics/image/ImageFile.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "base/core/Exception.h"
#include "graphics/image/BMPImage.h"
#include "graphics/image/CALSImage.h"
#include "graphics/image/GIFImage.h"
#include "graphics/image/HDPhotoImage.h"
#include "graphics/image/JPEG2000Image.h"
#include "graphics/image/JPEGImage.h"
#include "graphics/image/PNGImage.h"
#include "graphics/image/TIFFImage.h"
#include "io/streams/ExtBufInputFilter.h"

namespace qox::Img {
namespace {

// In bytes: 536,870,912, or 512 MiB. A picture of exactly this size still passes.
constexpr uint64_t kMostMemory = uint64_t{1} << 29;
// 1,073,741,824 pixels, for example 32768 by 32768, which still passes.
constexpr uint64_t kMostPixels = uint64_t{1} << 30;

// The page matters to TIFF and CALS files and the profile to JPEG XR; the other cases drop them.
// Both callers use the result without a test for null, so a type that they let through needs a
// case here.
std::unique_ptr<ImageFile> Import(ImageFile::Type type, FileBytes file, std::unique_ptr<Filters::Filter> profile,
                                  int page) {
  switch (type) {
    case ImageFile::e_jpeg:
      return std::make_unique<JPEGImage>(std::move(file));
    case ImageFile::e_jp2:
      return std::make_unique<JPEG2000Image>(std::move(file));
    case ImageFile::e_png:
      return std::make_unique<PNGImage>(std::move(file));
    case ImageFile::e_tiff:
      return std::make_unique<TIFFImage>(std::move(file), page);
    case ImageFile::e_hdphoto:
      return std::make_unique<HDPhotoImage>(std::move(file), std::move(profile));
    case ImageFile::e_gif:
      return std::make_unique<GIFImage>(std::move(file));
    case ImageFile::e_bmp:
      return std::make_unique<BMPImage>(std::move(file));
    case ImageFile::e_cal:
      return std::make_unique<TIFFImage>(MakeTIFFOfCALS(file), page);
    default:
      return nullptr;
  }
}

// Clockwise in degrees; mirrored pictures aren't turned.
int GetRotation(int orientation) { return orientation == 3 ? 180 : orientation == 6 ? 90 : orientation == 8 ? 270 : 0; }

const char* GetFormatName(ImageFile::Type type) {
  // Indexed by the number of the type, so the empty entries at 5 and 8 keep "GIF" at 6 and "cal"
  // at 9. e_unknown_img is 10, past the end, and must be ruled out before the call.
  static constexpr const char* kNames[] = {"JPEG", "JP2", "PNG", "TIFF", "HDPhoto", "", "GIF", "BMP", "", "cal"};
  return kNames[type];
}

}  // namespace

void RequireMemoryFor(uint64_t size) { QOX_REQUIRE(size <= kMostMemory, "The picture is too large to be decoded"); }

void RequireFewPixels(uint64_t width, uint64_t height) {
  // Dividing the limit instead of multiplying the sides can't overflow, and the test for 0 comes
  // first to keep the division valid. With a height of 3, the widest picture allowed has
  // 357,913,941 pixels in a row.
  QOX_REQUIRE(height == 0 || width <= kMostPixels / height, "The picture is too large to be decoded");
}

ImageFile::Type ImageFile::DetectFormat(const unsigned char* data, size_t size) {
  struct Signature {
    size_t offset;
    std::string_view bytes;
    Type type;
  };
  using namespace std::string_view_literals;
  // The sv suffix keeps the zero bytes in the TIFF signatures; a view made from a plain pointer
  // would end at the first one. "II" alone doesn't decide: the third byte tells JPEG XR from TIFF.
  static constexpr Signature kSignatures[] = {
      {0, "\xFF\xD8"sv, e_jpeg}, {4, "jP  "sv, e_jp2},       {0, "\x89PNG\r\n\x1A\n"sv, e_png},
      {0, "GIF"sv, e_gif},       {0, "II\xBC"sv, e_hdphoto}, {0, "MM\0*"sv, e_tiff},
      {0, "II*\0"sv, e_tiff},    {0, "srcdocid:"sv, e_cal},  {0, "BM"sv, e_bmp},
  };
  for (const auto& [offset, bytes, type] : kSignatures)
    if (size >= offset + bytes.size() && std::memcmp(data + offset, bytes.data(), bytes.size()) == 0) return type;
  return e_unknown_img;
}

const char* ImageFile::GetTypeExtension(Type type) {
  static constexpr const char* kExtensions[] = {"jpg", "jp2", "png", "tiff", "jxr", "", "gif", "bmp"};
  return type < std::size(kExtensions) ? kExtensions[type] : "";
}

std::unique_ptr<ImageFile> ImageFile::Create(std::unique_ptr<Filters::Filter> file,
                                             std::unique_ptr<Filters::Filter> profile, ImportOptions options) {
  const size_t size = file->Size();
  const Type type = DetectFormat(file->Begin(), size);
  if (type == e_unknown_img) return nullptr;
  auto image = Import(type, FileBytes(*file), std::move(profile), options.page);
  const auto* const jpeg_2000 = dynamic_cast<const JPEG2000Image*>(image.get());
  // A JPEG 2000 header can be complete although the samples are cut off, so a width isn't enough
  // there. HasPicture comes last because it may have to decode the file.
  QOX_REQUIRE_AS("result->IsValid()", image->IsValid() && (!jpeg_2000 || jpeg_2000->HasPicture()),
                 "Failed to embed %s image%s", GetFormatName(type), type == e_png ? "" : "\n");
  if (type != e_jpeg && type != e_jp2) RequireFewPixels(image->m_width, image->m_height);
  return image;
}

bool ImageFile::GetWidthAndHeight(std::unique_ptr<Filters::Filter> file, int& width, int& height, double& rotation,
                                  int page) {
  if (!file) return false;
  const size_t size = file->Size();
  const std::span<const unsigned char> begin(file->Begin(), size);
  const Type type = DetectFormat(begin.data(), size);
  rotation = 0;
  switch (type) {  // most formats have it in their first bytes
    case e_png:
      width = static_cast<int>(BigEndian(begin).Get32(16));
      height = static_cast<int>(BigEndian(begin).Get32(20));
      // The height ends at byte 24, and the byte behind it, the bit depth, has to be there as
      // well. Width and height are set even when this gives false, so callers must look at the
      // result first.
      return size >= 25;
    case e_gif:
      // The sizes follow the six bytes of signature and version, low byte first: 2C 01 is a width
      // of 300.
      width = static_cast<int>(LittleEndian(begin).Get16(6));
      height = static_cast<int>(LittleEndian(begin).Get16(8));
      return size >= 10;
    case e_bmp:
      return BMPImage::GetWidthAndHeight(begin, width, height);
    case e_tiff:
      if (int orientation; TIFFImage::GetWidthAndHeight(FileBytes(*file), page, width, height, orientation)) {
        rotation = GetRotation(orientation);
        return true;
      }
      return false;
    case e_jpeg:
    case e_jp2:
    case e_hdphoto:
      break;
    default:
      return false;
  }
  const FileBytes bytes(*file);
  try {
    // The bytes are copied into the object, not moved, because the EXIF data are looked up in them
    // afterwards.
    const auto image = Import(type, bytes, nullptr, 0);
    if (!image->IsValid()) return false;
    width = static_cast<int>(image->m_width);
    height = static_cast<int>(image->m_height);
  } catch (const Common::Exception&) {
    // Callers get the error of a JPEG 2000 file itself; for JPEG and JPEG XR it becomes a plain
    // false.
    if (type == e_jp2) throw;
    return false;
  }
  if (type == e_jpeg) rotation = GetRotation(Exif::FromJPEG(bytes.View()).orientation);
  return true;
}

std::unique_ptr<Filters::Filter> ImageFile::GetICCProfile() const {
  QOX_REQUIRE_AS("m_icc_buf.size()", !m_profile.empty(), "GetICCProfile() cannot be called on this image.");
  return Filters::ExtSharedBufInputFilter::CreateFromCopy(m_profile.data(), m_profile.size());
}

std::string ImageFile::GetChannelName(size_t index) const {
  static constexpr const char* kRGB[] = {"Red", "Green", "Blue"};
  static constexpr const char* kCMYK[] = {"Cyan", "Magenta", "Yellow", "Black"};
  // The opacity counts as one sample. Four samples with it are red, green, blue and "Alpha" at
  // index 3; four without it are the CMYK inks. The colour space isn't consulted, and other
  // counts, such as gray, have no names.
  const size_t count = static_cast<size_t>(m_num_comps) - m_has_alpha;
  if (count != 3 && count != 4) return {};
  if (index < count) return count == 3 ? kRGB[index] : kCMYK[index];
  return index == count && m_has_alpha ? "Alpha" : "";
}

}  // namespace qox::Img
