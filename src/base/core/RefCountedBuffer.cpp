#include "base/core/RefCountedBuffer.h"

#include <malloc.h>

#include <atomic>
#include <cstdlib>
#include <new>

#include "base/core/Exception.h"

namespace qox {
namespace {

// Freed blocks stay in the heap while anything behind them is in use, so closed documents would leave most of their
// memory there.
void ReturnToSystem(size_t freed) noexcept {
  constexpr size_t kLarge = 128 << 10, kMostKept = 32 << 20;
  static constinit std::atomic<size_t> sum = 0;
  if (freed < kLarge || (sum += freed) < kMostKept) return;
  sum = 0;
  malloc_trim(0);
}

}  // namespace

template <class Size>
RefPtr<SharedBytes<Size>> SharedBytes<Size>::Create(Size size) {
  static_assert(sizeof(SharedBytes) <= kPayload);
  // The allocator's own zeroed pages cost nothing until they are touched, and are aligned to 16.
  void* block = size <= PTRDIFF_MAX - kPayload ? std::calloc(1, size + kPayload) : nullptr;
  if (!block) {
    throw Common::BadAllocException("block != 0", __LINE__, "Common/RefCountedBuffer", "Create",
                                    static_cast<uint32_t>(size));
  }
  return RefPtr<SharedBytes>(::new (block) SharedBytes(size));
}

template <class Size>
void SharedBytes<Size>::operator delete(void* block) noexcept {
  const size_t size = malloc_usable_size(block);
  std::free(block);
  ReturnToSystem(size);
}

template class SharedBytes<uint32_t>;
template class SharedBytes<uint64_t>;

}  // namespace qox
