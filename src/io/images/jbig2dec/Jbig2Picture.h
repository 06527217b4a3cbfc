// Bitmaps as regions are made of them, within a limit: a few damaged bytes can ask for any number of huge ones.
#pragma once

#include <memory>

#include "base/core/Exception.h"
#include "io/images/jbig2enc/Bitmap.h"

namespace qox::Filters::JBIG2 {

// How many pixels may still be decoded, or put on others.
class Budget {
public:
  explicit Budget(uint64_t pixels) noexcept : m_pixels(pixels) {}
  void Add(uint64_t pixels) noexcept { m_pixels += pixels; }
  void Spend(uint64_t pixels) {
    QOX_REQUIRE(pixels <= m_pixels, "Bad JBIG2 data");
    m_pixels -= pixels;
  }
  Bitmap MakeBitmap(uint64_t width, uint64_t height) {
    QOX_REQUIRE(width < 1 << 30 && height < 1 << 30, "Bad JBIG2 data");
    Spend((width + 64) * height + 64);
    return {static_cast<uint32_t>(width), static_cast<uint32_t>(height)};
  }

private:
  uint64_t m_pixels;
};

using SharedBitmap = std::shared_ptr<const Bitmap>;
using Symbols = std::vector<SharedBitmap>;

enum class Operator : uint32_t { unite, intersect, differ, equal, replace };  // as the data number them
void Compose(Bitmap& onto, const Bitmap& picture, int64_t x, int64_t y, Operator how, Budget& budget);
void Fill(Bitmap& bitmap);  // with black
Bitmap Cut(const Bitmap& bitmap, int64_t x, int64_t y, uint64_t width, uint64_t height, Budget& budget);

}  // namespace qox::Filters::JBIG2
