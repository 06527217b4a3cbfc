#include "editor/recognition/Tabs.h"

#include <algorithm>
#include <limits>
#include <optional>

#include "base/text/Unicode.h"
#include "editor/recognition/ColumnEdges.h"
#include "editor/recognition/ListMarks.h"
#include "editor/recognition/Paragraphs.h"

namespace qox::PDF::Editor {
namespace {

constexpr double kTabWidth = 1.5;  // of the size: a wider gap is no blank

// The text between tabs
struct Segment {
  Letter* tab;  // in front of it; null for the first one
  std::span<const Letter> letters;
  Stretch place;

  Stretch UpToStop(Gap gap) const {  // if the tab were of this kind
    return {place.begin, place.begin + GetShareBeforeStop(gap, letters) * (place.end - place.begin)};
  }
};

// Tells by other texts of the page what stands at the stop of a tab.
class TabColumns {
public:
  void Add(const Segment& segment) {
    m_ends.Add(segment.place);
    if (!segment.tab) return;
    m_centres.Add(segment.UpToStop(Gap::centre_tab));
    if (IsNumber(segment.letters)) m_decimals.Add(segment.UpToStop(Gap::decimal_tab));
  }

  Gap FindGap(const Segment& segment) const {
    const bool is_number = IsNumber(segment.letters);
    const Stretch whole = segment.UpToStop(Gap::decimal_tab);
    if (is_number && m_decimals.EndsWithOthers(whole, false) &&
        m_decimals.CountEnds(whole.end) > m_ends.CountEnds(segment.place.end))
      return Gap::decimal_tab;
    if (m_ends.EndsWithOthers(segment.place, is_number)) return Gap::right_tab;
    return m_centres.EndsWithOthers(segment.UpToStop(Gap::centre_tab), false) ? Gap::centre_tab : Gap::tab;
  }

private:
  ColumnEdges m_ends, m_centres, m_decimals;  // the last two as if texts ended there
};

template <class Use>
void ForEachSegment(TextLine& line, Use use) {
  Letter* tab = nullptr;
  for (size_t begin = 0; begin < line.letters.size();) {
    size_t end = begin;
    while (end < line.letters.size() && !line.letters[end].IsTab()) ++end;
    const double right = end < line.letters.size() ? line.letters[end].x : line.end;
    if (end > begin) use(Segment{tab, {&line.letters[begin], end - begin}, {line.letters[begin].x, right}});
    tab = end < line.letters.size() ? &line.letters[end] : nullptr;
    begin = end + 1;
  }
}

// Justified lines of few words have wide blanks, too: all of them are alike, but for that behind the mark of an item.
bool IsJustified(const TextLine& line) {
  double least = std::numeric_limits<double>::infinity(), most = 0;
  uint32_t count = 0;
  bool is_first = true;
  for (const Letter& letter : line.letters) {
    if (!letter.IsBlank() || (std::exchange(is_first, false) && IsListItem(line))) continue;
    least = std::min(least, letter.advance);
    most = std::max(most, letter.advance);
    ++count;
  }
  constexpr double kAlike = 0.15;
  return count > 1 && most - least < kAlike * most;
}

bool IsBetweenSentences(const TextLine& line, size_t gap) {
  constexpr std::u32string_view kEnds = U".!?";
  const char32_t next = line.letters[gap + 1].unit;
  return kEnds.find(line.letters[gap - 1].unit) != kEnds.npos && Uni::LowerCase(next) != next;
}

// Some writers put several blanks between sentences, which become wide in justified lines. From this width on, such a
// gap is a tab.
double GetLeastTabBetweenSentences(const TextLine& line) {
  constexpr int kFewest = 4, kMost = 5;  // blanks: those of the line, and those in a gap
  return std::ranges::count_if(line.letters, &Letter::IsBlank) < kFewest ? 0 : kMost * GetUsualBlank(line);
}

// What an earlier edit has made narrower has a mark in the content.
bool MarkTabs(TextLine& line, const MarkReader& marks) {
  std::vector<size_t> tabs;
  bool is_known = false;
  std::optional<double> least_between_sentences;  // measured once there is such a gap
  const auto is_tab = [&](size_t i) {
    if (line.letters[i].advance <= kTabWidth * line.size) return false;
    if (!IsBetweenSentences(line, i)) return true;
    if (!least_between_sentences) least_between_sentences = GetLeastTabBetweenSentences(line);
    return line.letters[i].advance >= *least_between_sentences;
  };
  for (size_t i = 1; i + 1 < line.letters.size(); ++i) {
    const Letter &letter = line.letters[i], &next = line.letters[i + 1];
    if (!letter.IsBlank() || next.IsBlank()) continue;
    const bool has_mark = marks.IsBehindTab(next.position);
    if (has_mark || is_tab(i)) tabs.push_back(i);
    is_known |= has_mark;
  }
  if (tabs.empty() || (!is_known && IsJustified(line))) return false;
  for (const size_t i : tabs) {
    line.letters[i].gap = Gap::tab;
    line.letters[i].origin.x = line.letters[i + 1].x;
  }
  return true;
}

}  // namespace

void FindTabs(Story& story, const MarkReader& marks) {
  bool has_any = false;
  for (TextLine& line : story.lines) has_any |= MarkTabs(line, marks);
  if (!has_any) return;
  TabColumns columns;
  for (TextLine& line : story.lines) ForEachSegment(line, [&](const Segment& segment) { columns.Add(segment); });
  for (TextLine& line : story.lines) {
    if (line.runs_from_right) continue;
    ForEachSegment(line, [&columns](const Segment& segment) {
      const Gap gap = segment.tab ? columns.FindGap(segment) : Gap::tab;
      if (gap == Gap::tab) return;
      segment.tab->gap = gap;
      segment.tab->origin.x = segment.UpToStop(gap).end;
    });
  }
}

}  // namespace qox::PDF::Editor
