// bench_pixels: fills of a page, against what the memory gives
#include <cstring>
#include <vector>

#include "Ratio.h"
#include "render/pixel/PixFmt.h"

using namespace qox::PDF;

// Paints a page row by row through PixFmt and compares the time with memset or memcpy over as many
// bytes. This is repeated for 3, 4 and 1 components, with one byte more than that for each pixel.
// PixFmt paints into `page`, and the plain memory calls write to `other`. The settings of Paint()
// last from one measurement to the next, so their order matters.
int main() {
  constexpr int32_t kWidth = 2480, kHeight = 3508;  // A4 at 300 dpi
  for (const int n : {3, 4, 1}) {
    // With 3 components, this is 2480 * 3508 * 4 = 34,799,360 bytes.
    std::vector<uint8_t> page(size_t{kWidth} * kHeight * (n + 1), 255), other(page.size(), 255);
    const PixelTarget target{page.data(), kWidth, kHeight, ptrdiff_t{kWidth} * (n + 1), n};
    PixFmt pixels(target);
    std::vector<uint8_t> colors(size_t{kWidth} * (n + 1), 255), covers(kWidth, 100), half(colors.size(), 128);
    // Makes an action for the whole page from one that paints a row. `paint` is captured by copy
    // because the parameter is gone when the returned action runs.
    const auto rows = [&](auto paint) {
      return [&, paint] {
        for (int32_t y = 0; y < kHeight; ++y) paint(y);
      };
    };
    const auto set = [&] { std::memset(other.data(), 7, other.size()); };
    const auto copy = [&] { std::memcpy(other.data(), page.data(), page.size()); };
    std::printf("%d components\n", n);
    PrintRatio("opaque", rows([&](int32_t y) { pixels.BlendHLine(0, y, kWidth, colors.data(), 255); }), set);
    PrintRatio("translucent", rows([&](int32_t y) { pixels.BlendHLine(0, y, kWidth, half.data(), 255); }), copy);
    PrintRatio("covers", rows([&](int32_t y) { pixels.BlendHLineCovers(0, y, kWidth, colors.data(), covers.data()); }),
               copy);
    PrintRatio("image", rows([&](int32_t y) { pixels.BlendColorHSpan(0, y, kWidth, colors.data(), nullptr, 255); }),
               copy);
    PrintRatio("image, alpha",
               rows([&](int32_t y) { pixels.BlendColorHSpan(0, y, kWidth, half.data(), nullptr, 255); }), copy);
    pixels.Paint().blend_mode = BlendMode::multiply;
    PrintRatio("multiply", rows([&](int32_t y) { pixels.BlendHLine(0, y, kWidth, half.data(), 255); }), copy);
    // Set back, or the group below would be measured with multiply.
    pixels.Paint().blend_mode = BlendMode::normal;
    std::vector<uint8_t> alpha(size_t{kWidth} * kHeight);
    // Stays set, so this comes last. The next round makes a new PixFmt.
    pixels.Paint().group_alpha = alpha.data();
    PrintRatio("in a group", rows([&](int32_t y) { pixels.BlendHLine(0, y, kWidth, half.data(), 255); }), copy);
  }
}
