#include "editor/recognition/CentredColumns.h"

#include <algorithm>
#include <cmath>

#include "editor/recognition/ColumnEdges.h"

namespace qox::PDF::Editor {
namespace {

struct Member {
  Frame* frame;
  Rect box;  // along its lines
  size_t column = 0;
  bool has_next = false;
};

class ColumnCentrer {
public:
  explicit ColumnCentrer(Story& story) : m_story(story) {
    for (Frame& frame : story.frames) {
      const TextLine& first = GetLine(frame, 0);
      if (frame.id != 0 || first.runs_from_right) continue;  // marks say how old ones are set
      Rect box{first.begin, first.y, first.end, first.y + first.size};
      for (uint32_t i = 0; i < CountLines(frame); ++i) {
        const TextLine& line = GetLine(frame, i);
        box = Unite(box, {line.begin, line.y, line.end, line.y + line.size});
      }
      m_members.push_back({&frame, box});
    }
    std::ranges::stable_sort(m_members, std::ranges::greater(), [](const Member& member) { return member.box.y2; });
  }

  void Find() {
    for (size_t i = 0; i < m_members.size(); ++i) m_members[i].column = i;
    for (size_t i = 0; i < m_members.size(); ++i) FindNext(i);
    for (size_t i = 0; i < m_members.size(); ++i)
      if (m_members[i].column == i && m_members[i].has_next) Centre(i);
  }

private:
  uint32_t CountLines(const Frame& frame) const {
    return m_story.paragraphs[frame.end - 1].end - m_story.paragraphs[frame.begin].begin;
  }
  const TextLine& GetLine(const Frame& frame, uint32_t number) const {
    return m_story.lines[m_story.paragraphs[frame.begin].begin + number];
  }

  bool MayBeCentred(const Frame& frame) const {
    // Numbers stand below each other by their ends or their points.
    if (CountLines(frame) == 1) return !GetLine(frame, 0).HasTab() && !IsNumber(GetLine(frame, 0).letters);
    return std::all_of(m_story.paragraphs.begin() + frame.begin, m_story.paragraphs.begin() + frame.end,
                       [](const Paragraph& paragraph) { return paragraph.alignment == Alignment::centre; });
  }

  // The nearest text below that is centred on this one. Others in between that begin where it does, and end elsewhere,
  // say that all of it is set to the left.
  void FindNext(size_t number) {
    constexpr double kOff = 1, kShare = 0.01, kSameEdge = 0.1;
    constexpr size_t kMostBelow = 100;
    Member& above = m_members[number];
    if (!MayBeCentred(*above.frame)) return;
    const size_t end = std::min(m_members.size(), number + kMostBelow);
    for (size_t i = number + 1; i < end; ++i) {
      Member& below = m_members[i];
      const Rect &a = above.box, &b = below.box;
      if (GetLine(*above.frame, 0).along != GetLine(*below.frame, 0).along || b.y2 > a.y1 || b.x1 >= a.x2 ||
          a.x1 >= b.x2)
        continue;
      const double off = std::abs(a.x1 + a.x2 - b.x1 - b.x2), width = std::max(a.x2 - a.x1, b.x2 - b.x1);
      if (off > kOff && off > kShare * width) {
        if (std::abs(a.x1 - b.x1) < kSameEdge) return;
        continue;
      }
      if (!MayBeCentred(*below.frame) || below.column != i) continue;
      below.column = above.column;
      above.has_next = true;
      return;
    }
  }

  // Texts of one length may also be set to the left: others of the column have to tell.
  void Centre(size_t column) {
    constexpr double kDifference = 0.5;  // of the size
    Stretch widest = {m_members[column].box.x1, m_members[column].box.x2}, narrowest = widest;
    for (const Member& member : m_members) {
      if (member.column != column) continue;
      widest = {std::min(widest.begin, member.box.x1), std::max(widest.end, member.box.x2)};
      narrowest = {std::max(narrowest.begin, member.box.x1), std::min(narrowest.end, member.box.x2)};
    }
    const double size = GetLine(*m_members[column].frame, 0).size;
    if (narrowest.begin - widest.begin < kDifference * size) return;
    for (const Member& member : m_members) {
      if (member.column != column || CountLines(*member.frame) > 1) continue;
      Paragraph& paragraph = m_story.paragraphs[member.frame->begin];
      if (paragraph.alignment == Alignment::centre) continue;  // on its page, where it may be wider
      paragraph.alignment = Alignment::centre;
      paragraph.column = widest;
    }
  }

  Story& m_story;
  std::vector<Member> m_members;  // from the top
};

}  // namespace

void FindCentredColumns(Story& story) {
  constexpr size_t kMostFrames = 5000;
  if (story.frames.size() > 1 && story.frames.size() <= kMostFrames) ColumnCentrer(story).Find();
}

}  // namespace qox::PDF::Editor
