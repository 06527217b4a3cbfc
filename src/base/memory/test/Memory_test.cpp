/*
 * Checks the slab allocator, the copying reallocation, the large buffer and its pool, mostly by
 * comparing addresses to see whether memory was used again.
 */
#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "base/memory/LargeBufferPool.h"
#include "base/memory/SlabAllocator.h"

namespace qox {

TEST(SlabAllocator, PacksBlocksAndReusesSlabs) {
  SlabPool pool(256);
  std::vector<uint32_t> released;
  SlabAllocator allocator(256, &pool, [&](Slab& slab) { released.push_back(slab.capacity); });
  auto* first = static_cast<char*>(allocator.Allocate(1));
  EXPECT_EQ(allocator.Allocate(1), first + 8);
  // 1001 rounds up to 1008 and needs a slab of 1024 with its header. The 240 that follow fill a
  // third slab of 256 exactly.
  allocator.Allocate(1001);
  allocator.Allocate(240);
  allocator.Clear();
  EXPECT_EQ(released, (std::vector<uint32_t>{256, 1008 + 16, 256}));

  SlabAllocator other(256, &pool);
  // Clear released the oldest slab last, which put it at the head of the pool's list, so its first
  // block comes out again.
  EXPECT_EQ(other.Allocate(8), first);
  EXPECT_THROW(other.Allocate(UINT32_MAX), Common::BadAllocException);
  // Here the rounding itself wraps, unlike in the line before, where the size merely exceeds 32
  // bits.
  EXPECT_THROW(other.Allocate(SIZE_MAX - 2), Common::BadAllocException);
  EXPECT_EQ(CopyText(other, "abc"), "abc");
}

TEST(BasicAllocator, ReallocatesByCopying) {
  AlignedAllocator<16> allocator;
  auto* text = static_cast<char*>(allocator.Reallocate(nullptr, 0, 4));
  std::copy_n("abc", 4, text);
  text = static_cast<char*>(allocator.Reallocate(text, 4, 1000));
  EXPECT_STREQ(text, "abc");
  EXPECT_EQ(reinterpret_cast<uintptr_t>(text) % 16, 0u);
  allocator.Free(text);
}

TEST(LargeBuffer, MovesFromTheHeapToAMapping) {
  LargeBuffer buffer(8192);
  buffer.Allocate(100);
  const unsigned char* small = buffer.data();
  EXPECT_EQ(reinterpret_cast<uintptr_t>(small) % 64, 0u);
  buffer.Allocate(0);
  EXPECT_EQ(buffer.data(), small);
  // A size equal to the threshold already goes to the mapping, which FreeHeap leaves alone.
  buffer.Allocate(8192);
  buffer.FreeHeap();
  EXPECT_EQ(buffer.Capacity(), 8192u);
  buffer.data()[8191] = 1;
  buffer.Allocate(10);
  EXPECT_EQ(buffer.Capacity(), 10u);
}

TEST(LargeBufferPool, TakesTheBestFit) {
  LargeBufferPool pool;
  unsigned char* const small = pool.Acquire(4000).data();
  unsigned char* const large = pool.Acquire(8000).data();
  pool.ReleaseAll();
  // The small buffer holds 4096 bytes and the large one 8192, so only the latter has room for
  // 6000.
  EXPECT_EQ(pool.Acquire(6000).data(), large);
  EXPECT_EQ(pool.Acquire(4096).data(), small);
  pool.ReleaseAll();
  EXPECT_EQ(pool.Acquire(20000).size(), 20000u);  // grows the large one
  EXPECT_EQ(pool.Acquire(10).data(), small);
  pool.ReleaseAll();
  pool.FreeIdle();
  pool.Acquire(100).back() = 1;
}

}  // namespace qox
