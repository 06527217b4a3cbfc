// What happens behind a viewer's back: pages arrive, scripts want another one to be shown. Its threads leave it here,
// and the next call of the program takes it in.
#pragma once

#include <atomic>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <set>
#include <thread>
#include <utility>

#include "pdf/doc/PDFDoc.h"

namespace qox::View {

class News {
public:
  struct Items {
    std::set<uint32_t> new_pages;
    bool has_all = false;                     // no more pages will come
    bool is_made = false;                     // a conversion has made them all
    uint32_t wanted_page = 0;                 // 0: none
    RefPtr<SDF::Document> new_doc = nullptr;  // to be shown in place of the one before
  };

  bool HasAny() const noexcept { return m_has_any; }
  Items Take() {
    const std::lock_guard lock(m_lock);
    m_has_any = false;
    return std::exchange(m_items, {});
  }
  // `tell` is a report of its own, which also ends with EndReports.
  void Add(const std::function<void(Items&)>& add, const std::function<void()>& tell = nullptr) {
    std::function<void()> report;
    {
      const std::lock_guard lock(m_lock);
      add(m_items);
      m_has_any = true;
      report = m_report;
      if (!report) return;
      m_reporting.insert(std::this_thread::get_id());
    }
    report();
    if (tell) tell();
    const std::lock_guard lock(m_lock);
    m_reporting.erase(m_reporting.find(std::this_thread::get_id()));
    m_changed.notify_all();
  }
  // Tells the program to call; on any thread.
  void SetReport(std::function<void()> report) {
    const std::lock_guard lock(m_lock);
    m_report = std::move(report);
  }
  // Nothing is told from now on. Returns when no report runs, unless one of them calls.
  void EndReports() {
    std::unique_lock lock(m_lock);
    m_report = nullptr;
    if (!m_reporting.contains(std::this_thread::get_id())) m_changed.wait(lock, [this] { return m_reporting.empty(); });
  }

private:
  std::mutex m_lock;
  std::atomic<bool> m_has_any{false};
  Items m_items;
  std::function<void()> m_report;
  std::multiset<std::thread::id> m_reporting;  // threads
  std::condition_variable m_changed;
};

}  // namespace qox::View
