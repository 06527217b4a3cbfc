// Work on many pages, done by several programs side by side.
//
//   InOrder<Words> work([&](Words words) { all.push_back(std::move(words)); });
//   for (...) work.Add([=](const std::atomic<bool>& is_over) { return Run(page, is_over); });
//   work.Finish();
//
// Results are taken in the order in which their work was added. So is an error, which ends all others.
#pragma once

#include <algorithm>
#include <atomic>
#include <deque>
#include <functional>
#include <future>
#include <thread>

namespace qox::PDF {

template <class Result>
class InOrder {
public:
  explicit InOrder(std::function<void(Result)> take) : m_take(std::move(take)) {}
  ~InOrder() { m_is_over = true; }
  InOrder(const InOrder&) = delete;

  template <class Work>
  void Add(Work work) {
    static const size_t kMost = std::clamp(std::thread::hardware_concurrency(), 1u, 16u);
    if (m_open.size() == kMost) TakeNext();
    m_open.push_back(std::async(std::launch::async, [this, work = std::move(work)] { return work(m_is_over); }));
  }
  void Finish() {
    while (!m_open.empty()) TakeNext();
  }

private:
  void TakeNext() {
    std::future<Result> next = std::move(m_open.front());
    m_open.pop_front();
    m_take(next.get());
  }

  std::function<void(Result)> m_take;
  std::atomic<bool> m_is_over = false;
  std::deque<std::future<Result>> m_open;  // the last member: its end waits for the programs
};

}  // namespace qox::PDF
