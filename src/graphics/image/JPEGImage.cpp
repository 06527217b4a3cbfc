/*
 * Reads the header of a JPEG file with libjpeg, and searches the bytes itself for the segments in
 * which cameras and editors note resolution and orientation. The constructor needs a Header just
 * while it copies the fields; ReadResolution then completes them from the segments. Decoding
 * starts afresh from the file's bytes, with the colour transform that the constructor chose. The
 * EXIF functions stand apart from the class, so that ImageFile can ask for the rotation with
 * nothing but the bytes.
 */
#include "graphics/image/JPEGImage.h"

#include <algorithm>
#include <cstring>

#include "base/core/Exception.h"
#include "io/images/ImageCodecs.h"
#include "io/images/JpegErrors.h"

namespace qox::Img {
namespace {

using Bytes = std::span<const unsigned char>;

// The header of a file, read by libjpeg.
class Header {
public:
  explicit Header(Bytes file) {
    // Has to be set before jpeg_create_decompress, which already reports its errors through it.
    info.err = m_errors.Install();
    info.client_data = &m_errors;
    const bool is_good = m_errors.Try([&] {
      jpeg_create_decompress(&info);
      jpeg_mem_src(&info, file.data(), file.size());
      // libjpeg keeps these segments only if asked before it reads the header; otherwise
      // GetProfile would find none.
      jpeg_save_markers(&info, JPEG_APP0 + 2, 0xFFFF);  // the profile
      jpeg_read_header(&info, TRUE);
    });
    if (is_good) return;
    // The destructor doesn't run for an object whose constructor throws, so libjpeg's memory is
    // released here.
    jpeg_destroy_decompress(&info);
    QOX_FAIL("Failed to process JPEG image header\n");
  }
  Header(const Header&) = delete;
  Header& operator=(const Header&) = delete;
  ~Header() { jpeg_destroy_decompress(&info); }

  // Of RGB colours, else empty
  std::vector<uint8_t> GetProfile() {
    JOCTET* data = nullptr;
    unsigned size = 0;
    std::vector<uint8_t> profile;
    const bool is_good = m_errors.Try([&] {
      if (!jpeg_read_icc_profile(&info, &data, &size)) size = 0;
    });
    // An ICC profile begins with its own size and names its colour space at byte 16. Profiles of
    // gray or CMYK colours are dropped here, and the picture then counts as having none.
    if (is_good && size > 20 && BigEndian({data, size}).Get32(0) > 20 && std::memcmp(data + 16, "RGB ", 4) == 0)
      profile.assign(data, data + size);
    // jpeg_read_icc_profile allocates the data with malloc and leaves them to the caller. Without
    // a profile this frees null, which does nothing.
    std::free(data);
    return profile;
  }

  jpeg_decompress_struct info = {};

private:
  Filters::JpegErrors m_errors;
};

// Behind the first FF and this marker; empty when there is none, or when the segment doesn't end within the file.
Bytes FindSegment(Bytes file, uint8_t marker) {
  const unsigned char code[] = {0xFF, marker};
  const auto found = std::search(file.begin(), file.end(), std::begin(code), std::end(code));
  // Nothing found leaves no bytes behind the match, so the second test covers that too. It also
  // makes sure that the marker's two bytes and the two of the length can be read.
  if (found == file.begin() || file.end() - found < 4) return {};
  const Bytes rest = file.subspan(static_cast<size_t>(found - file.begin()) + 2);
  const size_t length = BigEndian(rest).Get16(0);
  // The length counts its own two bytes: 00 10 stands for 16 and gives 14 bytes of content.
  return length >= 2 && length <= rest.size() ? rest.subspan(2, length - 2) : Bytes();
}

bool StartsWith(Bytes data, Bytes start) {
  return data.size() >= start.size() && std::equal(start.begin(), start.end(), data.begin());
}

}  // namespace

JPEGImage::JPEGImage(FileBytes file) : ImageFile(std::move(file)) {
  Header header(m_file.View());
  const jpeg_decompress_struct& info = header.info;
  switch (info.jpeg_color_space) {
    case JCS_GRAYSCALE:
      m_color_space = e_gray;
      break;
    case JCS_RGB:
    case JCS_YCbCr:
      // An Adobe marker states the transform itself. Without one, 0 records that libjpeg took the
      // samples for RGB, which need no conversion.
      if (info.jpeg_color_space == JCS_RGB && !info.saw_Adobe_marker) m_color_transform = 0;
      m_profile = header.GetProfile();
      m_color_space = m_profile.empty() ? e_rgb : e_iccbased;
      break;
    case JCS_CMYK:
    case JCS_YCCK:
      if (info.jpeg_color_space == JCS_YCCK && !info.saw_Adobe_marker) m_color_transform = 1;
      m_color_space = e_cmyk;
      break;
    default:
      // The width is still 0 here, so IsValid is false and ImageFile::Create raises an error.
      return;
  }
  m_num_comps = info.num_components;
  m_width = info.image_width;
  m_height = info.image_height;
  m_bps = info.data_precision;
  ReadResolution(info.density_unit, info.X_density, info.Y_density);
}

// By the camera, the file's header, or the editor it was last saved with; the first one that knows.
void JPEGImage::ReadResolution(int density_unit, int density_x, int density_y) {
  constexpr int kCentimetres = 2;
  const Exif exif = Exif::FromJPEG(m_file.View());
  m_orientation = exif.orientation;
  m_dpi_x = exif.dpi_x;
  m_dpi_y = exif.dpi_y;
  if (m_dpi_x > 0 && m_dpi_y > 0) return;

  const double scale = density_unit == kCentimetres ? 2.54 : 1;
  m_dpi_x = density_x * scale;
  m_dpi_y = density_y * scale;
  // With unit 0 the densities are just the shape of a pixel, such as 1 to 1, and not a resolution.
  if (m_dpi_x > 0 && m_dpi_y > 0 && density_unit != 0) return;

  static constexpr unsigned char kResolutionInfo[] = "Photoshop 3.0\0008BIM\x03\xED";
  const Bytes editor = FindSegment(m_file.View(), 0xED);
  // The literal has 20 bytes before its closing zero. An empty name of two bytes and a size of
  // four follow, so the horizontal resolution is at 26 and the vertical one eight bytes on. Both
  // are 16.16 fixed-point numbers of which the whole part is read: 300.5 gives 300.
  if (editor.size() > 41 && StartsWith(editor, Bytes(kResolutionInfo, 20))) {
    m_dpi_x = BigEndian(editor).Get16(26);
    m_dpi_y = BigEndian(editor).Get16(34);
    if (m_dpi_x > 0 && m_dpi_y > 0) return;
  }
  m_dpi_x = m_dpi_y = 96;
}

std::unique_ptr<Filters::Filter> JPEGImage::GetDecodedData() const {
  return std::make_unique<Filters::DCTDecode>(m_file.Open(), m_color_transform);
}

Exif Exif::FromJPEG(Bytes file) {
  static constexpr unsigned char kSignature[] = {'E', 'x', 'i', 'f', 0, 0};
  const Bytes segment = FindSegment(file, 0xE1);
  return StartsWith(segment, kSignature) ? FromTIFF(segment.subspan(sizeof kSignature)) : Exif();
}

Exif Exif::FromTIFF(Bytes data) {
  enum Tag { e_orientation = 274, e_x_resolution = 282, e_y_resolution = 283, e_resolution_unit = 296 };
  constexpr size_t kEntrySize = 12;
  constexpr unsigned kCentimetres = 3;
  if (data.size() < 12 || data[0] != data[1] || (data[0] != 'M' && data[0] != 'I')) return {};
  // "MM" means high byte first, "II" low byte first. Offsets in the data count from this mark,
  // which is why FromJPEG cuts off the signature before it.
  const ByteOrder number(data, data[0] == 'M');
  const size_t directory = number.Get32(4);
  if (number.Get16(2) != 42 || directory + 2 > data.size()) return {};

  Exif exif;
  unsigned unit = 0;
  // A ratio is too long for the entry, which holds the place of its two numbers instead: 3000000
  // and 10000 give 300. If they lie outside the data or the divisor is 0, the former value stays.
  const auto ratio = [&](size_t entry, double otherwise) {
    const size_t at = number.Get32(entry + 8);
    const uint32_t divisor = number.Get32(at + 4);
    return at + 8 <= data.size() && divisor ? static_cast<double>(number.Get32(at)) / divisor : otherwise;
  };
  for (size_t i = 0, count = number.Get16(directory); i < count; ++i) {
    // With the directory at 8, its entries begin at 10, 22, 34 and so on, behind the two bytes of
    // the count.
    const size_t entry = directory + 2 + i * kEntrySize;
    if (entry + kEntrySize > data.size()) return {};
    switch (number.Get16(entry)) {
      case e_orientation:
        exif.orientation = static_cast<int>(number.Get16(entry + 8));
        break;
      case e_x_resolution:
        exif.dpi_x = ratio(entry, exif.dpi_x);
        break;
      case e_y_resolution:
        exif.dpi_y = ratio(entry, exif.dpi_y);
        break;
      case e_resolution_unit:
        unit = number.Get16(entry + 8);
        break;
    }
  }
  // Converted after the loop, because the unit's tag comes behind those of the resolutions: 118
  // dots per centimetre become 299.72 per inch. Without a unit, inches are assumed.
  if (unit == kCentimetres) {
    exif.dpi_x *= 2.54;
    exif.dpi_y *= 2.54;
  }
  return exif;
}

}  // namespace qox::Img
