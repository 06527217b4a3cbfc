// Decodes bitmaps pixel by pixel, each in the context of those around it (ITU-T T.88, 6.2 and 6.3).
#pragma once

#include <array>
#include <span>

#include "io/images/jbig2dec/ArithmeticDecoder.h"
#include "io/images/jbig2dec/Jbig2Picture.h"

namespace qox::Filters::JBIG2 {

using PixelContexts = std::vector<Context>;

struct Offset {
  int32_t x, y;
};

// Which pixels make the context. Some of them are wherever the data want them.
struct PixelTemplate {
  PixelTemplate(uint32_t number, NumberReader& data);     // reads the places
  PixelTemplate(uint32_t number, Offset first) noexcept;  // all but the first are where they are by default

  uint32_t number;  // 0 to 3
  std::array<Offset, 4> movable;
  bool repeats_rows = false;     // each row begins with a bit that tells whether it is as the one above
  const Bitmap* skip = nullptr;  // black where there is nothing to decode
};
inline PixelContexts MakePixelContexts() { return PixelContexts(1 << 16); }
void DecodePixels(ArithmeticDecoder& data, PixelContexts& contexts, const PixelTemplate& pixels, Bitmap& bitmap);

// A bitmap that is much like another one, whose pixels are part of the context, too.
struct RefinementTemplate {
  RefinementTemplate() noexcept = default;
  RefinementTemplate(uint32_t number, NumberReader& data);

  uint32_t number = 0;  // 0 or 1
  std::array<Offset, 2> movable{Offset{-1, -1}, Offset{-1, -1}};
  bool keeps_areas = false;  // pixels are as the reference where that is all black or white around them
};
inline PixelContexts MakeRefinementContexts() { return PixelContexts(1 << 13); }
// The reference lies at `place` in the bitmap.
void DecodeRefinement(ArithmeticDecoder& data, PixelContexts& contexts, const RefinementTemplate& pixels,
                      const Bitmap& reference, Offset place, Bitmap& bitmap);

void DecodeFax(Bytes data, Bitmap& bitmap);

}  // namespace qox::Filters::JBIG2
