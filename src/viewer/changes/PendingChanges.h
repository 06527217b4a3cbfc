// Changes of a document that go on in the background, such as what a page does when it opens. A program may wait for
// them.
#pragma once

#include <condition_variable>
#include <memory>
#include <mutex>

namespace qox::View {

class PendingChanges : public std::enable_shared_from_this<PendingChanges> {
public:
  // One more of them, for as long as somebody has the result.
  std::shared_ptr<void> Add() {
    const std::lock_guard lock(m_lock);
    ++m_count;
    return {nullptr, [self = shared_from_this()](void*) {
              const std::lock_guard end_lock(self->m_lock);
              --self->m_count;
              self->m_changed.notify_all();
            }};
  }
  size_t Count() const {
    const std::lock_guard lock(m_lock);
    return m_count;
  }
  void Wait() const {
    std::unique_lock lock(m_lock);
    m_changed.wait(lock, [this] { return m_count == 0; });
  }

private:
  mutable std::mutex m_lock;
  mutable std::condition_variable m_changed;
  size_t m_count = 0;
};

}  // namespace qox::View
