// Reads a picture row by row, halves it as often as its size on the page asks for, and has it drawn slice by slice.
#pragma once

#include <functional>

#include "base/values/Matrix2D.h"
#include "render/image/ImageSlice.h"

namespace qox::PDF {

class ImageRows;

// At which sizes a picture is read
struct ImageLevels {
  uint32_t fine = 0, coarse = 0;  // the same, or neighbours whose colours are mixed
  uint8_t fine_share = 255;
  double reach = 1;  // how far from its centre a pixel of the page takes colours, in rows of the coarse level
};

struct ImageLayout {
  uint32_t width = 0, height = 0;
  int sample_size = 1;
};

// The sides that a pixel of the picture has on the page
struct SampleSides {
  explicit SampleSides(const Matrix2D& to_page) noexcept;
  double longer, shorter;
};
ImageLevels ChooseLevels(const ImageLayout& layout, const Matrix2D& to_page, Sampling sampling);

// Ends early when the rows do, or when `is_cancelled` says so.
void DrawSlices(ImageRows& rows, const ImageLayout& layout, const ImageLevels& levels, ImageSliceRenderer& renderer,
                const std::function<bool()>& is_cancelled);

}  // namespace qox::PDF
