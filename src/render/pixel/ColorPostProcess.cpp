/*
 * Rewrites the pixels of a finished bitmap in place. Apply works out the rectangle to change, then
 * either hands it to the night mode converter or runs a function over its pixels that turns one
 * colour into another. The mode and the gradient's table have to be set before that; SetColors
 * fills both. Inversion and the gradient leave alpha as it is.
 */
#include "render/pixel/ColorPostProcess.h"

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "graphics/pixel/Color32.h"

namespace qox::PDF {
namespace {

DeviceRect GetRegion(const RenderedBitmap& bitmap, const Matrix2D& to_device, const Rect* page_clip, const Rect* box) {
  Rect region(0, 0, bitmap.width, bitmap.height);
  if (page_clip && !region.IntersectRect(region, page_clip->Transform(to_device))) return {};
  // The first column and row of the box stay out, and so do x2 and y2: corners at 10 and 20 change
  // the pixels 11 to 19.
  if (box && !region.IntersectRect(region, Rect(box->x1 + 1, box->y1 + 1, box->x2, box->y2))) return {};
  // The start is cut down and the end rounded up, so pixels that the region covers in part are
  // changed as well.
  const auto x = static_cast<int32_t>(region.x1), y = static_cast<int32_t>(region.y1);
  return {x, y, static_cast<int32_t>(std::ceil(region.x2)) - x, static_cast<int32_t>(std::ceil(region.y2)) - y};
}

template <class Change>
void ChangePixels(const RenderedBitmap& bitmap, const DeviceRect& region, Change change) {
  const PixArray<uint32_t> pixels(bitmap.data, bitmap.width, bitmap.height, bitmap.stride);
  const PixArray<uint32_t> part = pixels.GetView(region.x, region.y, region.width, region.height);
  for (int32_t y = 0; y < part.Height(); ++y) {
    uint32_t* const row = part.Row(y);
    for (int32_t x = 0; x < part.Width(); ++x) row[x] = change(row[x]);
  }
}

// A step or two darker than the luminance
std::vector<uint32_t> MakeGrays() {
  std::vector<uint32_t> grays(256, 0xFF000000);
  // Starts at 1 because 0 would give -1, which would spill into the other bytes. Entry 1 becomes 0
  // and entry 255 becomes 253.
  for (int32_t k = 1; k < 256; ++k)
    grays[static_cast<size_t>(k)] |= static_cast<uint32_t>(RoundEven(255. * (256 + k) / 256) - 256) * 0x010101;
  return grays;
}

void MapToGradient(const RenderedBitmap& bitmap, const DeviceRect& region, const std::vector<uint32_t>& colors) {
  ChangePixels(bitmap, region, [&](uint32_t bgra) {
    const int32_t luminance = RoundEven(0.299 * (bgra >> 16 & 255) + 0.587 * (bgra >> 8 & 255) + 0.114 * (bgra & 255));
    // The weights add up to 1, so the index stays within the 256 entries.
    return (colors[static_cast<size_t>(luminance)] & 0xFFFFFF) | (bgra & 0xFF000000);
  });
}

}  // namespace

void ColorPostProcess::SetColors(uint32_t white, uint32_t black) {
  mode = e_gradient_map;
  colors.resize(256);
  for (size_t i = 0; i < 256; ++i) colors[i] = Common::LerpRGBA(black, white, static_cast<double>(i) / 256);
}

void ColorPostProcess::CheckFormat(int bytes_per_pixel) const {
  QOX_REQUIRE(mode == e_none || bytes_per_pixel == 4, "Rasterizer post process modes only supported for BGRA format");
}

void ColorPostProcess::Apply(const RenderedBitmap& source, const Matrix2D& to_device, const Rect* page_clip,
                             const Rect* box) const {
  if (mode == e_none) return;
  const DeviceRect region = GetRegion(source, to_device, page_clip, box);
  if (mode == e_night_mode) {
    NightModeConverter(source, region, contrast, saturation, flipness).Convert();
    return;
  }
  // From here on rows are walked as 32 bit values, so a stride has to be a whole number of pixels.
  // The night mode has returned already.
  QOX_REQUIRE_AS("source.Stride()%4 == 0", source.stride % 4 == 0,
                 "This only works on stride alignments divisible by 4");
  if (mode == e_invert)
    ChangePixels(source, region, [](uint32_t bgra) { return bgra ^ 0xFFFFFF; });
  else
    MapToGradient(source, region, colors.size() < 256 ? MakeGrays() : colors);
}

}  // namespace qox::PDF
