// The allocator interface, for code whose memory comes from the heap here and from slabs there.
#pragma once

#include <cstddef>

#include "base/core/StringRef.h"

namespace qox {

class BasicAllocator {
public:
  virtual ~BasicAllocator() = default;
  virtual void* Allocate(size_t size) = 0;
  virtual void Free(void* block) = 0;
  virtual void* Reallocate(void* block, size_t old_size, size_t new_size);
};

// The C heap: null when there is no memory.
class Mallocator final : public BasicAllocator {
public:
  void* Allocate(size_t size) override;
  void Free(void* block) override;
  void* Reallocate(void* block, size_t old_size, size_t new_size) override;
};

Mallocator& GetMallocator();

template <size_t Alignment>
class AlignedAllocator;

template <>
class AlignedAllocator<16> final : public BasicAllocator {
public:
  void* Allocate(size_t size) override;
  void Free(void* block) override;
};

// A copy in the allocator's memory, with a zero byte behind it; an empty text stays empty.
StringRef CopyText(BasicAllocator& allocator, StringRef text);

}  // namespace qox
