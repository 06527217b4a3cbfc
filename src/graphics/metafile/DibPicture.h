// Bitmaps as metafiles hold them: a BMP file without its first 14 bytes.
#pragma once

#include <cairo.h>

#include <memory>
#include <optional>

#include "base/values/ByteFields.h"

namespace qox::Meta {

struct SurfaceFreer {
  void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
};
using DibPicture = std::unique_ptr<cairo_surface_t, SurfaceFreer>;

// Null when it can't be read. Pixels of the given colour (0x00BBGGRR) are transparent. `pixels` follow the header and
// its colours at once, unless they are given.
DibPicture ReadDib(std::span<const uint8_t> header, std::optional<std::span<const uint8_t>> pixels = {},
                   std::optional<uint32_t> transparent = {});
// With the opacity as the fourth byte of each pixel, by which the others are multiplied already.
DibPicture ReadBlendedDib(std::span<const uint8_t> header, std::span<const uint8_t> pixels);

// The part of the picture that is seen; null when that is the whole. Pixels beside it would shine through at its edges.
DibPicture CutOut(cairo_surface_t& picture, Point from, Point size);

// For pictures whose colours add to what is there, and whose black leaves it as it is. A blend mode would make black
// what nothing has been drawn on yet.
void LetThroughBlack(cairo_surface_t& picture);

uint32_t GetMeanColor(cairo_surface_t& picture);  // 0x00BBGGRR

}  // namespace qox::Meta
