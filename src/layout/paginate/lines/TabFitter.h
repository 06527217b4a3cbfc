// How wide the tabs of a line are. That of a tab whose stop is no left one depends on the text behind it, up to the
// next tab or the end of the line.
#pragma once

#include <optional>
#include <vector>

#include "layout/styles/ResolvedFormat.h"
#include "layout/values/Fine.h"

namespace qox::Layout {

// Places are counted from the start of the paragraph, without its indents.
class TabFitter {
public:
  TabFitter(const ResolvedParagraph& format, Fine tab_width) : m_format(format), m_tab_width(tab_width) {}

  void SetRoom(Fine room) { m_room = room; }  // between the margins; 0: endless
  void Begin(Fine line_start);
  // Where the next letter stands, or what follows it when it is this wide.
  Fine GetEnd(Fine width = {}) const { return m_start + GetGap(m_content + width) + m_content + width; }

  void AddText(Fine width) { m_content += width; }
  // Stops that hang on the margins are never skipped: behind one, the next tab begins a new line.
  bool HasPassedStop(uint32_t tab) const;
  // Only the stops that every paragraph has are left, and the next one lies beyond the end of the line.
  bool LacksStop(uint32_t tab, Fine line_end) const;
  bool WaitsForPoint() const { return m_stop && m_stop->alignment == TabAlignment::decimal && !m_before_point; }
  void AddPoint() { m_before_point = m_content; }
  bool HasDigits() const { return m_has_digits; }
  void AddDigit(bool is_turned) {  // against the line
    m_has_digits = true;
    m_is_turned = is_turned;
  }
  // Stops may lie beyond the end of the line, up to the last place given. Text may go as far as theirs, and behind a
  // left one up to the margin. The number of the tab in its paragraph tells which stops are there for it.
  void AddTab(uint32_t number, Fine line_end, Fine margin, Fine last_stop);
  // That leads here, whatever stops there are
  void AddTabTo(Fine target);
  Fine GetTextEnd(Fine line_end) const { return std::max(line_end, m_text_end); }

  struct Tab {
    Fine width;
    const TabStop* stop;  // null for one of the stops that every paragraph has
  };
  std::vector<Tab> TakeTabs();

private:
  Fine GetPlace(const TabStop& stop) const;
  const TabStop* FindStop(uint32_t tab, Fine pen) const;  // null: a usual one is next
  Fine GetUsualStop(Fine pen) const { return pen - pen % m_tab_width + (pen < Fine() ? Fine() : m_tab_width); }
  void Open();
  Fine GetGap(Fine content) const;
  Fine GetPoint(Fine content) const;
  void Close();

  const ResolvedParagraph& m_format;
  Fine m_tab_width;
  Fine m_room;
  Fine m_line_start;
  size_t m_next_stop = 0;  // behind the last one that has a tab in the line
  std::vector<Tab> m_tabs;

  // The last tab
  Fine m_start;  // or that of the line
  Fine m_target;
  Fine m_text_end;
  const TabStop* m_stop = nullptr;
  bool m_is_open = false;
  Fine m_content;                      // the width of what stands behind it
  std::optional<Fine> m_before_point;  // of that, what stands in front of the decimal point
  bool m_has_digits = false, m_is_turned = false;
};

}  // namespace qox::Layout
