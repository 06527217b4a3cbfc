#include "base/core/RefCountedBuffer.h"

#include <cstdlib>
#include <new>

#include "base/core/Exception.h"

namespace qox {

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
  std::free(block);
}

template class SharedBytes<uint32_t>;
template class SharedBytes<uint64_t>;

}  // namespace qox
