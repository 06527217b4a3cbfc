// Codes the pixels of a bitmap, each in the context of 16 pixels around it that came before (template 0 of T.88).
#pragma once

#include "io/images/jbig2enc/ArithmeticEncoder.h"
#include "io/images/jbig2enc/Bitmap.h"

namespace qox::Filters::JBIG2 {

using PixelContexts = std::vector<Context>;
inline PixelContexts MakePixelContexts() { return PixelContexts(1 << 16); }

// What decoders have to be told about the template: where its four movable pixels are.
inline constexpr unsigned char kMovablePixels[] = {3, 0xFF, 0xFD, 0xFF, 2, 0xFE, 0xFE, 0xFE};

void EncodePixels(ArithmeticEncoder& out, PixelContexts& contexts, const Bitmap& bitmap);

}  // namespace qox::Filters::JBIG2
