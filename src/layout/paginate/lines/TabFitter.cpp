/*
 * Works out the widths of a line's tabs while its text is being measured. Begin clears the state
 * for a new line, and text added after that widens the content behind the last tab. The gap of
 * that tab is computed afresh from the content whenever it is asked for, so behind a stop that
 * isn't a left one it shrinks as text comes in. It becomes final when the next tab opens or
 * TakeTabs hands the list over.
 */
#include "layout/paginate/lines/TabFitter.h"

#include <algorithm>
#include <utility>

namespace qox::Layout {

void TabFitter::Begin(Fine line_start) {
  m_tabs.clear();
  m_start = m_target = m_line_start = line_start;
  m_next_stop = 0;
  m_stop = nullptr;
  m_is_open = false;
  m_content = m_text_end = {};
}

Fine TabFitter::GetPlace(const TabStop& stop) const {
  return ToFine(stop.position) + Fine(static_cast<int32_t>(int64_t{m_room.value} * stop.percent / 100));
}

bool TabFitter::HasPassedStop(uint32_t tab) const {
  if (m_next_stop >= m_format.tabs.size()) return false;
  const TabStop& next = m_format.tabs[m_next_stop];
  return next.percent && next.tab <= tab && m_room != Fine() && GetPlace(next) < GetEnd();
}

const TabStop* TabFitter::FindStop(uint32_t tab, Fine pen) const {
  const auto stop =
      std::ranges::find_if(m_format.tabs, [&](const TabStop& one) { return one.tab > tab || GetPlace(one) > pen; });
  return stop == m_format.tabs.end() ? nullptr : &*stop;
}

bool TabFitter::LacksStop(uint32_t tab, Fine line_end) const {
  const Fine pen = GetEnd();
  const TabStop* stop = FindStop(tab, pen);
  const bool is_usual = (!stop || stop->tab > tab) && pen >= ToFine(m_format.start_indent);
  return is_usual && GetUsualStop(pen) > line_end && m_line_start + m_tab_width <= line_end;
}

// How far the place that belongs at a decimal stop is from where the content begins
Fine TabFitter::GetPoint(Fine content) const {
  // Without a point the whole content stands in front of it. In turned content the rest counts: 50
  // wide with 30 before the point gives 20.
  const Fine before = m_before_point.value_or(content);
  return m_is_turned ? content - before : before;
}

Fine TabFitter::GetGap(Fine content) const {
  const TabAlignment alignment = m_stop ? m_stop->alignment : TabAlignment::start;
  // With a room of 100 and content 30 wide, the gap is 70 at an end stop and 85 at a centred one,
  // if the text may go that far. It stops at 0, so the content doesn't move back over the start of
  // the tab.
  const Fine room = m_target - m_start;
  switch (alignment) {
    case TabAlignment::end:
      return std::max(Fine(), room - content);
    case TabAlignment::center:
      return std::max(Fine(), std::min(room - content / 2, m_text_end - m_start - content));
    case TabAlignment::decimal:
      return std::max(Fine(), std::min(room - GetPoint(content), m_text_end - m_start - content));
    default:
      return room;
  }
}

void TabFitter::Open() {
  // Taken first, as it depends on the old start, stop and content.
  const Fine pen = GetEnd();
  Close();
  m_start = pen;
  m_content = {};
  m_before_point.reset();
  m_has_digits = m_is_turned = false;
  m_is_open = true;
}

void TabFitter::AddTabTo(Fine target) {
  Open();
  m_stop = nullptr;
  m_target = std::max(target, m_start);
}

void TabFitter::AddTab(uint32_t number, Fine line_end, Fine margin, Fine last_stop) {
  Open();
  const Fine pen = m_start;
  const TabStop* stop = FindStop(number, pen);
  const bool is_for_later = stop && stop->tab > number;
  // Without a stop this is one more than the number of stops, which HasPassedStop takes for none
  // left.
  m_next_stop = (stop ? stop - m_format.tabs.data() : m_format.tabs.size()) + !is_for_later;
  m_stop = is_for_later ? nullptr : stop;
  m_target = m_stop ? GetPlace(*m_stop) : GetUsualStop(pen);
  m_text_end = line_end;
  if (m_stop && m_stop->alignment != TabAlignment::start) {
    m_target = std::min(m_target, last_stop);
    m_text_end = std::max(line_end, m_target);
  } else if (m_stop && m_target > line_end && m_target < margin) {
    m_text_end = margin;
  }
  // In front of a hanging indent, its end is a stop, and only those that somebody set come before it.
  const Fine indent = ToFine(m_format.start_indent);
  if (pen < indent && (!m_stop || m_target > indent)) {
    m_target = indent;
    m_stop = nullptr;
  }
}

void TabFitter::Close() {
  // Text in front of the first tab has none open, and a second call adds nothing.
  if (m_is_open) m_tabs.push_back({GetGap(m_content), m_stop});
  m_is_open = false;
}

std::vector<TabFitter::Tab> TabFitter::TakeTabs() {
  Close();
  return std::move(m_tabs);
}

}  // namespace qox::Layout
