#include "render/draw/PDFDraw.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "pdf/colour/ColorSpace.h"

namespace qox::PDF {

using Common::Matrix2D;

namespace {

bool IsSideways(PageRotate rotation) {
  return rotation == PageRotate::quarter || rotation == PageRotate::three_quarters;
}

int ToPixels(double size) { return ToInt32Saturated(std::floor(size)); }

// Of a pixel that is blue, green, red and alpha
uint32_t GetLuminance(uint32_t pixel) {
  const uint32_t sum =
      Div255(29 * (pixel & 0xFF)) + Div255(150 * (pixel >> 8 & 0xFF)) + Div255(76 * (pixel >> 16 & 0xFF));
  return sum & 0xFF;
}

}  // namespace

void PDFDraw::SetDPI(double dpi) {
  m_dpi = dpi;
  m_requested.reset();
  m_width = m_height = 0;
}

void PDFDraw::SetImageSize(int width, int height, bool keep_aspect_ratio, bool adopt_computed_size) {
  QOX_REQUIRE(width >= 0 && height >= 0, "Bad image dimensions");
  m_requested = TileSize{static_cast<uint32_t>(width), static_cast<uint32_t>(height)};
  m_keep_aspect_ratio = keep_aspect_ratio;
  m_adopt_computed_size = adopt_computed_size;
  m_width = m_height = 0;
}

Rect PDFDraw::GetPageRect(Page page) const {
  Rect box = page.GetBox(m_box);
  box.Normalize();
  return box;
}

Rect PDFDraw::GetDrawRect(Page page) const {
  const Rect box = GetPageRect(page);
  Rect visible = box;
  if (m_clip) visible.IntersectRect(box, *m_clip);
  return visible;
}

PDFDraw::Size PDFDraw::GetDrawSize(Page page) const {
  const Rect rect = GetDrawRect(page);
  Size size{std::max(rect.x2 - rect.x1, 1.), std::max(rect.y2 - rect.y1, 1.)};
  if (IsSideways(page.GetRotation()) != IsSideways(m_rotation)) std::swap(size.width, size.height);
  return size;
}

Matrix2D PDFDraw::CalcBaseMatrix(Page page) const { return page.GetDefaultMatrix(m_flip, m_box, m_rotation); }

Matrix2D PDFDraw::CalcDevMtxFromDPI(Page page) {
  QOX_REQUIRE(m_dpi > 0, "DPI must be larger than 0.");
  const double scale = m_dpi / 72;
  const Size size = GetDrawSize(page);
  struct {
    int x, y;
  } const target_size{ToPixels(scale * size.width), ToPixels(scale * size.height)};
  QOX_REQUIRE(target_size.x > 0 && target_size.y > 0, "Bad image dimensions");
  m_width = static_cast<uint32_t>(target_size.x);
  m_height = static_cast<uint32_t>(target_size.y);
  return Matrix2D(scale, 0, 0, scale) * CalcBaseMatrix(page);
}

// The page is fitted into the requested size, or stretched to it.
Matrix2D PDFDraw::CalcDevMtxFromImageSize(Page page) {
  const Size size = GetDrawSize(page);
  m_width = m_requested->width;
  m_height = m_requested->height;
  QOX_REQUIRE(m_width || m_height, "Bad image dimensions");
  double sx = m_width / size.width, sy = m_height / size.height;
  if (m_keep_aspect_ratio || !m_width || !m_height) {
    if (sx == 0 || (sy != 0 && sx > sy)) {
      const int fitted = std::max(ToPixels(sy * size.width), 1);
      sx = fitted / size.width;
      if (m_adopt_computed_size || !m_width) m_width = static_cast<uint32_t>(fitted);
    } else {
      const int fitted = std::max(ToPixels(sx * size.height), 1);
      sy = fitted / size.height;
      if (m_adopt_computed_size || !m_height) m_height = static_cast<uint32_t>(fitted);
    }
  }
  m_dpi = 72 * std::max(sx, sy);
  return Matrix2D(sx, 0, 0, sy, (m_width - sx * size.width) / 2, (m_height - sy * size.height) / 2) *
         CalcBaseMatrix(page);
}

// What is cut out of the page, or the tile of it, begins where the picture does.
void PDFDraw::MoveToClip(Page page, Matrix2D& matrix) const {
  const Rect all = GetPageRect(page).Transform(matrix), seen = GetDrawRect(page).Transform(matrix);
  matrix.m_h += std::min(all.x1, all.x2) - std::min(seen.x1, seen.x2) - m_tile_x;
  matrix.m_v += std::min(all.y1, all.y2) - std::min(seen.y1, seen.y2) - m_tile_y;
}

Matrix2D PDFDraw::CalcDevMtx(Page page) {
  QOX_REQUIRE(page.GetSDFObj(), "Page was not specified.");
  Matrix2D matrix = m_requested ? CalcDevMtxFromImageSize(page) : CalcDevMtxFromDPI(page);
  MoveToClip(page, matrix);
  if (m_tile) {
    m_width = std::min(m_width, m_tile->width);
    m_height = std::min(m_height, m_tile->height);
  }
  return matrix;
}

uint32_t PDFDraw::GetRowSize(int components) const {
  const uint64_t size = (uint64_t{m_width} * components + 3) & ~uint64_t{3};
  QOX_REQUIRE(size * m_height <= UINT32_MAX, "Requested output dimensions too high.");
  return static_cast<uint32_t>(size);
}

void PDFDraw::AllocBuffer(int components, bool opaque) {
  m_stride = GetRowSize(components);
  const bool is_white = m_page_color == std::array<uint8_t, 3>{255, 255, 255};
  std::array<uint8_t, 5> pixel{m_page_color[2], m_page_color[1], m_page_color[0], 255};
  if (components == 5) {
    ColorPt inks;
    const ColorPt color(m_page_color[0] / 255., m_page_color[1] / 255., m_page_color[2] / 255.);
    if (!is_white) ColorSpace::CreateDeviceRGB().Convert2CMYK(color, inks);
    for (int i = 0; i < 4; ++i) pixel[i] = is_white ? 0 : static_cast<uint8_t>(RoundHalfAway(inks[i] * 255));
    pixel[4] = 255;
  } else if (m_transparent && !opaque) {
    pixel = {};
  }
  std::vector<uint8_t> row(m_stride);
  for (size_t i = 0; i < size_t{m_width} * components; ++i) row[i] = pixel[i % components];
  m_buffer.resize(size_t{m_stride} * m_height);
  for (uint32_t y = 0; y < m_height; ++y) std::copy(row.begin(), row.end(), m_buffer.begin() + size_t{y} * m_stride);
}

PDFDraw::Bitmap PDFDraw::GetBitmap(Page page, uint32_t format, bool demultiply, bool opaque) {
  const Matrix2D matrix = CalcDevMtx(page);
  if (format > e_cmyk) return {nullptr, 0, 0, 0, m_dpi};
  const bool has_alpha = format == e_rgba || format == e_bgra || format == e_gray_alpha;
  const int components = format == e_cmyk ? 5 : 4;
  AllocBuffer(components, opaque || !has_alpha);
  m_rasterizer.GetOptions().page_color = m_page_color;
  m_rasterizer.Draw(page,
                    {m_buffer.data(), static_cast<int32_t>(m_width), static_cast<int32_t>(m_height),
                     static_cast<ptrdiff_t>(m_stride), components, demultiply && has_alpha},
                    matrix, m_clip ? &*m_clip : nullptr, m_cancel);
  if (!IsCancelled()) ConvertPixels(format);
  return {m_buffer.data(), m_width, m_height, m_stride, m_dpi};
}

std::vector<Separation> PDFDraw::GetSeparations(Page page) {
  const Matrix2D matrix = CalcDevMtx(page);
  GetRowSize(5);
  return m_rasterizer.RasterizeSeparations(page, static_cast<int32_t>(m_width), static_cast<int32_t>(m_height), matrix,
                                           m_clip ? &*m_clip : nullptr, m_cancel);
}

// In place: no format needs more room than the one that is drawn.
template <uint32_t kFrom, uint32_t kTo, class Convert>
void PDFDraw::ConvertRows(Convert convert) {
  const uint32_t source_stride = m_stride;
  m_stride = (kTo * m_width + 3) & ~3u;
  for (uint32_t y = 0; y < m_height; ++y) {
    const uint8_t* source = m_buffer.data() + size_t{y} * source_stride;
    uint8_t* row = m_buffer.data() + size_t{y} * m_stride;
    const auto take = [&] {
      uint32_t pixel;
      std::memcpy(&pixel, source, 4);
      source += kFrom;
      return convert(pixel);
    };
    uint32_t x = 0;
    if constexpr (kTo == 3) {
      for (; x + 4 <= m_width; x += 4, row += 12) {
        const uint64_t a = take() & 0xFFFFFF, b = take() & 0xFFFFFF, c = take() & 0xFFFFFF, d = take();
        const uint64_t begin = a | b << 24 | c << 48;
        const auto end = static_cast<uint32_t>(c >> 16 | d << 8);
        std::memcpy(row, &begin, 8);
        std::memcpy(row + 8, &end, 4);
      }
    }
    for (; x < m_width; ++x, row += kTo) {
      const uint32_t pixel = take();
      std::memcpy(row, &pixel, kTo);
    }
    std::fill_n(row, m_stride - kTo * m_width, uint8_t{0});
  }
}

void PDFDraw::ConvertPixels(uint32_t format) {
  const auto keep = [](uint32_t pixel) { return pixel; };
  const auto turn = [](uint32_t pixel) { return __builtin_bswap32(pixel) >> 8 | (pixel & 0xFF000000); };
  switch (format) {
    case e_rgba:
      return ConvertRows<4, 4>(turn);
    case e_rgb:
      return ConvertRows<4, 3>(turn);
    case e_bgr:
      return ConvertRows<4, 3>(keep);
    case e_gray:
      return ConvertRows<4, 1>(GetLuminance);
    case e_gray_alpha:
      return ConvertRows<4, 2>([](uint32_t pixel) { return GetLuminance(pixel) | pixel >> 24 << 8; });
    case e_cmyk:
      return ConvertRows<5, 4>(keep);
    default:
      return;
  }
}

}  // namespace qox::PDF
