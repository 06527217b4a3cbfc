// What happens behind a viewer's back: pages arrive, scripts want another one to be shown. Its threads leave it here,
// and the next call of the program takes it in.
#pragma once

#include <atomic>
#include <functional>
#include <mutex>
#include <set>
#include <utility>

#include "pdf/doc/PDFDoc.h"
#include "viewer/core/OpenCalls.h"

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
      m_reports.Enter();
    }
    const OpenCalls::Leaving leaving(m_reports, m_lock);
    report();
    if (tell) tell();
  }
  // Tells the program to call; on any thread.
  void SetReport(std::function<void()> report) {
    const std::lock_guard lock(m_lock);
    m_report = std::move(report);
  }
  // Nothing is told from now on. Returns when no report runs but the one that it is called from.
  void EndReports() {
    std::unique_lock lock(m_lock);
    m_report = nullptr;
    m_reports.WaitForOthers(lock);
  }

private:
  std::mutex m_lock;
  std::atomic<bool> m_has_any{false};
  Items m_items;
  std::function<void()> m_report;
  OpenCalls m_reports;
};

}  // namespace qox::View
