/*
 * Regroups and realigns the lines of a story without setting them: what has changed is flagged for
 * a later step. Lines, paragraphs and frames are flat lists, where a paragraph is a range of line
 * numbers and a frame a range of paragraph numbers. Inserting or removing in one list therefore
 * means shifting the ranges that count in it, which ShiftGroups does. Columns are in the direction
 * of reading, so for lines that run from the right their edges are negated and swapped on the way
 * into a line.
 */
#include "editor/story/edit/ParagraphEdits.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace qox::PDF::Editor {
namespace {

// All that follow the first one
template <class Group>
void ShiftGroups(std::vector<Group>& groups, uint32_t first, int by) {
  // The group that holds first grows or shrinks, and later ones move: with first = 1 and by = 1,
  // [0, 2) and [2, 5) become [0, 3) and [3, 6). A negative by works through the wrap-around of
  // unsigned addition.
  for (Group& group : groups) {
    if (group.begin > first) group.begin += static_cast<uint32_t>(by);
    if (group.end > first) group.end += static_cast<uint32_t>(by);
  }
}

bool IsEmpty(const Story& story, const Paragraph& paragraph) {
  return std::all_of(story.lines.begin() + paragraph.begin, story.lines.begin() + paragraph.end,
                     [](const TextLine& line) { return std::ranges::all_of(line.letters, &Letter::IsBlank); });
}

// Single lines don't tell where their column ends: the frame does.
Stretch FindColumn(const Story& story, const Paragraph& paragraph, const Frame& frame) {
  Stretch column = paragraph.column;
  if (paragraph.end - paragraph.begin > 1) return column;
  for (uint32_t i = frame.begin; i < frame.end; ++i) {
    column.begin = std::min(column.begin, story.paragraphs[i].column.begin);
    column.end = std::max(column.end, story.paragraphs[i].column.end);
  }
  return column;
}

bool BeginsAtEdge(Alignment alignment) { return alignment == Alignment::left || alignment == Alignment::full; }

}  // namespace

size_t FindParagraph(const Story& story, uint32_t line) {
  const auto next = std::ranges::upper_bound(story.paragraphs, line, {}, &Paragraph::begin);
  return static_cast<size_t>(next - story.paragraphs.begin()) - 1;
}

size_t FindFrameOf(const Story& story, size_t paragraph) {
  const auto next = std::ranges::upper_bound(story.frames, static_cast<uint32_t>(paragraph), {}, &Frame::begin);
  return static_cast<size_t>(next - story.frames.begin()) - 1;
}

void DivideParagraph(Story& story, uint32_t number, size_t letter, uint32_t empty) {
  const size_t divided = FindParagraph(story, number);
  TextLine rest = story.lines[number];
  TextLine& line = story.lines[number];
  // Kept for both halves, as either of them may be left without letters that tell how its text
  // looks.
  if (const auto known = std::ranges::find(line.letters, false, &Letter::IsBlank); known != line.letters.end())
    story.paragraphs[divided].look = *known;
  const auto place = static_cast<ptrdiff_t>(letter);
  // Letters are stored from left to right, so where reading goes the other way, the rest is on the
  // left: of 5 letters divided at 2, it gets the first 2, otherwise the last 3.
  if (line.runs_from_right) {
    rest.letters.erase(rest.letters.begin() + place, rest.letters.end());
    line.letters.erase(line.letters.begin(), line.letters.begin() + place);
  } else {
    rest.letters.erase(rest.letters.begin(), rest.letters.begin() + place);
    line.letters.erase(line.letters.begin() + place, line.letters.end());
  }
  // The rest was copied before this and keeps the hyphen, as the end of the line is now there.
  line.hyphen.reset();
  const TextLine& first = story.lines[story.paragraphs[divided].begin];
  rest.begin = first.begin;
  rest.end = first.end;
  rest.drop = story.paragraphs[divided].spacing;
  line.is_changed = line.is_moved = rest.is_changed = rest.is_moved = true;
  std::vector<TextLine> lines(1, std::move(rest));
  if (empty > 0) {
    TextLine nothing = lines[0];
    nothing.letters.clear();
    lines.insert(lines.begin(), empty, nothing);
  }
  story.lines.insert(story.lines.begin() + number + 1, std::make_move_iterator(lines.begin()),
                     std::make_move_iterator(lines.end()));

  Paragraph next = story.paragraphs[divided];
  const uint32_t count = empty + 1;
  ShiftGroups(story.paragraphs, number, static_cast<int>(count));
  story.paragraphs[divided].end = number + 1;
  story.paragraphs[divided].goes_on = false;
  // MakeMarks then finds a name for each. With the old one, SaveParagraphs would take them for
  // parts of the same paragraph.
  next.name.clear();
  std::vector<Paragraph> paragraphs(count, next);
  for (uint32_t i = 0; i < count; ++i) {
    paragraphs[i].begin = number + 1 + i;
    paragraphs[i].end = i < empty ? number + 2 + i : next.end + count;
    if (i < empty) paragraphs[i].goes_on = false;
  }
  story.paragraphs.insert(story.paragraphs.begin() + static_cast<ptrdiff_t>(divided) + 1, paragraphs.begin(),
                          paragraphs.end());
  ShiftGroups(story.frames, static_cast<uint32_t>(divided), static_cast<int>(count));
  story.frames[FindFrameOf(story, divided)].is_regrouped = true;
  story.is_changed = true;
}

void JoinParagraphs(Story& story, size_t number) {
  Paragraph &first = story.paragraphs[number], &next = story.paragraphs[number + 1];
  TextLine& line = story.lines[next.begin];
  line.drop = first.spacing;
  line.is_changed = story.lines[next.begin - 1].is_changed = true;
  // Read before next is moved from and put back afterwards: the joined paragraph spans both, and
  // goes on where the second one did.
  const uint32_t begin = first.begin, end = next.end;
  const bool goes_on = next.goes_on;
  // Blanks alone give no reason to keep the first one's settings, so those of the second take
  // over.
  if (IsEmpty(story, first)) first = std::move(next);
  first.begin = begin;
  first.end = end;
  first.goes_on = goes_on;
  story.paragraphs.erase(story.paragraphs.begin() + static_cast<ptrdiff_t>(number) + 1);
  ShiftGroups(story.frames, static_cast<uint32_t>(number), -1);
  story.frames[FindFrameOf(story, number)].is_regrouped = true;
  story.is_changed = true;
}

void SetAlignment(Story& story, size_t number, char code) {
  constexpr std::string_view kCodes = "LCRF";  // as Alignment has them
  const size_t place = kCodes.find(code);
  if (code == 0) return;
  // 'A', 'f' and unknown codes are not in kCodes and mean full; the flags below tell the first two
  // apart.
  SetAlignment(story, number, place == kCodes.npos ? Alignment::full : static_cast<Alignment>(place));
  Paragraph& paragraph = story.paragraphs[number];
  const bool goes_on = code == 'A', ends_at_far = code == 'f';
  if (paragraph.goes_on == goes_on && paragraph.ends_at_far == ends_at_far) return;
  paragraph.goes_on = goes_on;
  paragraph.ends_at_far = ends_at_far;
  TextLine& last = story.lines[paragraph.end - 1];
  (last.runs_from_right ? last.begin : last.end) = last.runs_from_right ? -paragraph.column.end : paragraph.column.end;
  last.is_changed = story.is_changed = true;
}

void SetAlignment(Story& story, size_t number, Alignment alignment) {
  Paragraph& paragraph = story.paragraphs[number];
  const Alignment old = std::exchange(paragraph.alignment, alignment);
  if (old == alignment) return;
  paragraph.column = FindColumn(story, paragraph, story.frames[FindFrameOf(story, number)]);
  const bool keeps_begin = BeginsAtEdge(old) && BeginsAtEdge(alignment);  // the first line may be indented
  for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
    TextLine& line = story.lines[i];
    const Stretch own{keeps_begin ? line.GetStretch().begin : paragraph.column.begin, paragraph.column.end};
    // A column from -500 to -100 becomes a line from 100 to 500.
    line.begin = line.runs_from_right ? -own.end : own.begin;
    line.end = line.runs_from_right ? -own.begin : own.end;
    line.is_changed = true;
    // Only full lines have blanks of differing widths to put back to the paragraph's own.
    if (old != Alignment::full) continue;
    for (Letter& letter : line.letters)
      if (letter.CanStretch()) letter.advance = paragraph.blank;
  }
  story.is_changed = true;
}

}  // namespace qox::PDF::Editor
