// A run of bytes in a file, such as what a signature covers.
#pragma once

#include <cstdint>

namespace qox {

struct ByteRange {
  uint64_t offset = 0;
  uint64_t size = 0;

  uint64_t GetStartOffset() const noexcept { return offset; }
  uint64_t GetEndOffset() const noexcept { return offset + size; }  // the first byte behind it
  uint64_t GetSize() const noexcept { return size; }
};

}  // namespace qox
