/*
 * Draws a page that shows two others in their colours, and sorts each pixel by the colour it is
 * nearest to. Pixels of only the first or only the second page go into two pictures of one bit,
 * where nearby ones grow together and get boxes. Overlapping boxes are joined, within a list and
 * between both, and then brought from pixels to the space of the page. The options must be those
 * the page was made with, or the colours won't match.
 */
#include "tools/compare/DifferentAreas.h"

#include "base/core/Exception.h"
#include "io/images/Leptonica.h"
#include "render/draw/PDFDraw.h"
#include "render/pixel/BlendModes.h"

namespace qox::PDF {
namespace {

struct BoxaDeleter {
  void operator()(BOXA* boxes) const { boxaDestroy(&boxes); }
};
using BoxaPtr = std::unique_ptr<BOXA, BoxaDeleter>;

using Pixel = std::array<uint8_t, 4>;  // red, green, blue, alpha

Pixel ToPixel(uint32_t color) {
  return {static_cast<uint8_t>(color >> 16), static_cast<uint8_t>(color >> 8), static_cast<uint8_t>(color), 255};
}

// The squared distance is enough for comparing. It is at most 3 * 255 * 255 = 195075.
int Distance(const uint8_t* pixel, const Pixel& color) {
  const int r = pixel[0] - color[0], g = pixel[1] - color[1], b = pixel[2] - color[2];
  return r * r + g * g + b * b;
}

// A pixel belongs to one page alone when its colour is nearer to that page's than to paper and to both on each other.
struct PageColors {
  explicit PageColors(const VisualDiffOptions& options)
      : a(ToPixel(options.color_a)), b(ToPixel(options.color_b)), both(a) {
    GetBlendFunctions(options.blend_mode, 3).mix_row(both.data(), b.data(), 1, 3);
  }
  // A tie counts for nobody, so a pixel can't belong to both pages. With pure red as the colour,
  // (255, 120, 120) is 28800 from red and 36450 from white and counts; (255, 140, 140) is nearer
  // to white and doesn't.
  bool IsOnly(const Pixel& color, const Pixel& other, const uint8_t* pixel) const {
    const int distance = Distance(pixel, color);
    return distance < Distance(pixel, other) && distance < Distance(pixel, both) && distance < Distance(pixel, paper);
  }

  // The order matters: both starts as a copy of a, which must be set by then.
  Pixel a, b, both, paper{255, 255, 255, 255};
};

PixPtr Require(PIX* pix) {
  QOX_REQUIRE(pix, "Not enough memory for the picture");
  return PixPtr(pix);
}

// What lies near each other grows together.
BoxaPtr FindBoxes(PixPtr pix) {
  // A hundredth of the picture: 850 by 1100 pixels give a brick of 8 by 11. Below 100 pixels a
  // side would be 0, and the picture stays as it is.
  const int width = pixGetWidth(pix.get()) / 100, height = pixGetHeight(pix.get()) / 100;
  if (width > 0 && height > 0) pix = Require(pixDilateBrick(nullptr, pix.get(), width, height));
  return BoxaPtr(pixConnComp(pix.get(), nullptr, 4));
}

std::vector<Rect> ToPage(BoxaPtr boxes, const Matrix2D& to_page) {
  std::vector<Rect> areas;
  boxes.reset(boxes ? boxaCombineOverlaps(boxes.get(), nullptr) : nullptr);
  for (l_int32 i = 0; i < boxaGetCount(boxes.get()); ++i) {
    l_int32 x, y, width, height;
    boxaGetBoxGeometry(boxes.get(), i, &x, &y, &width, &height);
    areas.push_back(Rect(x, y, x + width, y + height).Transform(to_page));
    // Pixel rows count downwards, so the way to the page can swap the corners.
    areas.back().Normalize();
  }
  return areas;
}

}  // namespace

DifferentAreas FindDifferentAreas(Page page, const VisualDiffOptions& options) {
  SilenceLeptonica();
  PDFDraw draw(92);
  const PDFDraw::Bitmap bitmap = draw.GetBitmap(page, e_rgb, false, true);
  const Matrix2D to_page = draw.CalcDevMtx(page).Inverse();
  const auto width = static_cast<l_int32>(bitmap.width), height = static_cast<l_int32>(bitmap.height);
  PixPtr a = Require(pixCreate(width, height, 1)), b = Require(pixCreate(width, height, 1));
  const PageColors colors(options);
  for (l_int32 y = 0; y < height; ++y) {
    // Rows are found by the stride, as they may be longer than three bytes for each pixel.
    const uint8_t* pixel = bitmap.data + size_t{bitmap.stride} * y;
    for (l_int32 x = 0; x < width; ++x, pixel += 3) {
      if (colors.IsOnly(colors.a, colors.b, pixel)) pixSetPixel(a.get(), x, y, 1);
      if (colors.IsOnly(colors.b, colors.a, pixel)) pixSetPixel(b.get(), x, y, 1);
    }
  }
  const BoxaPtr a_boxes = FindBoxes(std::move(a)), b_boxes = FindBoxes(std::move(b));
  BOXA *a_joined = nullptr, *b_joined = nullptr;
  // Where boxes of the two lists overlap, the larger takes in the smaller, so such a place shows
  // up in one list only.
  boxaCombineOverlapsInPair(a_boxes.get(), b_boxes.get(), &a_joined, &b_joined, nullptr);
  BoxaPtr a_result(a_joined), b_result(b_joined);
  return {ToPage(std::move(a_result), to_page), ToPage(std::move(b_result), to_page)};
}

}  // namespace qox::PDF
