/*
 * Works out how large a page becomes in pixels and which matrix leads there, then draws it and
 * packs it into the wanted format. CalcDevMtx takes the size from the DPI or from the requested
 * image size, moves the matrix to the clip and the tile, and leaves the result in m_width and
 * m_height. GetBitmap and GetSeparations call it first, since the size check and the rasterizer
 * read these fields. Of SetDPI and SetImageSize, the one called last decides.
 */
#include "render/draw/PDFDraw.h"

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "pdf/colour/ColorSpace.h"
#include "render/draw/PageDrawing.h"

namespace qox::PDF {

namespace {

bool IsSideways(PageRotate rotation) {
  return rotation == PageRotate::quarter || rotation == PageRotate::three_quarters;
}

int ToPixels(double size) { return ToInt32Saturated(std::floor(size)); }

}  // namespace

void PDFDraw::SetDPI(double dpi) {
  m_dpi = dpi;
  // A size requested earlier would otherwise still take precedence in CalcDevMtx.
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
  // At least one point, as the fitting to an image size divides by these.
  Size size{std::max(rect.x2 - rect.x1, 1.), std::max(rect.y2 - rect.y1, 1.)};
  // The sides swap only when exactly one of the two rotations is sideways; two quarter turns leave
  // the page upright or upside down.
  if (IsSideways(page.GetRotation()) != IsSideways(m_rotation)) std::swap(size.width, size.height);
  return size;
}

Matrix2D PDFDraw::CalcBaseMatrix(Page page) const { return page.GetDefaultMatrix(m_flip, m_box, m_rotation); }

Matrix2D PDFDraw::CalcDevMtxFromDPI(Page page) {
  QOX_REQUIRE(m_dpi > 0, "DPI must be larger than 0.");
  // At 144 DPI the scale is 2, and 612 by 792 points become 1224 by 1584 pixels. Fractions of a
  // pixel are dropped, so a tiny page can end at 0 and raise.
  const double scale = m_dpi / 72;
  const Size size = GetDrawSize(page);
  struct {
    int x, y;
  } const target_size{ToPixels(scale * size.width), ToPixels(scale * size.height)};
  QOX_REQUIRE_AS("target_size.x > 0 && target_size.y > 0", target_size.x > 0 && target_size.y > 0,
                 "Bad image dimensions");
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
    // The smaller scale decides, and a scale of 0 marks the side that was left open. For 100 by
    // 400 points in 200 by 200 pixels, sx is 2 and sy is 0.5: the height decides, and the fitted
    // width is 50.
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
  // Centres the page in what is left over: 50 pixels fitted into a width of 200 begin at 75. A
  // side that adopted its fitted size gets no shift.
  return Matrix2D(sx, 0, 0, sy, (m_width - sx * size.width) / 2, (m_height - sy * size.height) / 2) *
         CalcBaseMatrix(page);
}

// What is cut out of the page, or the tile of it, begins where the picture does.
void PDFDraw::MoveToClip(Page page, Matrix2D& matrix) const {
  // The smaller of two corners is taken because the matrix may mirror or turn the page. If the
  // clip begins 10 pixels right of the page's edge, everything moves 10 to the left, so it begins
  // where the whole page did and the centring is kept.
  const Rect all = GetPageRect(page).Transform(matrix), seen = GetDrawRect(page).Transform(matrix);
  matrix.m_h += std::min(all.x1, all.x2) - std::min(seen.x1, seen.x2) - m_tile_x;
  matrix.m_v += std::min(all.y1, all.y2) - std::min(seen.y1, seen.y2) - m_tile_y;
}

Matrix2D PDFDraw::CalcDevMtx(Page page) {
  QOX_REQUIRE_AS("page.GetSDFObj()", page.GetSDFObj(), "Page was not specified.");
  Matrix2D matrix = m_requested ? CalcDevMtxFromImageSize(page) : CalcDevMtxFromDPI(page);
  MoveToClip(page, matrix);
  // Applied after the matrix is made, so that the scale comes from the whole picture and not from
  // the tile.
  if (m_tile) {
    m_width = std::min(m_width, m_tile->width);
    m_height = std::min(m_height, m_tile->height);
  }
  return matrix;
}

void PDFDraw::CheckSize(int components) const {
  // Computed in 64 bits, as the product may exceed 32: 30000 by 30000 pixels of 4 bytes are 3.6e9
  // and pass, 40000 by 40000 are 6.4e9 and raise.
  const uint64_t row_size = (uint64_t{m_width} * components + 3) & ~uint64_t{3};
  QOX_REQUIRE(row_size * m_height <= UINT32_MAX, "Requested output dimensions too high.");
}

// A pixel of it: blue, green, red and alpha, or the four inks and alpha
std::array<uint8_t, 5> PDFDraw::GetPaper(int components, bool opaque) const {
  if (components == 4 && m_transparent && !opaque) return {};
  if (components == 4) return {m_page_color[2], m_page_color[1], m_page_color[0], 255};
  // White needs no conversion: no ink, full opacity.
  if (m_page_color == std::array<uint8_t, 3>{255, 255, 255}) return {0, 0, 0, 0, 255};
  ColorPt inks;
  const ColorPt color(m_page_color[0] / 255., m_page_color[1] / 255., m_page_color[2] / 255.);
  ColorSpace::CreateDeviceRGB().Convert2CMYK(color, inks);
  std::array<uint8_t, 5> pixel;
  for (int i = 0; i < 4; ++i) pixel[i] = static_cast<uint8_t>(RoundHalfAway(inks[i] * 255));
  pixel[4] = 255;
  return pixel;
}

PDFDraw::Bitmap PDFDraw::GetBitmap(Page page, uint32_t wanted, bool demultiply, bool opaque) {
  const Matrix2D matrix = CalcDevMtx(page);
  // The matrix has been computed by now, so a bad size raises even for such a format, and m_dpi
  // belongs to this page.
  if (wanted > e_cmyk) return {nullptr, 0, 0, 0, m_dpi};
  const auto format = static_cast<PixelFormat>(wanted);
  const int components = static_cast<int>(GetSourceSize(format));
  const bool has_alpha = format == e_rgba || format == e_bgra || format == e_gray_alpha;
  CheckSize(components);
  PDFRasterizer::Options& options = m_rasterizer.GetOptions();
  options.page_color = m_page_color;
  options.post_process.CheckFormat(components);

  PageDrawing drawing(m_rasterizer, page, static_cast<int32_t>(m_width), static_cast<int32_t>(m_height), matrix,
                      m_clip ? &*m_clip : nullptr, m_cancel, true);
  while (drawing.RenderNext()) {
  }
  PixelTarget pixels = drawing.Pixels();
  // A format without alpha can't leave the paper out, so it is treated as opaque.
  std::array<uint8_t, 5> paper = GetPaper(components, opaque || !has_alpha);
  TransferOptions transfer = drawing.GetTransferOptions(demultiply && has_alpha);
  if (options.post_process.mode != ColorPostProcess::e_none) {  // changes the whole picture at once
    // The first pass mixes in the paper and makes the BGRA pixels that post-processing needs. The
    // second then only changes the format: with the paper cleared and blending off, nothing is
    // mixed in twice.
    const uint32_t stride = PackPage(pixels, paper.data(), e_bgra, transfer);
    pixels = {pixels.first_row, pixels.width, pixels.height, ptrdiff_t{stride}, 3};
    options.post_process.Apply({pixels.first_row, pixels.width, pixels.height, stride, 4, 8}, matrix, &drawing.Box());
    paper = {};
    transfer = {.blends = false};
  }
  const uint32_t stride = PackPage(pixels, paper.data(), format, transfer);
  return {pixels.first_row, m_width, m_height, stride, m_dpi};
}

std::vector<Separation> PDFDraw::GetSeparations(Page page) {
  const Matrix2D matrix = CalcDevMtx(page);
  CheckSize(5);
  return m_rasterizer.RasterizeSeparations(page, static_cast<int32_t>(m_width), static_cast<int32_t>(m_height), matrix,
                                           m_clip ? &*m_clip : nullptr, m_cancel);
}

}  // namespace qox::PDF
