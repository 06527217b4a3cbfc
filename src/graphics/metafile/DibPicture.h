// Bitmaps as metafiles hold them: a BMP file without its first 14 bytes.
#pragma once

#include <cairo.h>

#include <memory>
#include <optional>

#include "graphics/metafile/MetafileRecord.h"

namespace qox::Meta {

struct SurfaceFreer {
  void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
};
using DibPicture = std::unique_ptr<cairo_surface_t, SurfaceFreer>;

// Null when it can't be read. Pixels of the given colour (0x00BBGGRR) are transparent. `pixels` follow the header and
// its colours at once, unless they are given.
DibPicture ReadDib(Bytes header, std::optional<Bytes> pixels = {}, std::optional<uint32_t> transparent = {});
// With the opacity as the fourth byte of each pixel, by which the others are multiplied already.
DibPicture ReadBlendedDib(Bytes header, Bytes pixels);

uint32_t GetMeanColor(cairo_surface_t& picture);  // 0x00BBGGRR

}  // namespace qox::Meta
