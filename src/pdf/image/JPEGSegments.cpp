/*
 * Walks the segments in front of a JPEG picture and reads or rewrites them. One walker does the
 * bounds checks and hands each whole segment to a callback, whose answer decides whether it goes
 * on. The two queries stop at the segment they look for. Setting the resolution builds a second
 * file from the segments worth keeping and replaces the first one only at the end.
 */
#include "pdf/image/JPEGSegments.h"

#include <algorithm>
#include <cstring>

#include "base/core/Rounding.h"

namespace qox::PDF {
namespace {

enum Marker : uint8_t {
  e_progressive = 0xC2,
  e_huffman_tables = 0xC4,
  e_extensions = 0xC8,
  e_arithmetic_tables = 0xCC,
  e_end_of_image = 0xD9,
  e_start_of_scan = 0xDA,
  e_app0 = 0xE0,
  e_app1 = 0xE1,
  e_app13 = 0xED
};

struct Segment {
  uint8_t marker;
  size_t begin;  // with the FF
  size_t data;   // behind the length
  size_t end;
};

// Calls back for each segment up to the picture, until the callback answers false. Returns where the last one ended.
template <class Callback>
size_t ForEachSegment(const std::vector<uint8_t>& file, Callback&& callback) {
  if (file.size() < 2 || file[0] != 0xFF || file[1] != 0xD8) return 0;
  size_t begin = 2;
  for (;;) {
    // `begin` stays in front of stray bytes and repeated FFs, so a caller that copies the segment
    // keeps them.
    size_t at = begin;
    while (at < file.size() && file[at] != 0xFF) ++at;
    while (at < file.size() && file[at] == 0xFF) ++at;
    if (at + 3 > file.size() || file[at] == e_end_of_image || file[at] == e_start_of_scan) return begin;
    const size_t length = static_cast<size_t>(file[at + 1] << 8 | file[at + 2]);
    // The length doesn't count the marker: with FF at 2, the marker at 3 and a length of 16, the
    // data begins at 6 and the end is 20.
    const Segment segment{file[at], begin, at + 3, at + 1 + length};
    if (length < 2 || segment.end > file.size() || !callback(segment)) return begin;
    begin = segment.end;
  }
}

}  // namespace

bool IsProgressiveJPEG(const std::vector<uint8_t>& file) {
  bool found = false;
  ForEachSegment(file, [&](const Segment& segment) { return !(found = segment.marker == e_progressive); });
  return found;
}

int CountJPEGColours(const std::vector<uint8_t>& file) {
  constexpr size_t kCount = 5;  // behind the precision, the height and the width
  int count = 0;
  ForEachSegment(file, [&](const Segment& segment) {
    const bool is_frame = segment.marker >= 0xC0 && segment.marker <= 0xCF && segment.marker != e_huffman_tables &&
                          segment.marker != e_extensions && segment.marker != e_arithmetic_tables;
    // A frame too short to hold the count leaves it 0, and the walk ends there all the same.
    if (is_frame && segment.data + kCount < segment.end) count = file[segment.data + kCount];
    return !is_frame;
  });
  return count;
}

void SetJPEGResolution(std::vector<uint8_t>& file, double resolution) {
  constexpr size_t kUnits = 7, kDensities = 8;  // behind "JFIF", a zero and the version
  const int density = std::clamp(ToInt32Saturated(resolution + 0.5), 0, 0xFFFF);
  std::vector<uint8_t> result(file.begin(), file.begin() + static_cast<ptrdiff_t>(std::min<size_t>(file.size(), 2)));
  const size_t rest = ForEachSegment(file, [&](const Segment& segment) {
    // Going on without copying is what drops the segment.
    if (segment.marker == e_app1 || segment.marker == e_app13) return true;
    // Taken before the insertion, while the size of the result is still where this segment will
    // begin.
    const size_t data = result.size() + segment.data - segment.begin;
    result.insert(result.end(), file.begin() + static_cast<ptrdiff_t>(segment.begin),
                  file.begin() + static_cast<ptrdiff_t>(segment.end));
    // Five bytes include the zero behind the name, so an APP0 of another kind is copied unchanged.
    if (segment.marker == e_app0 && result.size() >= data + kDensities + 4 &&
        std::memcmp(&result[data], "JFIF", 5) == 0) {
      result[data + kUnits] = 1;
      for (size_t i = 0; i < 4; i += 2) {
        // The upper byte comes first: 300 is written as 01 2C.
        result[data + kDensities + i] = static_cast<uint8_t>(density >> 8);
        result[data + kDensities + i + 1] = static_cast<uint8_t>(density);
      }
    }
    return true;
  });
  // 0 means that the file doesn't begin like a JPEG; it stays untouched.
  if (rest == 0) return;
  result.insert(result.end(), file.begin() + static_cast<ptrdiff_t>(rest), file.end());
  file = std::move(result);
}

}  // namespace qox::PDF
