/*
 * Checks how tasks run, both on solo threads and in the pool of a queue. TestTask turns a lambda
 * into a task and fulfils a promise when it finishes, so that a test can wait for it; WaitingTask
 * runs until it is cancelled. The queue tests use further promises to fix the order of events
 * between threads.
 */
#include "base/sys/Task.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <functional>
#include <future>
#include <set>
#include <thread>

#include "base/sys/ProcessInfo.h"
#include "base/sys/TaskQueue.h"

namespace qox {
namespace {

struct TestTask : iTask {
  explicit TestTask(std::function<bool()> step) : m_step(std::move(step)) {}
  // True asks for another step, false ends the task.
  bool Run() override { return m_step(); }
  void OnFinished() override {
    ++m_finished_calls;
    m_finished.set_value();
  }
  std::function<bool()> m_step;
  std::atomic<int> m_finished_calls{0};
  std::promise<void> m_finished;
};

// Reads the names from the kernel, which keeps 15 bytes of each.
std::multiset<std::string> ThreadNames() {
  std::multiset<std::string> names;
  for (const auto& task : std::filesystem::directory_iterator("/proc/self/task")) {
    std::string name;
    std::getline(std::ifstream(task.path() / "comm"), name);
    names.insert(name);
  }
  return names;
}

TEST(Task, SoloTaskRunsItsStepsOnANamedThread) {
  int steps = 0;
  std::string name;
  auto task = std::make_shared<TestTask>([&] {
    name = os::ThreadName();
    return ++steps < 4;
  });
  SoloTaskRunner::Instance()->Run(task);
  task->m_finished.get_future().wait();
  EXPECT_EQ(steps, 4);
  EXPECT_EQ(name, "Solo iTask");
  EXPECT_EQ(task->GetState(), iTask::e_finished);
}

TEST(Task, CancelledOrThrowingTasksFinish) {
  TestTask cancelled([]() -> bool { throw 1; });
  cancelled.RequestCancel();
  cancelled.RunToCompletion();
  // A task cancelled before it runs ends without a call to OnFinished, whereas one that throws
  // gets the call.
  EXPECT_EQ(cancelled.m_finished_calls, 0);
  EXPECT_TRUE(cancelled.GetState() & iTask::e_finished);
  TestTask throwing([]() -> bool { throw 1; });
  throwing.RunToCompletion();
  EXPECT_EQ(throwing.m_finished_calls, 1);
  EXPECT_EQ(throwing.GetState(), iTask::e_finished);
}

struct WaitingTask : iTask {
  bool Run() override {
    while (!IsCancelled()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    // Asks for another step, so that only the cancellation can end the task.
    return true;
  }
};

TEST(Task, StopEndsRunningSoloTasks) {
  std::vector<std::shared_ptr<iTask>> tasks;
  for (int i = 0; i < 50; ++i) tasks.push_back(std::make_shared<WaitingTask>());
  for (const auto& task : tasks) SoloTaskRunner::Instance()->Run(task);
  SoloTaskRunner::Stop();
  // Holds only if Stop cancels the tasks and also waits for them.
  for (const auto& task : tasks) EXPECT_TRUE(task->GetState() & iTask::e_finished);
  EXPECT_EQ(SoloTaskRunner::Instance(), nullptr);
  // Later tests in this process need the runner again.
  SoloTaskRunner::Start();
  EXPECT_NE(SoloTaskRunner::Instance(), nullptr);
}

TEST(TaskQueue, RunsEachStepOnce) {
  constexpr int kTasks = 100000;
  std::atomic<int> steps{0};
  std::promise<void> all;
  TaskQueueImpl queue("", 32);
  for (int i = 0; i < kTasks; ++i) {
    // The exchange returns true the first time and false the second, so each task runs twice and
    // 100000 tasks make 200000 steps. Only the step that reaches the total sets the promise, which
    // can be set just once.
    queue.Add(std::make_shared<TestTask>([&, first = true]() mutable {
      if (++steps == 2 * kTasks) all.set_value();
      return std::exchange(first, false);
    }));
  }
  all.get_future().wait();
  queue.Stop();
  EXPECT_EQ(steps, 2 * kTasks);
}

TEST(TaskQueue, HighPriorityFirstAndStopDropsTheRest) {
  std::string order;
  std::promise<void> started, gate;
  auto opened = gate.get_future().share();
  TaskQueueImpl queue("Simulated User", 1);
  const auto add = [&](char letter, uint32_t priority) {
    queue.Add(std::make_shared<TestTask>([&, letter] { return order += letter, false; }), priority);
  };
  // Occupies the only worker until the gate opens, so that the tasks added meanwhile wait together
  // and their priority alone decides the order.
  queue.Add(std::make_shared<TestTask>([&] { return started.set_value(), opened.wait(), false; }), 9);
  started.get_future().wait();
  // Both threads set their names before the first step can run, and "Simulated User " is exactly
  // 15 bytes long.
  EXPECT_EQ(ThreadNames().count("Simulated User "), 2);  // manager and worker, as much as the kernel keeps
  std::promise<void> second_started;
  add('5', 5);
  add('7', 7);
  add('0', 0);
  // Runs after 7 and 5 but before 0. It keeps the worker busy until the manager has ended, which
  // happens only once Stop has set m_stopping; the worker then leaves without taking the task '0'.
  queue.Add(std::make_shared<TestTask>([&] {
              second_started.set_value();
              while (ThreadNames().count("Simulated User ") > 1)  // Stop ends the manager first
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
              return false;
            }),
            1);
  gate.set_value();
  second_started.get_future().wait();
  queue.Stop();
  EXPECT_EQ(order, "75");
}

}  // namespace
}  // namespace qox
