// A pool of threads that runs queued tasks, the highest priority first.
#pragma once

#include <condition_variable>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "base/core/StringRef.h"
#include "base/sys/Task.h"

namespace qox {

class TaskQueueImpl {
public:
  // 1 to 32 workers. Their threads start with the first task.
  TaskQueueImpl(StringRef name, uint32_t worker_count);
  ~TaskQueueImpl() { Stop(); }

  // After each step a task goes back behind the others of its priority.
  void Add(std::shared_ptr<iTask> task, uint32_t priority = 0);

  // Lets the running steps end, joins the threads, then drops the waiting tasks without a call to them.
  void Stop();

private:
  using Pending = std::multimap<uint32_t, std::shared_ptr<iTask>, std::greater<>>;

  void ManagerMain();
  void WorkerMain(uint32_t index);
  std::string ThreadName(const std::string& role) const;

  const std::string m_name;
  const uint32_t m_worker_count;
  std::mutex m_lock;  // guards all below but the manager; no task is called or destroyed under it
  std::condition_variable m_work_or_stop;
  std::condition_variable m_first_work_or_stop;
  Pending m_pending;
  std::vector<std::thread> m_workers;
  bool m_stopping = false;
  std::thread m_manager;
};

}  // namespace qox
