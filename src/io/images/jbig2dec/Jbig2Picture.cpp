/*
 * Combines bitmaps 32 pixels at a time, with the leftmost pixel in the highest bit of a word.
 * Compose does the work, clipping one picture to the other, and Cut is a Compose onto a new
 * bitmap. Both charge the budget before they touch pixels.
 */
#include "io/images/jbig2dec/Jbig2Picture.h"

#include <algorithm>

namespace qox::Filters::JBIG2 {
namespace {

uint32_t Mix(uint32_t old, uint32_t pixels, Operator how) {
  switch (how) {
    case Operator::unite:
      return old | pixels;
    case Operator::intersect:
      return old & pixels;
    case Operator::differ:
      return old ^ pixels;
    case Operator::equal:
      return ~(old ^ pixels);
    default:
      return pixels;
  }
}

}  // namespace

void Compose(Bitmap& onto, const Bitmap& picture, int64_t x, int64_t y, Operator how, Budget& budget) {
  const int64_t left = std::max<int64_t>(x, 0), right = std::min<int64_t>(x + picture.GetWidth(), onto.GetWidth());
  const int64_t top = std::max<int64_t>(y, 0), bottom = std::min<int64_t>(y + picture.GetHeight(), onto.GetHeight());
  budget.Spend(32);
  if (left >= right || top >= bottom) return;
  budget.Spend(static_cast<uint64_t>((right - left + 32) * (bottom - top)) / 4);
  for (int64_t row = top; row < bottom; ++row) {
    uint32_t* const words = onto.GetRow(static_cast<uint32_t>(row));
    for (int64_t word = left / 32; word * 32 < right; ++word) {
      const int64_t begin = word * 32;
      uint32_t mask = UINT32_MAX;
      if (begin < left) mask >>= left - begin;
      // At x = 40, a picture 30 wide covers 40 to 69: word 1 keeps its low 24 bits and word 2 its
      // high 6. Neither shift reaches 32, as each word overlaps the area.
      if (begin + 32 > right) mask &= UINT32_MAX << (begin + 32 - right);
      const uint32_t pixels = picture.GetPixels(static_cast<int32_t>(begin - x), static_cast<int32_t>(row - y));
      words[word] = (words[word] & ~mask) | (Mix(words[word], pixels, how) & mask);
    }
  }
}

void Fill(Bitmap& bitmap) {
  const uint32_t last = bitmap.GetWidth() % 32;
  for (uint32_t y = 0; y < bitmap.GetHeight(); ++y) {
    uint32_t* const row = bitmap.GetRow(y);
    std::fill_n(row, bitmap.GetRowWords(), UINT32_MAX);
    // Bits behind the width stay 0: at a width of 70, the last word has 6 pixels.
    if (last) row[bitmap.GetRowWords() - 1] = UINT32_MAX << (32 - last);
  }
}

Bitmap Cut(const Bitmap& bitmap, int64_t x, int64_t y, uint64_t width, uint64_t height, Budget& budget) {
  Bitmap part = budget.MakeBitmap(width, height);
  // What lies outside `bitmap` isn't drawn and stays as MakeBitmap left it.
  Compose(part, bitmap, -x, -y, Operator::replace, budget);
  return part;
}

}  // namespace qox::Filters::JBIG2
