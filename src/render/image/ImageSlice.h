// Pictures are drawn slice by slice while their rows arrive, so that no more than a few rows are in memory.
//
// A slice is a run of rows, at one or two sizes: level L holds the picture halved L times. It paints those pixels of
// the page whose centres lie between its top and its bottom; each pixel belongs to exactly one slice, and the rows
// around it are there.
#pragma once

#include <cstdint>
#include <span>

#include "graphics/vector/Scanline.h"

namespace qox::PDF {

// How a pixel of the page gets its colour
enum class Sampling : uint8_t {
  nearest,  // from the one sample at its centre: enlarged pictures show their pixels
  smooth,   // from the four around its centre
  mean      // from all that it covers and those next to them, the nearer the more
};

constexpr double kLongestReach = 200;  // of a mean, in samples

struct ImageSliceLevel {
  uint32_t level = 0;
  uint32_t width = 0, height = 0;  // of the whole picture at this level
  uint32_t first_row = 0;
  std::span<const uint8_t* const> rows;  // from first_row on
};

struct ImageSlice {
  ImageSliceLevel fine, coarse;  // coarse has no rows when the fine level is enough
  uint8_t fine_share = 255;      // how much of a pixel comes from the fine level
  double top = 0, bottom = 0;    // in rows of the picture at its own size; infinite at its own edges
};

// Takes the samples as they come out of the picture, and puts them onto the page or into a mask.
class ImageSink {
public:
  virtual ~ImageSink() = default;
  // One sample for each pixel of the span.
  virtual void Paint(int32_t y, const CoverSpan& span, const uint8_t* samples) = 0;
};

class ImageSliceRenderer {
public:
  virtual ~ImageSliceRenderer() = default;
  virtual void RenderSlice(const ImageSlice& slice) = 0;
};

}  // namespace qox::PDF
