/*
 * Reads a page into markup and, where markup can't show it rightly, covers it with pixels. For a
 * page that blends, it is drawn twice at the same resolution, once in full and once without blend
 * modes, groups and overprint, and the two pictures are compared. Differing places become a PNG
 * with opacity over the markup. If nearly all differs, there are too many elements, or reading
 * fails, a JPEG of the whole page takes the place of the markup.
 */
#include "convert/xps/write/XpsBlending.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "base/core/Exception.h"
#include "convert/pages/ElementPicture.h"
#include "io/images/ImageCodecs.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/MemoryFilter.h"
#include "render/draw/PDFDraw.h"

namespace qox::XPS {
namespace {

using Bitmap = PDF::PDFDraw::Bitmap;

constexpr double kUnits = 96, kPoints = 72;
constexpr uint32_t kRGB = 3, kRGBA = 4;

// With the extent nothing, the other fields are empty and the markup stands alone.
struct XpsBlending {
  enum Extent { nothing, places, whole_page } extent = nothing;
  std::string file;  // PNG with opacity, or JPEG for the whole page
  uint32_t width = 0, height = 0;
  Rect area;  // on the fixed page
};

// In pixels for 72 units of the page's own space. 100 million are enough for any page.
double GetResolution(const PDF::Page& page, const XpsOptions& options) {
  constexpr double kMostPixels = 1e8;
  const double resolution = options.resolution * GetPageScale(page) * kPoints / kUnits;
  const double pixels = page.GetPageWidth() * page.GetPageHeight() * std::pow(resolution / kPoints, 2);
  // Pixels grow with the square of the resolution, hence the root. A page of 7200 by 7200 points
  // at 300 has 900 million pixels, so the factor is 1/3, and at 100 it has just 100 million. The
  // lower bound of 1 avoids division by zero for an empty page.
  return resolution * std::min(1., std::sqrt(kMostPixels / std::max(pixels, 1.)));
}

// With blends false, the result stands for what the markup will show, so whatever markup can't
// express is turned off, overprint included.
Bitmap Draw(PDF::PDFDraw& draw, const PDF::Page& page, const XpsOptions& options, bool blends) {
  PDF::PDFRasterizer::Options& drawing = draw.GetRasterizer().GetOptions();
  drawing.draw_annotations = false;  // they are in the content
  drawing.overprint = blends ? options.overprint : PDF::PDFRasterizer::e_op_off;
  drawing.render.ignores_blend_modes = drawing.render.ignores_groups = !blends;
  return draw.GetBitmap(page, PDF::PDFDraw::e_rgb, false, true);
}

XpsBlending MakeWholePage(const Bitmap& picture, double unit) {
  constexpr int kQuality = 80;
  Filters::ExtBufInputFilter pixels(const_cast<uint8_t*>(picture.data), size_t{picture.stride} * picture.height);
  Filters::FilterReader rows(pixels);
  Filters::MemoryFilter file(0x10000, false);
  // The stride is passed beside the width, as rows may be longer than their pixels.
  Filters::JPEG::JPEGCompress(file, rows, picture.height, picture.width, picture.stride, Filters::JPEG::e_rgb, kQuality,
                              kUnits);
  return {XpsBlending::whole_page,
          {reinterpret_cast<const char*>(file.GetBuffer()), file.Count()},
          picture.width,
          picture.height,
          {0, 0, picture.width * unit, picture.height * unit}};
}

// The side of a pixel in units of the fixed page. With a page scale of 4/3 and 300 dpi it is 0.32,
// which is 96 / 300. It goes by the picture's own dpi, so a resolution lowered for a large page
// still covers the right area.
double GetPixelSize(const PDF::Page& page, const Bitmap& picture) { return GetPageScale(page) * kPoints / picture.dpi; }

// The pixels that differ, with those around them: edges are soft.
class Differences {
public:
  // Both pictures must have the same size, as the bounds are taken from the first alone. Whole
  // rows are compared first, because most work is saved where nothing differs. Only pixels are
  // compared, not the padding behind them.
  Differences(const Bitmap& wanted, const Bitmap& shown)
      : m_wanted(wanted), m_marks(size_t{wanted.width} * wanted.height) {
    for (uint32_t y = 0; y < wanted.height; ++y) {
      const uint8_t *const a = wanted.data + size_t{y} * wanted.stride, *const b =
                                                                            shown.data + size_t{y} * shown.stride;
      if (std::memcmp(a, b, size_t{kRGB} * wanted.width) == 0) continue;
      for (uint32_t x = 0; x < wanted.width; ++x)
        if (std::memcmp(a + size_t{kRGB} * x, b + size_t{kRGB} * x, kRGB) != 0) Mark(x, y);
    }
  }
  // The limit itself isn't enough: of a million pixels, 900,000 marks are too few and 900,001
  // suffice. The marked surroundings count as well.
  bool AreMost() const { return static_cast<double>(m_count) > 0.9 * static_cast<double>(m_marks.size()); }

  XpsBlending MakePicture(double unit) const {
    // Without marks the corners still have their starting values, and the subtraction below would
    // wrap around.
    if (m_count == 0) return {};
    const uint32_t width = m_x2 - m_x1, height = m_y2 - m_y1;
    // Holds just the rectangle around all marks. It starts as zeros, so pixels without a mark stay
    // fully transparent and the markup shows through.
    std::vector<uint8_t> pixels(size_t{kRGBA} * width * height);
    uint8_t* out = pixels.data();
    for (uint32_t y = m_y1; y < m_y2; ++y) {
      for (uint32_t x = m_x1; x < m_x2; ++x, out += kRGBA) {
        if (!m_marks[size_t{y} * m_wanted.width + x]) continue;
        std::memcpy(out, m_wanted.data + size_t{y} * m_wanted.stride + size_t{kRGB} * x, kRGB);
        out[kRGB] = 255;
      }
    }
    Filters::ExtBufInputFilter rows(pixels.data(), pixels.size());
    return {XpsBlending::places,
            PDF::MakePixelFile(rows, width, height),
            width,
            height,
            {m_x1 * unit, m_y1 * unit, m_x2 * unit, m_y2 * unit}};
  }

private:
  void Mark(uint32_t x, uint32_t y) {
    constexpr uint32_t kAround = 2;
    // Cuts the square of 5 by 5 at the page's edges, with x2 and y2 exclusive. For x = 1 the
    // columns are 0 to 3; subtracting the smaller value keeps the unsigned number from wrapping
    // below 0.
    const uint32_t x1 = x - std::min(x, kAround), x2 = std::min(x + kAround + 1, m_wanted.width);
    const uint32_t y1 = y - std::min(y, kAround), y2 = std::min(y + kAround + 1, m_wanted.height);
    for (uint32_t row = y1; row < y2; ++row) {
      for (uint32_t column = x1; column < x2; ++column) {
        uint8_t& mark = m_marks[size_t{row} * m_wanted.width + column];
        // Squares of neighbours overlap, so a pixel counts only when it is marked for the first
        // time.
        m_count += !mark;
        mark = 1;
      }
    }
    m_x1 = std::min(m_x1, x1), m_y1 = std::min(m_y1, y1);
    m_x2 = std::max(m_x2, x2), m_y2 = std::max(m_y2, y2);
  }

  // Kept by reference for MakePicture, so this picture must outlive the object. The other one is
  // needed in the constructor alone.
  const Bitmap& m_wanted;
  std::vector<uint8_t> m_marks;
  size_t m_count = 0;
  uint32_t m_x1 = UINT32_MAX, m_y1 = UINT32_MAX, m_x2 = 0, m_y2 = 0;
};

// Draws the page as it is and as its markup shows it, and compares.
XpsBlending DrawBlending(const PDF::Page& page, const XpsOptions& options) {
  const double resolution = GetResolution(page, options);
  PDF::PDFDraw faithful(resolution), plain(resolution);
  const Bitmap wanted = Draw(faithful, page, options, true);
  const double unit = GetPixelSize(page, wanted);
  const Differences differences(wanted, Draw(plain, page, options, false));
  // When text is to be kept, the markup stays even if most pixels differ, and the picture covers
  // only the marked places.
  return differences.AreMost() && !options.keeps_text ? MakeWholePage(wanted, unit) : differences.MakePicture(unit);
}

XpsBlending DrawWholePage(const PDF::Page& page, const XpsOptions& options) {
  PDF::PDFDraw draw(GetResolution(page, options));
  const Bitmap picture = Draw(draw, page, options, true);
  return MakeWholePage(picture, GetPixelSize(page, picture));
}

}  // namespace

DrawnPage ReadPage(XpsShared& shared, const PDF::Page& source, const PDF::ScratchDoc* copies, uint32_t most_elements) {
  const XpsOptions& options = shared.options;
  DrawnPage drawn{XpsPage(shared, source, copies)};
  XpsBlending blending;
  try {
    drawn.page.Read(PDF::ReadLayers(source).get());
    if (drawn.page.GetElementCount() > most_elements && options.draws_blending) {
      blending = DrawWholePage(source, options);
    } else if (drawn.page.BlendsWithPage() && options.draws_blending) {
      blending = DrawBlending(source, options);
    }
  } catch (const Common::Exception&) {
    blending = DrawWholePage(source, options);
  }
  if (blending.extent == XpsBlending::nothing) return drawn;
  const bool is_picture = blending.extent == XpsBlending::whole_page;
  // The pictures that the abandoned markup brought along aren't needed. This has to come before
  // Use, which registers the picture of the page itself.
  if (is_picture) shared.pictures.ForgetNew();
  // A page picture gets a fresh page into which nothing was read. Otherwise the pixels are added
  // after the markup and so lie over it.
  DrawnPage result = is_picture ? DrawnPage{XpsPage(shared, source, nullptr), true} : std::move(drawn);
  result.page.AddPicture(shared.pictures.Use(blending.file, blending.width, blending.height), blending.area);
  return result;
}

}  // namespace qox::XPS
