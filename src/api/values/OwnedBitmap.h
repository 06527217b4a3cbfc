// The bitmap that a caller of the C interface owns.
#pragma once

#include <memory>

#include "base/core/AlignedBuffer.h"
#include "lumosa/QOX_OwnedBitmap.h"

namespace qox::api {

struct OwnedBitmap {
  AlignedBuffer<16> pixels;
  uint32_t height = 0;
  uint32_t width = 0;
};

inline QOX_OwnedBitmap NewHandle(std::unique_ptr<OwnedBitmap> bitmap) {
  return reinterpret_cast<QOX_OwnedBitmap>(bitmap.release());
}

}  // namespace qox::api
