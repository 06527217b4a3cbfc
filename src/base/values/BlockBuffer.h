// Digests work on blocks; messages come in pieces of any length. This cuts them.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

namespace qox {

// Passes every full block to `compress` and keeps the rest in the buffer of the context, which counts the bytes.
template <class Context, class Compress>
void FeedBlocks(Context* context, const uint8_t* data, size_t size, Compress compress) noexcept {
  constexpr size_t kBlock = sizeof context->buffer;
  const size_t fill = context->byteCount % kBlock;
  context->byteCount += size;
  if (fill > 0) {
    const size_t n = std::min(size, kBlock - fill);
    std::copy_n(data, n, context->buffer + fill);
    if (fill + n < kBlock) return;
    compress(context->buffer, context->state);
    data += n;
    size -= n;
  }
  for (; size >= kBlock; data += kBlock, size -= kBlock) compress(data, context->state);
  std::copy_n(data, size, context->buffer);
}

}  // namespace qox
