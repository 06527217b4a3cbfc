// Whether a shape can be printed in place of another one.
#pragma once

#include "io/images/jbig2enc/Bitmap.h"

namespace qox::Filters::JBIG2 {

// `b` is laid over `a` with its corner at (dx, dy). Nobody sees a difference when only the edges differ, by a pixel
// here and there; in small shapes every pixel counts.
bool LookAlike(const Bitmap& a, const Bitmap& b, int32_t dx, int32_t dy);

}  // namespace qox::Filters::JBIG2
