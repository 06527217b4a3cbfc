// The two formats of Windows metafiles: enhanced ones, and the older ones of 16 bits.
#pragma once

#include "graphics/metafile/DeviceContext.h"

namespace qox::Meta {

struct MetafileFrame {
  double width = 0, height = 0;  // points
  Matrix2D device;               // from dots to the page
  Point dot;                     // its size in millimetres
};

bool IsEnhanced(std::span<const uint8_t> file);
MetafileFrame FindEnhancedFrame(std::span<const uint8_t> file);
void PlayEnhanced(std::span<const uint8_t> file, DeviceContext& context);

bool IsOld(std::span<const uint8_t> file);
MetafileFrame FindOldFrame(std::span<const uint8_t> file);
// Many hold the same picture as an enhanced metafile, in pieces. Empty: this one doesn't.
std::vector<uint8_t> FindEnhancedInside(std::span<const uint8_t> file);
void PlayOld(std::span<const uint8_t> file, DeviceContext& context);

// What the codes of ternary raster operations do with a picture
enum class RasterOperation : uint32_t {
  copy = 0x00CC0020,
  darken = 0x008800C6,   // AND
  lighten = 0x00EE0086,  // OR
  invert = 0x00660046,   // XOR, which follows an AND with the picture's mask
  pattern = 0x00F00021,
  black = 0x00000042,
  white = 0x00FF0062,
  nothing = 0x00AA0029
};
DeviceContext::Mix GetMix(RasterOperation operation);
Brush MakeBrush(uint32_t style, uint32_t color);
void FillPattern(RasterOperation operation, Point corner, Point size, DeviceContext& context);

}  // namespace qox::Meta
