#include "io/images/jbig2enc/LookAlike.h"

#include <algorithm>
#include <bit>

namespace qox::Filters::JBIG2 {
namespace {

// Found with the letters and digits of a dozen typefaces: below, a pixel makes a 5 of an S or turns a bracket.
constexpr uint32_t kSmall = 20;
constexpr int kLeastEqual = 14;  // black pixels in both shapes for each one that differs

struct Neighborhood {
  uint32_t pixels, any, all;  // of each pixel and the four beside it
};

Neighborhood Look(const Bitmap& shape, int32_t x, int32_t y) {
  const uint32_t pixels = shape.GetPixels(x, y);
  const uint32_t left = shape.GetPixels(x - 1, y), right = shape.GetPixels(x + 1, y);
  const uint32_t above = shape.GetPixels(x, y - 1), below = shape.GetPixels(x, y + 1);
  return {pixels, pixels | left | right | above | below, pixels & left & right & above & below};
}

}  // namespace

bool LookAlike(const Bitmap& a, const Bitmap& b, int32_t dx, int32_t dy) {
  if (std::max(a.GetWidth(), a.GetHeight()) < kSmall) return a == b;
  const int32_t right = std::max<int32_t>(a.GetWidth(), b.GetWidth() + dx);
  const int32_t bottom = std::max<int32_t>(a.GetHeight(), b.GetHeight() + dy);
  int num_different = 0, num_black = 0;
  for (int32_t y = std::min(0, dy); y < bottom; ++y) {
    for (int32_t x = std::min(0, dx); x < right; x += 32) {
      const Neighborhood in_a = Look(a, x, y), in_b = Look(b, x - dx, y - dy);
      const uint32_t beyond_edges =
          (in_a.pixels & ~in_b.any) | (in_b.pixels & ~in_a.any) | (in_a.all & ~in_b.pixels) | (in_b.all & ~in_a.pixels);
      if (beyond_edges) return false;
      num_different += std::popcount(in_a.pixels ^ in_b.pixels);
      num_black += std::popcount(in_a.pixels) + std::popcount(in_b.pixels);
    }
  }
  return num_different * kLeastEqual <= num_black;
}

}  // namespace qox::Filters::JBIG2
