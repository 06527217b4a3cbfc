// Draws pictures in any position: each pixel of the page looks up its place in the picture. The edges of the picture
// are smooth, as those of a path; within, no seam between slices can show, as each pixel is painted once.
#pragma once

#include <vector>

#include "base/values/Matrix2D.h"
#include "graphics/vector/ScanlineStorage.h"
#include "render/image/ImageSlice.h"

namespace qox::PDF {

// The samples that the columns of the page take their means from, when the picture is upright
struct MeanColumns {
  struct Column {
    uint32_t first, count;
    size_t weights;  // where they begin
  };
  uint32_t level = UINT32_MAX;
  std::vector<Column> places;
  std::vector<float> weights;
};

class TurnedRenderer final : public ImageSliceRenderer {
public:
  // `to_picture` leads from the page to the picture at its own size. `shape` is where the picture shows; it stays. No
  // pixel outside of `visible` is painted.
  TurnedRenderer(ImageSink& sink, const Matrix2D& to_picture, int sample_size, const ScanlineStorage& shape,
                 const PixelBox& visible, Sampling sampling);

  void RenderSlice(const ImageSlice& slice) override;

private:
  void PaintPart(int32_t y, const CoverSpan& span, int64_t begin, int64_t end, const ImageSlice& slice);
  // The walk through the picture begins at `start`, so that a part of a row gets the same colours as all of it.
  void Sample(const ImageSliceLevel& level, int64_t start, int64_t x, int32_t y, uint32_t count, uint8_t* out);
  void SetColumns(const ImageSliceLevel& level);

  ImageSink& m_sink;
  Matrix2D m_to_picture, m_to_page;
  int m_sample_size;
  const ScanlineStorage& m_shape;
  const PixelBox m_visible;
  Sampling m_sampling;
  Scanline m_row;
  std::vector<uint8_t> m_fine, m_coarse;
  MeanColumns m_columns;
  std::vector<float> m_sums;
};

}  // namespace qox::PDF
