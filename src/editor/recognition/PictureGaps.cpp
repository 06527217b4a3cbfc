/*
 * Works out which part of a column a line may use when pictures or other texts stand beside it.
 * The constructors gather what is in the way, and Add turns it into boxes, widened by the distance
 * that the present lines keep. GetFree cuts these boxes out of a column, and Widen undoes such a
 * cut for a place on a line. Without boxes, both give back what they were given.
 */
#include "editor/recognition/PictureGaps.h"

#include <algorithm>

#include "editor/recognition/Paragraphs.h"

namespace qox::PDF::Editor {
namespace {

// Along the lines
Rect GetBox(std::span<const TextLine> lines) {
  constexpr double kBelow = 0.2, kAbove = 0.8;  // of the size
  // Starts as a flat box on the first baseline, so there must be at least one line.
  Rect box{lines[0].begin, lines[0].y, lines[0].end, lines[0].y};
  for (const TextLine& line : lines)
    box = Unite(box, {line.begin, line.y - kBelow * line.size, line.end, line.y + kAbove * line.size});
  return box;
}

std::vector<const TextLine*> ListLines(std::span<const TextLine> lines, Point along) {
  std::vector<const TextLine*> list;
  for (const TextLine& line : lines)
    if (line.along == along) list.push_back(&line);
  return list;
}

}  // namespace

PictureGaps::PictureGaps(const Story& story, Point along) : m_along(along) {
  constexpr size_t kMostPictures = 100, kMostLines = 5000;  // each looks at all lines
  if (!story.rules.runs_around || story.pictures.empty() || story.pictures.size() > kMostPictures ||
      story.lines.size() > kMostLines)
    return;
  const std::vector<const TextLine*> lines = ListLines(story.lines, along);
  for (const Rect& picture : story.pictures) Add(lines, ToFrame(picture, along), false);
}

// Pictures are measured against all lines of the direction, other texts only against the lines of
// this frame.
PictureGaps::PictureGaps(const Story& story, const Frame& frame)
    : PictureGaps(story, story.lines[story.paragraphs[frame.begin].begin].along) {
  constexpr size_t kMostLines = 5000, kMostTexts = 100;
  constexpr double kLeastWidth = 20;  // of what stands in the column
  if (!story.rules.runs_around || story.lines.size() > kMostLines) return;
  const auto get_lines = [&story](const Frame& one) {
    const uint32_t begin = story.paragraphs[one.begin].begin;
    return std::span(story.lines).subspan(begin, story.paragraphs[one.end - 1].end - begin);
  };
  const std::span<const TextLine> lines = get_lines(frame);
  const std::vector<const TextLine*> own_lines = ListLines(lines, m_along);
  const Rect own = GetBox(lines);
  size_t count = 0;
  for (const Frame& other : story.frames) {
    const std::span<const TextLine> text = get_lines(other);
    if (&other == &frame || text[0].along != m_along) continue;
    const Rect box = GetBox(text);
    if (box.y1 >= own.y2 || box.y2 <= own.y1 || std::min(box.x2, own.x2) - std::max(box.x1, own.x1) < kLeastWidth)
      continue;
    if (++count <= kMostTexts) Add(own_lines, box, true);
  }
}

void PictureGaps::Add(const std::vector<const TextLine*>& lines, Rect box, bool is_text) {
  // Small pictures stand in the text, as signs do. What is far away from one doesn't run around it.
  const double smallest = is_text ? 0 : 1.5, far = is_text ? 10 : 3;  // sizes of the text
  constexpr double kTouching = 1, kUsual = 0.5;                       // but for the first: sizes of the text
  double left = far, right = far;                                     // the least distances, in sizes
  double size = 0;
  for (const TextLine* const one : lines) {
    const TextLine& line = *one;
    if (!(line.size > 0)) continue;  // new text may still wait in the first one
    if (line.y - kBelow * line.size >= box.y2 || line.y + kAbove * line.size <= box.y1) continue;
    // A line that runs across the box by more than a unit shows that text doesn't avoid it, so the
    // whole box is dropped.
    if (line.begin < box.x2 - kTouching && line.end > box.x1 + kTouching) return;
    const double before = (box.x1 - line.end) / line.size, behind = (line.begin - box.x2) / line.size;
    // The nearest line sets the distance. One that reaches slightly into the box counts as
    // touching it, with 0.
    if (before < left && before > -1) left = std::max(before, 0.);
    if (behind < right && behind > -1) right = std::max(behind, 0.);
    size = std::max(size, line.size);
  }
  if (size == 0 || std::min(box.x2 - box.x1, box.y2 - box.y1) < smallest * size) return;
  box.x1 -= (left < far ? left : kUsual) * size;
  box.x2 += (right < far ? right : kUsual) * size;
  // Above and below, too, up to the next line that goes across
  constexpr double kApart = 0.5;
  double top = box.y2 + kApart * size, bottom = box.y1 - kApart * size;
  // Looks along the widened box. A line above whose lower edge is less than half a size away
  // brings the top down to that edge, so that the line itself stays outside.
  for (const TextLine* const one : lines) {
    const TextLine& line = *one;
    if (line.begin >= box.x2 || line.end <= box.x1) continue;
    if (const double end = line.y - kBelow * line.size; end >= box.y2) top = std::min(top, end);
    if (const double end = line.y + kAbove * line.size; end <= box.y1) bottom = std::max(bottom, end);
  }
  m_pictures.emplace_back(box.x1, bottom, box.x2, top);
}

Stretch PictureGaps::GetFree(const TextLine& line, double y, const Stretch& column) const {
  constexpr double kLeast = 5;  // what is narrower is no room for text
  Stretch free = column;
  for (const Rect& picture : m_pictures) {
    if (y - kBelow * line.size >= picture.y2 || y + kAbove * line.size <= picture.y1) continue;
    // For lines from the right, places are negated, and the ends swap so that begin stays the
    // smaller one.
    const Stretch taken = line.runs_from_right ? Stretch{-picture.x2, -picture.x1} : Stretch{picture.x1, picture.x2};
    if (taken.end <= free.begin || taken.begin >= free.end) continue;
    if (taken.begin <= free.begin && taken.end >= free.end) continue;  // nothing would be left
    // Keeps the wider side: in a column from 0 to 200, a box from 120 to 180 leaves 120 before it
    // and 20 behind it, so the line ends at 120. The next box is cut from what is left.
    if (taken.begin - free.begin > free.end - taken.end)
      free.end = taken.begin;
    else
      free.begin = taken.end;
  }
  return free.end - free.begin < kLeast ? column : free;
}

Stretch PictureGaps::Widen(const TextLine& line, Stretch place, const Stretch& column) const {
  const Stretch free = GetFree(line, line.y, column);
  // With a column from 0 to 200 of which 0 to 120 is free, a place from 0 to 115 becomes 0 to 195.
  return {place.begin - (free.begin - column.begin), place.end + (column.end - free.end)};
}

}  // namespace qox::PDF::Editor
