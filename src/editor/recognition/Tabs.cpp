#include "editor/recognition/Tabs.h"

#include <algorithm>
#include <limits>

#include "editor/recognition/ColumnEdges.h"
#include "editor/recognition/ListMarks.h"

namespace qox::PDF::Editor {
namespace {

constexpr double kTabWidth = 1.5;  // of the size: a wider gap is no blank

// The text between tabs
struct Segment {
  Letter* tab;  // in front of it; null for the first one
  std::span<const Letter> letters;
  Stretch place;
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

// What an earlier edit has made narrower has a mark in the content.
bool MarkTabs(TextLine& line, const MarkReader& marks) {
  std::vector<size_t> tabs;
  for (size_t i = 1; i + 1 < line.letters.size(); ++i) {
    const Letter &letter = line.letters[i], &next = line.letters[i + 1];
    if (letter.IsBlank() && !next.IsBlank() &&
        (letter.advance > kTabWidth * line.size || marks.IsBehindTab(next.position)))
      tabs.push_back(i);
  }
  if (tabs.empty() || IsJustified(line)) return false;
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
  ColumnEdges edges;
  for (TextLine& line : story.lines)
    ForEachSegment(line, [&edges](const Segment& segment) { edges.Add(segment.place); });
  for (TextLine& line : story.lines) {
    if (line.runs_from_right) continue;
    ForEachSegment(line, [&edges](const Segment& segment) {
      if (!segment.tab || !edges.EndsWithOthers(segment.place, IsNumber(segment.letters))) return;
      segment.tab->gap = Gap::right_tab;
      segment.tab->origin.x = segment.place.end;
    });
  }
}

}  // namespace qox::PDF::Editor
