// Background work: a task does its work in steps, on a thread of its own or on a worker of a queue.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>

namespace qox {

class iTask {
public:
  // Bits of the run state
  enum State : uint32_t { e_new = 1, e_running = 2, e_cancel_requested = 4, e_finished = 8 };

  iTask() = default;
  iTask(const iTask&) = delete;
  iTask& operator=(const iTask&) = delete;
  virtual ~iTask() = default;

  // One step; true asks for another one. Long steps look at IsCancelled between units of work and leave early.
  virtual bool Run() = 0;
  // The task's own answer to a cancellation, on the canceller's thread: wake a wait, release resources.
  virtual void Cancel() {}
  // Once, when the task has run to its end. A task that was cancelled before a step just stops.
  virtual void OnFinished() {}

  // For the owner
  void RequestCancel();
  uint32_t GetState() const noexcept { return m_state; }
  bool IsCancelled() const noexcept { return m_stop; }
  const std::atomic<bool>& StopFlag() const noexcept { return m_stop; }  // for code that polls it

  // For runners
  bool RunStep(uint32_t worker);  // false: the task is finished. What Run throws comes out.
  void RunToCompletion() noexcept;
  uint32_t GetWorker() const noexcept { return m_worker; }

private:
  void EndStep(bool more);

  std::atomic<uint32_t> m_worker{0};
  std::atomic<uint32_t> m_state{e_new};
  std::atomic<bool> m_stop{false};
};

// Gives each task a thread of its own, which ends with the task.
class SoloTaskRunner {
public:
  // Null while the library is stopped: then no task is started.
  static SoloTaskRunner* Instance();

  // Returns at once. A task that comes while the library stops is dropped. Raises std::system_error when the system
  // has no thread left.
  void Run(std::shared_ptr<iTask> task, const char* thread_name = nullptr);

  // For the start and stop of the library. Stop refuses new tasks, cancels those that run and waits for their threads.
  static void Start();
  static void Stop();
};

}  // namespace qox
