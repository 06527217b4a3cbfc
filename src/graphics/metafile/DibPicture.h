// Bitmaps as metafiles hold them: a BMP file without its first 14 bytes. Those that can't be read are null.
#pragma once

#include <optional>

#include "base/values/ByteFields.h"
#include "graphics/metafile/DrawingPage.h"

namespace qox::Meta {

// `pixels` follow the header and its colours at once, unless they are given.
Picture ReadDib(std::span<const uint8_t> header, std::optional<std::span<const uint8_t>> pixels = {});
// A header whose colours are places in a palette, with these colours (0x00BBGGRR) in their stead
std::vector<uint8_t> ResolveColors(std::span<const uint8_t> header, std::span<const uint32_t> palette);
// With the opacity as the fourth byte of each pixel, by which the others are multiplied already.
Picture ReadBlendedDib(std::span<const uint8_t> header, std::span<const uint8_t> pixels);
// The bitmaps of the oldest metafiles: the numbers 0, width, height, bytes a row, each of 16 bits, then planes and bits
// a pixel, then the rows from the top.
Picture ReadOldBitmap(std::span<const uint8_t> bitmap);

// The part that is seen, which lies inside the picture. Pixels beside it would shine through at its edges.
Picture CutOut(const Picture& picture, uint32_t left, uint32_t top, uint32_t width, uint32_t height);
Picture HideColor(const Picture& picture, uint32_t color);  // 0x00BBGGRR
// Only what lies under white pixels of the mask is left, or else under black ones.
Picture CutAlong(const Picture& picture, const Picture& mask, bool leaves_white = true);
// For pictures whose colours add to what is there, and whose black leaves it as it is. A blend mode would make black
// what nothing has been drawn on yet.
Picture LetThroughBlack(const Picture& picture);
// One colour, as strong as the picture is dark, or light.
Picture MakeStencil(const Picture& picture, uint32_t color, bool is_for_white);

// The black pixels of a bitmap of one bit, as an area. Null when all are black, or when it is too large for a pattern.
std::shared_ptr<const Cell> ReadOneBitCell(std::span<const uint8_t> header, std::span<const uint8_t> pixels);

}  // namespace qox::Meta
