// Where the time of a long run goes. Sections may lie in each other: time counts for the innermost one.
//
//   const TimedSection timed(info.timer, SectionTimer::e_layout);
#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <vector>

namespace qox {

class SectionTimer {
public:
  enum Section : uint8_t { e_layout, e_text_shaping, e_pictures, e_parsing, e_paragraphs, e_tables, e_count };
  struct Total {
    uint32_t count = 0;  // of intervals; a section within another one divides that
    std::chrono::steady_clock::duration time{};
  };

  void Begin(Section section) {
    Pass();
    m_open.push_back(section);
  }
  void End() {
    Pass();
    m_open.pop_back();
  }
  const std::array<Total, e_count>& GetTotals() const noexcept { return m_totals; }

private:
  void Pass() {
    const auto now = std::chrono::steady_clock::now();
    if (!m_open.empty()) {
      Total& total = m_totals[m_open.back()];
      ++total.count;
      total.time += now - m_begin;
    }
    m_begin = now;
  }

  std::array<Total, e_count> m_totals;
  std::vector<Section> m_open;
  std::chrono::steady_clock::time_point m_begin;
};

class TimedSection {
public:
  TimedSection(SectionTimer& timer, SectionTimer::Section section) : m_timer(timer) { timer.Begin(section); }
  ~TimedSection() { m_timer.End(); }
  TimedSection(const TimedSection&) = delete;

private:
  SectionTimer& m_timer;
};

}  // namespace qox
