// Which threads are in a call to the program, for those who promise that none is any more when they return. Each thread
// may be in several calls, one within the other. All of it happens under the lock of the owner.
#pragma once

#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <vector>

namespace qox::View {

class OpenCalls {
public:
  void Enter() { m_calls.push_back({std::this_thread::get_id()}); }
  void Leave() {
    m_calls.erase(std::ranges::find(m_calls, std::this_thread::get_id(), &Call::thread));
    m_changed.notify_all();
  }

  // Leaves when the call is over, also by an exception. It doesn't hold the lock meanwhile.
  class Leaving {
  public:
    Leaving(OpenCalls& calls, std::mutex& lock) noexcept : m_calls(calls), m_lock(lock) {}
    Leaving(const Leaving&) = delete;
    ~Leaving() {
      const std::lock_guard lock(m_lock);
      m_calls.Leave();
    }

  private:
    OpenCalls& m_calls;
    std::mutex& m_lock;
  };

  // Returns when no other thread is in a call, but for those that wait here, too. False: this thread is in one.
  bool WaitForOthers(std::unique_lock<std::mutex>& lock) {
    MarkOwn(true);
    m_changed.notify_all();
    m_changed.wait(lock, [this] {
      return std::ranges::all_of(m_calls, [self = std::this_thread::get_id()](const Call& call) {
        return call.thread == self || call.is_waiting;
      });
    });
    MarkOwn(false);
    return std::ranges::find(m_calls, std::this_thread::get_id(), &Call::thread) == m_calls.end();
  }

private:
  struct Call {
    std::thread::id thread;
    bool is_waiting = false;
  };
  void MarkOwn(bool is_waiting) {
    for (Call& call : m_calls)
      if (call.thread == std::this_thread::get_id()) call.is_waiting = is_waiting;
  }

  std::vector<Call> m_calls;
  std::condition_variable m_changed;
};

}  // namespace qox::View
