// How wide the tabs of a line are. That of a tab whose stop is no left one depends on the text behind it, up to the
// next tab or the end of the line.
#pragma once

#include <algorithm>
#include <vector>

#include "layout/styles/ResolvedFormat.h"

namespace qox::Layout {

constexpr Unit kWidestLine = 1 << 24;  // what is wider couldn't be counted in 1/16 units
constexpr int32_t ToPixels(Unit place) { return std::clamp(place, -kWidestLine, kWidestLine) * 16; }

// All places and widths are in 1/16 unit. Places are counted from the start of the paragraph, without its indents.
class TabFitter {
public:
  TabFitter(const ResolvedParagraph& format, int32_t tab_width) : m_format(format), m_tab_width(tab_width) {}

  void SetRoom(int32_t room) { m_room = room; }  // between the margins; 0: endless
  void Begin(int32_t line_start);
  // Where the next letter stands, or what follows it when it is this wide.
  int32_t GetEnd(int32_t width = 0) const { return m_start + GetGap(m_content + width) + m_content + width; }

  void AddText(int32_t width) { m_content += width; }
  // Stops that hang on the margins are never skipped: behind one, the next tab begins a new line.
  bool HasPassedStop(uint32_t tab) const;
  bool WaitsForPoint() const { return m_stop && m_stop->alignment == TabAlignment::decimal && m_before_point < 0; }
  void AddPoint() { m_before_point = m_content; }
  bool HasDigits() const { return m_has_digits; }
  void AddDigit(bool is_turned) {  // against the line
    m_has_digits = true;
    m_is_turned = is_turned;
  }
  // Stops may lie beyond the end of the line, up to the last place given. Text may go as far as theirs, and behind a
  // left one up to the margin. The number of the tab in its paragraph tells which stops are there for it.
  void AddTab(uint32_t number, int32_t line_end, int32_t margin, int32_t last_stop);
  // That leads here, whatever stops there are
  void AddTabTo(int32_t target);
  int32_t GetTextEnd(int32_t line_end) const { return std::max(line_end, m_text_end); }

  struct Tab {
    int32_t width;
    const TabStop* stop;  // null for one of the stops that every paragraph has
  };
  std::vector<Tab> TakeTabs();

private:
  int32_t GetPlace(const TabStop& stop) const;
  void Open();
  int32_t GetGap(int32_t content) const;
  int32_t GetPoint(int32_t content) const;
  void Close();

  const ResolvedParagraph& m_format;
  int32_t m_tab_width;
  int32_t m_room = 0;
  size_t m_next_stop = 0;  // behind the last one that has a tab in the line
  std::vector<Tab> m_tabs;

  // The last tab
  int32_t m_start = 0;  // or that of the line
  int32_t m_target = 0;
  int32_t m_text_end = 0;
  const TabStop* m_stop = nullptr;
  bool m_is_open = false;
  int32_t m_content = 0;        // the width of what stands behind it
  int32_t m_before_point = -1;  // of that, what stands in front of the decimal point
  bool m_has_digits = false, m_is_turned = false;
};

}  // namespace qox::Layout
