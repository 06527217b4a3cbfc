/*
 * Runs tasks step by step and keeps account of those that have a thread of their own. RunStep
 * brackets each Run with the state bits, EndStep closes the task after its last step, and RunSolo
 * repeats this until the task is finished. A solo task has an entry in SoloTasks from before its
 * thread starts until its work is done, and Stop waits until no entry is left.
 */
#include "base/sys/Task.h"

#include <condition_variable>
#include <list>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "base/sys/ProcessInfo.h"

namespace qox {

void iTask::RequestCancel() {
  m_state |= e_cancel_requested;
  m_stop = true;
  // The flags are set first, so a wait that Cancel wakes finds IsCancelled true.
  Cancel();
}

bool iTask::RunStep(uint32_t worker) {
  if (m_state & e_cancel_requested) {
    m_state |= e_finished;
    return false;
  }
  m_worker = worker;
  m_state |= e_running;
  m_state &= ~e_new;
  bool more = false;
  try {
    more = Run();
  } catch (...) {
    // A step that throws is the last one: the task becomes finished and OnFinished is called
    // before the exception goes on.
    EndStep(false);
    throw;
  }
  EndStep(more);
  return more;
}

void iTask::EndStep(bool more) {
  m_state &= ~e_running;
  m_worker = 0;
  if (more) return;
  m_state |= e_finished;
  OnFinished();
}

void iTask::RunToCompletion() noexcept {
  try {
    while (RunStep(0)) {
    }
  } catch (...) {
    // the task is finished; whoever waits for its result sees that there is none
  }
}

namespace {

struct SoloTasks {
  std::mutex m_lock;
  std::condition_variable m_thread_ended;
  std::list<std::weak_ptr<iTask>> m_running;
  bool m_stopped = false;

  // Never destroyed: threads may outlive the program's statics.
  static SoloTasks& Get() {
    static SoloTasks* tasks = new SoloTasks;
    return *tasks;
  }
};

void RunSolo(std::shared_ptr<iTask> task, const std::string& name, std::list<std::weak_ptr<iTask>>::iterator entry) {
  SetThreadName(name.c_str());
  task->RunToCompletion();
  // If this is the last reference, the task is destroyed before its entry goes, and so before Stop
  // returns.
  task.reset();
  SoloTasks& tasks = SoloTasks::Get();
  std::unique_lock lock(tasks.m_lock);
  tasks.m_running.erase(entry);
  std::notify_all_at_thread_exit(tasks.m_thread_ended, std::move(lock));  // after the last code of the thread
}

}  // namespace

SoloTaskRunner* SoloTaskRunner::Instance() {
  static SoloTaskRunner runner;
  SoloTasks& tasks = SoloTasks::Get();
  std::lock_guard lock(tasks.m_lock);
  return tasks.m_stopped ? nullptr : &runner;
}

void SoloTaskRunner::Run(std::shared_ptr<iTask> task, const char* thread_name) {
  const std::string name = thread_name && *thread_name ? thread_name : "Solo iTask";
  SoloTasks& tasks = SoloTasks::Get();
  std::lock_guard lock(tasks.m_lock);
  if (tasks.m_stopped) return;
  const auto entry = tasks.m_running.insert(tasks.m_running.end(), task);
  try {
    std::thread(RunSolo, std::move(task), name, entry).detach();
  } catch (...) {
    tasks.m_running.erase(entry);
    throw;
  }
}

void SoloTaskRunner::Start() {
  SoloTasks& tasks = SoloTasks::Get();
  std::lock_guard lock(tasks.m_lock);
  tasks.m_stopped = false;
}

void SoloTaskRunner::Stop() {
  SoloTasks& tasks = SoloTasks::Get();
  std::unique_lock lock(tasks.m_lock);
  tasks.m_stopped = true;
  std::vector<std::shared_ptr<iTask>> running;
  for (const std::weak_ptr<iTask>& task : tasks.m_running) running.push_back(task.lock());
  // Cancel is the task's own code, and ending threads need this lock, so it isn't held during the
  // calls.
  lock.unlock();
  for (const std::shared_ptr<iTask>& task : running) {
    if (task) task->RequestCancel();
  }
  running.clear();
  lock.lock();
  // A solo task must not call Stop, for its own entry would never go.
  tasks.m_thread_ended.wait(lock, [&] { return tasks.m_running.empty(); });
}

}  // namespace qox
