/*
 * Finds the smallest box around all pixels that aren't white and cuts it into bands of its full
 * width, whose pixels CopyPixels then extracts. Boxes include their last column and row, hence the
 * + 1 in each size.
 */
#include "tools/flatten/InkBands.h"

#include <algorithm>

#include "base/core/Exception.h"

namespace qox::PDF {
namespace {

constexpr size_t kPixelSize = 3;

PixelBox FindInk(const PagePicture& picture) {
  PixelBox ink;
  const size_t size = kPixelSize * static_cast<size_t>(picture.GetWidth());
  for (int y = 0; y < picture.GetHeight(); ++y) {
    const uint8_t *const row = picture.GetRow(y), *const end = row + size;
    const auto is_ink = [](uint8_t value) { return value != 255; };
    const uint8_t* const first = std::find_if(row, end, is_ink);
    if (first == end) continue;
    // The base of a reverse iterator lies one behind the byte it refers to. Dividing by the pixel
    // size turns bytes into columns: byte 7 belongs to column 2.
    const auto last = std::find_if(std::reverse_iterator(end), std::reverse_iterator(row), is_ink).base() - 1;
    ink = ink.United({static_cast<int>((first - row) / kPixelSize), y, static_cast<int>((last - row) / kPixelSize), y});
  }
  return ink;
}

}  // namespace

std::vector<PixelBox> FindInkBands(const PagePicture& picture, uint64_t most_pixels) {
  constexpr int kOverlap = 3;  // rows
  const PixelBox ink = FindInk(picture);
  if (ink.IsEmpty()) return {};
  const uint64_t most = most_pixels / static_cast<uint64_t>(ink.x2 - ink.x1 + 1);
  // A band must be higher than the overlap, or y would never advance.
  QOX_REQUIRE(most > kOverlap, "Error: Max Image Pixels setting is too small.");
  // The smaller value fits an int even when the limit is UINT64_MAX.
  const int height = static_cast<int>(std::min<uint64_t>(most, static_cast<uint64_t>(ink.y2 - ink.y1) + 1));
  std::vector<PixelBox> bands;
  // With ink of 100 by 250 pixels and a limit of 10,000, bands have 100 rows and begin at rows 0,
  // 97 and 194 of the ink; the last one ends with it.
  for (int y = ink.y1;; y += height - kOverlap) {
    bands.push_back({ink.x1, y, ink.x2, std::min(y + height - 1, ink.y2)});
    if (bands.back().y2 == ink.y2) return bands;
  }
}

std::vector<uint8_t> CopyPixels(const PagePicture& picture, const PixelBox& box) {
  const size_t size = kPixelSize * static_cast<size_t>(box.x2 - box.x1 + 1);
  std::vector<uint8_t> rows;
  rows.reserve(size * static_cast<size_t>(box.y2 - box.y1 + 1));
  for (int y = box.y1; y <= box.y2; ++y) {
    const uint8_t* const row = picture.GetRow(y) + kPixelSize * static_cast<size_t>(box.x1);
    rows.insert(rows.end(), row, row + size);
  }
  return rows;
}

}  // namespace qox::PDF
