#include "editor/recognition/Tabs.h"

#include <algorithm>

#include "editor/recognition/ColumnEdges.h"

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

// What an earlier edit has made narrower has a mark in the content.
bool MarkTabs(TextLine& line, const MarkReader& marks) {
  bool has_any = false;
  for (size_t i = 1; i + 1 < line.letters.size(); ++i) {
    Letter &letter = line.letters[i], &next = line.letters[i + 1];
    if (!letter.IsBlank() || next.IsBlank()) continue;
    if (letter.advance <= kTabWidth * line.size && !marks.IsBehindTab(next.position)) continue;
    letter.gap = Gap::tab;
    letter.origin.x = next.x;
    has_any = true;
  }
  return has_any;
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
