// Where the samples of an image go: onto the page as colours, as a mask before that, or as the fill colour that shows
// through a stencil.
#pragma once

#include <optional>
#include <vector>

#include "render/image/CachedImage.h"
#include "render/image/ImageSlice.h"
#include "render/pixel/PixFmt.h"

namespace qox::PDF {

// Opacities of a box of the page; 0 where nothing was drawn. They go on at the edges of the mask: what is painted
// through it has the same edges, and smooths them.
class MaskPlane final : public ImageSink {
public:
  explicit MaskPlane(const PixelBox& box);

  void Paint(int32_t y, const CoverSpan& span, const uint8_t* samples) override;

  const uint8_t* At(int32_t x, int32_t y) const noexcept { return &m_bytes[IndexOf(x, y)]; }
  // Where the plane has two masks, both count.
  void Multiply(const CoveragePlane& mask, uint8_t outside);
  CoveragePlane GetCovers() noexcept;

private:
  size_t IndexOf(int32_t x, int32_t y) const noexcept {
    return static_cast<size_t>(y - m_box.y1) * m_width + static_cast<size_t>(x - m_box.x1);
  }

  PixelBox m_box;
  size_t m_width;
  std::vector<uint8_t> m_bytes;
};

class PictureSink final : public ImageSink {
public:
  // The picture's colour space is in use. The mask, which may be null, covers the whole picture; with a matte the
  // samples are what the mask made of them on this colour.
  PictureSink(PixFmt& pixels, const CachedImage& image, const MaskPlane* mask, const std::optional<SpanColor>& matte);

  void Paint(int32_t y, const CoverSpan& span, const uint8_t* samples) override;

private:
  void Expand(const uint8_t* in, size_t count);
  void Multiply(const uint8_t* mask, size_t count);

  PixFmt& m_pixels;
  const MaskPlane* m_mask;
  const std::optional<SpanColor> m_matte;
  bool m_is_light;
  size_t m_color_size;
  size_t m_sample_size;
  std::vector<uint8_t> m_grays;  // the colour of each grey
  std::vector<uint8_t> m_colors;
};

class StencilSink final : public ImageSink {
public:
  StencilSink(PixFmt& pixels, const SpanColor& color) : m_pixels(pixels), m_color(color) {}

  void Paint(int32_t y, const CoverSpan& span, const uint8_t* samples) override;

private:
  PixFmt& m_pixels;
  SpanColor m_color;
  std::vector<uint8_t> m_covers;
};

}  // namespace qox::PDF
