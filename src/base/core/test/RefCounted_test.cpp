/*
 * Checks that a counted object is destroyed exactly once and that a counted buffer is aligned,
 * zeroed and refuses an absurd size. A Node adds one to a counter in its destructor; the counter
 * belongs to the test and must outlive the nodes.
 */
#include "base/core/RefCounted.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "base/core/RefCountedBuffer.h"

namespace qox {
namespace {

struct Node final : RefCountedObject {
  explicit Node(int& deaths) : deaths(deaths) {}
  ~Node() override {
    ++deaths;
    EXPECT_EQ(TryAddRef(this), nullptr);  // nobody gets hold of a dying object
    RefPtr<Node>::Adopt(this).reset();    // and a late release does not destroy it again
  }
  const char* GetTypeName() const noexcept override { return "Node"; }
  int& deaths;
  RefPtr<Node> next;
};

}  // namespace

TEST(RefCounted, LastHolderDestroysOnce) {
  int deaths = 0;
  RefPtr<Node> first = MakeRef<Node>(deaths);
  RefPtr<Node> second = first;
  first.reset();
  EXPECT_EQ(deaths, 0);
  second.reset();
  EXPECT_EQ(deaths, 1);
}

TEST(RefCounted, AHolderMovesAlongTheListThatItKeepsAlive) {
  int deaths = 0;
  RefPtr<Node> at = MakeRef<Node>(deaths);
  at->next = MakeRef<Node>(deaths);
  Node* const second = at->next.get();
  // The source is a member of the node that this assignment lets go. The new reference has to be
  // taken before the old one is dropped, or `next` would go away while it is still being read.
  at = at->next;
  EXPECT_EQ(deaths, 1);
  EXPECT_EQ(at.get(), second);
  // `next` is null here, so the second node loses its last holder.
  at = at->next;
  EXPECT_EQ(deaths, 2);
}

TEST(RefCountedBuffer, HoldsAlignedZeroedBytes) {
  const RefPtr<RefCountedLargeBuffer> bytes = RefCountedLargeBuffer::Create(100);
  EXPECT_EQ(bytes->size(), 100u);
  EXPECT_EQ(reinterpret_cast<uintptr_t>(bytes->data()) % 16, 0u);
  EXPECT_EQ(std::count(bytes->data(), bytes->data() + 100, 0), 100);
  EXPECT_STREQ(bytes->GetTypeName(), "RefCountedLargeBuffer");
  EXPECT_THROW(RefCountedLargeBuffer::Create(UINT64_MAX - 8), Common::BadAllocException);
}

}  // namespace qox
