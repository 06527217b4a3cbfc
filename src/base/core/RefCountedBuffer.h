// Byte blocks that several holders share. The bytes follow the object in the same heap block, aligned to 16.
#pragma once

#include "base/core/RefCounted.h"

namespace qox {

template <class Size>
class SharedBytes final : public RefCountedObject {
public:
  // All bytes are zero. Raises BadAllocException when there is no memory.
  static RefPtr<SharedBytes> Create(Size size);

  unsigned char* data() noexcept { return reinterpret_cast<unsigned char*>(this) + kPayload; }
  const unsigned char* data() const noexcept { return const_cast<SharedBytes*>(this)->data(); }
  Size size() const noexcept { return m_size; }
  const char* GetTypeName() const noexcept override {
    return sizeof(Size) == 8 ? "RefCountedLargeBuffer" : "RefCountedBuffer";
  }
  static void operator delete(void* block) noexcept;

private:
  static constexpr size_t kPayload = 32;

  explicit SharedBytes(Size size) noexcept : m_size(size) {}

  Size m_size;
};

using RefCountedBuffer = SharedBytes<uint32_t>;
using RefCountedLargeBuffer = SharedBytes<uint64_t>;
extern template class SharedBytes<uint32_t>;
extern template class SharedBytes<uint64_t>;

}  // namespace qox
