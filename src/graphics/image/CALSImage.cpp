/*
 * Turns a CALS raster into a TIFF file without touching the compressed data. The width and height
 * come from the text records; the fax bytes are copied as they are behind an eight-byte header,
 * and the TIFF directory that describes them goes last. Writer appends numbers with the lowest
 * byte first, as the header it writes announces.
 */
#include "graphics/image/CALSImage.h"

#include <cstdio>
#include <string_view>
#include <vector>

#include "base/core/Exception.h"

namespace qox::Img {
namespace {

constexpr size_t kRecord = 128, kText = 16 * kRecord;

struct Size {
  unsigned width = 0, height = 0;
};

// Nine digits at most keep each number within 32 bits, and one character between them is skipped:
// "rpelcnt: 1728,2200" gives 1728 and 2200. A record that doesn't parse is passed over; without a
// good one the size stays 0 by 0, which the caller refuses.
Size ReadSize(std::string_view text) {
  constexpr std::string_view kKey = "rpelcnt:";
  for (size_t at = 0; at < kText; at += kRecord) {
    // The copy ends with a zero, which sscanf needs and a view into the file doesn't have.
    const std::string record(text.substr(at, kRecord));
    Size size;
    if (record.starts_with(kKey) &&
        std::sscanf(record.c_str() + kKey.size(), "%9u%*c%9u", &size.width, &size.height) == 2)
      return size;
  }
  return {};
}

class Writer {
public:
  void Put(uint32_t value, int size) {
    for (int i = 0; i < size; ++i) bytes.push_back(static_cast<unsigned char>(value >> 8 * i));
  }
  void PutEntry(uint32_t tag, uint32_t value) {
    constexpr uint32_t kLong = 4;
    Put(tag, 2);
    Put(kLong, 2);
    Put(1, 4);
    Put(value, 4);
  }

  std::vector<unsigned char> bytes;
};

}  // namespace

FileBytes MakeTIFFOfCALS(const FileBytes& file) {
  // A file that is no longer than its text counts as one without a size, so the error below comes
  // before subspan could go past the end.
  const Size size = file.size() > kText ? ReadSize({reinterpret_cast<const char*>(file.data()), kText}) : Size();
  QOX_REQUIRE_AS("result->IsValid()", size.width != 0 && size.height != 0, "Failed to embed cal image\n");
  const auto fax = file.View().subspan(kText);
  const auto fax_size = static_cast<uint32_t>(fax.size());
  constexpr uint32_t kFax = 8;  // its offset
  Writer tiff;
  tiff.Put('I' | 'I' << 8 | 42 << 16, 4);
  tiff.Put(kFax + fax_size, 4);
  tiff.bytes.insert(tiff.bytes.end(), fax.begin(), fax.end());
  // Must equal the number of PutEntry calls below, whose tags have to stay in ascending order.
  constexpr uint32_t kEntries = 10;
  tiff.Put(kEntries, 2);
  tiff.PutEntry(256, size.width);
  tiff.PutEntry(257, size.height);
  tiff.PutEntry(258, 1);  // bits
  tiff.PutEntry(259, 4);  // Group 4
  tiff.PutEntry(262, 0);  // 0 is white
  tiff.PutEntry(273, kFax);
  tiff.PutEntry(277, 1);  // samples
  // All rows are in one strip, so its offset and its length each fit into an entry.
  tiff.PutEntry(278, size.height);
  tiff.PutEntry(279, fax_size);
  tiff.PutEntry(284, 1);
  tiff.Put(0, 4);
  return FileBytes(tiff.bytes);
}

}  // namespace qox::Img
