// Work that can't be stopped, such as the decoding of some pictures, takes seconds. A thread that must be able to leave
// names a flag first:
//
//   const LongWork::Scope scope(is_cancelled);
//   try { ... } catch (const LongWork::Left&) {}   // the flag was set meanwhile
//
// Whoever does such work for it lets another thread do it, looks at the flag while it waits, and raises Left. The work
// goes on, and is there for the next one who asks in the same place.
#pragma once

#include <atomic>
#include <utility>

namespace qox::LongWork {

struct Left {};  // no std::exception: nobody takes it for damage

inline const std::atomic<bool>*& CurrentFlag() noexcept {
  thread_local const std::atomic<bool>* flag = nullptr;  // null: this thread waits
  return flag;
}

class Scope {
public:
  explicit Scope(const std::atomic<bool>* flag) noexcept : m_before(std::exchange(CurrentFlag(), flag)) {}
  Scope(const Scope&) = delete;
  ~Scope() { CurrentFlag() = m_before; }

private:
  const std::atomic<bool>* m_before;
};

}  // namespace qox::LongWork
