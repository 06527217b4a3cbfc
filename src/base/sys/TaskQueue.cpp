#include "base/sys/TaskQueue.h"

#include <algorithm>
#include <chrono>

#include "base/sys/ProcessInfo.h"

namespace qox {

TaskQueueImpl::TaskQueueImpl(StringRef name, uint32_t worker_count)
    : m_name(name.View()), m_worker_count(std::clamp(worker_count, 1u, 32u)), m_manager([this] { ManagerMain(); }) {}

std::string TaskQueueImpl::ThreadName(const std::string& role) const {
  return (m_name.empty() ? "" : m_name + " ") + "TaskQueue " + role;
}

void TaskQueueImpl::Add(std::shared_ptr<iTask> task, uint32_t priority) {
  std::lock_guard lock(m_lock);
  m_pending.emplace(priority, std::move(task));
  if (m_workers.size() < m_worker_count) m_first_work_or_stop.notify_one();
  m_work_or_stop.notify_one();
}

// Starts the workers when there is work for them, on its own thread so that Add never waits for or fails by it.
void TaskQueueImpl::ManagerMain() {
  SetThreadName(ThreadName("Manager").c_str());
  std::unique_lock lock(m_lock);
  m_first_work_or_stop.wait(lock, [this] { return m_stopping || !m_pending.empty(); });
  while (!m_stopping && m_workers.size() < m_worker_count) {
    try {
      m_workers.emplace_back([this, index = static_cast<uint32_t>(m_workers.size())] { WorkerMain(index); });
    } catch (const std::exception&) {  // no thread left: those that run go on, and others may end
      m_first_work_or_stop.wait_for(lock, std::chrono::seconds(1));
    }
  }
  m_first_work_or_stop.wait(lock, [this] { return m_stopping; });
}

void TaskQueueImpl::WorkerMain(uint32_t index) {
  SetThreadName(ThreadName("#" + std::to_string(index)).c_str());
  std::unique_lock lock(m_lock);
  while (true) {
    m_work_or_stop.wait(lock, [this] { return m_stopping || !m_pending.empty(); });
    if (m_stopping) return;
    Pending::node_type entry = m_pending.extract(m_pending.begin());
    lock.unlock();
    bool more = false;
    try {
      more = entry.mapped()->RunStep(index);
    } catch (...) {
      // the task is finished; the worker has others to run
    }
    if (!more) entry = {};
    lock.lock();
    if (more) m_pending.insert(std::move(entry));
  }
}

void TaskQueueImpl::Stop() {
  {
    std::lock_guard lock(m_lock);
    m_stopping = true;
    m_first_work_or_stop.notify_all();
    m_work_or_stop.notify_all();
  }
  if (m_manager.joinable()) m_manager.join();
  std::vector<std::thread> workers;
  {
    std::lock_guard lock(m_lock);
    workers.swap(m_workers);
  }
  for (std::thread& worker : workers) worker.join();
  Pending dropped;  // destroyed after the lock
  std::lock_guard lock(m_lock);
  dropped.swap(m_pending);
}

}  // namespace qox
