#include "editor/reflow/FrameChains.h"

#include <algorithm>
#include <map>

#include "editor/story/edit/ParagraphEdits.h"
#include "editor/story/marks/FrameMarks.h"

namespace qox::PDF::Editor {
namespace {

uint32_t GetFirstLine(const Story& story, const Frame& frame) { return story.paragraphs[frame.begin].begin; }
uint32_t GetEndLine(const Story& story, const Frame& frame) { return story.paragraphs[frame.end - 1].end; }

// What has no room there stays a part of its paragraph, as the name tells.
void DivideBetweenLines(Story& story, size_t number, uint32_t line) {
  Paragraph rest = story.paragraphs[number];
  rest.begin = line;
  story.paragraphs[number].end = line;
  story.paragraphs[number].goes_on = true;
  story.paragraphs.insert(story.paragraphs.begin() + static_cast<ptrdiff_t>(number) + 1, std::move(rest));
  for (Frame& frame : story.frames) {
    if (frame.begin > number) ++frame.begin;
    if (frame.end > number) ++frame.end;
  }
}

}  // namespace

FrameChains::FrameChains(const Story& story) : m_places(story.frames.size()) {
  std::map<uint32_t, size_t> numbers;
  for (size_t i = 0; i < story.frames.size(); ++i)
    if (story.frames[i].id != 0 && story.frames[i].mark) numbers.emplace(story.frames[i].id, i);
  for (size_t i = 0; i < story.frames.size(); ++i) {
    const Frame& frame = story.frames[i];
    if (!frame.mark) continue;
    const Rect box = GetFrameBox(story, frame);
    m_places[i].edges = {box.x1, box.x2};
    m_places[i].bottom = story.lines[GetEndLine(story, frame) - 1].y - frame.below;
    const auto next = numbers.find(ReadNextFrameId(**frame.mark));
    if (next == numbers.end() || next->second <= i || frame.growth) continue;
    const TextLine &own = story.lines[GetFirstLine(story, frame)],
                   &other = story.lines[GetFirstLine(story, story.frames[next->second])];
    if (own.along == other.along && own.runs_from_right == other.runs_from_right) m_places[i].next = next->second;
  }
}

bool FrameChains::MoveLines(Story& story) const {
  constexpr double kRounding = 0.02;
  bool has_moved = false;
  for (size_t i = 0; i < m_places.size(); ++i) {
    if (!HasNext(i) || !story.frames[i].is_overset) continue;
    const uint32_t end = GetEndLine(story, story.frames[i]);
    uint32_t line = GetFirstLine(story, story.frames[i]) + 1;  // the first one stays in any case
    while (line < end && story.lines[line].y > m_places[i].bottom - kRounding) ++line;
    if (line == end) continue;
    Move(story, i, line);
    has_moved = true;
  }
  return has_moved;
}

bool FrameChains::IsOverset(const Story& story) const {
  for (size_t i = 0; i < m_places.size(); ++i)
    if (HasNext(i) && story.frames[i].is_overset) return true;
  return false;
}

// All from the line on, which isn't the first one of its frame
void FrameChains::Move(Story& story, size_t number, uint32_t line) const {
  const size_t next = m_places[number].next;
  size_t first = FindParagraph(story, line);
  if (story.paragraphs[first].begin < line) DivideBetweenLines(story, first++, line);
  Frame &from = story.frames[number], &to = story.frames[next];
  from.is_overset = false;
  from.below = std::max(story.lines[line - 1].y - m_places[number].bottom, 0.);
  const uint32_t count = from.end - static_cast<uint32_t>(first), end = GetEndLine(story, from);
  for (auto i = static_cast<uint32_t>(first); i < from.end; ++i) Fit(story, number, next, i);

  const auto lines = story.lines.begin();
  std::rotate(lines + line, lines + end, lines + GetFirstLine(story, to));
  const auto paragraphs = story.paragraphs.begin();
  std::rotate(paragraphs + static_cast<ptrdiff_t>(first), paragraphs + from.end, paragraphs + to.begin);
  uint32_t begin = line;
  for (size_t i = first; i < to.begin; ++i) {
    Paragraph& paragraph = story.paragraphs[i];
    paragraph.end = begin + paragraph.end - paragraph.begin;
    paragraph.begin = std::exchange(begin, paragraph.end);
  }
  from.end -= count;
  for (size_t i = number + 1; i < next; ++i) {
    story.frames[i].begin -= count;
    story.frames[i].end -= count;
  }
  to.begin -= count;
  to.is_regrouped = true;

  const size_t last = to.begin + count - 1;
  const Paragraph &moved = story.paragraphs[last], &old = story.paragraphs[last + 1];
  story.lines[old.begin].drop = moved.spacing;
  if (!moved.name.empty() && moved.name == old.name) JoinParagraphs(story, last);
}

// Its lines begin and end as far from the edges as before, and stand where the text of the other frame begins.
void FrameChains::Fit(Story& story, size_t from, size_t to, uint32_t number) const {
  const double left = m_places[to].edges.begin - m_places[from].edges.begin,
               right = m_places[to].edges.end - m_places[from].edges.end;
  Paragraph& paragraph = story.paragraphs[number];
  const bool is_mirrored = story.lines[paragraph.begin].runs_from_right;
  paragraph.column.begin += is_mirrored ? -right : left;
  paragraph.column.end += is_mirrored ? -left : right;
  const double top = story.lines[GetFirstLine(story, story.frames[to])].y;
  for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
    TextLine& line = story.lines[i];
    line.begin += left;
    line.end += right;
    line.y = top;
    line.is_changed = line.is_moved = true;
    for (Letter& letter : line.letters)
      if (letter.IsTab()) letter.origin.x += left;
  }
}

}  // namespace qox::PDF::Editor
