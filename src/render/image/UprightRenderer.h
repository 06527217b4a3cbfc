// Draws pictures whose edges run along rows and columns, mirrored ones, too. Each column of the page has its place in
// the picture once and for all, and a row of the picture is stretched to the page's width only once.
#pragma once

#include <vector>

#include "base/values/Matrix2D.h"
#include "graphics/vector/PixelBox.h"
#include "graphics/vector/ScanlineStorage.h"
#include "render/image/ImageSlice.h"
#include "render/image/StretchRow.h"

namespace qox::PDF {

class UprightRenderer final : public ImageSliceRenderer {
public:
  // `to_picture` leads from the page to the picture at its own size. The box is not empty; `clip` may be null. The
  // sampling is not `mean`.
  UprightRenderer(ImageSink& sink, const Matrix2D& to_picture, int sample_size, const PixelBox& box,
                  const ScanlineStorage* clip, Sampling sampling);

  void RenderSlice(const ImageSlice& slice) override;

private:
  // Between a sample and the next one; `weight` is that of the next one, in 1/256.
  struct SamplePosition {
    uint32_t first, weight;
    uint32_t Second() const noexcept { return first + (weight != 0); }
  };
  // What one level needs
  struct Stretched {
    uint32_t level = UINT32_MAX;
    StretchedColumns columns;
    struct Row {
      int64_t index = -1;
      std::vector<uint8_t> samples;
    } rows[2];
    std::vector<uint8_t> mixed;
  };

  SamplePosition Find(double position, uint32_t level, uint32_t size) const;
  void SetLevel(Stretched& stretched, const ImageSliceLevel& level) const;
  const uint8_t* GetRow(Stretched& stretched, const ImageSliceLevel& level, uint32_t index, uint32_t keep) const;
  const uint8_t* GetMixedRow(Stretched& stretched, const ImageSliceLevel& level, double position) const;
  void Paint(int32_t y, const uint8_t* samples);

  ImageSink& m_sink;
  Matrix2D m_to_picture;
  int m_sample_size;
  PixelBox m_box;
  const ScanlineStorage* m_clip;
  Sampling m_sampling;
  size_t m_row_size;
  Stretched m_fine, m_coarse;
  Scanline m_clip_row;
};

}  // namespace qox::PDF
