/*
 * Checks a lock that a thread may take again while it holds it, for writing or reading. The first
 * test nests holds on one thread and asks FreeNow what others could get; the second mixes readers
 * and writers on eight threads.
 */
#include "base/sys/RecursiveSharedMutex.h"

#include <gtest/gtest.h>

#include <shared_mutex>
#include <thread>

#include "base/core/Exception.h"

namespace qox::Common {
namespace {

// What another thread could have at this moment.
struct Free {
  bool to_read = false, to_write = false;
  friend bool operator==(const Free&, const Free&) = default;
};
// Tries from a thread of its own, because the caller's holds would count for its own attempts.
// What it gets it gives back at once.
Free FreeNow(RecursiveSharedMutex& lock) {
  Free free;
  std::thread([&] {
    if ((free.to_write = lock.timed_lock(0))) lock.unlock();
    if ((free.to_read = lock.timed_lock_shared(0))) lock.unlock_shared();
  }).join();
  return free;
}

}  // namespace

TEST(RecursiveSharedMutex, NestsAndTurnsIntoAReadLock) {
  RecursiveSharedMutex lock;
  const Free all{true, true}, reading{true, false}, none;
  EXPECT_EQ(FreeNow(lock), all);
  lock.lock();
  lock.lock();
  lock.lock_shared();
  lock.unlock();
  EXPECT_EQ(FreeNow(lock), none);
  lock.unlock();
  // The read hold taken inside the write holds outlives them.
  EXPECT_EQ(FreeNow(lock), reading);
  EXPECT_THROW(lock.lock(), Exception);
  EXPECT_THROW(lock.timed_lock(0), Exception);
  EXPECT_THROW(lock.unlock(), Exception);
  lock.lock_shared();
  lock.unlock_shared();
  EXPECT_TRUE(lock.CurrentThreadHasLock());
  lock.unlock_shared();
  EXPECT_FALSE(lock.CurrentThreadHasLock());
  EXPECT_EQ(FreeNow(lock), all);
  EXPECT_THROW(lock.unlock_shared(), Exception);
}

TEST(RecursiveSharedMutex, KeepsWritersApart) {
  RecursiveSharedMutex lock;
  int value = 0;
  auto work = [&] {
    for (int i = 0; i < 2000; ++i) {
      if (i % 4) {
        std::shared_lock hold(lock);
        // A writer makes the value odd between its two steps, so an odd value means that a reader
        // got in beside it.
        EXPECT_EQ(value % 2, 0);
      } else {
        std::lock_guard hold(lock);
        ++value;
        ++value;
      }
    }
  };
  std::vector<std::thread> threads;
  for (int i = 0; i < 8; ++i) threads.emplace_back(work);
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(value, 8 * 500 * 2);
}

}  // namespace qox::Common
