/*
 * Lays highlights, tints and multiplied layers over pictures, changing them in place. The scanline
 * functions go through VisitSpans, which clips each span to the picture, so that their visitors
 * needn't check columns. Both ways of multiplying end in MultiplyRow, which handles one run of
 * premultiplied pixels.
 */
#include "render/pixel/Composite.h"

#include <vector>

#include "render/pixel/PixelMath.h"

namespace qox::PDF {
namespace {

// The sum is the source multiplied by the backdrop, plus what each shows where the other lets
// through. With both opaque, 200 under 100 gives 100 * 200 / 255, about 78; over an empty pixel
// the source stays as it is. The clamp catches colours that are greater than their alpha.
void MultiplyRow(uint32_t* pixels, const uint32_t* colors, int32_t count) {
  auto* d = reinterpret_cast<uint8_t*>(pixels);
  const auto* s = reinterpret_cast<const uint8_t*>(colors);
  for (; count > 0; --count, d += 4, s += 4) {
    const uint32_t da = d[3], sa = s[3];
    for (int i = 0; i < 3; ++i) d[i] = ToByteClamped(Div255(d[i] * (255 - sa) + s[i] * (d[i] + 255 - da)));
    d[3] = UnionByte(da, sa);
  }
}

// Calls visit(first column, number of columns, span) for what of each span lies in the picture.
template <class Visit>
void VisitSpans(const Scanline& row, int32_t width, int32_t height, Visit visit) {
  if (row.Y() < 0 || row.Y() >= height) return;
  for (const CoverSpan& span : row.Spans()) {
    const int32_t x = std::max(span.x, 0), end = std::min(span.Last() + 1, width);
    if (x < end) visit(x, end - x, span);
  }
}

}  // namespace

void InvertScanline(const Scanline& row, const PixArray<uint8_t>& picture, int pixel_size,
                    const std::array<uint8_t, 3>& color) {
  VisitSpans(row, picture.Width() / pixel_size, picture.Height(), [&](int32_t x, int32_t count, const CoverSpan& span) {
    uint8_t* pixel = picture.Row(row.Y()) + ptrdiff_t{x} * pixel_size;
    for (int32_t i = 0; i < count; ++i, pixel += pixel_size) {
      // The covers are counted from the unclipped start of the span: if it begins at -3, column 0
      // takes cover 3. A uniform span has one cover for all its pixels.
      const uint32_t cover = span.covers[span.IsUniform() ? 0 : x + i - span.x];
      for (size_t k = 0; k < 3; ++k)
        pixel[k] = static_cast<uint8_t>(Div255((pixel[k] ^ color[k]) * cover + pixel[k] * (255 - cover)));
    }
  });
}

void TintThroughMask(const PixArray<uint32_t>& picture, const PixArray<uint8_t>& mask,
                     const std::array<uint8_t, 4>& color) {
  const int32_t width = std::min(picture.Width(), mask.Width()), height = std::min(picture.Height(), mask.Height());
  for (int32_t y = 0; y < height; ++y) {
    auto* pixel = reinterpret_cast<uint8_t*>(picture.Row(y));
    const uint8_t* const covers = mask.Row(y);
    for (int32_t x = 0; x < width; ++x, pixel += 4) {
      // The colour isn't premultiplied, so its alpha comes in here, through the cover. Both
      // products below are rounded on their own, hence the clamp.
      const uint32_t cover = MulByte(covers[x], color[3]);
      for (size_t k = 0; k < 3; ++k)
        pixel[k] = ToByteClamped(MulByte(color[k], cover) + uint32_t{MulByte(pixel[k], 255 - cover)});
    }
  }
}

void MultiplyComposite(const PixArray<uint32_t>& picture, const PixArray<uint32_t>& source) {
  const int32_t width = std::min(picture.Width(), source.Width());
  // A single row is repeated, so its height must not limit the result.
  const int32_t height = source.Height() == 1 ? picture.Height() : std::min(picture.Height(), source.Height());
  for (int32_t y = 0; y < height; ++y) MultiplyRow(picture.Row(y), source.Row(source.Height() == 1 ? 0 : y), width);
}

void MultiplyScanline(const Scanline& row, const PixArray<uint32_t>& picture, const SpanColors& make_colors) {
  std::vector<uint32_t> colors;
  VisitSpans(row, picture.Width(), picture.Height(), [&](int32_t x, int32_t count, const CoverSpan&) {
    // The buffer is reused from span to span and keeps old values, so make_colors has to fill all
    // `count` entries. It is asked for the clipped part of a span, not for columns outside of the
    // picture.
    colors.resize(static_cast<size_t>(count));
    make_colors(x, row.Y(), count, colors.data());
    MultiplyRow(picture.Row(row.Y()) + x, colors.data(), count);
  });
}

}  // namespace qox::PDF
