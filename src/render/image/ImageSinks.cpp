/*
 * Takes the samples of an image span by span, and either blends them into the page or stores them
 * as opacities for a later picture. A mask has to be painted into its plane before the picture
 * that uses it: the picture's sink reads the plane at each span, and finds 0 where nothing was
 * painted. Samples of a picture become page colours with alpha in a row buffer, are scaled there
 * by the mask, and meet the covers of the span when they are blended. A stencil has one colour, so
 * its samples only change the covers.
 */
#include "render/image/ImageSinks.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "base/core/Exception.h"
#include "render/pixel/PixelMath.h"

namespace qox::PDF {

namespace {

constexpr uint64_t kMostMaskBytes = 1ull << 32;

// A uniform span has a single cover for all its pixels, so `covers` must not be read beyond its
// first byte there.
void MultiplyCovers(const CoverSpan& span, const uint8_t* samples, uint8_t* out) {
  const auto count = static_cast<size_t>(span.Count());
  if (!span.IsUniform()) {
    for (size_t i = 0; i < count; ++i) out[i] = MulByte(samples[i], span.covers[i]);
  } else if (*span.covers == 255) {
    std::memcpy(out, samples, count);
  } else {
    for (size_t i = 0; i < count; ++i) out[i] = MulByte(samples[i], *span.covers);
  }
}

template <size_t N>
void ExpandGrays(const uint8_t* in, size_t count, const uint8_t* colors, uint8_t* out) {
  for (size_t i = 0; i < count; ++i) std::memcpy(out + i * N, colors + in[i] * N, N);
}

// Turns R, G, B into B, G, R, 255. There must be at least one sample, because the last one is
// written in any case.
void ExpandRGB(const uint8_t* in, size_t count, uint8_t* out) {
  size_t i = 0;
  for (; i + 1 < count; ++i) {
    uint32_t pixel;  // and a byte of the next one
    std::memcpy(&pixel, in + i * 3, 4);
    // On a little-endian machine, the bytes 10, 20, 30 and 40, where 40 belongs to the next
    // sample, are reversed; the shift drops the 40, and 30, 20, 10, 255 are stored.
    pixel = __builtin_bswap32(pixel) >> 8 | 0xFF000000;
    std::memcpy(out + i * 4, &pixel, 4);
  }
  // Reading four bytes here would go past the end of the row, so the last sample is put together
  // byte by byte.
  const uint8_t last[4] = {in[i * 3 + 2], in[i * 3 + 1], in[i * 3], 255};
  std::memcpy(out + i * 4, last, 4);
}

}  // namespace

// The box includes its last column and row: x from 3 to 7 gives 5 columns. The differences are
// taken in 64 bits, since those of a huge box do not fit into 32.
MaskPlane::MaskPlane(const PixelBox& box) : m_box(box), m_width(static_cast<size_t>(int64_t{box.x2} - box.x1 + 1)) {
  const uint64_t size = m_width * static_cast<uint64_t>(int64_t{box.y2} - box.y1 + 1);
  QOX_REQUIRE(size < kMostMaskBytes, "Requested output dimensions too high.");
  m_bytes.resize(size);
}

void MaskPlane::Paint(int32_t y, const CoverSpan& span, const uint8_t* samples) {
  std::memcpy(&m_bytes[IndexOf(span.x, y)], samples, static_cast<size_t>(span.Count()));
}

// `byte` moves on with every pixel of the box, also where the mask has none; `outside` is the
// cover there, and 0 clears the plane. Only the first span of a mask row counts, and its covers
// are taken to start at mask.x.
void MaskPlane::Multiply(const CoveragePlane& mask, uint8_t outside) {
  Scanline row;
  uint8_t* byte = m_bytes.data();
  for (int32_t y = m_box.y1; y <= m_box.y2; ++y) {
    const bool is_inside = mask.GetRow(y, row);
    for (int32_t x = m_box.x1; x <= m_box.x2; ++x, ++byte) {
      const bool is_covered = is_inside && x >= mask.x && x <= row.Spans()[0].Last();
      *byte = MulByte(*byte, is_covered ? row.Spans()[0].covers[x - mask.x] : outside);
    }
  }
}

CoveragePlane MaskPlane::GetCovers() noexcept {
  return {PixArray<uint8_t>(m_bytes.data(), static_cast<int32_t>(m_width), m_box.y2 - m_box.y1 + 1), m_box.x1,
          m_box.y1};
}

PictureSink::PictureSink(PixFmt& pixels, const CachedImage& image, const MaskPlane* mask,
                         const std::optional<SpanColor>& matte)
    : m_pixels(pixels),
      m_mask(mask),
      m_matte(matte),
      m_is_light(!image.HasInks()),
      m_color_size(static_cast<size_t>(pixels.ColorSize())),
      m_sample_size(static_cast<size_t>(image.SampleSize())) {
  // There are only 256 greys, so each is converted once: grey 51 is resolved as 0.2. For other
  // pictures the table stays empty, which is how Expand tells them apart.
  if (!image.IsGray()) return;
  m_grays.resize(256 * m_color_size);
  for (size_t gray = 0; gray < 256; ++gray)
    pixels.ResolveColor(image.GraySpace(), ColorPt(static_cast<double>(gray) / 255), 1, &m_grays[gray * m_color_size]);
}

// Each sample becomes a colour of the page, with alpha.
void PictureSink::Expand(const uint8_t* in, size_t count) {
  uint8_t* out = m_colors.data();
  const uint8_t* const end = out + count * m_color_size;
  const size_t components = m_color_size - 1;
  if (!m_grays.empty()) {
    switch (m_color_size) {
      case 4:
        return ExpandGrays<4>(in, count, m_grays.data(), out);
      case 5:
        return ExpandGrays<5>(in, count, m_grays.data(), out);
    }
    for (; out != end; out += m_color_size) std::memcpy(out, &m_grays[*in++ * m_color_size], m_color_size);
    return;
  }
  if (m_is_light && components == 3 && m_sample_size == 3) return ExpandRGB(in, count, out);
  const bool has_alpha = m_sample_size > components;
  if (m_is_light && components == 3) {
    for (; out != end; out += 4, in += m_sample_size) {
      const uint8_t pixel[4] = {in[2], in[1], in[0], has_alpha ? in[3] : uint8_t{255}};
      std::memcpy(out, pixel, 4);
    }
    return;
  }
  // Inks are turned into light within their alpha: with alpha 200, an ink of 50 leaves 150. An ink
  // above alpha gives 0 instead of wrapping round.
  const bool is_ink = m_is_light && components == 4;  // what is left of the light
  for (; out != end; out += m_color_size, in += m_sample_size) {
    const uint8_t alpha = has_alpha ? in[components] : 255;
    for (size_t c = 0; c < components; ++c) out[c] = is_ink ? static_cast<uint8_t>(std::max(alpha - in[c], 0)) : in[c];
    out[components] = alpha;
  }
}

// The colour already contains its old alpha, so it is scaled by the mask alone. For that time the
// mask stands in the place of alpha, and the product of both is stored at the end.
void PictureSink::Multiply(const uint8_t* mask, size_t count) {
  const size_t components = m_color_size - 1;
  for (uint8_t* color = m_colors.data(); count--; color += m_color_size, ++mask) {
    uint8_t& alpha = color[components];
    if (*mask == 255 || alpha == 0) continue;
    // A colour key leaves no partly transparent samples, but mixing them with their neighbours does.
    const uint8_t before = std::exchange(alpha, *mask);
    // Takes out the matte's part and leaves the colour multiplied by the mask: with matte 255 and
    // mask 100, a sample of 200 becomes 200 - 155 = 45. The clamp keeps rounding and inexact
    // samples between 0 and the mask, as no premultiplied colour exceeds its alpha.
    if (m_matte && m_is_light)
      for (size_t c = 0; c < components; ++c)
        color[c] = static_cast<uint8_t>(std::clamp(color[c] - MulByte((*m_matte)[c], 255u - alpha), 0, int{alpha}));
    else
      PremultiplyColor(color, static_cast<int>(components), m_is_light);
    alpha = MulByte(before, *mask);
  }
}

void PictureSink::Paint(int32_t y, const CoverSpan& span, const uint8_t* samples) {
  const auto count = static_cast<size_t>(span.Count());
  if (m_colors.size() < count * m_color_size) m_colors.resize(count * m_color_size);
  Expand(samples, count);
  if (m_mask) Multiply(m_mask->At(span.x, y), count);
  m_pixels.BlendColorHSpan(span.x, y, span.Count(), m_colors.data(), span.IsUniform() ? nullptr : span.covers,
                           *span.covers);
}

void StencilSink::Paint(int32_t y, const CoverSpan& span, const uint8_t* samples) {
  const auto count = static_cast<size_t>(span.Count());
  if (m_covers.size() < count) m_covers.resize(count);
  MultiplyCovers(span, samples, m_covers.data());
  m_pixels.BlendHLineCovers(span.x, y, span.Count(), m_color.data(), m_covers.data());
}

}  // namespace qox::PDF
