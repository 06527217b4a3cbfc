/*
 * Draws a page once into CMYK pixels and spot ink channels, then returns each ink as a Separation.
 * Spot amounts are premultiplied by the page's alpha, so TakeSpotInks turns them into tints before
 * draw_over can change that alpha. The page then goes into a second picture, which the first five
 * results share, each with its own byte of every pixel.
 */
#include "render/pixel/Separations.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "base/text/Unicode.h"
#include "render/pixel/InkColors.h"
#include "render/pixel/PageTransfer.h"

namespace qox::PDF {
namespace {

// Rows begin at multiples of 16 bytes.
size_t GetStride(int32_t width) { return (static_cast<size_t>(width) * 5 + 15) / 16 * 16; }

// Names without an encoding are taken as Latin-1. A backslash would look like a folder in the name of a file.
std::string GetPlainName(const std::string& name) {
  std::string text = Uni::IsStrictUTF8(name) ? name : UString(name, UString::e_src_ascii).ConvertToUtf8();
  std::replace(text.begin(), text.end(), '\\', '+');
  return text;
}

// Each plane must have the page's size, for one index runs through the plane while the loops walk
// the page's rows. Inks with is_none or without a plane are left out, and the channels are empty
// afterwards.
std::vector<Separation> TakeSpotInks(const PixelTarget& page, SeparationChannels& channels) {
  std::vector<Separation> result;
  for (const auto& ink : channels) {
    if (ink->is_none || !ink->HasPlane()) continue;
    const size_t size = ink->plane.size();
    std::shared_ptr<uint8_t[]> pixels(new uint8_t[size]);
    size_t i = 0;
    for (int32_t y = 0; y < page.height; ++y) {
      const uint8_t* const alpha = page.Row(y) + page.components;
      for (int32_t x = 0; x < page.width; ++x, ++i) pixels[i] = GetTint(ink->plane[i], alpha[x * page.PixelSize()]);
    }
    result.push_back({GetPlainName(ink->name), InkColors(*ink, 4, true)[255], std::move(pixels), page.width,
                      page.height, static_cast<size_t>(page.width), 1, 0});
  }
  channels.clear();
  return result;
}

}  // namespace

std::vector<uint8_t> Separation::GetPlane() const {
  std::vector<uint8_t> plane(static_cast<size_t>(width) * static_cast<size_t>(height));
  uint8_t* out = plane.data();
  for (int32_t y = 0; y < height; ++y) {
    // The stride skips the padding at the end of a row. With 5 components, channel 2 reads bytes
    // 2, 7, 12 and so on.
    const uint8_t* sample = pixels.get() + static_cast<size_t>(y) * stride + channel;
    for (int32_t x = 0; x < width; ++x, sample += components) *out++ = *sample;
  }
  return plane;
}

std::vector<Separation> RasterizeSeparations(
    int32_t width, int32_t height,
    const std::function<void(const PixelTarget& page, SeparationChannels& channels)>& draw_page,
    const std::function<void(const PixelTarget& page)>& draw_over) {
  const size_t stride = GetStride(width), size = stride * static_cast<size_t>(height);
  const auto make = [&](uint8_t* rows) { return PixelTarget{rows, width, height, static_cast<ptrdiff_t>(stride), 4}; };
  QOX_REQUIRE(stride <= INT32_MAX, "Requested output dimensions too high.");
  // Zeros are pixels without alpha, the empty page that draw_page starts from.
  std::vector<uint8_t> rows(size);
  const PixelTarget page = make(rows.data());
  SeparationChannels channels;
  draw_page(page, channels);
  std::vector<Separation> spots = TakeSpotInks(page, channels);
  if (draw_over) draw_over(page);

  // Shared ownership keeps this picture alive as long as one of the five results that point into
  // it.
  const std::shared_ptr<uint8_t[]> pixels(new uint8_t[size]());
  const PixelTarget picture = make(pixels.get());
  TransferPage(page, picture, {.unmultiplies = true});

  std::vector<Separation> result;
  const char* const names[] = {"Cyan", "Magenta", "Yellow", "Black", "Alpha"};
  for (int i = 0; i < 5; ++i) {
    std::array<uint8_t, 4> cmyk{};
    // Alpha isn't an ink, so its colour stays at four zeros.
    if (i < 4) cmyk[static_cast<size_t>(i)] = 255;
    result.push_back({names[i], cmyk, pixels, width, height, stride, 5, i});
  }
  std::move(spots.begin(), spots.end(), std::back_inserter(result));
  return result;
}

}  // namespace qox::PDF
