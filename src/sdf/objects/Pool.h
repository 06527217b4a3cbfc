// Memory for the small cells and blocks that objects are made of: no header a block, no lock a call.
#pragma once

#include <tbb/scalable_allocator.h>

#include <atomic>
#include <cstdint>
#include <cstdlib>
#include <new>

#include "os/FreshPages.h"

namespace qox::SDF {

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)  // they watch malloc only
inline void* PoolTryAlloc(size_t size) noexcept { return std::malloc(size); }
inline void PoolFree(void* block) noexcept { std::free(block); }
#else

// The allocator cuts small blocks out of slabs, each below the one before and used from its end down.
constexpr uintptr_t kPoolSlab = 1 << 14;
inline std::atomic<uintptr_t> g_lowest_slab = UINTPTR_MAX;

inline void* PoolTryAlloc(size_t size) noexcept {
  void* const block = scalable_malloc(size);
  const uintptr_t slab = reinterpret_cast<uintptr_t>(block) & ~(kPoolSlab - 1);
  if (slab < g_lowest_slab.load(std::memory_order_relaxed) && size < kPoolSlab / 2) [[unlikely]] {
    g_lowest_slab.store(slab, std::memory_order_relaxed);
    os::PreparePages(reinterpret_cast<void*>(slab), block ? kPoolSlab : 0);
  }
  return block;
}
inline void PoolFree(void* block) noexcept { scalable_free(block); }
#endif

inline void* PoolAlloc(size_t size) {
  if (void* block = PoolTryAlloc(size)) [[likely]]
    return block;
  throw std::bad_alloc();
}

}  // namespace qox::SDF
