// Memory for the small cells and blocks that objects are made of: no header a block, no lock a call.
#pragma once

#include <tbb/scalable_allocator.h>

#include <cstdlib>
#include <new>

namespace qox::SDF {

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)  // they watch malloc only
inline void* PoolTryAlloc(size_t size) noexcept { return std::malloc(size); }
inline void PoolFree(void* block) noexcept { std::free(block); }
#else
inline void* PoolTryAlloc(size_t size) noexcept { return scalable_malloc(size); }
inline void PoolFree(void* block) noexcept { scalable_free(block); }
#endif

inline void* PoolAlloc(size_t size) {
  if (void* block = PoolTryAlloc(size)) [[likely]]
    return block;
  throw std::bad_alloc();
}

}  // namespace qox::SDF
