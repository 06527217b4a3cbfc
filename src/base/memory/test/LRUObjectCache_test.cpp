/*
 * Follows the byte count and the order of use through one cache with a budget of 100, where the
 * objects are 40 bytes each until an oversized one arrives.
 */
#include "base/memory/LRUObjectCache.h"

#include <gtest/gtest.h>

namespace qox {
namespace {

struct Item final : iSizedObject {
  explicit Item(uint32_t size) : size(size) {}
  uint32_t GetSizeInBytes() const override { return size; }
  uint32_t size;
};

}  // namespace

TEST(LRUObjectCache, DropsTheLeastRecentlyUsed) {
  LRUObjectCache cache(100);
  const auto a = std::make_shared<Item>(40), b = std::make_shared<Item>(40), c = std::make_shared<Item>(40);
  cache.Put("a", a);
  cache.Put("b", b);
  cache.Put("also b", b);
  EXPECT_EQ(cache.GetUsed(), 80u);
  EXPECT_EQ(cache.Get("a"), a);
  // 80 + 40 exceeds 100, so b goes with both its names, since a was used after it.
  cache.Put("c", c);
  EXPECT_EQ(cache.Get("b"), nullptr);
  EXPECT_EQ(cache.Get("also b"), nullptr);
  EXPECT_EQ(cache.Get("a"), a);
  // The first object loses its only name and leaves; b returns as a new entry, so 40 + 40 are in
  // use.
  cache.Put("a", b);
  EXPECT_EQ(cache.Get("a"), b);
  EXPECT_EQ(cache.GetUsed(), 80u);
  cache.Put("huge", std::make_shared<Item>(1000));
  EXPECT_NE(cache.Get("huge"), nullptr);
  EXPECT_EQ(cache.GetUsed(), 1000u);
}

}  // namespace qox
