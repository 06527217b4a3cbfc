/*
 * Paints a window's pixels from back to front: the canvas, the shadows of the pages, then page by
 * page the paper and its tiles. DrawWindow leads through this with Fill, DrawShadow and Stretch,
 * which write four bytes for a pixel straight into the window's buffer and clip to it themselves.
 * A thumbnail goes between paper and tiles when TileStore::Show returns false and one is at hand.
 * MarkAreas inverts what the buffer holds already, so it has to run after DrawWindow.
 */
#include "viewer/picture/WindowPicture.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <utility>

#include "graphics/vector/ScanlineRasterizer.h"
#include "render/pixel/Composite.h"

namespace qox::View {

namespace {

void Fill(const PixelView& window, const PixelBox& area, const PictureColor& color) {
  const PixelBox box = area.Intersected({0, 0, window.width - 1, window.height - 1});
  if (box.IsEmpty()) return;
  uint8_t* const first = window.data + box.y1 * window.stride + ptrdiff_t{box.x1} * 4;
  const size_t row_size = static_cast<size_t>(box.x2 - box.x1 + 1) * 4;
  for (size_t i = 0; i < row_size; i += 4) std::memcpy(first + i, color.data(), 4);
  for (int32_t y = 1; y <= box.y2 - box.y1; ++y) std::memcpy(first + y * window.stride, first, row_size);
}

// How much of the shadow is gone at a part of its way: little at first, then quickly, then little again
double FadeOf(double way) {
  // Ways of 0, 0.5 and 1 give 0, 0.5 and 1. Corners can lie further away than 1 and are held at 1,
  // where only the canvas is left.
  const double from_middle = std::min(way, 1.) - 0.5;
  return 0.5 + std::copysign(std::pow(std::abs(from_middle) / 0.5, 1.4) / 2, from_middle);
}

// Half as light as the canvas at the edge of the page. The light comes from the upper left.
void DrawShadow(const PixelView& window, const PixelBox& page, const PictureColor& canvas) {
  constexpr int32_t kBefore = 2, kBehind = 4;  // how far it reaches left and above, right and below
  // For each number of pixels away from the page, across and down
  std::array<std::array<PictureColor, kBefore + 1 + kBehind>, kBefore + 1 + kBehind> colors;
  // Measured to the middle of a pixel, as a share of the reach: the first pixel behind is at 0.5 /
  // 4 = 0.125, the outermost one before at 1.5 / 2 = 0.75.
  const auto way = [](int32_t away) {
    return away < 0 ? (-away - 0.5) / kBefore : away > 0 ? (away - 0.5) / kBehind : 0;
  };
  for (int32_t y = -kBefore; y <= kBehind; ++y) {
    for (int32_t x = -kBefore; x <= kBehind; ++x) {
      const double fade = FadeOf(std::hypot(way(x), way(y)));
      for (size_t i = 0; i < 4; ++i) {
        const double dark = i == 3 ? (canvas[3] + 255) / 2. : canvas[i] / 2.;
        colors[static_cast<size_t>(y + kBefore)][static_cast<size_t>(x + kBefore)][i] =
            static_cast<uint8_t>(std::lround(dark * (1 - fade) + canvas[i] * fade));
      }
    }
  }

  // Gives 0 to 6, with 2 for what lies level with the page: for a page from 10 to 20, 9 gives 1,
  // 15 gives 2 and 23 gives 5.
  const auto index = [](int32_t at, int32_t first, int32_t last) {
    return static_cast<size_t>((at < first ? at - first : std::max(at - last, 0)) + kBefore);
  };
  const PixelBox area =
      PixelBox{page.x1 - kBefore, page.y1 - kBefore, page.x2 + kBehind, page.y2 + kBehind}.Intersected(
          {0, 0, window.width - 1, window.height - 1});
  for (int32_t y = area.y1; y <= area.y2; ++y) {
    const bool is_beside = y >= page.y1 && y <= page.y2;
    const auto& row = colors[index(y, page.y1, page.y2)];
    for (int32_t x = area.x1; x <= area.x2; ++x) {
      if (is_beside && x >= page.x1 && x <= page.x2) {
        // Skips the page, which is painted over later; the loop goes on with the first pixel
        // behind it.
        x = page.x2;
        continue;
      }
      std::memcpy(window.data + y * window.stride + ptrdiff_t{x} * 4, row[index(x, page.x1, page.x2)].data(), 4);
    }
  }
}

// Quick, as it is seen for a moment only
void Stretch(const Thumbnail& picture, const PixelBox& page, const PixelView& window) {
  const PixelBox part = page.Intersected({0, 0, window.width - 1, window.height - 1});
  if (part.IsEmpty()) return;
  // The scale comes from the whole page, not from the clipped part, and in 64 bits, as the
  // products below can exceed 32.
  const int64_t width = int64_t{page.x2} - page.x1 + 1, height = int64_t{page.y2} - page.y1 + 1;
  const size_t row_size = static_cast<size_t>(part.x2 - part.x1 + 1) * 4;
  const uint8_t* last = nullptr;
  for (int32_t y = part.y1; y <= part.y2; ++y) {
    const uint8_t* const row =
        picture.pixels.data() + (int64_t{y} - page.y1) * picture.height / height * picture.width * 4;
    uint8_t* const to = window.data + y * window.stride + ptrdiff_t{part.x1} * 4;
    // An enlarged picture uses a row several times; the line just written above is then copied.
    // The first line never takes this branch, as `last` is still null.
    if (row == std::exchange(last, row)) {
      std::memcpy(to, to - window.stride, row_size);
      continue;
    }
    for (int32_t x = part.x1; x <= part.x2; ++x)
      std::memcpy(to + ptrdiff_t{x - part.x1} * 4, row + (int64_t{x} - page.x1) * picture.width / width * 4, 4);
  }
}

}  // namespace

PictureColor Premultiplied(uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha) {
  const auto multiply = [alpha](uint8_t light) {
    // Rounds light * alpha / 255 without a division: 255 * 255 gives 255, 255 * 128 gives 128.
    const int x = light * alpha + 128;
    return static_cast<uint8_t>((x + (x >> 8)) >> 8);
  };
  return {multiply(blue), multiply(green), multiply(red), alpha};
}

void MarkAreas(const Viewport& view, const std::map<uint32_t, std::vector<Quad>>& pages, const PixelView& window) {
  const PixArray<uint8_t> picture(window.data, window.width * 4, window.height, static_cast<uint32_t>(window.stride));
  for (const PlacedPage* page : view.Layout().GetPagesIn(view.VisiblePixels())) {
    const auto areas = pages.find(page->page.number);
    if (areas == pages.end()) continue;
    const Matrix2D to_screen = view.GetPageMatrix(page->page.number);
    // One shape takes all areas of the page; with one for each, pixels that two of them share
    // would be inverted twice and look unmarked.
    ScanlineRasterizer shape;
    shape.Reset(Rect(0, 0, window.width, window.height));
    for (const Quad& area : areas->second) {
      bool is_first = true;
      for (Point corner : area) {
        to_screen.Mult(&corner.x, &corner.y);
        std::exchange(is_first, false) ? shape.MoveTo(corner.x, corner.y) : shape.LineTo(corner.x, corner.y);
      }
      shape.Close();
    }
    if (!shape.Rewind()) continue;
    for (Scanline row; shape.Sweep(row);) PDF::InvertScanline(row, picture, 4, {0, 0xFF, 0xFF});
  }
}

void DrawWindow(const Viewport& view, const TileStore& tiles, const ThumbQueue* thumbs, const PictureColors& colors,
                const PixelView& window) {
  Fill(window, {0, 0, window.width - 1, window.height - 1}, colors.canvas);
  if (view.CurrentPage() == 0) return;
  IntRect visible = view.VisiblePixels();
  constexpr int64_t kShadow = 4;  // of pages that lie beside the window
  const std::vector<const PlacedPage*> pages = view.Layout().GetPagesIn(
      {visible.x - kShadow, visible.y - kShadow, visible.width + 2 * kShadow, visible.height + 2 * kShadow});
  const auto place = [&](const PlacedPage& page) {
    // Limited before it is narrowed to 32 bits; 1 << 24 leaves room to add the shadow and to take
    // differences.
    const auto limited = [](int64_t position) {
      return static_cast<int32_t>(std::clamp<int64_t>(position, -(1 << 24), 1 << 24));
    };
    const int64_t x = page.pixels.x - visible.x, y = page.pixels.y - visible.y;
    return PixelBox{limited(x), limited(y), limited(x + page.pixels.width - 1), limited(y + page.pixels.height - 1)};
  };
  // All shadows come first, or one would darken a neighboring page that is painted already.
  for (const PlacedPage* page : pages) DrawShadow(window, place(*page), colors.canvas);
  for (const PlacedPage* page : pages) {
    const PageImage image{page->page.number, static_cast<int32_t>(std::min<int64_t>(page->pixels.width, INT32_MAX)),
                          static_cast<int32_t>(std::min<int64_t>(page->pixels.height, INT32_MAX))};
    const auto show = [&] { return tiles.Show(image, page->pixels.x - visible.x, page->pixels.y - visible.y, window); };
    Fill(window, place(*page), colors.paper);
    if (show() || !thumbs || view.Layout().How().quarter_turns != 0) continue;
    if (const auto thumbnail = thumbs->Find(image.page)) {
      Stretch(*thumbnail, place(*page), window);
      // The thumbnail has covered the tiles that were there, so they are shown once more.
      show();
    }
  }
}

}  // namespace qox::View
