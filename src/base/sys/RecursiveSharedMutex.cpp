/*
 * Keeps a lock's state in two places: each thread lists its own counts by lock id, and the lock
 * itself holds, under m_state_lock, how many threads read, how many wait to write and whether one
 * writes. A nested call changes only the thread's counts; the first lock and the last unlock also
 * change the shared state, whose waiters sleep on m_changed.
 */
#include "base/sys/RecursiveSharedMutex.h"

#include <algorithm>
#include <atomic>
#include <vector>

#include "base/core/Exception.h"

namespace qox::Common {
namespace {

// What this thread holds of a lock. Locks that it doesn't hold have no record.
struct LockCount {
  uint64_t id;
  uint32_t reads = 0;
  uint32_t writes = 0;
};

std::vector<LockCount>& Held() {
  static thread_local std::vector<LockCount> held;
  return held;
}

LockCount* Find(uint64_t id) {
  const auto found = std::ranges::find(Held(), id, &LockCount::id);
  return found == Held().end() ? nullptr : &*found;
}

// The order of the list has no meaning, so the last record fills the gap; count is not to be used
// afterwards.
void Forget(LockCount* count) {
  *count = Held().back();
  Held().pop_back();
}

std::atomic<uint64_t> g_next_id;

std::chrono::steady_clock::time_point In(int32_t milliseconds) {
  return std::chrono::steady_clock::now() + std::chrono::milliseconds(std::max(milliseconds, 0));
}

}  // namespace

RecursiveSharedMutex::RecursiveSharedMutex() noexcept : m_id(g_next_id++) {}

void RecursiveSharedMutex::lock() { LockUntil(Deadline::max()); }
void RecursiveSharedMutex::lock_shared() { LockSharedUntil(Deadline::max()); }

bool RecursiveSharedMutex::timed_lock(int32_t milliseconds) { return LockUntil(In(milliseconds)); }
bool RecursiveSharedMutex::timed_lock_shared(int32_t milliseconds) { return LockSharedUntil(In(milliseconds)); }

bool RecursiveSharedMutex::LockUntil(Deadline deadline) {
  if (LockCount* count = Find(m_id)) {
    // A thread that only reads would wait for itself below, since m_readers counts it.
    QOX_REQUIRE_AS(
        "m_lock_count->m_read_count==0", count->writes,
        "Calling PDFDoc.Lock() is not allowed when owning a read lock obtained by calling PDFDoc.LockRead(). "
        "Possible workarounds are to unlock the read lock before calling this function using PDFDoc.UnlockRead() "
        "or obtain a write lock originally using PDFDoc.Lock().");
    ++count->writes;
    return true;
  }
  Held().reserve(Held().size() + 1);  // nothing may fail once the lock is taken
  std::unique_lock state(m_state_lock);
  ++m_waiting_writers;
  const bool taken = m_changed.wait_until(state, deadline, [this] { return !m_is_writing && m_readers == 0; });
  --m_waiting_writers;
  if (!taken) {
    m_changed.notify_all();  // readers may have waited for this writer
    return false;
  }
  m_is_writing = true;
  Held().push_back({m_id, 0, 1});
  return true;
}

bool RecursiveSharedMutex::LockSharedUntil(Deadline deadline) {
  if (LockCount* count = Find(m_id)) {
    // A thread that has the lock doesn't queue behind waiting writers: the writer would wait for
    // this reader and this reader for the writer.
    ++count->reads;
    return true;
  }
  Held().reserve(Held().size() + 1);
  std::unique_lock state(m_state_lock);
  if (!m_changed.wait_until(state, deadline, [this] { return !m_is_writing && m_waiting_writers == 0; })) return false;
  ++m_readers;
  Held().push_back({m_id, 1, 0});
  return true;
}

void RecursiveSharedMutex::unlock() {
  LockCount* count = Find(m_id);
  QOX_REQUIRE_AS("m_lock_count.get() && m_lock_count->m_write_count", count && count->writes,
                 "This thread does not have an exclusive lock.");
  if (--count->writes) return;
  std::lock_guard state(m_state_lock);
  m_is_writing = false;
  // Reads taken while writing are not in m_readers, which is 0 until now. Setting it to 1 under
  // the same hold of m_state_lock lets no writer in between.
  if (count->reads)
    m_readers = 1;
  else
    Forget(count);
  m_changed.notify_all();
}

void RecursiveSharedMutex::unlock_shared() {
  LockCount* count = Find(m_id);
  QOX_REQUIRE_AS("m_lock_count.get() && m_lock_count->m_read_count", count && count->reads,
                 "This thread does not have a read lock.");
  // Under a write lock the read was never counted in m_readers, and the record is still needed by
  // unlock.
  if (--count->reads || count->writes) return;
  Forget(count);
  std::lock_guard state(m_state_lock);
  if (--m_readers == 0) m_changed.notify_all();
}

bool RecursiveSharedMutex::CurrentThreadHasLock() const { return Find(m_id) != nullptr; }

}  // namespace qox::Common
