// The lock of documents: many readers or one writer. A thread may take again what it holds, and read while it writes;
// it may not ask to write while it only reads. A writer that still reads when it stops writing goes on reading without
// a gap for others. Waiting writers keep new readers out.
#pragma once

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <mutex>

namespace qox::Common {

class RecursiveSharedMutex {
public:
  RecursiveSharedMutex() noexcept;
  RecursiveSharedMutex(const RecursiveSharedMutex&) = delete;

  void lock();
  void unlock();
  void lock_shared();
  void unlock_shared();
  // False when the time is up; 0 or less tries once.
  bool timed_lock(int32_t milliseconds);
  bool timed_lock_shared(int32_t milliseconds);

  bool CurrentThreadHasLock() const;  // of either kind

private:
  using Deadline = std::chrono::steady_clock::time_point;
  bool LockUntil(Deadline deadline);
  bool LockSharedUntil(Deadline deadline);

  const uint64_t m_id;  // never used twice in a process, unlike an address
  std::mutex m_state_lock;
  std::condition_variable m_changed;
  uint32_t m_readers = 0;  // threads
  uint32_t m_waiting_writers = 0;
  bool m_is_writing = false;
};

}  // namespace qox::Common
